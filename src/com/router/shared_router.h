#pragma once

#include "com/guard.h"
#include "framework/util/at_end.h"
#include "framework/util/missing_data.h"
#include "routing/router/router.h"

namespace com {

/// The engine's router behind the objects that a host gets from it. A search asks the host whether to go on,
/// and the host may answer an event of its window there with another call to one of these objects.
class SharedRouter {
public:
    SharedRouter(const std::u16string& dataset, const std::u16string& configuration)
        : router_(dataset, configuration) {}

    /// Marks the router as busy for as long as the answer lives.
    [[nodiscard]] auto BeginSearch() {
        isSearching_ = true;
        return CAtEnd([this] { isSearching_ = false; });
    }

    /// What a host may see at any time, also during a search.
    const CRouterI& View() const { return router_; }

    /// Runs what reads the network or changes the router, as ComGuard does. E_FAIL during a search. The
    /// object that was called, `user`, lives on when the host releases it meanwhile.
    template <class User, class Body>
    HRESULT Use(User& user, Body&& body, HRESULT failure = E_FAIL) {
        if (isSearching_) return E_FAIL;
        const ComPtr<User> kept(&user);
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
    bool isSearching_ = false;
};

}  // namespace com
