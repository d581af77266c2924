#include <gtest/gtest.h>

#include "directions/settings/config.h"
#include "directions/settings/settings_document.h"
#include "framework/object/error.h"
#include "network/writer/directions_settings.h"
#include "platform/utf8.h"
#include "support/temporary_folder.h"

namespace {

class DirectionsSettings : public testing::Test {
protected:
    /// A new file each time, since documents are named in messages.
    CDirConfigI Read(std::string_view settings) {
        const std::u16string path = folder_.Write("city.xml", settings);
        return ParseConfig(parser_, path, folder_.Write("resources.xml", writer::kDirectionsPhrases));
    }
    /// The settings with one text in place of another.
    static std::string Change(std::string_view place, std::string_view text) {
        std::string settings(writer::kDirectionsSettings);
        const size_t start = settings.find(place);
        EXPECT_NE(start, settings.npos) << place;
        return settings.replace(start, place.size(), text);
    }

    const TemporaryFolder folder_;
    CDirConfigDOMParserIm parser_;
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
    EXPECT_EQ(turn.FindSector(20.0)->phrase, u"sRight");
    EXPECT_EQ(turn.FindSector(160.0)->phrase, u"sRight");
    EXPECT_EQ(turn.FindSector(161.0), nullptr);
    EXPECT_EQ(turn.FindSector(SectorSpan::other)->phrase, u"sOn");
    EXPECT_EQ(style.formatting.distanceUnits.at(DistanceUnit::kilometer).ratio, 1.60933);
    EXPECT_TRUE(style.formatting.groups.contains(ItemGroup::summary));
    const std::vector<CNameFields> names = style.network.GetNamesSetup();
    ASSERT_EQ(names.size(), 2u);
    EXPECT_EQ(names[1],
              (CNameFields{u"ALT_NAME", u"BASE_ALT_NAME", u"ALT_NAME_TYPE", u"ALT_NAME_DIRECTION"}));

    const CDirConfigResourceI* phrases = config.languages.GetDefaultLanguage();
    ASSERT_TRUE(phrases);
    EXPECT_TRUE(phrases->isDefault);
    EXPECT_EQ(*phrases->GetString(u"sLeft"), u"{Turn left}");
    EXPECT_EQ(phrases->GetString(u"sleft"), nullptr);
}

TEST_F(DirectionsSettings, SayWhatIsWrong) {
    // All of these lose the only style, and with it everything.
    const struct {
        const char* place;
        const char* text;
        const char* message;
        const char* context;  ///< below the style
    } kCases[] = {
        {"<Fact id=", "<Fact name=", "Attribute \"id\" is absent.", "/Facts/Fact"},
        {"eRTSimple", " eRTSimple", "Cannot convert value: \" eRTSimple\".", "/Recognition/Recognizer"},
        {"<Rule>@NameChanged</Rule>", "<Rule/>", "Cannot find text of \"Rule\" element child.",
         "/Recognition/Recognizer"},
        {"<Rule>@NameChanged</Rule>", "<Rule>a</Rule><Rule>b</Rule>", "Rule must be only one.",
         "/Recognition/Recognizer"},
        {"eCATRestrict", "Restrict", "Cannot convert value: \"Restrict\".", "/ConflictResolver/Conflict"},
        {"<Resource stringId=\"sTurn\"/>", "", "Must have at least one resource for instruction.",
         "/Instructions/Evaluator/Instruction"},
        {"<Resource stringId=\"sTurn\"/>",
         "<Resource key=\"Time\" stringId=\"a\"/><Resource key=\"time\" stringId=\"b\"/>",
         "Can not have more than one resource with the same 'key'.", "/Instructions/Evaluator/Instruction"},
        {"<Formatting>", "<Formatting><Units/>", "Section \"Units\" must be only one.", "/Formatting"},
        {"from=\"20\"", "from=\"160\"", "\"from\" value must be less than \"to\".", "/Tokens/Token/Sector"},
        {"from=\"20\"", "from=\"\"", "\"from\" value must be specified.", "/Tokens/Token/Sector"},
        {"eSSTOther", "eSSTNone", "\"None\" sector must be only one.", "/Tokens/Token"},
        {"ratio=\"1\"", "ratio=\"x\"", "Invalid ratio value found.", "/Formatting/Units/Unit"},
        {"baseUnit=\"Mile\"", "baseUnit=\"Hour\"", "Cannot convert value: \"Hour\".",
         "/Formatting/Units/Unit"},
        {"<Network>", "<Network/><Other>", "Section \"Attributes\" is absent.", "/Network"},
        {"<Facts>", "<Other/><Facts2>", "Required style section is absent.", ""},
    };
    for (const auto& test : kCases) {
        std::string settings = Change(test.place, test.text);
        for (const auto& [element, name] : {std::pair("<Other>", "Network"), {"<Facts2>", "Facts"}})
            if (settings.find(element) != settings.npos) {
                const std::string end = std::string("</") + name + ">";
                settings.replace(settings.find(end), end.size(), std::string("</") + (element + 1));
            }
        CXJExceptionImpl error;
        EXPECT_FALSE(TryRun(&error, [&] { Read(settings); })) << test.message;
        EXPECT_EQ(error.code, kXJInvalidContent);
        EXPECT_EQ(error.message, u"No styles were found.") << test.message;
        ASSERT_EQ(parser_.GetErrors().size(), 2u) << test.message;
        const CDirConfigDOMParserIm::Error& first = parser_.GetErrors()[0];
        EXPECT_EQ(platform::ToUtf8(first.message), test.message);
        EXPECT_TRUE(platform::ToUtf8(first.context)
                        .ends_with(std::string("city.xml :/Settings/Styles/Style") + test.context))
            << platform::ToUtf8(first.context);
    }
    CXJExceptionImpl error;
    EXPECT_FALSE(TryRun(&error, [&] { Read("<Directions/>"); }));
    EXPECT_EQ(error.message, u"Cannot find child element \"Settings\".");
}

TEST_F(DirectionsSettings, GoOnWithoutWhatIsFaulty) {
    const CDirConfigI config =
        Read(Change("<Tokens>",
                    R"(<Tokens><Token id="Side" type="eTTSelect" feedType="eTFTForkSide">
            <Case value="eCVTForkSideLeft"><Resource stringId="l"/></Case>
            <Case value="keluRCRamp"><Resource stringId="r"/></Case></Token>
           <Token id="Own" type="eTTSystem"><Resource key="R" stringId="a"/><Resource stringId="b"/>
            <Param name="Threshold" value="1"/><Param name="7" value="2"/></Token>)"));
    const CDirConfigStyleI& style = config.GetDefaultStyle();
    const CDirConfigTokenI& side = style.tokens.at(u"Side");
    ASSERT_EQ(side.cases.size(), 1u);
    EXPECT_EQ(side.FindCase(static_cast<int32_t>(ForkSide::left))->phrase, u"l");
    const CDirConfigTokenI& own = style.tokens.at(u"Own");
    EXPECT_EQ(own.phrases, (std::map<uint32_t, std::u16string>{{0, u"b"}, {2, u"a"}}));
    EXPECT_EQ(own.parameters, (std::map<uint32_t, std::u16string>{{7, u"2"}, {105, u"1"}}));
    EXPECT_EQ(Read(Change("</Settings>", "<Style id=\"b\"/></Settings>")).styles.size(), 1u);
}

TEST_F(DirectionsSettings, FindLanguagesInFolders) {
    const std::u16string file = folder_.Write("resources.xml", writer::kDirectionsPhrases);
    folder_.Write("de/resources.xml",
                  "<Directions><Language id=\"x\"><Strings><String id=\"a\">1</String><String id=\"a\"/>"
                  "<LookupMapping id=\"m\"><Value key=\"St\">Street</Value><DefaultValue>-</DefaultValue>"
                  "</LookupMapping></Strings></Language></Directions>");
    folder_.Write("fr/resources.xml", "<Directions/>");
    folder_.Write("it/other.xml", "");
    CDirLanguagesI languages(file);
    EXPECT_EQ(languages.GetLanguageIds(), (std::vector<std::u16string>{u"de", u"fr", u"en-US"}));
    const CDirConfigResourceI* german = languages.GetLanguageById(u"de");
    ASSERT_TRUE(german);
    EXPECT_EQ(*german->GetString(u"a"), u"");
    EXPECT_EQ(*german->lookupMappings.at(u"m").Find(u"ST"), u"Street");
    EXPECT_EQ(german->lookupMappings.at(u"m").defaultValue, u"-");
    EXPECT_EQ(languages.GetLanguageById(u"DE"), nullptr);
    EXPECT_EQ(languages.GetLanguageById(u"fr"), nullptr);
    EXPECT_TRUE(CDirLanguagesI(folder_.Path("missing.xml")).GetLanguageIds().empty());
}

}  // namespace
