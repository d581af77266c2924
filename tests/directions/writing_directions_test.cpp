/*
 * Holds the page for authors against the vocabularies of the code, so that a word added to one of
 * the checked lists fails here until the page tells it. The words are gathered from the condition
 * words, the tables of the listed types and the keyword lists, and then looked up among those the
 * page sets as code. The check runs one way: extra words on the page do no harm.
 */
#include <fstream>
#include <iterator>
#include <regex>
#include <set>

#include <gtest/gtest.h>

#include "directions/phrases/token_lists.h"
#include "directions/phrases/token_origin.h"
#include "directions/rules/conditions.h"
#include "platform/utf8.h"

namespace {

/// The words that the page for authors sets as code.
std::set<std::string> ReadPage() {
    std::ifstream file(WRITING_DIRECTIONS);
    const std::string page(std::istreambuf_iterator<char>(file), {});
    std::set<std::string> words;
    // A line break ends the search for the closing mark, so a stray one cannot swallow the
    // following lines.
    const std::regex code("`([^`\n]+)`");
    const std::regex word("\\w+");
    for (std::sregex_iterator found(page.begin(), page.end(), code), end; found != end; ++found) {
        const std::string text = (*found)[1];
        words.insert(std::sregex_token_iterator(text.begin(), text.end(), word), {});
    }
    return words;
}

template <class... Values>
void AddVocabularies(std::vector<std::u16string_view>& words) {
    // Views are stored, not copies, so the names have to outlive the tables passed in.
    const auto add = [&](const auto& table) {
        for (const auto& word : table)
            words.push_back(word.name);
    };
    (add(GetWords(Values())), ...);
}

TEST(WritingDirections, TellsEveryWord) {
    std::vector<std::u16string_view> words = GetConditionWords();
    AddVocabularies<ResourceKey, InstructionGroup, InstructionType, ManeuverType, RoadClass, SourceType,
                    RecognizerType, RecognizerParam, ConflictAction, EvaluatorType, LandmarkRecognizerType,
                    TokenType, TokenFeed, TokenParam, TokenResourceKey, SectorSpan, ForkSide,
                    LandmarkPosition, DoorTransition, ElevationCourse, DistanceUnit, TimeUnit, RangeParam,
                    UnitForm, ItemGroup, YesNo, STokenOrigin::Place, OriginPosition, OriginElement, DataKey>(
        words);
    const auto add = [&words](TokenKeywords list) {
        for (const STokenKeyword& word : list)
            words.push_back(word.name);
    };
    std::ranges::for_each(GetWordLists(), add);
    add(GetDistanceFormatWords());
    add(GetTimeSpanFormatWords());

    // A page that cannot be opened reads as empty, and then every word fails.
    const std::set<std::string> told = ReadPage();
    for (const std::u16string_view word : words)
        EXPECT_TRUE(told.contains(platform::ToUtf8(word))) << platform::ToUtf8(word);
}

}  // namespace
