#pragma once

#include "com/guard.h"
#include "routing/router/router.h"

namespace com {

/// The engine's router behind the objects that a host gets of it. A search asks the host whether to go on,
/// and the host may answer an event of its window there with another call to one of these objects.
class SharedRouter : public CRouterI {
public:
    using CRouterI::CRouterI;

    /// Marks the router as busy for as long as it lives.
    class Search {
    public:
        explicit Search(SharedRouter& router) : router_(router) { router_.isSearching_ = true; }
        Search(const Search&) = delete;
        Search& operator=(const Search&) = delete;
        ~Search() { router_.isSearching_ = false; }

    private:
        SharedRouter& router_;
    };

    /// Runs what reads the network or changes the router, as ComGuard does. E_FAIL during a search.
    template <class Body>
    HRESULT Use(Body&& body, HRESULT failure = E_FAIL) {
        return isSearching_ ? E_FAIL : ComGuard(std::forward<Body>(body), failure);
    }

private:
    bool isSearching_ = false;
};

}  // namespace com
