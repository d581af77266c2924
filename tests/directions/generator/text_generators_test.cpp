/*
 * Checks how format texts are compiled and written as lines. CDirTextGeneratorI takes one text and
 * splits it into lines, while CDirTextStringGeneratorI looks up a group of formats in the language
 * and adds the line for a key on request. Both refuse malformed texts when they are constructed,
 * not when they write.
 */
#include "directions/generator/text_generators.h"

#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "framework/object/error.h"
#include "platform/utf8.h"

namespace {

TEST(TextGenerators, WriteLineByLine) {
    bench::PhraseBench bench;
    // With these blanks the third text has 1026 characters and loses its end, while the fourth,
    // three blanks shorter, has 1023 and is written whole. Blanks outside braces are not written.
    const std::u16string blanks(1020, u' ');
    const struct {
        std::u16string text;
        const char* lines;
    } cases[] = {
        {u"{From } NAME\\n{on } ALT_NAME\\n\\n{End}", "From West Road|End|"},
        {u"", ""},
        {u"{a}" + blanks + u"{b}", "a|"},
        {u"{a}" + blanks.substr(3) + u"{b}", "ab|"},
    };
    for (const auto& [text, lines] : cases) {
        std::string written;
        for (const CLngTextI::Line& line :
             CDirTextGeneratorI(text, bench.factory).Generate(bench.MakeContext(1)).lines)
            written += platform::ToUtf8(line.text) + "|";
        EXPECT_EQ(written, lines) << platform::ToUtf8(text);
    }
    EXPECT_THROW(CDirTextGeneratorI(u"{a\\nb}", bench.factory), CXJExceptionEx)
        << "a line ends within braces";
}

TEST(TextGenerators, LeaveOutFormatsThatThereAreNot) {
    bench::PhraseBench bench;
    bench.language.strings[u"length"] = u"NAME";
    const std::map<ResourceKey, std::u16string> group{{ResourceKey::length, u"length"},
                                                      {ResourceKey::time, u"time"}};
    constexpr STextFormat kFormats[] = {{ResourceKey::length, TextTag::length},
                                        {ResourceKey::time, TextTag::time},
                                        {ResourceKey::eta, TextTag::eta}};
    const CDirTextStringGeneratorI formats(group, kFormats, bench.factory);
    CLngTextI text;
    // The string for "time" is missing from the language and the key for eta from the group;
    // asking for either adds no line and is no error.
    for (const STextFormat& format : kFormats)
        formats.Add(format.key, bench.MakeContext(1), text);
    ASSERT_EQ(text.lines.size(), 1U);
    EXPECT_EQ(text.lines[0].tag, TextTag::length);
    bench.language.strings[u"time"] = u"{a}{b}";
    EXPECT_THROW(CDirTextStringGeneratorI(group, kFormats, bench.factory), CXJExceptionEx);
}

}  // namespace
