#pragma once

#include <cfenv>

#include "framework/util/error_report.h"
#include "platform/com.h"

/// Runs the work of a method that hosts call. No exception may reach them; `failure` is answered instead, and
/// developers are told why.
template <class Body>
HRESULT ComGuard(Body&& body, HRESULT failure = E_FAIL) {
    const EachErrorOnce once;
    try {
        return body();
    } catch (const std::exception& caught) {
        ReportError(caught);
    } catch (...) {
        // This comes from a host's own object, and nobody here can tell what it is.
    }
    std::fesetenv(FE_DFL_ENV);
    return failure;
}
