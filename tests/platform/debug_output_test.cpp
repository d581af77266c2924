/*
 * Checks that a sink receives each text, and that without one just the errors reach standard
 * error.
 */
#include "platform/debug_output.h"

#include <string>

#include <gtest/gtest.h>

namespace {

TEST(DebugOutput, ShowsErrorsUnlessASinkHearsAll) {
    // Static, so that the sink can reach it without a capture.
    static std::u16string heard;
    platform::SetDebugSink([](std::u16string_view text) { heard += text; });
    const auto tell = [] {
        platform::DebugOutput(u"KT: Solve = 5\n");
        platform::DebugOutput(u"ERROR: Straße\n");
    };
    tell();
    platform::SetDebugSink(nullptr);
    testing::internal::CaptureStderr();
    tell();
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "ERROR: Straße\n");
    EXPECT_EQ(heard, u"KT: Solve = 5\nERROR: Straße\n");
}

}  // namespace
