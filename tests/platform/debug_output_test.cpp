#include "platform/debug_output.h"

#include <string>

#include <gtest/gtest.h>

namespace {

TEST(DebugOutput, GoesToTheStandardErrorStreamOrWhereItIsSent) {
    static std::u16string heard;
    platform::SetDebugSink([](std::u16string_view text) { heard += text; });
    platform::DebugOutput(u"KT: Solve = 5\n");
    platform::SetDebugSink(nullptr);
    testing::internal::CaptureStderr();
    platform::DebugOutput(u"Größe = 7\n");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Größe = 7\n");
    EXPECT_EQ(heard, u"KT: Solve = 5\n");
}

}  // namespace
