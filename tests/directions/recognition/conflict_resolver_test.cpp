/*
 * Checks how conflicts between recognizers shorten, extend, join, rename or drop the results that
 * meet on a route. A test gives the rules and the results as short texts. The helpers turn these
 * into configured conflicts and places on a row of streets, run the resolver, and write what is
 * left as text again. That form keeps recognizers and places, so tests about the data of a result
 * look into last_, which holds the outcome of the latest run. Each run makes new caches and a new
 * resolver, and no run depends on an earlier one.
 */
#include "directions/recognition/conflict_resolver.h"

#include <regex>
#include <sstream>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"

namespace {

/// Reads "A Merge B = C, C Restrict D within 1; B Absorb D": "=" gives the result, and the conflicts behind a
/// ";" have the next priority.
std::vector<CDirConfigConflictI> ReadConflicts(const std::string& text) {
    // Conflicts keep the order of the text, which matters among those of equal priority.
    std::vector<CDirConfigConflictI> conflicts;
    int32_t priority = 1;
    // The groups are primary, action, secondary, result, distance and separator. "C Restrict D
    // within 1;" gives C, Restrict, D, nothing, 1 and ";".
    const std::regex pattern("(\\w) (\\w+) (\\w)(?: = (\\w))?(?: within (-?\\d))?([,;]?)");
    // The iterator searches for the next match, so the blank behind a separator needs no place in
    // the pattern.
    for (std::sregex_iterator found(text.begin(), text.end(), pattern); found != std::sregex_iterator();
         ++found) {
        const auto get = [&](size_t group) {
            // A group without a match is an empty range. A conflict without "=" therefore gets an
            // empty result, which means that nothing is renamed.
            return std::u16string((*found)[group].first, (*found)[group].second);
        };
        // The reference holds until the next conflict is added, so the rest of this round can
        // still fill it in.
        CDirConfigConflictI& conflict = conflicts.emplace_back(CDirConfigConflictI{
            .primary = get(1), .secondary = get(3), .priority = priority, .result = get(4)});
        // The texts leave out the prefix that the configured names have: "Merge" is read as
        // "eCATMerge". A wrong name fails the test, but does not end the reading.
        EXPECT_TRUE(ReadWord(u"eCAT" + get(2), conflict.action)) << text;
        // Without "within" the distance keeps its default, which sets no limit in these tests.
        if ((*found)[5].matched) conflict.distanceThreshold = std::stod((*found)[5]);
        // Raised after the conflict is stored: in "x, y; z" the first two have priority 1 and the
        // third has 2.
        if ((*found)[6] == ";") ++priority;
    }
    return conflicts;
}

/// Ten streets in a row. All but the first are a mile long.
class ConflictResolverTest : public testing::Test {
protected:
    /// Results by the letter of their recognizer with their places: "A 1-3.5" reaches from the start of
    /// element 1 to the middle of element 3. A place such as 2! is the end of element 2. Those of a later leg
    /// follow a "/".
    std::string Resolve(const std::vector<CDirConfigConflictI>& conflicts, const std::string& text) {
        // The order of the names counts: A to D must get the numbers 0 to 3, since the results
        // below compute theirs from the letter.
        CIdentifiersCache recognizers;
        for (const char16_t* name : {u"A", u"B", u"C", u"D"})
            recognizers.GetNumber(name);
        CIdentifiersCache origins;
        const CConflictResolver resolver(conflicts, town_, recognizers, origins);
        std::vector<CRecognitionResult> results;
        std::istringstream words(text);
        uint32_t leg = 1;
        for (std::string name, place; words >> name;) {
            // A "/" has no place behind it, so it must be handled before the next word is read as
            // one.
            if (name == "/") {
                ++leg;
                continue;
            }
            words >> place;
            std::istringstream ends(place);
            std::string from, to;
            std::getline(ends, from, '-');
            // A single place is both start and end: "B 2" reaches from 2 to 2 and is written as
            // "2-2".
            if (!std::getline(ends, to)) to = from;
            CRecognitionResult& result = results.emplace_back(CRecognitionResult{
                static_cast<uint32_t>(name[0] - 'A'), ReadPlace(from), ReadPlace(to), leg, {}});
            // The angle is the rank of the result in the text, from 1. It shows later from which
            // result the data of a merged one came.
            result.data.Set(DataKey::angle, static_cast<double>(results.size()));
        }
        std::ostringstream resolved;
        // The results are moved into the resolver. What it returns is kept, so that a test can
        // look at more than the text.
        last_ = resolver.Resolve(std::move(results), host_.GetBreaker());
        for (const CRecognitionResult& result : last_)
            resolved << static_cast<char>('A' + result.recognizer) << ' ' << Write(result.start) << '-'
                     << Write(result.end) << ' ';
        return resolved.str();
    }

    static SPathPosition ReadPlace(const std::string& text) {
        // The number is read up to the "!", so "2!" is element 2 with the fraction 1. As a point
        // of the route, that equals the start of element 3.
        if (text.back() == '!') return {static_cast<uint32_t>(std::stoul(text)), 1.0};
        const double place = std::stod(text);
        // The cast cuts off the fraction: 3.5 becomes element 3 and 0.5.
        return {static_cast<uint32_t>(place), place - static_cast<uint32_t>(place)};
    }
    // The reverse of ReadPlace. The start of an element is written without a fraction, and 0.5
    // becomes ".5", which works for tenths.
    static std::string Write(SPathPosition place) {
        std::ostringstream text;
        text << place.element;
        if (place.fraction == 1.0)
            text << '!';
        else if (place.fraction > 0)
            text << '.' << place.fraction * 10;
        return text.str();
    }

    // Ten streets need eleven junctions, a to k, one unit apart.
    static std::map<char, SGeoPoint> MakeRow() {
        std::map<char, SGeoPoint> junctions;
        for (char letter = 'a'; letter <= 'k'; ++letter)
            junctions[letter] = {static_cast<double>(letter - 'a'), 0};
        return junctions;
    }
    static std::vector<bench::Street> MakeStreets() {
        std::vector<bench::Street> streets;
        for (const char* ends : {"ab", "bc", "cd", "de", "ef", "fg", "gh", "hi", "ij", "jk"})
            streets.push_back({.ends = ends});
        streets.front().values[u"LENGTH"] = 3.4;  // sums of miles are rounded behind it
        return streets;
    }

    // The route takes the whole row, so path element 0 is ab and element 9 is jk. Places in the
    // tests must stay within these.
    ConflictResolverTest() { town_.Drive("ab bc cd de ef fg gh hi ij jk"); }

    CW32UICntxNull host_{};
    bench::DrawnNetwork town_{MakeRow(), MakeStreets()};
    // Replaced by each call of Resolve. Tests that read its first element need a conflict that
    // leaves at least one result.
    std::vector<CRecognitionResult> last_{};
};

TEST_F(ConflictResolverTest, ActsAsEachRuleSays) {
    // Many rules have one case that just fits and one that just fails. Restrict drops a B that
    // begins at 3, where A ends, but not one at 3.5. Extend moves the end of A from 3 to 5.5,
    // while a B that ends at 2.5 leaves it alone. Absorb takes a B that ends with A at 3, not one
    // that goes on to 3.5. MergeEnding joins 1-2! and 3-4, because 2! and 3 are the same point.
    const struct {
        const char* action;
        const char* found;
        const char* resolved;
        // The new name goes to the result that the rule changes: for ReplaceSecondary that is B,
        // which becomes C, while A then stays. The three rules that restrict take no new name.
        // Extend renames A even where its end does not move.
        const char* withResult;  ///< when the conflict gives a result of C
    } cases[] = {
        {"RestrictBeginning", "A 1-3 B 1-2", "A 1-3 ", "A 1-3 "},
        {"RestrictBeginning", "A 1-3 B 2", "A 1-3 B 2-2 ", "A 1-3 B 2-2 "},
        {"Restrict", "A 1-3 B 3", "A 1-3 ", "A 1-3 "},
        {"Restrict", "A 1-3 B 3.5", "A 1-3 B 3.5-3.5 ", "A 1-3 B 3.5-3.5 "},
        {"Extend", "A 1-3 B 2-5.5", "A 1-5.5 B 2-5.5 ", "C 1-5.5 B 2-5.5 "},
        {"Extend", "A 1-3 B 2-2.5", "A 1-3 B 2-2.5 ", "C 1-3 B 2-2.5 "},
        {"Merge", "A 1-3 B 2-4", "A 1-4 ", "C 1-4 "},
        {"Merge", "A 1-3 B 3.5-4", "A 1-3 B 3.5-4 ", "A 1-3 B 3.5-4 "},
        {"RestrictContinuation", "A 1-3 B 3", "A 1-3 B 3-3 ", "A 1-3 B 3-3 "},
        {"RestrictContinuation", "A 1-3 B 2.5-4", "A 1-3 ", "A 1-3 "},
        {"Absorb", "A 1-3 B 2-3", "A 1-3 ", "C 1-3 "},
        {"Absorb", "A 1-3 B 2-3.5", "A 1-3 B 2-3.5 ", "A 1-3 B 2-3.5 "},
        {"ReplacePrimary", "A 1-3 B 2-4", "B 2-4 ", "C 2-4 B 2-4 "},
        {"ReplaceSecondary", "A 1-3 B 2-4", "B 2-4 ", "A 1-3 C 2-4 "},
        {"ReplaceSecondary", "A 1-3 B 3.5-4", "A 1-3 B 3.5-4 ", "A 1-3 B 3.5-4 "},
        {"MergeBeginning", "A 1-3 B 1-4", "A 1-4 ", "C 1-4 "},
        {"MergeBeginning", "A 1-3 B 2-4", "A 1-3 B 2-4 ", "A 1-3 B 2-4 "},
        {"MergeEnding", "A 1-2! B 3-4", "A 1-4 ", "C 1-4 "},
        {"MergeEnding", "A 1-3 B 2-4", "A 1-3 B 2-4 ", "A 1-3 B 2-4 "},
    };
    // Each case runs twice with a single conflict, first without a result and then with "= C", so
    // both texts of a row are for the same input.
    for (const auto& [action, found, resolved, withResult] : cases) {
        const std::string conflict = std::string("A ") + action + " B";
        EXPECT_EQ(Resolve(ReadConflicts(conflict), found), resolved) << conflict << ": " << found;
        EXPECT_EQ(Resolve(ReadConflicts(conflict + " = C"), found), withResult) << conflict << ": " << found;
    }
}

TEST_F(ConflictResolverTest, ComparesWhatTouchesOnOneLeg) {
    // A drops a B that begins within it. That decides the cases below by leg, by place and by the
    // order of finding.
    const std::vector<CDirConfigConflictI> restrict {
        {.primary = u"A", .secondary = u"B", .action = ConflictAction::restrict, .priority = 1}};
    // B lies at 2, in the middle of A, and would be dropped if the legs were not compared.
    EXPECT_EQ(Resolve(restrict, "A 1-3 / B 2"), "A 1-3 B 2-2 ") << "on another leg";
    // The B at 9.5 shares its place with A and is dropped. The B at 9 begins before A, so it
    // stays, though it lies on the same street.
    EXPECT_EQ(Resolve(restrict, "B 9 A 9.5 B 9.5"), "B 9-9 A 9.5-9.5 ")
        << "a result that begins earlier on the same element does not hide the others";
    EXPECT_EQ(Resolve(restrict, "B 1 A 1"), "A 1-1 ") << "whichever was found first";
}

TEST_F(ConflictResolverTest, GoesByPriorityAndDistance) {
    CDirConfigConflictI near{.primary = u"A", .secondary = u"B", .action = ConflictAction::restrict};
    // A starts on street 1. For B on street 2 one mile counts, which is within 1.5. For B on
    // street 3 it is two miles, too far.
    near.distanceThreshold = 1.5;
    // A priority of 0 or less switches a conflict off, so B stays although it lies within A.
    for (const int32_t off : {0, -1}) {
        near.priority = off;
        EXPECT_EQ(Resolve({near}, "A 1-5 B 2"), "A 1-5 B 2-2 ");
    }
    // A very high number works as a small one does: the B at 2 is dropped, the one at 3 is out of
    // reach.
    near.priority = 1'000'000'000;
    EXPECT_EQ(Resolve({near}, "A 1-5 B 2 B 3"), "A 1-5 B 3-3 ");

    const CDirConfigConflictI first{
        .primary = u"B", .secondary = u"A", .action = ConflictAction::restrict, .priority = 1};
    near.priority = 2;
    // The conflict listed last has the lower number and goes first, so B drops A. By the order of
    // the list, A would have dropped B.
    EXPECT_EQ(Resolve({near, first}, "A 1 B 1"), "B 1-1 ");
}

TEST_F(ConflictResolverTest, EndsWhenRulesRenameToAndFro) {
    // The first rule makes A a C that reaches to 3, the second names it A again, and then the
    // first would fit once more. The resolver has to stop there instead of going round.
    const std::vector<CDirConfigConflictI> conflicts{
        {.primary = u"A", .secondary = u"B", .action = ConflictAction::extend, .priority = 1, .result = u"C"},
        {.primary = u"C",
         .secondary = u"B",
         .action = ConflictAction::extend,
         .priority = 1,
         .result = u"A"}};
    EXPECT_EQ(Resolve(conflicts, "A 1-2 B 2-3"), "A 1-3 B 2-3 ");
}

/// A style that looked at all conflicts wherever two results meet would need minutes here.
TEST_F(ConflictResolverTest, SettlesThousandsAtOnePlace) {
    constexpr uint32_t kCount = 3000;
    CIdentifiersCache recognizers;
    CIdentifiersCache origins;
    std::vector<CDirConfigConflictI> conflicts;
    std::vector<CRecognitionResult> found;
    // One character for each name. Adding 1 keeps the null character out of them.
    const auto nameOf = [](uint32_t number) { return std::u16string(1, static_cast<char16_t>(number + 1)); };
    for (uint32_t i = 0; i < kCount; ++i) {
        // Each result has a recognizer of its own, and all lie at the start of street 1, so each
        // touches every other.
        found.push_back({recognizers.GetNumber(nameOf(i)), {1, 0.0}, {1, 0.0}, 0, {}});
        // The secondary is the odd number of each pair: for 0 and 1 it is 1, for 2 and 3 it is 3.
        // An even result drops its neighbour, and the rule of an odd one names itself, which does
        // nothing.
        conflicts.push_back({.primary = nameOf(i),
                             .secondary = nameOf(i / 2 * 2 + 1),
                             .action = ConflictAction::restrict,
                             .priority = 1});
    }
    const CConflictResolver resolver(conflicts, town_, recognizers, origins);
    // The 1500 odd results are gone and the 1500 even ones are left.
    EXPECT_EQ(resolver.Resolve(std::move(found), host_.GetBreaker()).size(), kCount / 2);
}

TEST_F(ConflictResolverTest, KeepsTheSecondAngle) {
    // The origin names the place in the data where the angle of B is kept beside that of A.
    CDirConfigConflictI merge{.primary = u"A",
                              .secondary = u"B",
                              .action = ConflictAction::merge,
                              .priority = 1,
                              .result = u"C",
                              .origin = u"Second"};
    Resolve({merge}, "A 1-3 B 2-4");
    EXPECT_EQ(last_[0].data.GetDouble(DataKey::angle), 1.0);
    // "Second" is the first name in the new cache of origins, so its number is 0. B was found
    // second and has the angle 2, and its start on element 2 is noted in secondStart.
    EXPECT_EQ(last_[0].data.GetDouble(DataKey::angle, 0), 2.0);
    EXPECT_EQ(last_[0].data.GetUInt32(DataKey::secondStart, 0), 2u);

    const CDirConfigConflictI again{
        .primary = u"C", .secondary = u"A", .action = ConflictAction::extend, .priority = 2};
    // The A at 4 has the angle 3. C meets it at its own end, and the conflict without an origin
    // must leave the angle kept from B as it is.
    Resolve({merge, again}, "A 1-3 B 2-4 A 4");
    EXPECT_EQ(last_[0].data.GetDouble(DataKey::angle, 0), 2.0) << "another conflict must not lose it";
}

TEST_F(ConflictResolverTest, SettlesOneAfterTheOther) {
    // Rules act one at a time on what the earlier ones left. In "A Restrict C, B Restrict A", A
    // drops C and then falls to B, so B alone remains. When B has the first priority, A is gone
    // before it can drop C, and C stays. A renamed result is compared again under its new name: A
    // and B merge to C 1-4, which then drops a D at 1 that A had already passed.
    const struct {
        const char* conflicts;
        // Places where a bound is tried: B at 3.5 still extends A 1-3 to 4, because it begins on
        // the last street of A, while B at 4 begins on the next one and changes nothing.
        const char* found;
        // Distances are sums of whole streets, from that of A up to the one before B. With A at
        // 1.5, a B at 2.5 is one mile off and a B at 3 is two. A B at 4! counts as on street 4,
        // three miles from street 1, and is within 3. From street 0 to street 1 it is 3.4, so
        // there B stays.
        const char* resolved;
        const char* why;
    } cases[] = {
        {"A Restrict B, B Restrict C", "A 1-3 B 2-4 C 4", "A 1-3 C 4-4 ", "B is gone before it meets C"},
        {"A Restrict C, B Extend C", "A 1-3 B 1-2 C 2-4", "A 1-3 B 1-2 ", "C is gone before B meets it"},
        {"A ReplacePrimary B, A Restrict C", "A 1-4 B 2 C 3", "B 2-2 C 3-3 ", "A is gone before it meets C"},
        {"A Restrict A", "A 1-3 A 2 A 4", "A 1-3 A 4-4 ", "no result meets itself"},

        {"A Restrict C, B Restrict A", "A 1-3 B 1-3 C 2", "B 1-3 ", "A is found first"},
        {"A Restrict C; B Restrict A", "A 1-3 B 1-3 C 2", "B 1-3 ", "A has the first priority"},
        {"B Restrict A; A Restrict C", "A 1-3 B 1-3 C 2", "B 1-3 C 2-2 ", "B has the first priority"},

        {"A Extend B, A Restrict B", "A 1-3 B 2-4", "A 1-4 ", "first the one, then the other"},
        {"A Restrict B, A Extend B", "A 1-3 B 2-4", "A 1-3 ", "there is nothing left to extend to"},
        {"A Extend B, A Restrict C", "A 1-2 B 2-4 C 4", "A 1-4 B 2-4 ", "A now reaches C"},

        {"C Restrict D, A Merge B = C", "D 1 A 1-3 B 2-4", "C 1-4 ", "A meets D again as C"},
        {"A ReplaceSecondary B = C, A Restrict C", "A 1-3 B 2-4", "A 1-3 ", "B has become C"},
        {"A Restrict C, A ReplaceSecondary B = C", "A 1-3 B 2-4", "A 1-3 C 2-4 ", "B becomes C too late"},
        {"A ReplacePrimary B = C, C Restrict D", "A 1-3 B 2-4 D 4", "C 2-4 B 2-4 D 4-4 ",
         "C settles conflicts in the place of A"},
        {"A ReplacePrimary B = C, C RestrictBeginning D", "A 1-3 B 2-4 D 3", "C 1-3 B 2-4 D 3-3 ",
         "the rest of C lies there, too"},

        {"A Restrict B", "B 1! A 2-3", "A 2-3 ", "the end of street 1 is the start of street 2"},
        {"A Extend B", "B 2-4 A 2.5-3", "B 2-4 A 2.5-3 ", "B begins before A"},
        {"A Extend B", "A 1-3 B 3.5-4", "A 1-4 B 3.5-4 ", "B begins on the last street of A"},
        {"A Extend B", "A 1-3 B 4-5", "A 1-3 B 4-5 ", "B begins on another street"},

        {"A Restrict B within 1", "A 1.5-4 B 2.5 B 3", "A 1.5-4 B 3-3 ", "whole streets count"},
        {"A Restrict B within 0", "A 1-4 B 1.5 B 2", "A 1-4 B 2-2 ", "on the same street, none counts"},
        {"A Restrict B within 3", "A 1-6 C 5 B 4!", "A 1-6 C 5-5 ", "B begins on street 4, though after C"},
        {"A Restrict B within 3", "A 0-4 B 1", "A 0-4 B 1-1 ", "the first street is longer"},
        {"A Restrict B within -1", "A 1-5 B 4", "A 1-5 ", "-1 stands for any distance"},
        {"A Restrict B within 0, A Extend B", "A 1-3 B 2-4", "A 1-4 B 2-4 ",
         "only the first needs them near"},
        {"C Restrict D within 1, A Extend B = C within 3", "A 1-5 D 2 B 4", "C 1-5 B 4-4 ",
         "D is near, though B was far"},
    };
    // The distance belongs to a conflict, not to a pair of results: in the last case, B is three
    // miles off and within its limit of 3, then D is one mile off and within its limit of 1.
    for (const auto& [conflicts, found, resolved, why] : cases)
        EXPECT_EQ(Resolve(ReadConflicts(conflicts), found), resolved) << conflicts << ": " << why;
}

TEST_F(ConflictResolverTest, NotesWhereTheRestBegins) {
    // A is kept whole and notes the element on which B begins, here 2, so that its later part can
    // be found. A B at 3.5 begins behind the end of A and leaves no note.
    Resolve(ReadConflicts("A RestrictBeginning B"), "A 1-3 B 2-4");
    EXPECT_EQ(last_[0].data.GetUInt32(DataKey::restrictedBy), 2u);
    EXPECT_EQ(last_[0].data.GetDouble(DataKey::angle), 1.0) << "what A found stays";
    Resolve(ReadConflicts("A RestrictBeginning B"), "A 1-3 B 3.5");
    EXPECT_EQ(last_[0].data.GetUInt32(DataKey::restrictedBy), std::nullopt) << "B begins behind A";
}

}  // namespace
