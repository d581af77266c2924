/*
 * Parses directions settings from a temporary folder and checks both what they hold and what
 * developers are told about faults. The tests mostly start from the settings of the writer: Change
 * puts a fault or an addition into the text, Read saves it and calls ParseConfig, and ReadFaulty
 * does so where the file has to be refused. Faults within a style go to the developer lines, which
 * Read empties first and the tests compare with what Tell builds. The last two tests work with
 * CDirLanguagesI and its folders of further languages.
 */
#include <algorithm>

#include <gtest/gtest.h>

#include "directions/settings/config.h"
#include "framework/object/error.h"
#include "network/writer/directions_settings.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"
#include "support/failure.h"
#include "support/in_locale.h"
#include "support/temporary_folder.h"

namespace {

class DirectionsSettings : public testing::Test {
protected:
    CDirConfigI Read(std::string_view settings) {
        // Drops the lines of earlier reads, so what TakeErrors returns afterwards belongs to this
        // one. The same two files are overwritten each time.
        lines_.Take();
        return ParseConfig(folder_.Write("city.xml", settings),
                           folder_.Write("resources.xml", writer::kDirectionsPhrases));
    }
    /// The settings with one text in place of another, wherever it stands.
    static std::string Change(std::string_view place, std::string_view text) {
        std::string settings(writer::kDirectionsSettings);
        size_t start = settings.find(place);
        // A place that is not there would leave the settings as they were, and the test would
        // check nothing.
        EXPECT_NE(start, settings.npos) << place;
        // The search goes on behind the inserted text, so a text that contains its own place is
        // not replaced for ever. Replacing all places also keeps tags paired: a change of the name
        // and closing bracket of Facts reaches both its opening and its closing tag.
        for (; start != settings.npos; start = settings.find(place, start + text.size()))
            settings.replace(start, place.size(), text);
        return settings;
    }
    /// The message of the failure, which has code -19.
    std::string ReadFaulty(std::string_view settings) {
        const CXJExceptionI error = GetFailure([&] { Read(settings); });
        EXPECT_EQ(error.code, kXJInvalidContent) << settings;
        return platform::ToUtf8(error.message);
    }

    /// How the line begins that tells developers of a fault in the settings.
    std::string Tell(const std::string& context, const std::string& message) const {
        // The path in a message names Styles, although the Style elements stand directly below
        // Settings. The context is appended without a separator, so it begins with a slash, or is
        // empty for the style itself.
        return (folder_.Native() / "city.xml").string() + " :/Settings/Styles/Style" + context + ": " +
               message;
    }

    const TemporaryFolder folder_;
    DeveloperLines lines_{};
};

TEST_F(DirectionsSettings, HoldAStyle) {
    CDirConfigI config = Read(writer::kDirectionsSettings);
    const CDirConfigStyleI& style = config.GetDefaultStyle();
    EXPECT_EQ(style.name, u"Default");
    EXPECT_EQ(style.facts.at(0).id, u"NameChanged");
    EXPECT_EQ(style.recognition.at(1).rule, u"@NameChanged");
    EXPECT_EQ(style.recognition.at(0).type, RecognizerType::stop);
    EXPECT_EQ(style.conflictResolver.at(0).action, ConflictAction::restrict);
    const CDirConfigInstructionI& arrive = style.instructions.at(0).instructions.at(1);
    EXPECT_EQ(arrive.type, InstructionType::arrive);
    EXPECT_EQ(arrive.rule, u"checkKey(keyStopInfo,Arrive)");
    EXPECT_EQ(arrive.phrases.at(ResourceKey::general), u"sArrive");

    const CDirConfigTokenI& turn = style.tokens.at(u"TurnWord");
    // Both ends belong to the sector from 20 to 160. An angle outside, such as 161, gives null and
    // does not fall back to the eSSTOther sector, which has to be asked for by its span.
    EXPECT_EQ(turn.FindSector(20.0)->phrase, u"sRight");
    EXPECT_EQ(turn.FindSector(160.0)->phrase, u"sRight");
    EXPECT_EQ(turn.FindSector(161.0), nullptr);
    EXPECT_EQ(turn.FindSector(SectorSpan::other)->phrase, u"sOn");
    EXPECT_EQ(style.formatting.distanceUnits.at(DistanceUnit::kilometer).ratio, 1.60933);
    EXPECT_TRUE(style.formatting.groups.contains(ItemGroup::summary));
    EXPECT_TRUE(style.network.FindAttribute(u"alt_name"));

    const CDirConfigResourceI* phrases = config.languages.GetDefaultLanguage();
    ASSERT_TRUE(phrases);
    // Ids of phrases are case-sensitive: sLeft is found and sleft is not. The braces are part of
    // the text as it is returned.
    EXPECT_EQ(*phrases->GetString(u"sLeft"), u"{Turn left}");
    EXPECT_EQ(phrases->GetString(u"sleft"), nullptr);
}

TEST_F(DirectionsSettings, HoldWhatOnlySomeStylesNeed) {
    // Copied out of the config, because the one that Read returns is gone after this statement.
    const CDirConfigConflictI conflict =
        Read(Change("priority=\"1\"", "priority=\"1\" result=\"Both\" origin=\"Second\""))
            .GetDefaultStyle()
            .conflictResolver.at(0);
    EXPECT_EQ(conflict.result, u"Both");
    EXPECT_EQ(conflict.origin, u"Second");

    // Added in front of the units that are there, so those stay. The two ranges meet at 0.2, and
    // each leaves its other end open by leaving out the attribute.
    const CDirConfigI switched = Read(Change("<Units>", R"(<UnitSwitches><UnitSwitch baseUnit="Mile">
        <Range to="0.2"><Param name="DisplayUnit" value="Foot"/></Range><Range from="0.2"/></UnitSwitch>
        </UnitSwitches><Units><Unit id="Foot" baseUnit="Mile" ratio="5280"/>
        <Unit id="Minute" baseUnit="Second" ratio="60"><Resource key="Plural" stringId="minutes"/></Unit>)"));
    const CDirConfigFormattingI& formatting = switched.GetDefaultStyle().formatting;
    const std::vector<CDirConfigRangeI>& ranges = formatting.unitSwitches.at(DistanceUnit::mile);
    EXPECT_EQ(ranges.at(0).to, 0.2);
    EXPECT_EQ(ranges.at(0).parameters.at(RangeParam::displayUnit), u"Foot");
    EXPECT_EQ(ranges.at(1).from, 0.2);
    EXPECT_EQ(formatting.distanceUnits.at(DistanceUnit::foot).ratio, 5280);
    EXPECT_EQ(formatting.timeUnits.at(TimeUnit::minute).phrases.at(UnitForm::plural), u"minutes");

    // Of the origin source.STREET, just the part behind the dot becomes the source. The mapping is
    // optional, so value() throws if it was not read.
    const CDirConfigI mapped = Read(Change("<Attribute name=\"NAME\"/>", R"(<Attribute name="NAME"
        origin="source.STREET" default="?"><ValueMap><Pair key="St" value="Street"/></ValueMap></Attribute>)"));
    const CDirConfigAttributeI& name = mapped.GetDefaultStyle().network.attributes.at(0);
    EXPECT_EQ(name.source, u"STREET");
    EXPECT_EQ(name.defaultValue, u"?");
    EXPECT_EQ(name.values.value().at(u"St"), u"Street");
}

TEST(RoadClasses, HaveTheNumbersOfDatasets) {
    // Networks hold these numbers, as the rule tests do with ROADGROUP 2 for keluRCHighway, so
    // renumbering the enumeration would change which streets a rule finds.
    for (const auto& [word, number] : {std::pair(u"keluRCUnknown", -1),
                                       {u"keluRCRamp", 0},
                                       {u"keluRCFerry", 1},
                                       {u"keluRCHighway", 2},
                                       {u"keluRCStreet", 3},
                                       {u"keluRCRoundabout", 4},
                                       {u"keluRCMajorRoad", 6}}) {
        // Starts anew for each word, so a failed read cannot pass with the number of the word
        // before.
        RoadClass roadClass{};
        EXPECT_TRUE(ReadWord(word, roadClass));
        EXPECT_EQ(static_cast<int32_t>(roadClass), number);
    }
}

// Each case breaks one thing in the settings. Since the style is dropped, the exception just says
// that no style was found, and the reason is to be had from the developer lines alone.
TEST_F(DirectionsSettings, SayWhatIsWrongWithAStyle) {
    // Equal bounds are refused as well: from 160 to 160 is not less. Words are read strictly, so a
    // blank before eRTSimple is a fault, yet the keys Time and time are one and the same. Turning
    // eSSTOther into eSSTNone gives a second None sector, and the other way round a second Any
    // sector.
    const struct {
        const char* place;
        // Where a case adds an element, the text repeats the tag at its place, so the settings
        // keep their own elements and the added one is at fault.
        const char* text;
        // Compared as the beginning of what is told; a line break at the end makes sure that
        // nothing more follows in the line.
        const char* message;
        const char* context;  ///< below the style
    } kCases[] = {
        {"default=\"yes\"", "default=\"true\"", "Cannot convert value: \"true\".", ""},
        {"Facts>", "Other>", "Required style section is absent.", "/Facts"},
        {"<Facts>", "<Facts/><Facts>", "Section \"Facts\" must be only one.", ""},

        {"<Fact ", "<Other ", "No facts were found.", "/Facts"},
        {"<Fact id=", "<Fact name=", "Attribute \"id\" is absent.", "/Facts/Fact"},
        {"Recognizer", "Other", "No recognizers were found.", "/Recognition"},
        {"eRTSimple", " eRTSimple", "Cannot convert value: \" eRTSimple\".", "/Recognition/Recognizer"},
        {"<Rule>@NameChanged</Rule>", "<Rule/>", "Cannot find text of \"Rule\" element child.",
         "/Recognition/Recognizer"},
        {"<Rule>@NameChanged</Rule>", "<Rule>a</Rule><Rule>b</Rule>", "Rule must be only one.",
         "/Recognition/Recognizer"},
        {"<Rule>@NameChanged</Rule>", "<Param name=\"Threshold\" value=\"1\"/>",
         "Cannot convert value: \"Threshold\".", "/Recognition/Recognizer"},
        {"<Conflict ", "<Other ", "No conflict resolvers were found.", "/ConflictResolver"},
        {"eCATRestrict", "Restrict", "Cannot convert value: \"Restrict\".", "/ConflictResolver/Conflict"},
        {" priority=\"1\"", "",
         "Attribute \"priority\" is absent. The element has primary=\"Stop\" secondary=\"Turn\" "
         "action=\"eCATRestrict\"\n",
         "/ConflictResolver/Conflict"},

        {"Evaluator", "Other", "No evaluators were found.", "/Instructions"},
        {"<Instructions>", "<Instructions><Evaluator recognizerId=\"a\" type=\"eETStop\"/>",
         "No evaluator's instructions were found.", "/Instructions/Evaluator"},
        {"<Rule>checkKey", "<Rule>a</Rule><Rule>checkKey", "Rule must be only one.",
         "/Instructions/Evaluator/Instruction"},
        {"<Resource stringId=\"sTurn\"/>", "", "Must have at least one resource for instruction.",
         "/Instructions/Evaluator/Instruction"},
        {"<Resource stringId=\"sTurn\"/>", "<Resource/>", "Attribute \"stringId\" is absent.",
         "/Instructions/Evaluator/Instruction"},
        {"<Resource stringId=\"sTurn\"/>",
         "<Resource key=\"Time\" stringId=\"a\"/><Resource key=\"time\" stringId=\"b\"/>",
         "Can not have more than one resource with the same 'key'.", "/Instructions/Evaluator/Instruction"},

        {"<Network>", "<Landmarks/><Network>", "No landmarks were found.", "/Landmarks"},
        {"<Network>",
         "<Landmarks><LandmarkRecognizer type=\"eLRTPassage\"><Resource stringId=\"a\"/>"
         "<Resource stringId=\"b\"/></LandmarkRecognizer></Landmarks><Network>",
         "Landmarks stringId must be only one.", "/Landmarks/LandmarkRecognizer"},
        {"<Network>",
         "<Landmarks><LandmarkRecognizer type=\"eLRTPassage\"><Param name=\"Distance\" value=\"1\"/>"
         "</LandmarkRecognizer></Landmarks><Network>",
         "Cannot convert value: \"Distance\".", "/Landmarks/LandmarkRecognizer"},

        {"<Tokens>", "<Tokens><Token id=\"T\" type=\"eTTPosition\"><Resource stringId=\"a\"/></Token>",
         "Token element is not supported. \n", "/Tokens/Token"},
        {"<Tokens>", "<Tokens><Token id=\"T\" type=\"eTTSystem\"><Param name=\"T\"/></Token>",
         "Attribute \"value\" is absent.", "/Tokens/Token/Param"},
        {"<Tokens>",
         "<Tokens><Token id=\"T\" type=\"eTTSystem\"><Resource key=\"0\" stringId=\"a\"/></Token>",
         "Cannot convert value: \"0\".", "/Tokens/Token"},
        {"eSSTOther", "eSSTNone", "\"None\" sector must be only one.", "/Tokens/Token"},
        {"eSSTNone", "eSSTOther", "\"Any\" sector must be only one.", "/Tokens/Token"},
        {"from=\"20\"", "from=\"160\"", "\"from\" value must be less than \"to\".", "/Tokens/Token/Sector"},
        {"from=\"20\"", "from=\"\"", "\"from\" value must be specified.", "/Tokens/Token/Sector"},
        {"to=\"160\"", "to=\"\"", "\"to\" value must be specified.", "/Tokens/Token/Sector"},
        {"<Resource stringId=\"sRight\"/>", "<Resource stringid=\"sRight\"/>",
         "Parameter \"stringId\" is absent. The element has stringid=\"sRight\"\n",
         "/Tokens/Token/Sector/Resource"},
        {"<Resource stringId=\"sRight\"/>", "", "Resource is absent.", "/Tokens/Token/Sector"},
        {"<Resource stringId=\"sRight\"/>", "<Resource stringId=\"a\"/><Resource stringId=\"b\"/>",
         "Resource must be only one.", "/Tokens/Token/Sector"},
        {"<Resource stringId=\"sRight\"/>", "<Resource key=\"R\" stringId=\"a\"/>",
         "Resource must have no key.", "/Tokens/Token/Sector"},
        {"<Tokens>",
         "<Tokens><Token id=\"T\" type=\"eTTSelect\" feedType=\"eTFTElevationCourse\">"
         "<Case value=\"eECUp\"><Resource stringId=\"a\"/></Case>"
         "<Case value=\"eECUp\"><Resource stringId=\"b\"/></Case></Token>",
         "Case must be only one for each value.", "/Tokens/Token"},

        {"Units>", "Other>", "Section \"Units\" is absent.", "/Formatting"},
        {"Groups>", "Other>", "Section \"Groups\" is absent.", "/Formatting"},
        {"<Units>", "<UnitSwitches><UnitSwitch baseUnit=\"Inch\"/></UnitSwitches><Units>",
         "Unsupported units found.", "/Formatting/UnitSwitches/UnitSwitch"},
        {"<Units>",
         "<UnitSwitches><UnitSwitch baseUnit=\"Hour\"><Range to=\"\"/></UnitSwitch></UnitSwitches><Units>",
         "\"to\" value must be specified.", "/Formatting/UnitSwitches/UnitSwitch"},
        {"id=\"Mile\"", "id=\"Inch\"", "Unsupported units found.", "/Formatting/Units/Unit"},
        {"baseUnit=\"Mile\"", "baseUnit=\"Hour\"", "Cannot convert value: \"Hour\".",
         "/Formatting/Units/Unit"},
        {"ratio=\"1\"", "ratio=\"1,5\"", "Invalid ratio value found.", "/Formatting/Units/Unit"},
        {"<Units>",
         "<Units><Unit id=\"Foot\" baseUnit=\"Mile\" ratio=\"5280\">"
         "<Resource key=\"Long\" stringId=\"a\"/></Unit>",
         "Cannot convert value: \"Long\".", "/Formatting/Units/Unit"},

        {"Attributes>", "Other>", "Section \"Attributes\" is absent.", "/Network"},
        {"<Attribute name=\"NAME\"/>",
         "<Attribute name=\"NAME\"><ValueMap><Pair key=\"a\"/></ValueMap></Attribute>",
         "Attribute \"value\" is absent.", "/Network/Attributes/Attribute/ValueMap/Pair"},
        {"</Network>", "<Plugins><Plugin/></Plugins></Network>", "Attribute \"id\" is absent.",
         "/Network/Plugins/Plugin"},
    };
    for (const auto& [place, text, message, context] : kCases) {
        // The only style is lost, and with it everything.
        EXPECT_EQ(ReadFaulty(Change(place, text)), "No styles were found.") << message;
        const std::string errors = lines_.TakeErrors();
        EXPECT_NE(errors.find(Tell(context, message)), std::string::npos) << errors;
    }
}

TEST_F(DirectionsSettings, SayAtOnceWhatIsWrongWithEachSection) {
    // Facts is there but empty, so its message differs from that of the absent sections. Reading
    // goes on after a faulty section, which gives six lines from one read. An empty Tokens and
    // absent Landmarks bring no line.
    ReadFaulty("<Directions><Settings><Style id=\"Own\"><Facts/><Tokens/></Style></Settings></Directions>");
    EXPECT_EQ(lines_.TakeErrors(), Tell("/Facts", "No facts were found.\n") +
                                       Tell("/Recognition", "Required style section is absent.\n") +
                                       Tell("/ConflictResolver", "Required style section is absent.\n") +
                                       Tell("/Instructions", "Required style section is absent.\n") +
                                       Tell("/Formatting", "Required style section is absent.\n") +
                                       Tell("/Network", "Required style section is absent.\n"));
}

// These faults do not cost the style, so Read has to succeed here, where SayWhatIsWrongWithAStyle
// expects an exception.
TEST_F(DirectionsSettings, TellWhatTheyPassOver) {
    // A misspelt key is answered with the keys that fit. The group Stops also has an unknown
    // attribute and a wrong key, but as the group itself is passed over, nothing is told about its
    // content.
    const struct {
        const char* place;
        const char* text;
        // Comes before the message here and after it in SayWhatIsWrongWithAStyle. Both are plain
        // strings, so a swapped pair would still compile.
        const char* context;  ///< below the style
        const char* message;
    } kCases[] = {
        {"<Conflict ", "<Conflct/><Conflict ", "/ConflictResolver", "Nobody reads the element \"Conflct\""},
        {"priority=", "origni=\"a\" priority=", "/ConflictResolver/Conflict",
         "Nobody reads the attribute \"origni\""},
        {"<Fact id=\"NameChanged\"/>", "<Fact id=\"NameChanged\"><Rule/></Fact>",
         "/Facts/Fact \"NameChanged\"", "Nobody reads the element \"Rule\""},
        {"<Tokens>", "<Tokens><Token id=\"Own\" type=\"eTTSystem\"><Token/></Token>", "/Tokens/Token \"Own\"",
         "Nobody reads the element \"Token\""},
        {"<Tokens>", "<Tokens><Token id=\"TurnWord\" type=\"eTTSystem\"/>", "/Tokens",
         "There is more than one Token \"TurnWord\""},
        {"<Recognition>", "<Recognition><Recognizer id=\"Turn\" type=\"eRTStop\"/>", "/Recognition",
         "There is more than one Recognizer \"Turn\""},
        {"<Tokens>",
         "<Tokens><Token id=\"Azimuth\" type=\"eTTSector\" feedType=\"eTFTAzimuth\">"
         "<Sector spanType=\"eSSTOther\"><Resource stringId=\"a\"/></Sector></Token>",
         "/Tokens/Token", "eSSTOther is for turns only"},
        {"priority=\"1\"", "priority=\"l\"", "/ConflictResolver/Conflict", "\"l\" is no number"},
        {"from=\"20\"", "from=\"20,5\"", "/Tokens/Token/Sector", "\"20,5\" is no number"},
        {"<Groups>", "<Groups><Group id=\"Stop\"><Resource key=\"Drvie\" stringId=\"a\"/></Group>",
         "/Formatting/Groups/Group", "Nobody knows the key \"Drvie\", only Drive, Length, "},
        {"<Groups>", "<Groups><Group id=\"Stops\" a=\"b\"><Resource key=\"Drvie\"/></Group>",
         "/Formatting/Groups/Group",
         "Cannot convert value: \"Stops\". These fit: Maneuver, Stop, Summary.\n"},
    };
    const auto check = [&] {
        for (const auto& [place, text, context, message] : kCases) {
            Read(Change(place, text));
            const std::string errors = lines_.TakeErrors();
            // The expected text is a beginning, because some messages go on with a list of what
            // fits. The count below makes sure that the fault is told once and nothing else is.
            EXPECT_TRUE(errors.starts_with(Tell(context, message))) << errors;
            EXPECT_EQ(std::ranges::count(errors, '\n'), 1) << errors;
        }
    };
    // The messages must not depend on the locale: 20,5 is reported even where the comma is a
    // decimal one.
    check();
    InLocale("de_DE", check);  // where a decimal comma can be read
    // Namespace declarations and attributes with a prefix are passed over without a line, although
    // other unknown attributes are reported.
    Read(Change("to=\"160\"", "to=\"160\" xmlns:a=\"b\" a:from=\"c\""));
    EXPECT_EQ(lines_.Take(), "");
}

TEST_F(DirectionsSettings, AreRefusedWithoutOneDefaultStyle) {
    // Marked as default but without sections, so it is dropped and does not count as a second
    // default. It brings the closing tag along, since it takes its place.
    const std::string other = "<Style id=\"Other\" default=\"yes\"/></Settings>";
    const std::string settings(writer::kDirectionsSettings);
    const size_t start = settings.find("<Style");
    // Cuts out the text from the first style to the end of the settings. Put in once more, it
    // gives two whole styles that are both the default.
    const std::string style = settings.substr(start, settings.find("</Settings>") - start);
    // NO is understood although in capitals, so in the first case the style is right and just not
    // the default. The word true, by contrast, cannot be converted and costs the style.
    const struct {
        std::string settings;
        const char* message;
    } cases[] = {
        {Change("default=\"yes\"", "default=\"NO\""), "Default style is absent or not parsed."},
        {Change("<Settings>", "<Settings>" + style), "Default style must be only one."},
        {"<Directions><Settings/></Directions>", "No styles were found."},
        {"<Directions><Other><Settings/></Other></Directions>", "Cannot find child element \"Settings\"."},
        {"<Settings/>", "Cannot find child element \"Directions\"."},
    };
    for (const auto& test : cases)
        EXPECT_EQ(ReadFaulty(test.settings), test.message);
    EXPECT_EQ(Read(Change("</Settings>", other)).styles.size(), 1u) << "a faulty style is none";

    // Called without ReadFaulty, which expects kXJInvalidContent. A settings file that is not
    // there has a code of its own and is named as the source.
    const CXJExceptionI error = GetFailure([&] { ParseConfig(folder_.Path("none.xml"), u""); });
    EXPECT_EQ(error.code, kXJFileNotFound);
    EXPECT_EQ(error.source, folder_.Path("none.xml"));
}

TEST_F(DirectionsSettings, GoOnWithoutWhatIsFaulty) {
    // A case value has to fit the feed type: keluRCRamp is no side of a fork and eECUp no azimuth.
    // Such a case is dropped and its token kept, even when no case is left, as with Course.
    const CDirConfigI config =
        Read(Change("<Tokens>",
                    R"(<Tokens><Token id="Side" type="eTTSelect" feedType="eTFTForkSide">
            <Case value="eCVTForkSideLeft"><Resource stringId="l"/></Case>
            <Case value="keluRCRamp"><Resource stringId="r"/></Case></Token>
           <Token id="Course" type="eTTSelect" feedType="eTFTAzimuth"><Case value="eECUp"/></Token>
           <Token id="Own" type="eTTSystem"><Resource key="BelowThreshold" stringId="a"/>
            <Resource stringId="b"/><Param name="Threshold" value="1"/><Param name="7" value="2"/></Token>)"));
    const CDirConfigStyleI& style = config.GetDefaultStyle();
    const CDirConfigTokenI& side = style.tokens.at(u"Side");
    ASSERT_EQ(side.cases.size(), 1u);
    EXPECT_EQ(side.FindCase(static_cast<int32_t>(ForkSide::left))->phrase, u"l");
    EXPECT_TRUE(style.tokens.at(u"Course").cases.empty());
    const std::string errors = lines_.TakeErrors();
    EXPECT_EQ(std::ranges::count(errors, '\n'), 2) << errors;
    EXPECT_TRUE(errors.ends_with(Tell("/Tokens/Token/Case", "Unsupported case value.\n"))) << errors;
    const CDirConfigTokenI& own = style.tokens.at(u"Own");
    EXPECT_EQ(own.phrases, (std::map<uint32_t, std::u16string>{
                               {0, u"b"}, {static_cast<uint32_t>(TokenResourceKey::belowThreshold), u"a"}}));
    // Names of parameters end up as numbers: Threshold becomes 105, while 7 is taken as it stands.
    // Likewise, a resource without a key is kept under 0.
    EXPECT_EQ(own.parameters, (std::map<uint32_t, std::u16string>{{7, u"2"}, {105, u"1"}}));

    // In a group, a resource without a key is dropped instead, as is one with the unknown key
    // Long, and the unknown group Stops goes as a whole. Keys fit in upper and lower case, so time
    // remains.
    const CDirConfigI grouped =
        Read(Change("<Groups>", R"(<Groups><Group id="Stops"/><Group id="Stop"><Resource stringId="a"/>
            <Resource key="Long" stringId="b"/><Resource key="time" stringId="c"/></Group>)"));
    EXPECT_EQ(grouped.GetDefaultStyle().formatting.groups.at(ItemGroup::stop),
              (std::map<ResourceKey, std::u16string>{{ResourceKey::time, u"c"}}));
}

TEST_F(DirectionsSettings, TakeNumbersAsFarAsTheyCanBeRead) {
    // The replacement can bring several attributes at once or leave distanceThreshold out, which
    // the optional tells apart from an empty one.
    const auto readConflict = [&](const char* numbers) {
        const CDirConfigConflictI conflict =
            Read(Change("priority=\"1\"", numbers)).GetDefaultStyle().conflictResolver.at(0);
        return std::pair(conflict.priority, conflict.distanceThreshold);
    };
    using Numbers = std::pair<int32_t, std::optional<double>>;
    // Blanks in front are skipped and reading stops at the first character that does not belong: 7
    // from 7x, 0 from x. Too large a number ends at INT32_MAX instead of overflowing, and an empty
    // distance is 0.0, unlike a missing one, which has no value.
    EXPECT_EQ(readConflict("priority=\" 7x\""), (Numbers{7, {}}));
    EXPECT_EQ(readConflict("priority=\"x\" distanceThreshold=\"0.5\""), (Numbers{0, 0.5}));
    EXPECT_EQ(readConflict("priority=\"9999999999\" distanceThreshold=\"\""), (Numbers{INT32_MAX, 0.0}));
    // In a German locale the comma counts as the decimal sign, so here the number that is read
    // does depend on the locale.
    InLocale("de_DE", [&] {
        EXPECT_EQ(readConflict("priority=\"1\" distanceThreshold=\"0,5\""), (Numbers{1, 0.5}));
    });
    const CDirConfigI config = Read(Change(
        "</Network>", R"(<Plugins><Plugin id="a"/><Plugin id="b" sensitivity="1.5"/></Plugins></Network>)"));
    EXPECT_EQ(config.GetDefaultStyle().network.plugins.at(0).sensitivity, 0.5);
    EXPECT_EQ(config.GetDefaultStyle().network.plugins.at(1).sensitivity, 1.5);
}

TEST_F(DirectionsSettings, FindLanguagesInFolders) {
    const std::u16string phrases = folder_.Write("resources.xml", writer::kDirectionsPhrases);
    // The id in the file is x, but the language is found by the name of its folder, de. Of two
    // strings with the same id the later one wins, here an empty text, which is not the same as
    // null.
    folder_.Write("de/resources.xml",
                  "<Directions><Language id=\"x\"><Strings><String id=\"a\">1</String><String id=\"a\"/>"
                  "<LookupMapping id=\"m\"><Value key=\"St\">Street</Value><DefaultValue>-</DefaultValue>"
                  "</LookupMapping></Strings></Language></Directions>");
    // This file has no language, yet fr is listed below, since the ids come from the folders. The
    // folder it is left out because it has no resources.xml.
    folder_.Write("fr/resources.xml", "<Directions/>");
    folder_.Write("it/other.xml", "");
    CDirLanguagesI languages(phrases);
    EXPECT_EQ(languages.GetLanguageIds(), (std::vector<std::u16string>{u"de", u"fr", u"en-US"}));
    const CDirConfigResourceI* german = languages.GetLanguageById(u"de");
    ASSERT_TRUE(german);
    EXPECT_EQ(*german->GetString(u"a"), u"");
    // Keys of a mapping fit in upper and lower case, ids of languages do not: DE finds nothing.
    EXPECT_EQ(*german->lookupMappings.at(u"m").Find(u"ST"), u"Street");
    EXPECT_EQ(german->lookupMappings.at(u"m").defaultValue, u"-");
    EXPECT_EQ(languages.GetLanguageById(u"DE"), nullptr);
    EXPECT_EQ(languages.GetLanguageById(u"fr"), nullptr);
    // Each file is read once, a faulty one until it is right.
    for (const char* file : {"de/resources.xml", "fr/resources.xml"})
        folder_.Write(file, "<Directions><Language id=\"new\"/></Directions>");
    EXPECT_EQ(languages.GetLanguageById(u"de")->id, u"x");
    ASSERT_TRUE(languages.GetLanguageById(u"fr"));
    EXPECT_EQ(languages.GetLanguageById(u"fr")->id, u"new");
    EXPECT_TRUE(CDirLanguagesI(folder_.Path("missing.xml")).GetLanguageIds().empty());
}

TEST_F(DirectionsSettings, TellOfLanguagesWithTheIdOfAnother) {
    const std::u16string phrases = folder_.Write("resources.xml", writer::kDirectionsPhrases);
    // The folder en-US clashes with the default language by its name, and its file is passed over.
    // The folder de has a name of its own; its clash lies in the id inside the file, for which
    // GetLanguageById has to read it.
    for (const char* file : {"de/resources.xml", "en-US/resources.xml"})
        folder_.Write(file, "<Directions><Language id=\"en-US\"/></Directions>");
    const auto tell = [&](const char* file, const std::string& message) {
        return (folder_.Native() / file).string() + ": " + message + "\n";
    };
    lines_.Take();
    CDirLanguagesI languages(phrases);
    languages.GetLanguageById(u"de");
    EXPECT_EQ(lines_.TakeErrors(),
              tell("en-US/resources.xml", "Nobody reads this file, as the default language has its id") +
                  tell("de/resources.xml", "Another language has the id \"en-US\", too"));
}

}  // namespace
