/*
 * Takes phrases all the way from their text to the words that a driver reads. PhraseBench supplies
 * a route, a style and a language; a test changes their tokens, strings and lookup mappings, then
 * calls Write, or CompileText where only the faults matter. Phrases can refer to others, by @ to
 * strings and mappings and by # to tokens, so the tests also cover cycles, the growth of nested
 * references and which phrase is blamed for a fault. Faults are thrown, while mere oddities go to
 * the developer's lines.
 */
#include <random>

#include <gtest/gtest.h>

#include "directions/bench/phrase_bench.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"
#include "support/failure.h"
#include "support/in_locale.h"

namespace {

using bench::MakePositionWord;
using bench::PhraseBench;

TEST(Phrases, SayWhatTheyAreMadeOf) {
    PhraseBench bench;
    bench.language.strings[u"Road"] = u"ALT_NAME";
    // The second member is the phrase for values that no entry matches. Without one the value
    // itself is written, as plain text: {#NAME {x} comes out as "#NAME {x" and is not read as a
    // phrase. Entries are matched without regard to case.
    bench.language.lookupMappings[u"Kind"] = {{{u"west road", u"{the western road}"}}, std::nullopt};
    bench.language.lookupMappings[u"Other"] = {{{u"x", u"{y}"}}, u"{another road}"};
    bench.language.lookupMappings[u"Split"] = {{{u"-1", u"{no split}"}}, u"{a split}"};
    bench.style.tokens[u"AtEnd"] = MakePositionWord({{TokenParam::origin, u"eotend"}});
    // Brackets drop out when the attributes in them are empty, but one with a value keeps them:
    // "from West Road to " stays although ALT_NAME is empty. #TurnWord is no such value, so
    // "#TurnWord { onto } ALT_NAME" says nothing at all. An empty string behind @ does not drop
    // its brackets, behind @@ it does.
    const struct {
        const char16_t* phrase;
        const char* text;
    } cases[] = {
        {u"#TurnWord ({ onto } NAME)", "Turn right onto West Road"},
        {u"#TurnWord ({ onto } ALT_NAME)", "Turn right"},
        {u"#TurnWord { onto } ALT_NAME", ""},
        {u"({from } NAME { to } ALT_NAME)", "from West Road to "},
        {u"({from } NAME ({ to } ALT_NAME))", "from West Road"},
        {u"{Go} ({ along } @Road)", "Go along "},
        {u"{Go} ({ along } @@Road)", "Go"},
        {u"{Go} ({ along } @Road)", "Go along "},
        {u"{Go} ({ to } @@Kind(ALT_NAME))", "Go"},
        {u"{Go} ({ to } @Kind(ALT_NAME))", "Go to "},
        {u"#Select(ALT_NAME, {unnamed road})", "unnamed road"},
        {u"#Select(NAME, {unnamed road})", "West Road"},
        {u"#Select(ALT_NAME, , NAME, {unnamed road})", "West Road"},
        {u"{Go} ({ to } #Select(ALT_NAME, {}))", "Go"},
        {u"#IsEmpty(ALT_NAME, {no}, {yes})", "no"},
        {u"#IsEmpty(NAME, {no}, {yes})", "yes"},
        {u"{Go} ({ on} #IsEmpty(NAME, {no}))", "Go"},
        {u"#FirstUpper(({onto } NAME))", "Onto West Road"},
        {u"#FirstUpper(ALT_NAME, {\u00E9lan}, NAME)", "\xC3\x89lanWest Road"},
        {u"@Kind(NAME)", "the western road"},
        {u"@Kind({#NAME {x})", "#NAME {x"},
        {u"@Other(NAME)", "another road"},
        {u"@Split(ROAD_SPLIT_ID)", "no split"},
        {u"#AtEnd(NAME)", "Mid Street"},
        {u"{Go} ({ to} #AtEnd(ALT_NAME))", "Go"},
        {u"NOSUCH SHAPE", ""},
        {u"LENGTH { } ROADGROUP", "1 3"},
        {u"{Go} ({ on for } #Intersection(LENGTH))", "Go"},
        {u"", ""},
    };
    // The locale of the process must change neither the numbers, such as the "-1" that is looked
    // up for Split, nor the matching of names or the capitals.
    for (const char* locale : {"en_US", "sv_SE", "ar_EG"})
        InLocale(locale, [&] {
            for (const auto& [phrase, text] : cases)
                EXPECT_EQ(bench.Write(phrase), text) << platform::ToUtf8(phrase);
        });
}

TEST(Phrases, BeginWithTheCapitalsOfTheirLanguage) {
    const struct {
        const char16_t* language;
        const char16_t* phrase;
        const char* text;
    } cases[] = {
        {u"en", u"#FirstUpper({in iowa})", "In iowa"},
        {u"international", u"#FirstUpper({in iowa})", "In iowa"},
        {u"tr", u"#FirstUpper({ileri})", "İleri"},
        {u"az-Latn", u"#FirstUpper({irəli})", "İrəli"},
        {u"nl", u"#FirstUpper({ijsselkade})", "IJsselkade"},
        {u"ka", u"#FirstUpper({მარჯვნივ})", "მარჯვნივ"},  // capitals are for headlines
        {u"de", u"#FirstUpper({\"am Ring\"})", "\"am Ring\""},
    };
    InLocale("tr_TR", [&] {
        for (const auto& [language, phrase, text] : cases) {
            PhraseBench bench;
            bench.language.id = language;
            EXPECT_EQ(bench.Write(phrase), text) << platform::ToUtf8(language);
        }
    });
}

/// What is wrong with a phrase, and in which one that it refers to.
std::string FindFault(PhraseBench& bench, std::u16string_view phrase) {
    const CXJExceptionI error = GetFailure([&] { bench.factory.CompileText(phrase); });
    // Code 0 means that nothing was thrown, so the phrase compiled and there is no fault to tell.
    if (error.code == 0) return "";
    EXPECT_EQ(error.code, kXJNotSupported);
    // The source names the string in which the fault lies. It is empty if that is the phrase
    // itself.
    return platform::ToUtf8(error.source + (error.source.empty() ? u"" : u": ") + error.message);
}

TEST(Phrases, RefuseWhatNobodyKnows) {
    PhraseBench bench;
    // Names of tokens are matched by case, so "#turnword" is unknown although "#TurnWord" exists.
    // #IsEmpty takes two or three parameters, not one or four.
    for (const char16_t* phrase :
         {u"#turnword", u"#Select", u"#FirstUpper", u"#IsEmpty(NAME)", u"#IsEmpty({a}, {b}, {c}, {d})",
          u"#String(NAME)", u"#Intersection", u"#Azimuth", u"@NoSuch(NAME)"})
        EXPECT_NE(FindFault(bench, phrase), "") << platform::ToUtf8(phrase);
}

TEST(Phrases, SayWhatIsWrongWithThem) {
    PhraseBench bench;
    bench.language.id = u"de-CH";
    // NAME does not match this entry, yet "@Faulty(NAME)" is refused: entries are compiled even if
    // they would not be chosen.
    bench.language.lookupMappings[u"Faulty"] = {{{u"x", u"{y"}}, std::nullopt};
    bench.language.strings[u"Inner"] = u"NAME #Nonsense(NAME)";
    // The fault is reported for Inner, where it lies, and not for Outer, which only leads there.
    bench.language.strings[u"Outer"] = u"(@Inner)";
    bench.style.tokens[u"There"] = bench::MakePositionWord({{TokenParam::origin, u"Secnd"}});
    bench.style.tokens[u"Connection"] = {.type = TokenType::system};
    const struct {
        const char16_t* phrase;
        const char* fault;
    } cases[] = {
        {u"NAME {a}{b}", "Space symbol is expected at \"{b}\" in the phrase \"NAME {a}{b}\""},
        {u"(NAME", "Unexpected end of expression in the phrase \"(NAME\""},
        {u"NAME #turnword", "The style lacks a token for \"#turnword\" in the phrase \"NAME #turnword\""},
        {u"{a} @NoSuch(NAME)",
         "The language de-CH lacks the LookupMapping \"NoSuch\" in the phrase \"{a} @NoSuch(NAME)\""},
        {u"{a} #Azimuth", "The style lacks a token for \"#Azimuth\" in the phrase \"{a} #Azimuth\""},
        {u"#There(NAME)", "The style lacks Origin \"Secnd\" for \"#There\" in the phrase \"#There(NAME)\""},
        {u"#Connection",
         "The style lacks the parameter \"IndirectAttributes\" for \"#Connection\" in the phrase "
         "\"#Connection\""},
        {u"#IsEmpty(NAME)", "\"#IsEmpty\" needs other parameters in the phrase \"#IsEmpty(NAME)\""},
        {u"@Faulty(NAME)", "Expression starts from unexpected symbol(s) \"{y\" in the phrase \"{y\""},
        {u"@Outer",
         "Inner: The style lacks a token for \"#Nonsense\" in the phrase \"NAME #Nonsense(NAME)\""},
    };
    for (const auto& [phrase, fault] : cases)
        EXPECT_EQ(FindFault(bench, phrase), fault);

    // Checked through Write, as the complaint is about the line that is being written, which has
    // no strings to offer.
    bench.language.strings[u"Vain"] = u"{a} #String(0)";
    const CXJExceptionI vain = GetFailure([&] { bench.Write(u"@Vain"); });
    EXPECT_EQ(platform::ToUtf8(vain.source + u": " + vain.message),
              "Vain: A line with this phrase has nothing for \"#String\"");
}

TEST(Phrases, TellOfWhatNobodyExpects) {
    DeveloperLines lines;
    // Road is written twice below, but its fault is expected in the lines only once.
    const EachErrorOnce once;
    PhraseBench bench;
    // An attribute that the network knows but the street lacks is silently empty, unlike the
    // misspelled NMAE, which is reported. In both cases the phrase is still written.
    bench.style.network.attributes = {{.name = u"OF_OTHERS"}};
    bench.language.strings[u"Road"] = u"#Select(NMAE, Name)";
    EXPECT_EQ(bench.Write(u"{Go} ({ along } @Road) ({ by } Of_Others)"), "Go along West Road");
    EXPECT_EQ(bench.Write(u"@@Road"), "West Road");
    EXPECT_EQ(lines.TakeErrors(),
              "Road: <Attributes> lacks \"NMAE\" in the phrase \"#Select(NMAE, Name)\"\n");
    // "{}" is empty on purpose and goes unreported; a phrase of mere spaces is taken for a
    // mistake.
    bench.language.strings[u"Nothing"] = u"{}";
    bench.language.strings[u"Empty"] = u" ";
    EXPECT_EQ(bench.Write(u"@Nothing @Empty"), "");
    EXPECT_EQ(lines.TakeErrors(),
              "Empty: This phrase is empty; {} says nothing on purpose, and CDATA is not read\n");
}

TEST(Phrases, DoNotContainThemselves) {
    PhraseBench bench;
    // The three cycles run through a string, a mapping and the phrase of a token's sector, so each
    // kind of reference has to notice them.
    bench.language.strings[u"S"] = u"{a} (@S)";
    bench.language.strings[u"Turn"] = u"#TurnAgain";
    bench.language.lookupMappings[u"M"] = {{{u"x", u"@M(NAME)"}}, std::nullopt};
    bench.style.tokens[u"TurnAgain"] = {
        .type = TokenType::sector, .feed = TokenFeed::turnAngle, .sectors = {{.phrase = u"Turn"}}};
    for (const char16_t* phrase : {u"@S", u"@M(NAME)", u"#TurnAgain"})
        EXPECT_NE(FindFault(bench, phrase).find("A phrase contains itself"), std::string::npos);
    EXPECT_EQ(bench.Write(u"#TurnWord"), "Turn right") << "others are still compiled";
}

TEST(Phrases, ReferToOthersWithinBounds) {
    PhraseBench bench;
    const auto number = [](std::u16string_view name, int i) {
        // Turns 1 into the letter b, as in "Mb". The highest number used is 24, which is y.
        return std::u16string(name) + static_cast<char16_t>(u'a' + i);
    };
    // Each string refers twice to the one before, so writing the last in full would take 2^24,
    // about 16.8 million, copies of the first.
    constexpr int kCount = 25;
    bench.language.strings[number(u"Empty", 0)] = u"ALT_NAME";
    bench.language.strings[number(u"Long", 0)] = u"NAME";
    bench.language.lookupMappings[number(u"M", 0)] = {{}, u"{end}"};
    for (int i = 1; i < kCount; ++i) {
        for (const char16_t* name : {u"Empty", u"Long"})
            bench.language.strings[number(name, i)] =
                u"@" + number(name, i - 1) + u" @@" + number(name, i - 1);
        // Three references per level would make 3^24 paths if each were compiled by itself. The
        // phrase must still work, since only one branch per level is written.
        const std::u16string next = u"@" + number(u"M", i - 1) + u"(NAME)";
        bench.language.lookupMappings[number(u"M", i)] = {{{u"x", next}, {u"y", next}}, next};
    }
    EXPECT_EQ(bench.Write(u"@" + number(u"M", kCount - 1) + u"(NAME)"), "end");
    for (const char16_t* name : {u"Empty", u"Long"}) {
        // Eight levels make 256 copies, which is still allowed.
        EXPECT_NO_THROW(bench.Write(u"@" + number(name, 8)));
        // Empty is refused as well, so the limit does not depend on the length of the text that
        // comes out.
        EXPECT_THROW(bench.Write(u"@" + number(name, kCount - 1)), CException);
    }
}

/// What a phrase says, or that it is none.
std::optional<std::string> Try(PhraseBench& bench, const std::u16string& phrase) {
    // Covers compiling and writing alike. No value is different from an empty string, which is a
    // proper result.
    try {
        return platform::ToUtf8(
            GenerateString(*bench.factory.CompileText(phrase), bench.MakeContext(1), bench.maneuver));
    } catch (const CException&) {
        return std::nullopt;
    }
}

TEST(Phrases, SayTheSameInBrackets) {
    PhraseBench bench;
    bench.language.strings[u"S"] = u"({x} ALT_NAME)";
    bench.language.lookupMappings[u"M"] = {{{u"west road", u"{the } NAME"}}, u"@S"};
    // Spaces and closing brackets are listed more than once to be drawn more often, which makes
    // phrases that can be read more likely.
    constexpr const char16_t* kPieces[] = {u" ",         u" ",
                                           u" ",         u"(",
                                           u")",         u")",
                                           u",",         u"{a}",
                                           u"{",         u"}",
                                           u"#",         u"@",
                                           u"@@",        u".",
                                           u"1",         u"NAME",
                                           u"S",         u"@S",
                                           u"@@S",       u"@M(",
                                           u"@@M(",      u"#Select(",
                                           u"#IsEmpty(", u"#Door(",
                                           u"\u0420",    u"#FirstUpper(",
                                           u"#TurnWord", u"ALT_NAME",
                                           u"#StopName"};
    // A fixed seed with the plain remainder yields the same phrases with every standard library,
    // which the distributions of <random> do not promise.
    constexpr uint32_t kSeed = 7;
    std::mt19937 random(kSeed);
    for (int i = 0; i < 20000; ++i) {
        std::u16string phrase;
        // Zero to eleven pieces, so the empty phrase is tried too.
        for (size_t length = random() % 12; length > 0; --length)
            phrase += kPieces[random() % std::size(kPieces)];
        const std::optional<std::string> text = Try(bench, phrase);
        // Phrases that fail are skipped, since brackets around them may well make sense of them or
        // not.
        if (!text) continue;
        // If the phrase fails only in brackets, the left side has no value and the comparison
        // fails as well.
        ASSERT_EQ(Try(bench, u"(" + phrase + u")"), text) << platform::ToUtf8(phrase);
    }
}

}  // namespace
