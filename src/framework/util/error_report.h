#pragma once

#include <exception>
#include <functional>
#include <set>
#include <string>
#include <string_view>

// Tells developers what went wrong where the caller goes on without it or only hears that something did. A
// line says where and what: "ERROR: Turn: "#NoWord" cannot be read in the phrase ...".

void ReportError(std::u16string_view place, std::u16string_view message);
/// Any caught exception, except that the host wanted to stop. Throws nothing itself.
void ReportError(const std::exception& caught) noexcept;

/// While one lives, developers hear nothing twice from its thread, as of a phrase that is read several times.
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

/// Runs what its caller can do without. False when it throws, of which developers hear; `place` says where if
/// the exception does not.
bool TryOrTell(std::u16string_view place, const std::function<void()>& run);
