#include <gtest/gtest.h>
#include <unicode/uloc.h>

#include "platform/debug_output.h"

// Texts follow the locale of the thread's first text operation; without this they would follow the
// environment of whoever runs the tests.
int main(int argc, char** argv) {
    UErrorCode status = U_ZERO_ERROR;
    uloc_setDefault("en_US", &status);
    platform::SetDebugSink([](std::u16string_view) {});  // DeveloperLines hear what a test wants to know
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
