#pragma once

#include <exception>
#include <set>
#include <string>
#include <string_view>
#include <utility>

#include "framework/object/error.h"

// Reports to developers what went wrong, where the caller goes on without it or only learns that something
// failed. A line says where and what: "ERROR: Turn: "chekValue(X,1)" cannot be read in the rule ...".

void ReportError(std::u16string_view place, std::u16string_view message);
/// A place as reports name it, for messages that name another one, too: the engine's way to write paths is
/// not that of the system.
std::u16string ShowPlace(std::u16string_view place);
/// Reports a caught exception, unless it only says that the host wanted to stop. `place` counts if the
/// exception has no source. Throws nothing itself.
void ReportErrorAt(std::u16string_view place, const std::exception& caught) noexcept;
inline void ReportError(const std::exception& caught) noexcept {
    ReportErrorAt({}, caught);
}

/// While one exists, its thread reports each error only once, even if it reads a faulty phrase several times.
class EachErrorOnce {
public:
    EachErrorOnce();
    ~EachErrorOnce();
    EachErrorOnce(const EachErrorOnce&) = delete;
    EachErrorOnce& operator=(const EachErrorOnce&) = delete;

private:
    friend void ReportError(std::u16string_view place, std::u16string_view message);

    std::set<std::u16string> told_{};
};

/// As TryRun, but reports a failure.
template <class Body>
bool TryOrTell(std::u16string_view place, Body&& run) {
    try {
        std::forward<Body>(run)();
        return true;
    } catch (const std::exception& caught) {
        if (MayPass(caught)) throw;
        ReportErrorAt(place, caught);
        return false;
    }
}

/// Reports the first fault only, where there may be as many as there are streets.
class CReportOnce {
public:
    void Report(std::u16string_view place, std::u16string_view message) {
        if (!std::exchange(isTold_, true)) ReportError(place, message);
    }

private:
    bool isTold_ = false;
};
