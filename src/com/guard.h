#pragma once

#include <cfenv>

#include "framework/text/text_context.h"
#include "framework/util/at_end.h"
#include "framework/util/error_report.h"
#include "platform/com.h"

/// Runs the work of a method that hosts call. No exception may reach them; `failure` is answered instead, and
/// developers are told why.
///
/// The engine computes with infinity and NaN as with other numbers. Where a host lets these raise
/// floating-point exceptions, they would end it, so none are raised during the work.
///
/// The work is in the language of the host's thread, also where a router writes directions in another one and
/// asks the host meanwhile.
template <class Body>
HRESULT ComGuard(Body&& body, HRESULT failure = E_FAIL) {
    const EachErrorOnce once;
    std::fenv_t host;
    std::feholdexcept(&host);
    const CAtEnd end([&] { std::fesetenv(&host); });
    try {
        const CThreadContextSwap ownLanguage(nullptr);
        return body();
    } catch (const std::exception& caught) {
        ReportError(caught);
    } catch (...) {
        // This comes from a host's own object, and nobody here can tell what it is.
    }
    return failure;
}
