/*
 * Checks how failures become lines for developers and which of them may be swallowed. TryOrTell
 * runs an operation, reports what it throws and returns whether it went well, while TryRun does
 * the same without a report. Both let errors through that may be gone at the next try.
 * EachErrorOnce holds back repeated lines for as long as it lives.
 */
#include "framework/util/error_report.h"

#include <new>
#include <string>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "support/developer_lines.h"

namespace {

TEST(ErrorReport, SaysWhereAndWhat) {
    DeveloperLines lines;
    // A file named by the exception replaces the given "signs", and its own text replaces the
    // general one for its code.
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
        const bool isDone = TryOrTell(u"signs", run);
        const std::string told = lines.Take();
        // Success and silence go together: an operation that failed has always left a line.
        EXPECT_EQ(isDone, told.empty());
        EXPECT_EQ(told, line);
    }
}

TEST(ErrorReport, SaysEachErrorOnceWhereThatIsWanted) {
    DeveloperLines lines;
    for (int call = 0; call < 2; ++call) {
        const EachErrorOnce once;
        ReportError(u"a", u"b");
        {
            // The inner scope shares the memory of the outer one: it stays silent about "b", and
            // its end does not make the outer forget. Only the end of the outer scope does, so the
            // second round tells both lines again.
            const EachErrorOnce inner;
            ReportError(u"a", u"b");
        }
        ReportError(u"a", u"c");
        ReportError(u"a", u"b");
    }
    EXPECT_EQ(lines.Take(), "ERROR: a: b\nERROR: a: c\nERROR: a: b\nERROR: a: c\n");
}

// An error that may pass must reach the caller, or something would count as missing for good after
// one bad moment. A generic file error is judged by its system code: with 31 it passes through,
// without a code it is swallowed.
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

struct Place {
    int x;
    int y;
};
// Kept out of line so that the compiler has a real call before it, whose result is to replace a
// value.
[[gnu::noinline]] Place FindPlace(int x) {
    RequireFound(x > 0);
    return {x, x};
}
[[gnu::noinline]] Place FindPlaceOrUsual(int x) {
    Place place{7, 8};
    // For x = 0 RequireFound throws before the assignment, so 7 and 8 must still be there.
    TryRun([&] { place = FindPlace(x); });
    return place;
}

// Optimisers may take a value for dead that a call is to replace, although the call throws.
TEST(Failure, LeavesWhatWasToBeReplaced) {
    EXPECT_EQ(FindPlaceOrUsual(1).y, 1);
    EXPECT_EQ(FindPlaceOrUsual(0).x, 7);
    EXPECT_EQ(FindPlaceOrUsual(0).y, 8);
}

}  // namespace
