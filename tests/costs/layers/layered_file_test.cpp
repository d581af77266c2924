/*
 * Writes layered files in memory, reads them back and checks the values, the time ranges that come
 * with them and the refusal of malformed bytes. A level lists layers with a time slice and numbers
 * by element; the last layer that is in force and has a number for the element decides.
 * PlainLayers answers the same questions by a slow, direct search and is the yardstick for random
 * levels. Other tests build small levels by hand for single rules, or change bytes of a written
 * file at known positions.
 */
#include "costs/layers/layered_file.h"

#include <random>

#include <gtest/gtest.h>

#include "costs/calendar/moments.h"
#include "framework/object/error.h"
#include "network/writer/layers_writer.h"
#include "support/damage.h"

namespace {

using namespace std::chrono;
using writer::LayeredLevel;
using writer::TimeLayer;
using writer::TimeSlice;
using writer::WriteLayeredFile;

// Monday, 1 July 2024, 0:00, as files count days.
constexpr double kMonday = 45474;
constexpr double kHour = 1.0 / 24;
constexpr double kWeek = 7;

/// An open file with its bytes.
class LayeredFile {
public:
    explicit LayeredFile(std::vector<std::byte> bytes, size_t cacheBytes = 1 << 20)
        : bytes_(std::move(bytes)),
          cache_(cacheBytes),
          reader_(CCompStream(MakeMemorySource(bytes_)), cache_) {}
    explicit LayeredFile(const LayeredLevel& level, size_t cacheBytes = 1 << 20)
        : LayeredFile(WriteLayeredFile({level}), cacheBytes) {}

    CRdtReader& Reader() { return reader_; }
    TimeDomainValue Evaluate(uint32_t element, local_seconds time) {
        return reader_.GetLevel(0).Evaluate(element, time);
    }
    /// The value, if there is one, and how long it stays.
    std::string Show(uint32_t element, const char* moment) {
        const TimeDomainValue answer = Evaluate(element, Moment(moment));
        return (answer.value ? std::to_string(static_cast<int>(*answer.value)) : "none") + ", " +
               Text(answer.range);
    }

private:
    // Members are built in this order and destroyed in reverse, so reader_ has to stay last: its
    // construction uses bytes_ and cache_.
    std::vector<std::byte> bytes_;
    CBlockCache cache_;
    CRdtReader reader_;
};

TimeSlice Once(double start, double end) {
    return {TimeSlice::Kind::once, kMonday + start, kMonday + end, 0};
}
TimeSlice EachWeek(double start, double end) {
    return {TimeSlice::Kind::periodic, kMonday + start, kMonday + end, kWeek};
}

/// Looks at every occurrence of every layer.
class PlainLayers {
public:
    explicit PlainLayers(const LayeredLevel& level) : level_(level) {}

    // Goes down from the last layer. A number equal to noValue does not end the search but lets
    // the layers below show through. Numbers are stored unsigned but read as signed: 4294967293 is
    // -3, which a scale of 0.5 turns into -1.5.
    std::optional<double> Evaluate(uint32_t element, local_seconds time) const {
        if (element >= level_.elements) return std::nullopt;
        for (size_t layer = level_.layers.size(); layer-- > 0;) {
            if (!IsInForce(level_.layers[layer].slice, time)) continue;
            const std::optional<uint32_t> number = Find(level_.layers[layer], element);
            if (number && *number != level_.noValue) return static_cast<int32_t>(*number) * level_.scale;
        }
        return std::nullopt;
    }

private:
    static bool IsInForce(const TimeSlice& slice, local_seconds time) {
        // Fractions such as 7/24 of a day are not exact in binary, so the result is rounded;
        // cutting it off could put a limit one second early.
        const auto toSeconds = [](double days) {
            return Moment("2024-07-01 00:00") + seconds(std::llround((days - kMonday) * 86400));
        };
        switch (slice.kind) {
            case TimeSlice::Kind::always: return true;
            case TimeSlice::Kind::unheardOf: return false;
            case TimeSlice::Kind::once: return toSeconds(slice.start) <= time && time < toSeconds(slice.end);
            case TimeSlice::Kind::periodic: break;
        }
        // A slice may last longer than its period, so the repetitions are tried in turn until one
        // covers the time: with 3 hours in each hour, 5:30 is still covered by the one begun at
        // 3:00. The period must be above zero, or the loop might not end.
        for (double passed = 0; toSeconds(slice.start + passed) <= time; passed += slice.period)
            if (time < toSeconds(slice.end + passed)) return true;
        return false;
    }
    // The layer's own number hides that of its base, even if it is noValue. The slice of the base
    // plays no part here. The recursion ends because a base has a lower index than its layer.
    std::optional<uint32_t> Find(const TimeLayer& layer, uint32_t element) const {
        const auto own = layer.numbers.find(element);
        if (own != layer.numbers.end()) return own->second;
        return layer.base ? Find(level_.layers[*layer.base], element) : std::nullopt;
    }

    const LayeredLevel& level_;
};

LayeredLevel MakeRandomLevel(std::mt19937& random) {
    const auto below = [&](uint32_t limit) { return static_cast<uint32_t>(random() % limit); };
    LayeredLevel level{.elements = 1 + below(60), .elementsPerBlock = 8 * (1 + below(4)), .scale = 0.5};
    // Numbers run from -5 to 14, so a noValue of 0 to 4 can coincide with some of them.
    level.noValue = below(5);
    // Rounds up to whole blocks: 20 elements in blocks of 8 take 24 places.
    const uint32_t places = (level.elements + level.elementsPerBlock - 1) / level.elementsPerBlock *
                            level.elementsPerBlock;  // of which the last ones may have no element
    const uint32_t layers = below(8);
    for (uint32_t index = 0; index < layers; ++index) {
        TimeLayer layer{.slice = {.kind = static_cast<TimeSlice::Kind>(below(4))}, .numbers = {}};
        layer.slice.start = kMonday + below(4 * 24 * 14) * kHour / 4;
        layer.slice.end = layer.slice.start + below(4 * 24 * 3) * kHour / 4;
        layer.slice.period = (1 + below(3 * 24)) * kHour;
        layer.usesGroups = below(2);
        if (index > 0 && below(2)) layer.base = below(index);
        const uint32_t share = 1 + below(4);
        const uint32_t end = below(2) ? level.elements : places;
        // A layer with a base gets numbers only for elements that the base lists itself.
        for (uint32_t element = 0; element < end; ++element)
            if ((!layer.base || level.layers[*layer.base].numbers.contains(element)) && below(share) == 0)
                layer.numbers[element] = below(20) - 5;
        level.layers.push_back(std::move(layer));
    }
    return level;
}

TEST(LayeredFile, AgreesWithAPlainLookAtAllLayers) {
    for (uint32_t seed = 0; seed < 1000; ++seed) {
        std::mt19937 random(seed);
        const LayeredLevel level = MakeRandomLevel(random);
        const PlainLayers plain(level);
        // Odd seeds get a cache of 100 bytes, since the size of the cache must not change an
        // answer.
        LayeredFile file(level, seed % 2 ? 100 : 1 << 20);
        for (int question = 0; question < 100; ++question) {
            const auto element = static_cast<uint32_t>(random() % (level.elements + 2));
            const local_seconds time = Moment("2024-06-30 00:00") + minutes(5) * (random() % (12 * 24 * 20));
            SCOPED_TRACE(std::to_string(seed) + ": element " + std::to_string(element) + " at " + Text(time));
            const TimeDomainValue answer = file.Evaluate(element, time);
            ASSERT_TRUE(answer.range.Contains(time)) << Text(answer.range);
            ASSERT_EQ(answer.value, plain.Evaluate(element, time));
            // The value must be the same at both ends of its range, where the end itself is
            // excluded. Ends 100 days away or more are passed over, as a range may be open and
            // PlainLayers would step there period by period.
            for (const local_seconds same : {answer.range.from, answer.range.to - seconds(1)})
                if (time - days(100) < same && same < time + days(100)) {
                    ASSERT_EQ(answer.value, plain.Evaluate(element, same)) << Text(answer.range);
                }
        }
    }
}

TEST(LayeredFile, TellsHowLongAValueStays) {
    LayeredLevel level{.elements = 20};
    level.layers = {{.slice = {}, .numbers = {{3, 1}, {4, 1}}},
                    {.slice = EachWeek(7 * kHour, 9 * kHour), .numbers = {{3, 2}}},
                    {.slice = Once(8 * kHour, 10 * kHour), .numbers = {{3, 3}}}};
    LayeredFile file(level);
    EXPECT_EQ(file.Show(0, "2024-07-01 08:00"), "none, ever to ever");
    EXPECT_EQ(file.Show(20, "2024-07-01 08:00"), "none, ever to ever") << "no such element";
    EXPECT_EQ(file.Show(3, "2024-06-24 08:00"), "1, ever to 2024-07-01 07:00");
    EXPECT_EQ(file.Show(3, "2024-07-01 07:59"), "2, 2024-07-01 07:00 to 2024-07-01 08:00");
    // The top layer lasts until 10:00, but the range stops at 9:00, where the weekly layer below
    // it ends. A range promises that the value stays, not that it changes at the limits.
    EXPECT_EQ(file.Show(3, "2024-07-01 08:00"), "3, 2024-07-01 08:00 to 2024-07-01 09:00");
    // Element 4 has no number in the two upper layers, yet their limits cut its range too.
    EXPECT_EQ(file.Show(4, "2024-07-01 08:00"), "1, 2024-07-01 08:00 to 2024-07-01 09:00");
    EXPECT_EQ(file.Show(3, "2024-07-08 08:00"), "2, 2024-07-08 07:00 to 2024-07-08 09:00");
}

TEST(LayeredFile, HoldsAWeekBeforeItsFirstOne) {
    LayeredLevel level{.elements = 1, .isSequence = true};
    for (uint32_t day = 0; day < 7; ++day)
        level.layers.push_back({.slice = EachWeek(day, day + 1), .numbers = {{0, day}}});
    EXPECT_EQ(LayeredFile(level).Show(0, "2024-07-24 12:00"), "2, 2024-07-24 00:00 to 2024-07-25 00:00");
    // The sequence starts on 1 July but also holds in the week before, so Sunday, 30 June, gets
    // the 6 of the last layer. One more week back there is nothing.
    EXPECT_EQ(LayeredFile(level).Show(0, "2024-06-30 12:00"), "6, 2024-06-30 00:00 to 2024-07-01 00:00");
    EXPECT_EQ(LayeredFile(level).Show(0, "2024-06-23 12:00"), "none, ever to 2024-06-24 00:00");

    level.layers.pop_back();
    EXPECT_EQ(LayeredFile(level).Show(0, "2024-06-26 12:00"), "none, ever to 2024-07-01 00:00")
        << "only layers that fill the week";
}

TEST(LayeredFile, BeginsAnewWithinTheWeek) {
    LayeredLevel level{.elements = 1, .isSequence = true};
    // The 24 layers fill only Monday, each with a weekly period. Being a sequence of equal lengths
    // without gaps, they start again when the last one ends, so 8:30 on a Wednesday gives 8 as
    // well.
    for (uint32_t hour = 0; hour < 24; ++hour)
        level.layers.push_back({.slice = EachWeek(hour * kHour, (hour + 1) * kHour), .numbers = {{0, hour}}});
    for (const char* day : {"2024-06-24", "2024-07-01", "2024-07-03", "2024-07-10"})
        EXPECT_EQ(LayeredFile(level).Show(0, (day + std::string(" 08:30")).c_str()),
                  "8, " + std::string(day) + " 08:00 to " + day + " 09:00");

    // Layers of other lengths hold when they say, and so does a single one.
    const std::string onlyOnMonday = "none, 2024-07-01 09:00 to 2024-07-08 07:00";
    level.layers = {{.slice = EachWeek(7 * kHour, 9 * kHour), .numbers = {{0, 1}}}};
    EXPECT_EQ(LayeredFile(level).Show(0, "2024-07-03 08:30"), onlyOnMonday);
    level.layers = {{.slice = EachWeek(7 * kHour, 7.5 * kHour), .numbers = {{0, 1}}},
                    {.slice = EachWeek(7.5 * kHour, 9 * kHour), .numbers = {{0, 2}}}};
    EXPECT_EQ(LayeredFile(level).Show(0, "2024-07-03 08:30"), onlyOnMonday);
}

TEST(LayeredFile, IsRefusedWhenMalformed) {
    const std::vector<std::byte> sound = WriteLayeredFile({{.elements = 8}});
    EXPECT_EQ(LayeredFile(sound).Reader().GetLevelCount(), 1u);
    EXPECT_TRUE(LayeredFile(sound).Reader().HasLocalTimes());
    EXPECT_THROW(LayeredFile(sound).Reader().GetLevel(1), CXJExceptionEx);

    const auto changed = [&](size_t byte, int value) {
        std::vector<std::byte> file = sound;
        file[byte] = static_cast<std::byte>(value);
        return file;
    };
    // Signature, version and flags are examined on opening, so the constructor alone has to throw.
    // A level that does not exist is noticed only when it is asked for.
    EXPECT_THROW(LayeredFile(changed(0, 'X')), CArchiveException);
    EXPECT_THROW(LayeredFile(changed(4, 1)), CArchiveException) << "version";
    EXPECT_THROW(LayeredFile(changed(16, 1)), CNotSupportedException) << "flags";
    EXPECT_FALSE(LayeredFile(changed(16, 2)).Reader().HasLocalTimes());
}

TEST(LayeredFile, IsRefusedWhenItLeadsInCircles) {
    std::vector<std::byte> bytes =
        WriteLayeredFile({{.elements = 8, .layers = {{.slice = {}, .numbers = {{3, 1}}}}}});
    // The result refers into bytes, which must not be resized while nextPart is in use.
    // LayeredFile takes a copy, so a change here reaches only files opened afterwards.
    const auto number = [&](size_t position) -> uint32_t& {
        return *reinterpret_cast<uint32_t*>(&bytes[position]);
    };
    constexpr uint32_t kFirstBlock = 20;
    uint32_t& nextPart = number(kFirstBlock + 8);
    // The block now names itself as its next part, which must be noticed while an element is
    // looked up. 0xFFFFFFFF ends the chain and makes the file readable again.
    nextPart = kFirstBlock;
    EXPECT_THROW(LayeredFile(bytes).Evaluate(3, {}), CArchiveException);
    nextPart = 0xFFFFFFFF;
    EXPECT_EQ(LayeredFile(bytes).Evaluate(3, {}).value, 1);

    // The last four bytes hold the position of the only level, and the level holds that of its
    // first layer. That layer is then made to lead to itself, which GetLevel must refuse.
    const uint32_t level = number(bytes.size() - 4);
    const uint32_t firstLayer = number(level + 24);
    number(firstLayer + 12) = firstLayer;
    EXPECT_THROW(LayeredFile(bytes).Reader().GetLevel(0), CArchiveException);
}

// A layer without numbers needs no list of its blocks, and a level without elements no bits.
TEST(LayeredFile, MayHaveEmptyLayersAndLevels) {
    LayeredLevel level{.elements = 20};
    level.layers = {{.slice = {}, .numbers = {{3, 1}}}, {.slice = {}, .numbers = {}}};
    EXPECT_EQ(LayeredFile(level).Evaluate(3, {}).value, 1);
    EXPECT_EQ(LayeredFile(LayeredLevel()).Evaluate(3, {}).value, std::nullopt);
}

TEST(LayeredFile, HasNoMoreNumbersThanPlaces) {
    LayeredLevel level{.elements = 5, .elementsPerBlock = 8};
    level.layers = {{.slice = {}, .numbers = {{4, 1}}}, {.slice = Once(0, 1), .numbers = {{3, 1}}}};
    std::vector<std::byte> bytes = WriteLayeredFile({level});
    constexpr size_t kCountOfFirstBlock = 24;
    // Five elements still take a block of 8 places. A count of 8 fits the block, and element 4
    // keeps its value; a count of 9 cannot fit.
    bytes[kCountOfFirstBlock] = std::byte{8};
    EXPECT_EQ(LayeredFile(bytes).Evaluate(4, {}).value, 1);
    bytes[kCountOfFirstBlock] = std::byte{9};
    EXPECT_THROW(LayeredFile(bytes).Evaluate(4, {}), CArchiveException);
}

TEST(LayeredFile, SurvivesDamage) {
    LayeredLevel level{.elements = 20};
    level.layers = {{.slice = {}, .numbers = {{3, 1}, {4, 7}, {17, 5}}},
                    {.slice = EachWeek(0, 1), .numbers = {{3, 2}, {17, 6}}, .base = 0},
                    {.slice = Once(0, 1), .numbers = {{3, 4}}, .usesGroups = true}};
    Sweep(WriteLayeredFile({level}), [](const std::vector<std::byte>& bytes) {
        LayeredFile file(bytes);
        // The moments fall before both timed layers, into both, and into the weekly one alone.
        // Damage may change a value, but a range that is returned must contain the moment asked
        // for.
        for (uint32_t element = 0; element < 24; ++element)
            for (const char* moment : {"2024-06-30 12:00", "2024-07-01 12:00", "2024-07-08 12:00"})
                TryRun([&] {
                    const TimeDomainValue answer = file.Evaluate(element, Moment(moment));
                    EXPECT_TRUE(answer.range.Contains(Moment(moment)));
                });
    });
}

}  // namespace
