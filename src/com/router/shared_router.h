#pragma once

#include <atomic>
#include <mutex>
#include <thread>

#include "com/guard.h"
#include "framework/util/at_end.h"
#include "framework/util/missing_data.h"
#include "routing/router/router.h"

namespace com {

/// The engine's router behind the objects that a host gets from it. A search asks the host whether to go on,
/// and the host may answer an event of its window there with another call to one of these objects.
///
/// Only one thread at a time may use it. Others do not wait: they would go on with the settings of the first.
class SharedRouter {
public:
    SharedRouter(const std::u16string& dataset, const std::u16string& configuration)
        : router_(dataset, configuration) {}

    /// Marks the router as busy for as long as the answer lives.
    [[nodiscard]] auto BeginSearch() {
        isSearching_ = true;
        return CAtEnd([this] { isSearching_ = false; });
    }

    /// For what never changes, which any thread may see at any time, and for settings.
    const CRouterI& View() const { return router_; }
    /// Any thread may see settings at any time, too. Whoever sees or changes one holds this meanwhile, and
    /// neither calls objects of the host nor reports anything: the host might wait for another thread there.
    [[nodiscard]] auto LockSettings() { return std::unique_lock(settingsMutex_); }

    /// Runs the work of `user`, the object that was called, as ComGuard does: for what reads the network or
    /// changes the router. E_FAIL during a search, and while another thread uses the router.
    template <class User, class Body>
    HRESULT Use(User& user, Body&& body, HRESULT failure = E_FAIL) {
        // The host may release the object meanwhile, and with it the last hold on this one.
        const ComPtr<User> kept(&user);
        const std::thread::id caller = std::this_thread::get_id();
        std::thread::id before;  // none, or the caller when the host calls from within its own call
        if (!thread_.compare_exchange_strong(before, caller) && before != caller)
            return ComGuard([] {
                ReportError({}, u"Two threads use one router. Each needs its own");
                return E_FAIL;
            });
        const CAtEnd end([&] { thread_ = before; });
        if (isSearching_) return E_FAIL;
        const uint32_t missingBefore = CMissingData::GetCount();
        const HRESULT result = ComGuard([&] { return Run(body); }, failure);
        if (CMissingData::GetCount() != missingBefore)
            ComGuard([&] {
                router_.ReleaseCaches();
                return S_OK;
            });
        return result;
    }

private:
    template <class Body>
    HRESULT Run(Body& body) {
        try {
            return body(router_);
        } catch (const std::exception& caught) {
            CMissingData::Note(caught);
            throw;
        }
    }

    CRouterI router_;
    std::mutex settingsMutex_{};
    std::atomic<std::thread::id> thread_{};  ///< the one that uses the router now
    bool isSearching_ = false;
};

}  // namespace com
