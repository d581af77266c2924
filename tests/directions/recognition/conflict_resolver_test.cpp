#include "directions/recognition/conflict_resolver.h"

#include <random>
#include <set>
#include <sstream>

#include <gtest/gtest.h>

#include "directions/bench/drawn_network.h"

namespace {

/// Ten streets of a mile in a row.
class ConflictResolverTest : public testing::Test {
protected:
    /// Results by the letter of their recognizer with their places: "A 1-3.5" reaches from the start of
    /// element 1 to the middle of element 3. A place such as 2! is the end of element 2. Those of a later leg
    /// follow a "/".
    std::string Resolve(const std::vector<CDirConfigConflictI>& conflicts, const std::string& text) {
        CIdentifiersCache recognizers;
        for (const char16_t* name : {u"A", u"B", u"C"})
            recognizers.GetNumber(name);
        CIdentifiersCache origins;
        const CConflictResolver resolver(conflicts, town_, recognizers, origins);
        std::vector<CRecognitionResult> results;
        std::istringstream words(text);
        uint32_t leg = 0;
        for (std::string name, place; words >> name;) {
            if (name == "/") {
                ++leg;
                continue;
            }
            words >> place;
            std::istringstream ends(place);
            std::string from, to;
            std::getline(ends, from, '-');
            if (!std::getline(ends, to)) to = from;
            CRecognitionResult& result = results.emplace_back(CRecognitionResult{
                static_cast<uint32_t>(name[0] - 'A'), ReadPlace(from), ReadPlace(to), leg, {}});
            result.data.Set(DataKey::angle, static_cast<double>(results.size()));
        }
        std::ostringstream resolved;
        last_ = resolver.Resolve(std::move(results), host_.GetBreaker());
        for (const CRecognitionResult& result : last_)
            resolved << static_cast<char>('A' + result.recognizer) << ' ' << Write(result.start) << '-'
                     << Write(result.end) << ' ';
        return resolved.str();
    }

    static SPathPosition ReadPlace(const std::string& text) {
        if (text.back() == '!') return {static_cast<uint32_t>(std::stoul(text)), 1.0};
        const double place = std::stod(text);
        return {static_cast<uint32_t>(place), place - static_cast<uint32_t>(place)};
    }
    static std::string Write(SPathPosition place) {
        std::ostringstream text;
        text << place.element;
        if (place.fraction == 1.0)
            text << '!';
        else if (place.fraction > 0)
            text << '.' << place.fraction * 10;
        return text.str();
    }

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
        return streets;
    }

    ConflictResolverTest() { town_.Drive("ab bc cd de ef fg gh hi ij jk"); }

    CW32UICntxNull host_{};
    bench::DrawnNetwork town_{MakeRow(), MakeStreets()};
    std::vector<CRecognitionResult> last_{};
};

TEST_F(ConflictResolverTest, ActsAsEachRuleSays) {
    using enum ConflictAction;
    const struct {
        ConflictAction action;
        const char* found;
        const char* resolved;
        const char* withResult;  ///< when the conflict gives a result of C
    } cases[] = {
        {restrictBeginning, "A 1-3 B 1", "A 1-3 ", "A 1-3 "},
        {restrictBeginning, "A 1-3 B 2", "A 1-3 B 2-2 ", "A 1-3 B 2-2 "},
        {restrict, "A 1-3 B 3", "A 1-3 ", "A 1-3 "},
        {restrict, "A 1-3 B 3.5", "A 1-3 B 3.5-3.5 ", "A 1-3 B 3.5-3.5 "},
        {extend, "A 1-3 B 2-5.5", "A 1-5.5 B 2-5.5 ", "C 1-5.5 B 2-5.5 "},
        {extend, "A 1-3 B 2-2.5", "A 1-3 B 2-2.5 ", "C 1-3 B 2-2.5 "},
        {merge, "A 1-3 B 2-4", "A 1-4 ", "C 1-4 "},
        {restrictContinuation, "A 1-3 B 3", "A 1-3 B 3-3 ", "A 1-3 B 3-3 "},
        {restrictContinuation, "A 1-3 B 2.5", "A 1-3 ", "A 1-3 "},
        {absorb, "A 1-3 B 2-3", "A 1-3 ", "C 1-3 "},
        {absorb, "A 1-3 B 2-3.5", "A 1-3 B 2-3.5 ", "A 1-3 B 2-3.5 "},
        {replacePrimary, "A 1-3 B 2-4", "B 2-4 ", "C 2-4 B 2-4 "},
        {replaceSecondary, "A 1-3 B 2-4", "B 2-4 ", "A 1-3 C 2-4 "},
        {mergeBeginning, "A 1-3 B 1-4", "A 1-4 ", "C 1-4 "},
        {mergeBeginning, "A 1-3 B 2-4", "A 1-3 B 2-4 ", "A 1-3 B 2-4 "},
        {mergeEnding, "A 1-2! B 3-4", "A 1-4 ", "C 1-4 "},
        {mergeEnding, "A 1-3 B 2-4", "A 1-3 B 2-4 ", "A 1-3 B 2-4 "},
    };
    for (const auto& [action, found, resolved, withResult] : cases) {
        CDirConfigConflictI conflict{.primary = u"A", .secondary = u"B", .action = action, .priority = 1};
        const int number = static_cast<int>(action);
        EXPECT_EQ(Resolve({conflict}, found), resolved) << found << " with action " << number;
        conflict.result = std::u16string(u"C");
        EXPECT_EQ(Resolve({conflict}, found), withResult) << found << " with action " << number;
    }
}

TEST_F(ConflictResolverTest, ComparesWhatTouchesOnOneLeg) {
    const std::vector<CDirConfigConflictI> restrict {
        {.primary = u"A", .secondary = u"B", .action = ConflictAction::restrict, .priority = 1}};
    EXPECT_EQ(Resolve(restrict, "A 1-3 / B 2"), "A 1-3 B 2-2 ") << "on another leg";
    EXPECT_EQ(Resolve(restrict, "B 9 A 9.5 B 9.5"), "B 9-9 A 9.5-9.5 ")
        << "a result that begins earlier on the same element does not hide the others";
    EXPECT_EQ(Resolve(restrict, "B 1 A 1"), "A 1-1 ") << "whichever was found first";
}

TEST_F(ConflictResolverTest, GoesByPriorityAndDistance) {
    CDirConfigConflictI near{.primary = u"A", .secondary = u"B", .action = ConflictAction::restrict};
    near.distanceThreshold = 1.5;
    for (const int32_t off : {0, -1}) {
        near.priority = off;
        EXPECT_EQ(Resolve({near}, "A 1-5 B 2"), "A 1-5 B 2-2 ");
    }
    near.priority = 1'000'000'000;
    EXPECT_EQ(Resolve({near}, "A 1-5 B 2 B 3"), "A 1-5 B 3-3 ");

    const CDirConfigConflictI first{
        .primary = u"B", .secondary = u"A", .action = ConflictAction::restrict, .priority = 1};
    near.priority = 2;
    EXPECT_EQ(Resolve({near, first}, "A 1 B 1"), "B 1-1 ");
}

TEST_F(ConflictResolverTest, EndsWhenRulesRenameToAndFro) {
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
    const auto nameOf = [](uint32_t number) { return std::u16string(1, static_cast<char16_t>(number + 1)); };
    for (uint32_t i = 0; i < kCount; ++i) {
        found.push_back({recognizers.GetNumber(nameOf(i)), {1, 0.0}, {1, 0.0}, 0, {}});
        conflicts.push_back({.primary = nameOf(i),
                             .secondary = nameOf(i / 2 * 2 + 1),
                             .action = ConflictAction::restrict,
                             .priority = 1});
    }
    const CConflictResolver resolver(conflicts, town_, recognizers, origins);
    EXPECT_EQ(resolver.Resolve(std::move(found), host_.GetBreaker()).size(), kCount / 2);
}

TEST_F(ConflictResolverTest, KeepsTheSecondAngle) {
    CDirConfigConflictI merge{.primary = u"A",
                              .secondary = u"B",
                              .action = ConflictAction::merge,
                              .priority = 1,
                              .result = u"C",
                              .origin = u"Second"};
    Resolve({merge}, "A 1-3 B 2-4");
    EXPECT_EQ(last_[0].data.GetDouble(DataKey::angle), 1.0);
    EXPECT_EQ(last_[0].data.GetDouble(DataKey::angle, 0), 2.0);
    EXPECT_EQ(last_[0].data.GetUInt32(DataKey::secondStart, 0), 2u);

    const CDirConfigConflictI again{
        .primary = u"C", .secondary = u"A", .action = ConflictAction::extend, .priority = 2};
    Resolve({merge, again}, "A 1-3 B 2-4 A 4");
    EXPECT_EQ(last_[0].data.GetDouble(DataKey::angle, 0), 2.0) << "another conflict must not lose it";
}

constexpr uint32_t kElements = 4;

/// Resolves conflicts as plainly as their rules can be said: every result meets every other one.
class PlainResolver {
public:
    PlainResolver(const std::vector<CDirConfigConflictI>& conflicts, CIdentifiersCache& recognizers,
                  CIdentifiersCache& origins)
        : conflicts_(conflicts), recognizers_(recognizers), origins_(origins) {}

    std::vector<CRecognitionResult> Resolve(const std::vector<CRecognitionResult>& results) {
        std::vector<Record> records;
        for (const CRecognitionResult& result : results)
            records.push_back({result, result.recognizer, result.start, result.end});
        for (int32_t priority = 1; priority <= 3; ++priority)
            for (Record& primary : records) {
                std::set<uint32_t> names{primary.recognizer};
                while (MeetAll(primary, records, priority, names)) {
                }
            }
        std::vector<CRecognitionResult> resolved;
        for (const Record& record : records)
            if (!record.isRemoved) resolved.push_back(record.result);
        return resolved;
    }

private:
    struct Record {
        CRecognitionResult result;
        uint32_t recognizer;
        SPathPosition start;
        SPathPosition end;
        bool isRemoved = false;
    };

    /// True when the primary gets a new name, under which it has to meet them all again.
    bool MeetAll(Record& primary, std::vector<Record>& records, int32_t priority, std::set<uint32_t>& names) {
        for (Record& secondary : records) {
            const bool beginsInside =
                primary.start.IsAtOrBefore(secondary.start) &&
                (secondary.start.element <= primary.end.element || secondary.start.IsSame(primary.end));
            if (&primary == &secondary || !beginsInside || primary.result.leg != secondary.result.leg)
                continue;
            for (const CDirConfigConflictI& conflict : conflicts_)
                if (conflict.priority == priority && !primary.isRemoved && !secondary.isRemoved &&
                    recognizers_.Find(conflict.primary) == primary.recognizer &&
                    recognizers_.Find(conflict.secondary) == secondary.recognizer &&
                    static_cast<double>(secondary.start.element) - primary.start.element <=
                        conflict.distanceThreshold.value_or(kElements))
                    Act(conflict, primary, secondary);
            if (names.insert(primary.recognizer).second) return true;
        }
        return false;
    }

    void Act(const CDirConfigConflictI& conflict, Record& primary, Record& secondary) {
        const bool touches = !primary.end.IsBefore(secondary.start);
        switch (conflict.action) {
            case ConflictAction::restrictBeginning:
                if (primary.start.IsSame(secondary.start)) {
                    secondary.isRemoved = true;
                } else if (touches) {
                    primary.result = {primary.recognizer, primary.start, primary.end, primary.result.leg,
                                      MergeRecognitionData(primary.result.data, {})};
                    primary.result.data.Set(DataKey{8}, secondary.start.element);
                }
                break;
            case ConflictAction::restrict: secondary.isRemoved = touches; break;
            case ConflictAction::extend: Extend(conflict, primary, secondary); break;
            case ConflictAction::merge: Absorb(touches, conflict, primary, secondary); break;
            case ConflictAction::restrictContinuation:
                secondary.isRemoved = secondary.start.IsBefore(primary.end);
                break;
            case ConflictAction::absorb:
                Absorb(primary.start.IsAtOrBefore(secondary.start) && !primary.end.IsBefore(secondary.end),
                       conflict, primary, secondary);
                break;
            case ConflictAction::replacePrimary:
            case ConflictAction::replaceSecondary: {
                if (!touches) break;
                if (conflict.result.empty()) {
                    primary.isRemoved = true;
                    break;
                }
                const CRecognitionResult made{recognizers_.GetNumber(conflict.result), secondary.start,
                                              secondary.end, secondary.result.leg,
                                              Merge(conflict, primary, secondary)};
                Record& replaced = conflict.action == ConflictAction::replacePrimary ? primary : secondary;
                replaced.result = made;
                replaced.recognizer = made.recognizer;
                break;
            }
            case ConflictAction::mergeBeginning:
                Absorb(primary.start.IsSame(secondary.start), conflict, primary, secondary);
                break;
            case ConflictAction::mergeEnding:
                Absorb(primary.end.IsSame(secondary.start), conflict, primary, secondary);
                break;
        }
    }
    void Absorb(bool applies, const CDirConfigConflictI& conflict, Record& primary, Record& secondary) {
        if (!applies) return;
        Extend(conflict, primary, secondary);
        secondary.isRemoved = true;
    }
    void Extend(const CDirConfigConflictI& conflict, Record& primary, const Record& secondary) {
        if (!secondary.end.IsBefore(primary.end)) primary.end = secondary.end;
        if (!conflict.result.empty()) primary.recognizer = recognizers_.GetNumber(conflict.result);
        primary.result = {primary.recognizer, primary.start, primary.end, primary.result.leg,
                          Merge(conflict, primary, secondary)};
    }
    CRecognitionData Merge(const CDirConfigConflictI& conflict, const Record& first, const Record& second) {
        if (conflict.origin.empty()) return MergeRecognitionData(first.result.data, second.result.data);
        const uint32_t group = origins_.GetNumber(conflict.origin);
        CRecognitionData data = MergeRecognitionData(first.result.data, second.result.data, group);
        data.Set(DataKey{18}, second.start.element, group);
        return data;
    }

    const std::vector<CDirConfigConflictI>& conflicts_;
    CIdentifiersCache& recognizers_;
    CIdentifiersCache& origins_;
};

TEST_F(ConflictResolverTest, LeavesWhatItsRulesSay) {
    for (unsigned seed = 0; seed < 20000; ++seed) {
        auto next = [random = std::mt19937(seed)](uint32_t count) mutable {
            return static_cast<uint32_t>(random() % count);
        };
        const auto chooseName = [&] { return std::u16string(1, u"ABCD"[next(4)]); };
        std::vector<CDirConfigConflictI> conflicts(1 + next(5));
        for (CDirConfigConflictI& conflict : conflicts) {
            conflict = {.primary = chooseName(),
                        .secondary = chooseName(),
                        .action = static_cast<ConflictAction>(next(10)),
                        .priority = static_cast<int32_t>(next(5)) - 1};
            if (next(2) == 0) conflict.result = chooseName();
            if (next(3) == 0) conflict.origin = chooseName();
            if (next(4) == 0) conflict.distanceThreshold = next(3);
        }
        std::vector<CRecognitionResult> results(2 + next(5));
        for (CRecognitionResult& result : results) {
            result = {.recognizer = next(4), .start = {next(kElements), next(3) * 0.5}, .leg = next(5) / 4};
            result.end = {result.start.element + next(kElements - result.start.element), next(3) * 0.5};
            if (result.end.IsBefore(result.start)) result.end = result.start;
            result.data.Set(DataKey::angle, next(360));
            if (next(2) == 0) result.data.Set(DataKey::maneuverEnd, next(kElements));
        }
        std::ranges::stable_sort(results, {},
                                 [](const CRecognitionResult& result) { return result.start.element; });

        CIdentifiersCache recognizers;
        CIdentifiersCache origins;
        for (const char16_t* name : {u"A", u"B", u"C", u"D"})
            recognizers.GetNumber(name);
        const CConflictResolver resolver(conflicts, town_, recognizers, origins);
        const auto write = [](const std::vector<CRecognitionResult>& found) {
            std::ostringstream text;
            for (const auto& [recognizer, start, end, leg, data] : found) {
                text << static_cast<char>('A' + recognizer) << ' ' << Write(start) << '-' << Write(end) << '/'
                     << leg;
                for (uint32_t group = 0; group < 5; ++group)
                    for (uint32_t key = 0; key < 40; ++key)
                        if (const auto value = data.GetDouble(DataKey{key}, group - 1))
                            text << ' ' << group << ':' << key << '=' << *value;
                text << '\n';
            }
            return text.str();
        };
        ASSERT_EQ(write(resolver.Resolve(results, host_.GetBreaker())),
                  write(PlainResolver(conflicts, recognizers, origins).Resolve(results)))
            << "seed " << seed << "\n"
            << write(results);
    }
}

}  // namespace
