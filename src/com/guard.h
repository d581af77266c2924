#pragma once

#include <cfenv>

#include "platform/com.h"

/// Runs the work of a method that hosts call. No exception may reach them; `failure` is answered instead.
template <class Body>
HRESULT ComGuard(Body&& body, HRESULT failure = E_FAIL) {
    try {
        return body();
    } catch (...) {
        std::fesetenv(FE_DFL_ENV);
        return failure;
    }
}
