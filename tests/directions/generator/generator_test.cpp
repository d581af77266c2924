/*
 * Checks the directions generator on one small drawn town by turning its directions into a line of
 * text. The fixture writes a style and its phrases into a temporary folder, parses them into
 * settings and drives a route with three stops; a generator made from these tells the path. Tests
 * vary what feeds that chain: phrase files, style, locale, units or the host's wish to stop.
 * Several keep one generator through many calls, since it must follow changes and recover after
 * failures. Messages for developers gather in lines_, which some tests empty just before the step
 * that they watch.
 */
#include "directions/generator/generator.h"

#include <memory>
#include <regex>
#include <sstream>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"
#include "framework/object/error.h"
#include "framework/util/error_report.h"
#include "network/writer/directions_settings.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"
#include "support/failure.h"
#include "support/in_locale.h"
#include "support/temporary_folder.h"

namespace {

/// Wants to stop at one of its questions, and at no later one; never at question 0.
class StopAt final : public CGenericBrkI {
public:
    explicit StopAt(int question) : question_(question) {}
    // The count rises before it is compared, so the first question is number 1. It goes on rising
    // after the stop, which shows a test whether anybody asked again.
    bool ShouldStop() override { return ++asked_ == question_; }
    int GetAsked() const { return asked_; }

private:
    int question_;
    int asked_ = 0;
};

// Keeps each position in the order in which it is reported, so that a test can compare the whole
// course and not just the end.
class Progress final : public XJ::CProgressIndI {
public:
    Progress() { SetRange(0, 100); }
    std::vector<uint32_t> positions{};

private:
    void OnPos() override { positions.push_back(GetPos()); }
};

// Replaces only the first occurrence. A place that is absent fails the expectation, and then
// replace() throws std::out_of_range, so a test cannot go on with a text that was never changed.
std::string Change(std::string text, std::string_view place, std::string_view replacement) {
    const size_t start = text.find(place);
    EXPECT_NE(start, text.npos) << place;
    return text.replace(start, place.size(), replacement);
}

/// The smallest settings with a summary.
std::string MakeSettings() {
    // Gives the empty group two phrases. Routes without breaks are told with Drive, "A route", and
    // those with breaks with General, "A trip". Both ids exist only in texts from MakePhrases.
    return Change(std::string(writer::kDirectionsSettings), "<Group id=\"Summary\"/>",
                  "<Group id=\"Summary\"><Resource key=\"Drive\" stringId=\"sRoute\"/>"
                  "<Resource key=\"General\" stringId=\"sTrip\"/></Group>");
}

// Passing "en-US" and "{Arrive}" leaves those two places as they are. The ids sRoute and sTrip are
// added here because MakeSettings refers to them.
std::string MakePhrases(const char* language, const char* arrive) {
    const std::string phrases = Change(std::string(writer::kDirectionsPhrases), "{Arrive}", arrive);
    return Change(Change(phrases, "en-US", language), "<Strings>",
                  "<Strings><String id=\"sRoute\">{A route}</String><String id=\"sTrip\">{A trip}</String>");
}

/// Two miles along Main Street, past a shop, and one more around the corner.
///
///     D
///     I Oak Road
///     C==Main Street==B==Main Street==A
class DirGenerator : public testing::Test {
protected:
    // The slash puts a stop at B, between the start and the end. Thus stops[1] is the shop at B
    // and stops[2] is home at D, while stops[0] stays without a name.
    DirGenerator() {
        town_.Drive("AB / BC CD");
        town_.GetPath().stops[1].name = u"Shop";
        town_.GetPath().stops[2].name = u"Home";
    }

    /// As the host of a new engine would.
    std::unique_ptr<CDirGeneratorI> MakeGenerator() {
        // The locale is set at once because a new generator takes that of the thread, which would
        // make the results depend on the machine. Tests with another style assign settings_ before
        // they call this.
        auto generator = std::make_unique<CDirGeneratorI>(settings_, town_, sources_);
        generator->SetLocale({u"en", u"US"});
        return generator;
    }
    std::string Tell(CDirGeneratorI& generator) {
        StopAt never(0);
        return Tell(generator.Generate(town_.GetPath(), tripSettings_, never));
    }
    // Joins the first line of the summary, the total length and the first line of each item, as in
    // "A route of 3; Start on Main Street". Without items only the part before the first semicolon
    // remains. The stream prints six significant digits, hence lengths such as 4.82799.
    static std::string Tell(const CDirectionsI& directions) {
        std::ostringstream told;
        told << platform::ToUtf8(directions.text->lines.at(0).text) << " of " << directions.totalLength;
        for (const CDirItemI& item : directions.items)
            told << "; " << platform::ToUtf8(item.text.lines.at(0).text);
        return told.str();
    }

    // Members are initialized in the order of their declaration. The folder must come first, as
    // phrases_ and settings_ write files into it, and settings_ also needs the path in phrases_.
    const TemporaryFolder folder_;
    const std::u16string phrases_ = folder_.Write("resources.xml", MakePhrases("en-US", "{Arrive}"));
    // Each street is one long, so the whole route measures 3. It runs west from A to C and then
    // north, which makes the corner at C a right turn.
    bench::DrawnNetwork town_{{{'A', {2, 0}}, {'B', {1, 0}}, {'C', {0, 0}}, {'D', {0, 1}}},
                              {{"AB", u"Main Street", {{u"ALT_NAME", std::u16string()}}},
                               {"BC", u"Main Street"},
                               {"CD", u"Oak Road"}}};
    CDataSourceCollection sources_;
    STripPlanSettings tripSettings_{.hasBreaks = false};
    CDirConfigI settings_ = ParseConfig(folder_.Write("city.xml", MakeSettings()), phrases_);
    DeveloperLines lines_{};
};

TEST_F(DirGenerator, ShowsWhatHasChangedSinceTheLastRoute) {
    const std::string items =
        "; Start on Main Street; Arrive at Shop; Start on Main Street; Turn right onto Oak Road; Arrive at "
        "Home";
    // One generator serves the whole test, so each step shows that a setting changed after a route
    // takes effect on the next one.
    const auto generator = MakeGenerator();
    EXPECT_EQ(Tell(*generator), "A route of 3" + items);
    EXPECT_EQ(Tell(*generator), "A route of 3" + items) << "nothing has changed";

    EXPECT_TRUE(generator->SetLengthUnits(DistanceUnit::kilometer));
    EXPECT_EQ(Tell(*generator), "A route of 4.82799" + items);
    EXPECT_EQ(town_.configurationCount, 1) << "streets are the same in any unit";
    // A unit that the style does not define is refused, and the one chosen before stays in force.
    EXPECT_FALSE(generator->SetLengthUnits(DistanceUnit::foot)) << "the style has none";
    EXPECT_EQ(generator->GetLengthUnits(), DistanceUnit::kilometer);

    // Breaks change only the phrase of the summary; the length and the items stay the same.
    tripSettings_.hasBreaks = true;
    EXPECT_EQ(Tell(*generator), "A trip of 4.82799" + items);
    tripSettings_.hasBreaks = false;

    // In this mode there are no items, so Tell returns the summary and the length alone.
    generator->SetOutputMode(OutputMode::summary);
    EXPECT_EQ(Tell(*generator), "A route of 4.82799");
    generator->SetOutputMode(OutputMode::brief);
}

TEST_F(DirGenerator, LetsRulesOfArrivalsSeeTheWayOn) {
    // The stop is now at C, where the way turns from west to north by 90 degrees. The condition
    // added to the rule can see that turn only if it also looks at the street after the stop.
    // Driving anew replaces the stops, so the names Shop and Home are gone and the arrivals name
    // no place.
    town_.Drive("AB BC / CD");
    settings_ =
        ParseConfig(folder_.Write("city.xml", Change(MakeSettings(), "(keyStopInfo,Arrive)",
                                                     "(keyStopInfo,Arrive) And changedTo(TURNANGLE,90)")),
                    phrases_);
    EXPECT_EQ(Tell(*MakeGenerator()),
              "A route of 3; Start on Main Street; Arrive; Start on Oak Road; Arrive");
}

TEST_F(DirGenerator, TellsHowFarItIs) {
    const auto generator = MakeGenerator();
    Progress progress;
    StopAt never(0);
    generator->Generate(town_.GetPath(), tripSettings_, never, &progress);
    EXPECT_EQ(progress.positions, (std::vector<uint32_t>{0, 5, 85, 90, 95, 100}));
    // Durations differ from run to run, so the expression cuts an ending such as " = 12" with its
    // line break down to "; ". What is left are the names in their order.
    EXPECT_EQ(std::regex_replace(lines_.Take(), std::regex(" = [0-9]+\n"), "; "),
              "KT: DirConfig1; ZQ: DirConfig1; KT: DirConfig2; ZQ: DirConfig2; KT: DirFacts; ZQ: DirFacts; "
              "KT: DirRecognize; ZQ: DirRecognize; KT: DirFillItems; ZQ: DirFillItems; ");
}

TEST_F(DirGenerator, StopsWheneverTheHostWants) {
    const auto used = MakeGenerator();
    // The text of an undisturbed run, with which each run after a stop must agree.
    const std::string directions = Tell(*used);
    StopAt never(0);
    // Counts the questions of a full run on a generator that has already told a route, because the
    // loop expects that one to reach every number up to this count.
    used->Generate(town_.GetPath(), tripSettings_, never);
    ASSERT_GT(never.GetAsked(), 10);
    for (int question = 1; question <= never.GetAsked(); ++question) {
        const auto fresh = MakeGenerator();
        // A fresh generator is stopped in its first run, the used one after it has finished
        // others. Both must then tell the full route, so nothing half made may remain from the run
        // that was broken off.
        for (CDirGeneratorI* generator : {fresh.get(), used.get()}) {
            StopAt stop(question);
            EXPECT_THROW(generator->Generate(town_.GetPath(), tripSettings_, stop), CUserException)
                << question;
            EXPECT_EQ(stop.GetAsked(), question) << "no further question";
            EXPECT_EQ(Tell(*generator), directions) << question;
        }
    }
}

TEST_F(DirGenerator, SpeaksTheLanguageThatSuitsBest) {
    folder_.Write("de/resources.xml", MakePhrases("de", "{Ziel}"));
    folder_.Write("de-CH/resources.xml", MakePhrases("de-CH", "{Halt}"));
    // Lacks all that a language needs, so choosing French fails and the generator keeps the locale
    // it had.
    folder_.Write("fr/resources.xml", "<Directions/>");
    settings_ = ParseConfig(folder_.Path("city.xml"), phrases_);
    const auto generator = MakeGenerator();
    // The order matters, as all cases run on one generator. Language and country together come
    // first, in any case of letters: "DE" and "ch" find de-CH. Otherwise the language alone
    // decides, so Austria reads the folder de but keeps its country AT. If neither fits, the
    // default en-US is taken. Codes must match as a whole, so "d" does not find "de".
    const struct {
        CDirLocaleI wanted;
        bool isRead;
        const char16_t* language;
        const char16_t* country;
        const char* arrive;
    } cases[] = {
        {{u"de", u"AT"}, true, u"de", u"AT", "Ziel at Home"},
        {{u"DE", u"ch"}, true, u"de", u"CH", "Halt at Home"},
        {{u"fr", u"FR"}, false, u"de", u"CH", "Halt at Home"},  // as before
        {{u"it", u""}, true, u"en", u"US", "Arrive at Home"},
        {{u"d", u""}, true, u"en", u"US", "Arrive at Home"},
        {{u"den", u"CA"}, true, u"en", u"US", "Arrive at Home"},  // Slavey is no German
        {{u"de", u""}, true, u"de", u"", "Ziel at Home"},
        {{u"en", u""}, true, u"en", u"US", "Arrive at Home"},
    };
    for (const auto& [wanted, isRead, language, country, arrive] : cases) {
        const std::string name = platform::ToUtf8(wanted.language);
        EXPECT_EQ(generator->SetLocale(wanted), isRead) << name;
        // The last item is an arrival, the phrase that differs between the files, and so reveals
        // which one was read.
        EXPECT_TRUE(Tell(*generator).ends_with(arrive)) << name;
        EXPECT_EQ(town_.locale.language, language) << name;
        EXPECT_EQ(town_.locale.country, country) << name;
    }
    // The five are de-AT, de-CH, en-US for "it", de without a country, and en-US at the end.
    // French changes nothing because it is refused, and "d" and "den" stay with the en-US that
    // "it" had already brought.
    EXPECT_EQ(town_.configurationCount, 5) << "streets have other names where the locale has changed";
    InLocale("de_AT", [&] {
        // No locale is set here, so the generator must take it from the thread, and finds the
        // folder de for Austria in the same way.
        CDirGeneratorI ofThread(settings_, town_, sources_);
        EXPECT_TRUE(Tell(ofThread).ends_with("Ziel at Home"));
        EXPECT_EQ(town_.locale.country, u"AT");
    });
}

TEST_F(DirGenerator, TellsWhoWantsALanguageThatItsFolderIsMisnamed) {
    folder_.Write("resources.xml", MakePhrases("nl_BE", "{Arrive}"));
    // The folder pt stands beside pt_BR, and de-CH beside de_CH. Only a wish for pt-BR meets a
    // misnamed folder with no well-named twin; pt-PT is content with pt. The name old_files has
    // the same sign in it but appears in none of the expected errors.
    for (const char* folder : {"de_CH", "de-CH", "pt", "pt_BR", "old_files"})
        folder_.Write(std::string(folder) + "/resources.xml", MakePhrases(folder, "{Arrive}"));
    settings_ = ParseConfig(folder_.Path("city.xml"), phrases_);
    const auto generator = MakeGenerator();
    const std::pair<CDirLocaleI, const char*> cases[] = {
        {{u"pt", u"BR"}, "pt_BR: Nobody reads this language, as its folder needs \"-\" in place of \"_\"\n"},
        {{u"pt", u"PT"}, ""},
        {{u"de", u"CH"}, ""},
        {{u"nl", u"BE"}, ""},  // the default one has no folder
    };
    // Drops what was reported so far, so that each case sees only the errors of its own SetLocale.
    lines_.Take();
    for (const auto& [wanted, errors] : cases) {
        EXPECT_TRUE(generator->SetLocale(wanted));
        EXPECT_EQ(lines_.TakeErrors(), errors) << platform::ToUtf8(wanted.language);
    }
}

TEST_F(DirGenerator, BeginsWithTheDefaultLanguageWhenThatOfTheThreadIsFaulty) {
    folder_.Write("de/resources.xml", "<Directions><Language/></Directions>");
    settings_ = ParseConfig(folder_.Path("city.xml"), phrases_);
    InLocale("de_DE", [&] {
        // The constructor reports the fault but does not throw, and the generator is usable at
        // once in the default language.
        CDirGeneratorI generator(settings_, town_, sources_);
        EXPECT_NE(lines_.TakeErrors().find("de/resources.xml :/Language: Attribute \"id\" is absent."),
                  std::string::npos);
        EXPECT_EQ(generator.GetLocale().language, u"en");
        EXPECT_TRUE(Tell(generator).ends_with("Arrive at Home"));
    });
}

TEST_F(DirGenerator, FailsAsLongAsItHasNoLanguage) {
    const std::string phrases = MakePhrases("en-US", "{Arrive}");
    // The default phrases are in turn empty, replaced by a style, and cut off in the middle. No
    // other language is there to take their place.
    for (const std::string& copied : {std::string(), MakeSettings(), phrases.substr(0, phrases.size() / 2)}) {
        folder_.Write("resources.xml", copied);
        settings_ = ParseConfig(folder_.Path("city.xml"), phrases_);
        const auto generator = MakeGenerator();
        // The second attempt shows that a failure is not mistaken for a language already loaded.
        for (const char* attempt : {"first", "second"})
            EXPECT_THROW(Tell(*generator), CException) << attempt << copied;
        // Repairing the file is enough: the same generator reads it again without a new SetLocale.
        folder_.Write("resources.xml", phrases);
        EXPECT_TRUE(Tell(*generator).ends_with("Arrive at Home")) << copied;
    }
}

TEST_F(DirGenerator, ReadsALanguageAgainThatHadNoPhrases) {
    const std::string phrases = MakePhrases("en-US", "{Arrive}");
    // The space in the search text passes over "<Strings>", so the file ends right before its
    // first phrase.
    folder_.Write("resources.xml", phrases.substr(0, phrases.find("<String ")));
    settings_ = ParseConfig(folder_.Path("city.xml"), phrases_);
    const auto generator = MakeGenerator();
    StopAt never(0);
    // Must return without an exception, though its result is not compared. The point is that the
    // generator does not hold on to the language without phrases once the file is complete.
    generator->Generate(town_.GetPath(), tripSettings_, never);
    folder_.Write("resources.xml", phrases);
    EXPECT_TRUE(Tell(*generator).ends_with("Arrive at Home"));
}

TEST_F(DirGenerator, TakesTheDefaultLanguageWhereAnotherHasFaults) {
    const std::string phrases = MakePhrases("de", "{Ziel}");
    // A phrase with a wrong expression, one whose brace is never closed, and a file that breaks
    // off before the phrase.
    for (const std::string& faulty :
         {Change(phrases, "{Turn left}", "#Nonsense"), Change(phrases, "{Turn left}", "{Links"),
          phrases.substr(0, phrases.find("{Turn left}"))}) {
        folder_.Write("de/resources.xml", faulty);
        settings_ = ParseConfig(folder_.Path("city.xml"), phrases_);
        const auto generator = MakeGenerator();
        const std::string directions = Tell(*generator);
        // Choosing the language still succeeds; its faults come to light only when directions are
        // made. Hence the lines are emptied after this call and the errors expected after the next
        // Tell.
        EXPECT_TRUE(generator->SetLocale({u"de", u""}));
        lines_.Take();
        EXPECT_EQ(Tell(*generator), directions) << faulty;
        EXPECT_TRUE(lines_.TakeErrors().ends_with("\nde cannot be used, so all is told in en-US\n"))
            << faulty;
        EXPECT_TRUE(generator->SetLocale({u"en", u"US"}));
        EXPECT_EQ(Tell(*generator), directions) << faulty;
    }
    // What is wrong with the default one still ends them.
    settings_ = ParseConfig(folder_.Path("city.xml"), folder_.Path("de/resources.xml"));
    // Now the faulty file, as the last round of the loop left it, is itself the default, so there
    // is nothing to fall back on. Both attempts must fail with the same code.
    const auto generator = MakeGenerator();
    StopAt never(0);
    for (const char* attempt : {"first", "second"}) {
        const CXJExceptionI error =
            GetFailure([&] { generator->Generate(town_.GetPath(), tripSettings_, never); });
        EXPECT_EQ(error.code, kXJNotSupported) << attempt;
    }
}

TEST_F(DirGenerator, NeedsNoSummaryButTheOneInUse) {
    const std::string phrases = MakePhrases("en-US", "{Arrive}");
    for (const bool isPlannedOneFaulty : {true, false}) {
        folder_.Write("resources.xml",
                      Change(phrases, isPlannedOneFaulty ? "{A trip}" : "{A route}", "#Nonsense"));
        settings_ = ParseConfig(folder_.Path("city.xml"), phrases_);
        const auto generator = MakeGenerator();
        // Alternates so that a failure with one summary does not spoil the other, and a success
        // does not hide the next failure.
        for (const bool isPlanned : {false, true, false, true}) {
            tripSettings_.hasBreaks = isPlanned;
            // With "{A trip}" broken, only routes with breaks fail and the others still begin with
            // "A route". With "{A route}" broken it is the other way round.
            if (isPlanned == isPlannedOneFaulty)
                EXPECT_THROW(Tell(*generator), CXJExceptionEx);
            else
                EXPECT_TRUE(Tell(*generator).starts_with(isPlanned ? "A trip" : "A route"));
        }
    }
}

TEST_F(DirGenerator, LeavesOutRecognizersWhoseRulesDoNotCompile) {
    const std::string directions = Tell(*MakeGenerator());
    for (const std::string type : {"eRTSimple", "eRTComplex"}) {
        // The rule asks for SIGN_ID, an attribute that this town lacks, so it cannot be compiled.
        const std::string faulty = "<Recognition><Recognizer id=\"Signs\" type=\"" + type +
                                   "\"><Rule>changed(SIGN_ID)</Rule><Param name=\"Origin\" value=\"Sign\"/>"
                                   "</Recognizer>";
        std::string settings = Change(MakeSettings(), "<Recognition>", faulty);
        if (type == "eRTComplex") {
            // What a phrase may name.
            settings = Change(settings, "<Tokens>",
                              "<Tokens><Token id=\"Sign\" type=\"eTTPosition\"><Param name=\"Origin\" "
                              "value=\"Sign\"/></Token>");
            // The phrase names the recognizer that will be left out. The part in parentheses must
            // then vanish from the text, as the directions are expected to equal those of the
            // plain style.
            folder_.Write("resources.xml", MakePhrases("en-US", "{Arrive} ({ by } #Sign(NAME))"));
        }
        settings_ = ParseConfig(folder_.Write("city.xml", settings), phrases_);
        EXPECT_EQ(Tell(*MakeGenerator()), directions) << type;
    }
}

TEST_F(DirGenerator, NamesAllPhrasesThatALanguageLacks) {
    const std::string phrases = MakePhrases("de", "{Ziel}");
    // Renames the ids of two phrases, so their texts remain but nobody finds them. Both must be
    // reported before the language is given up, not just the first.
    folder_.Write("de/resources.xml", Change(Change(phrases, "\"sLeft\"", "\"a\""), "\"sRight\"", "\"b\""));
    settings_ = ParseConfig(folder_.Path("city.xml"), phrases_);
    const auto generator = MakeGenerator();
    EXPECT_TRUE(generator->SetLocale({u"de", u""}));
    lines_.Take();
    EXPECT_TRUE(Tell(*generator).ends_with("Arrive at Home"));
    EXPECT_EQ(lines_.TakeErrors(),
              "sRight: The language de lacks this phrase\n"
              "sLeft: The language de lacks this phrase\n"
              "de: There are no directions without the phrases that are missing\n"
              "de cannot be used, so all is told in en-US\n");
}

TEST_F(DirGenerator, TellsAuthorsWhatIsWrongWithAStyle) {
    // Each case swaps one place of the style for a faulty text and names a line that must be
    // reported. Some faults only leave something out, others end the directions.
    const struct {
        const char* place;
        const char* text;
        const char* complaint;
    } cases[] = {
        {"<Fact id=\"NameChanged\"/>", "<Fact id=\"NameChanged\"/><Fact id=\"NameChange\"/>",
         "NameChange: This fact needs a rule, or attributes that the style lacks"},
        {"<Fact id=\"NameChanged\"/>", "<Fact id=\"NameChanged\"/><Fact id=\"Same\">Not @NameChanged</Fact>",
         "Same: \"@NameChanged\" cannot be used by another fact, in the rule \"Not @NameChanged\""},
        {"<Rule>@NameChanged</Rule>", "", "Turn: The rule is absent"},
        {"<Rule>@NameChanged</Rule>", "<Rule>@NameChanged And @Bends</Rule>",
         "Turn: \"@Bends\" is none of the <Facts>, in the rule \"@NameChanged And @Bends\"\n"
         "Turn: This recognizer is left out, as it lacks facts, attributes or a sound rule"},
        {"<Rule>@NameChanged</Rule>", "<Rule>changed(SIGN_ID)</Rule>",
         "Turn: \"changed(SIGN_ID)\" needs the attribute SIGN_ID, which <Attributes> or the network lacks, "
         "in the rule \"changed(SIGN_ID)\""},
        {"<Recognition>",
         "<Recognition><Recognizer id=\"Way\" type=\"eRTSequence\"><Param name=\"ClassValue\" value=\"4\"/>"
         "<Param name=\"FactClassChange\" value=\"NameChanged\"/></Recognizer>",
         "Way: Nobody knows the ClassValue \"4\""},
        {"<Recognition>",
         "<Recognition><Recognizer id=\"Way\" type=\"eRTSequence\">"
         "<Param name=\"FactClassChange\" value=\"Bends\"/></Recognizer>",
         "Way: There is no fact Bends"},
        {"<Recognition>", "<Recognition><Recognizer id=\"Way\" type=\"eRTSequence\"/>",
         "Way: The parameter FactClassChange is absent"},
        {"type=\"eRTStop\"/>", "type=\"eRTStop\"><Rule>@NameChanged</Rule></Recognizer>",
         "Stop: Nobody reads the rule of a recognizer of this type"},
        {"secondary=\"Turn\"", "secondary=\"Bend\"",
         "Stop and Bend: There is a conflict, but not both of these recognizers"},
        {"recognizerId=\"Turn\"", "recognizerId=\"Bend\"",
         "Bend: There are instructions, but there is no such recognizer"},
        {"<Resource stringId=\"sTurn\"/>", "<Resource key=\"Drive\" stringId=\"sTurn\"/>",
         "Turn: An instruction has no phrase without a key"},
        {"type=\"eITTurn\"", "groupId=\"OtherRoad\" type=\"eITTurn\"",
         "Turn: Nobody reads instructions of the group OtherRoad"},
        {"stringId=\"sTurn\"", "stringId=\"sBend\"", "sBend: The language en-US lacks this phrase"},
        {"<Unit id=\"Mile\"", "<Unit id=\"Yard\"", "Default: The style lacks the length unit Mile"},
        {"<Group id=\"Maneuver\"/>", "", "Default: The style lacks the group \"Maneuver\" or \"Summary\""},
        {"<Attribute name=\"TIME\"/>", "<Attribute name=\"TIEM\"/>",
         "TIEM: This network lacks an attribute of the style"},
    };
    for (const auto& [place, text, complaint] : cases) {
        settings_ = ParseConfig(folder_.Write("city.xml", Change(MakeSettings(), place, text)), phrases_);
        const auto generator = MakeGenerator();
        // Emptied after parsing and construction, so the complaint must come from Generate itself
        // or from the exception it throws.
        lines_.Take();
        StopAt never(0);
        // What ends the directions is told by whoever asked for them.
        try {
            generator->Generate(town_.GetPath(), tripSettings_, never);
        } catch (const CException& caught) {
            // Puts the message of the exception among the collected lines, so both kinds of faults
            // can be checked in the same way.
            ReportError(caught);
        }
        const std::string errors = lines_.TakeErrors();
        // The line break makes the complaint reach the end of its line, while other messages may
        // stand before or after it.
        EXPECT_NE(errors.find(std::string(complaint) + "\n"), std::string::npos) << complaint << "\n"
                                                                                 << errors;
    }
}

TEST_F(DirGenerator, TellsARouteThatGoesNowhere) {
    const auto generator = MakeGenerator();
    // Clears the streets but leaves the stops with their names. The starts then have no road to
    // mention, but the arrivals still name their places.
    town_.GetPath().elements.clear();
    EXPECT_EQ(Tell(*generator), "A route of 0; Start; Arrive at Shop; Start; Arrive at Home");
    // Begins and ends at the same point in the middle of AB. The length is 0 as before, but now
    // there is a street to name.
    town_.Drive("AB", 0.5, 0.5);
    EXPECT_EQ(Tell(*generator), "A route of 0; Start on Main Street; Arrive");
}

}  // namespace
