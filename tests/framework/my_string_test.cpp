/*
 * Checks the string class on the points where it differs from a plain array of units: positions
 * count characters, starts and counts out of range are cut to fit or give nothing, and arguments
 * may point into the string's own buffer. The last tests let callers write into that buffer and
 * ask for more than it can hold.
 */
#include "framework/text/my_string.h"

#include <gtest/gtest.h>

#include "platform/exceptions.h"

namespace {

constexpr const char16_t* kClef = u"x𝄞y";  // three characters of four units

TEST(String, PositionsCountCharacters) {
    const CMyString s(kClef);
    // The position counts characters but the answer is one unit, here the first half of the clef.
    // Position 3 is already past the end, although the text has four units.
    EXPECT_EQ(s.GetAt(1), 0xD834);
    EXPECT_EQ(s.GetAt(3), 0);
    EXPECT_EQ(s.GetAt(-1), 0);
    EXPECT_EQ(s.Find(u'y'), 2);
    EXPECT_EQ(s.Find(u"𝄞y"), 1);
    EXPECT_EQ(s.FindOneOf(u"ay"), 2);
    EXPECT_EQ(s.Right(1), u"y");
    EXPECT_EQ(s.Left(2), u"x𝄞");
    EXPECT_EQ(s.Mid(1, 1), u"𝄞");
}

TEST(String, SearchesFromAStart) {
    const CMyString s(u"abab");
    // A start before the text finds nothing for a single letter, but counts as 0 for a text.
    EXPECT_EQ(s.Find(u'a', -1), -1);
    EXPECT_EQ(s.Find(u"a", -1), 0);
    EXPECT_EQ(s.Find(u"ab", 1), 2);
    EXPECT_EQ(s.Find(u"", 0), -1);
    EXPECT_EQ(s.Find(u'a', 4), -1);
}

TEST(String, PartsBeyondTheText) {
    const CMyString s(u"abc");
    for (const CMyString& none : {s.Left(0), s.Right(-1), s.Mid(5, 2), s.Mid(1, -1), CMyString().Left(1)})
        EXPECT_TRUE(none.IsEmpty());
    // The start moves up to 0 while the count stays 2.
    EXPECT_EQ(s.Mid(-1, 2), u"ab");
    EXPECT_EQ(s.Mid(2, 9), u"c");
    EXPECT_EQ(s.Left(10), u"abc");
}

TEST(String, TextsFromItsOwnBuffer) {
    const auto changed = [](auto&& member) {
        CMyString s(u"abcdef");
        member(s);
        return s;
    };
    EXPECT_EQ(changed([](CMyString& s) { s = s.c_str() + 3; }), u"def");
    EXPECT_EQ(changed([](CMyString& s) { s.Assign(s.c_str() + 3); }), u"def");
    // The text doubles each time, 6 to 12 to 24 to 48, and has to survive its buffer being
    // replaced meanwhile.
    EXPECT_EQ(changed([](CMyString& s) {
                  for (int i = 0; i < 3; ++i)
                      s.Append(s.View());
              }).GetLength(),
              48u);
    EXPECT_EQ(changed([](CMyString& s) { s.Replace(s.Left(1), s.View()); }), u"abcdefbcdef");
    EXPECT_EQ(changed([](CMyString& s) { s += s; }), u"abcdef");  // callers know it so
    EXPECT_EQ(changed([](CMyString& s) { s.SetAt(1, u'x'); }), u"axcdef");
    EXPECT_EQ(changed([](CMyString& s) { s.Replace(u'a', u'x'); }), u"xbcdef");
    EXPECT_EQ(changed([](CMyString& s) { s.MakeUpper(); }), u"ABCDEF");
}

TEST(String, Replaces) {
    CMyString s(u"aaa");
    // What was put in is not searched again, or this would never end.
    EXPECT_EQ(s.Replace(u"a", u"aa"), 3u);
    EXPECT_EQ(s, u"aaaaaa");
    EXPECT_EQ(s.Replace(u"aa", u""), 3u);
    EXPECT_TRUE(s.IsEmpty());
    EXPECT_EQ(s.Replace(u"", u"x"), 0u);
}

TEST(String, InsertsABlank) {
    CMyString s(kClef);
    // The position counts characters but the result is the new length in units: 1 + 2 + 1 + 1 = 5.
    // Positions beyond either end mean that end.
    EXPECT_EQ(s.Insert(2), 5u);
    EXPECT_EQ(s, u"x𝄞 y");
    EXPECT_EQ(s.Insert(99), 6u);
    EXPECT_EQ(s.Insert(-1), 7u);
    EXPECT_EQ(s, u" x𝄞 y ");
}

TEST(String, Trims) {
    CMyString s(u" \t ab \t");
    s.TrimRight();
    EXPECT_EQ(s, u" \t ab");
    // Takes blanks only, so it stops at the tab.
    s.TrimLeftSpaces();
    EXPECT_EQ(s, u"\t ab");
    s.TrimLeft();
    EXPECT_EQ(s, u"ab");
    // ICU's u_isWhitespace counts U+001F as white space, but trimming must leave it.
    CMyString separator(u"ab\u001F");
    separator.TrimRight();
    EXPECT_EQ(separator.GetLength(), 3u);
}

TEST(String, CallersWriteIntoItsBuffer) {
    CMyString s(u"abc");
    EXPECT_EQ(s.GetBufferSetLength(-1), nullptr);
    EXPECT_EQ(s, u"abc");
    char16_t* buffer = s.GetBuffer(100);
    EXPECT_EQ(std::u16string(buffer), u"abc");
    buffer[1] = u'\0';
    // The length is measured anew up to the first zero, which now stands after "a".
    s.ReleaseBuffer();
    EXPECT_EQ(s, u"a");
}

TEST(String, RefusesWhatItCannotHold) {
    CMyString s;
    // The count is in characters, and the text ends after three.
    EXPECT_THROW(s.Assign(u"abc", 4), CMemoryException);
    s.Assign(u"a𝄞b", 2);
    EXPECT_EQ(s, u"a𝄞");
    EXPECT_THROW(s.GetBuffer(INT32_MAX), CMemoryException);
    s.Assign(static_cast<const char16_t*>(nullptr));
    EXPECT_TRUE(s.IsEmpty());
}

}  // namespace
