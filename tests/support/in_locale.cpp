/*
 * Swaps ICU's default locale while one thread runs.
 */
#include "support/in_locale.h"

#include <string>
#include <thread>

#include <gtest/gtest.h>
#include <unicode/uloc.h>

void InLocale(const char* locale, const std::function<void()>& body) {
    const std::string before = uloc_getDefault();
    UErrorCode status = U_ZERO_ERROR;
    uloc_setDefault(locale, &status);
    // Joined before the old locale returns, so `body` never sees that one.
    std::thread([&] {
        SCOPED_TRACE(locale);
        body();
    }).join();
    uloc_setDefault(before.c_str(), &status);
}
