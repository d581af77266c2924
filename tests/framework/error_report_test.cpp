#include "framework/util/error_report.h"

#include <new>
#include <string>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "platform/debug_output.h"
#include "platform/utf8.h"

namespace {

std::string lines;

TEST(ErrorReport, SaysWhereAndWhat) {
    platform::SetDebugSink([](std::u16string_view line) { lines += platform::ToUtf8(line); });
    const struct {
        std::function<void()> run;
        const char* line;
    } cases[] = {
        {[] {}, ""},
        {[] { ThrowXJException(kXJMissing, {}, u"The field X is missing"); },
         "ERROR: signs: The field X is missing\n"},
        {[] { ThrowXJException(kXJMissing, u"x.tgx", u"It is empty"); }, "ERROR: x.tgx: It is empty\n"},
        {[] { ThrowXJException(kXJFileNotFound, u"x.tgx"); }, "ERROR: x.tgx: There is no such file\n"},
        {[] { ThrowXJException(kXJFileError, u"x.tgx"); },
         "ERROR: x.tgx: This file cannot be read, or ends too early\n"},
        {[] { ThrowXJException(kXJMissing); }, "ERROR: signs: It cannot be read\n"},
        {[] { throw std::bad_alloc(); }, "ERROR: signs: It cannot be read\n"},
    };
    for (const auto& [run, line] : cases) {
        lines.clear();
        const bool isDone = TryOrTell(u"signs", run);
        EXPECT_EQ(isDone, lines.empty());
        EXPECT_EQ(lines, line);
    }
    platform::SetDebugSink(nullptr);
}

TEST(ErrorReport, SaysEachErrorOnceWhereThatIsWanted) {
    platform::SetDebugSink([](std::u16string_view line) { lines += platform::ToUtf8(line); });
    lines.clear();
    for (int call = 0; call < 2; ++call) {
        const EachErrorOnce once;
        ReportError(u"a", u"b");
        {
            const EachErrorOnce inner;
            ReportError(u"a", u"b");
        }
        ReportError(u"a", u"c");
        ReportError(u"a", u"b");
    }
    platform::SetDebugSink(nullptr);
    EXPECT_EQ(lines, "ERROR: a: b\nERROR: a: c\nERROR: a: b\nERROR: a: c\n");
}

}  // namespace
