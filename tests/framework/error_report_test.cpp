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
        {[] { throw CMemoryException(); }, "ERROR: signs: It cannot be read\n"},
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

TEST(ErrorReport, DoesNotTakeForMissingWhatMayPass) {
    const struct {
        std::function<void()> run;
        bool mayPass;
    } cases[] = {
        {[] { throw std::bad_alloc(); }, true},
        {[] { throw CUserException(); }, true},
        {[] { throw CFileException(CFileException::hardIO, 23); }, true},
        {[] { throw CFileException(CFileException::tooManyOpenFiles, 4); }, true},
        {[] { throw CFileException(CFileException::generic, 31); }, true},
        {[] { throw CFileException(CFileException::generic); }, false},
        {[] { throw CFileException(CFileException::fileNotFound, 2); }, false},
        {[] { throw CFileException(CFileException::accessDenied, 5); }, false},
        {[] { throw CFileException(CFileException::endOfFile); }, false},
        {[] { throw CMemoryException(); }, false},
        {[] { throw CArchiveException(CArchiveException::badIndex); }, false},
    };
    for (const auto& [run, mayPass] : cases) {
        if (mayPass) {
            EXPECT_ANY_THROW(TryRun(run));
            EXPECT_ANY_THROW(TryOrTell(u"signs", run));
        } else {
            EXPECT_FALSE(TryRun(run));
            EXPECT_FALSE(TryOrTell(u"signs", run));
        }
    }
}

}  // namespace
