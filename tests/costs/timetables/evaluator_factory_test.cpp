/*
 * Checks how time-dependent weights are found and evaluated, both from timetable tables with an
 * index and from layered files. The fixture writes the sources into a temporary folder, Domain
 * ties one of them to an attribute, and Open builds a factory over a list of domains and asks it
 * for the evaluator of one weight, level and kind of element. An evaluator takes an element and a
 * time and returns an optional value with its range. Edges count both directions of a street, so
 * street 7 has the edges 14 and 15. Sources, flags and zones must be in place before Open is
 * called.
 */
#include "costs/timetables/evaluator_factory.h"

#include <algorithm>
#include <limits>
#include <random>

#include <gtest/gtest.h>

#include "blockdb/storage/writer/index_writer.h"
#include "blockdb/storage/writer/table_writer.h"
#include "costs/calendar/codes.h"
#include "costs/calendar/moments.h"
#include "framework/object/error.h"
#include "framework/util/little_endian.h"
#include "network/writer/layers_writer.h"
#include "network/writer/timetable_writer.h"
#include "support/damage.h"
#include "support/developer_lines.h"
#include "support/temporary_folder.h"
#include "tables/table_factory.h"

namespace {

using namespace std::chrono;
using Element = STimeDomain::Element;
using writer::TimetableRow;

constexpr uint32_t kStreets = 100;
constexpr double kNoNumber = std::numeric_limits<double>::quiet_NaN();

/// The sources of a dataset's time domains, and a level that asks for them.
class EvaluatorFactory : public testing::Test {
protected:
    void AddTable(const std::string& name, const std::vector<TimetableRow>& rows,
                  const std::string& field = "Value") {
        writer::WriteTimetable(folder_.Native(), name, rows, field);
    }
    void AddFile(const std::string& name, const writer::LayeredLevel& level, bool hasLocalTimes = true) {
        folder_.Write(name, writer::WriteLayeredFile({level}, hasLocalTimes));
    }
    STimeDomain Domain(std::u16string_view attribute, const char* file, Element kind = Element::edge) {
        return {std::u16string(attribute), kind, folder_.Path(file)};
    }
    CTDWeightsEvalI Open(const std::vector<STimeDomain>& domains, std::u16string_view weight,
                         uint32_t level = 0, Element kind = Element::edge) {
        // A deque does not move its elements when it grows at the end, so factories from earlier
        // calls keep their addresses. While zones_ is empty, a null converter is passed on and
        // times are not shifted.
        factories_.emplace_back(domains, cache_);
        return factories_.back().CreateEvaluator(weight, {level, kind, kStreets, weights_, zones_.get()});
    }

    // Members are destroyed in reverse order, so the factories go before the cache they were
    // given, and the folder goes last.
    const TemporaryFolder folder_;
    CBlockCache cache_{1 << 20};
    CNetWeightsCollectionI weights_;
    std::unique_ptr<CTimeZoneConverter> zones_;
    std::deque<CRtEvaluatorFactory> factories_;
};

std::string Show(const CTDWeightsEvalI& evaluator, uint32_t element, const char* moment) {
    const TimeDomainValue answer = evaluator(element, Moment(moment));
    return (answer.value ? std::to_string(static_cast<int>(*answer.value)) : "none") + ", " +
           Text(answer.range);
}

// 1 July 2024 is a Monday.
TEST_F(EvaluatorFactory, FindsTheRowsOfAStreet) {
    // A row has a street, a start, an end, a value and, in one case, a level. Where rows overlap,
    // the first one counts: at 8:00 both 200 and 300 apply and 200 wins. 300 follows at 9:00, and
    // its range begins there, not at 8:00.
    AddTable("times", {{7, At(7), At(9), 200},
                       {8, At(7), At(9), 1, 1},
                       {90, At(20), At(22), 5},
                       {7, At(8), At(10), 300},
                       {7, At(8), At(12) | kExclusion, {}},
                       {9, At(7), At(9), 400},
                       {9, At(25), At(26), 500}});
    const CTDWeightsEvalI time = Open({Domain(u"Time", "times.rdc")}, u"TIME");
    for (const uint32_t edge : {14u, 15u}) {
        EXPECT_EQ(Show(time, edge, "2024-07-01 08:00"), "200, 2024-07-01 07:00 to 2024-07-01 09:00");
        EXPECT_EQ(Show(time, edge, "2024-07-01 09:00"), "300, 2024-07-01 09:00 to 2024-07-01 10:00");
    }
    EXPECT_EQ(Show(time, 180, "2024-07-01 21:00"), "5, 2024-07-01 20:00 to 2024-07-01 22:00");
    EXPECT_EQ(Show(time, 16, "2024-07-01 08:00"), "none, ever to ever") << "another level";
    EXPECT_EQ(Show(time, 18, "2024-07-01 08:00"), "none, ever to ever") << "one row cannot be read";
    EXPECT_EQ(Show(time, 2 * kStreets - 1, "2024-07-01 08:00"), "none, ever to ever");

    const CTDWeightsEvalI upper = Open({Domain(u"Time", "times.rdc")}, u"Time", 1);
    EXPECT_EQ(Show(upper, 16, "2024-07-01 08:00"), "1, 2024-07-01 07:00 to 2024-07-01 09:00");
}

TEST_F(EvaluatorFactory, FindsTheRowsOfAStreetInWholeBlocks) {
    AddTable("times", {{7, At(7), At(9), 200},
                       {8, At(7), At(9), 300},
                       {7, At(8), At(10), 400},
                       {9, At(7), At(9), 500},
                       {8, At(9), At(10), 600}});
    // This replaces the index that AddTable wrote, so it must come after it. The lists now name
    // blocks instead of records: the first three rows are in block 0, the last two in block 1.
    writer::AttributeIndex index = writer::IndexNumbers(0, {});
    index.form.namesRecords = false;
    index.lists = {{7, {0}}, {8, {0, 1}}, {9, {1}}, {10, {1}}};
    folder_.Write("times.idx", writer::WriteAttributeIndex(index));
    const CTDWeightsEvalI time = Open({Domain(u"Time", "times.rdc")}, u"Time");
    EXPECT_EQ(Show(time, 14, "2024-07-01 09:30"), "400, 2024-07-01 09:00 to 2024-07-01 10:00");
    // A block holds rows of several streets, so the street of each row has to be compared: block 0
    // also has 200 for street 7 at this time. Street 10 is listed for block 1 but has no row
    // there, and so no value.
    EXPECT_EQ(Show(time, 16, "2024-07-01 08:00"), "300, 2024-07-01 07:00 to 2024-07-01 09:00");
    EXPECT_EQ(Show(time, 16, "2024-07-01 09:30"), "600, 2024-07-01 09:00 to 2024-07-01 10:00");
    EXPECT_EQ(Show(time, 18, "2024-07-01 08:00"), "500, 2024-07-01 07:00 to 2024-07-01 09:00");
    EXPECT_EQ(Show(time, 20, "2024-07-01 08:00"), "none, ever to ever");
}

TEST_F(EvaluatorFactory, BelievesTheFlagsOfStreets) {
    AddTable("times", {{7, At(7), At(9), 200}, {8, At(7), At(9), 300}, {9, At(7), At(9), 400}});
    // The weight named like the attribute with tdflag added tells which streets have timetables.
    // Streets 8 and 9 do have rows, but a flag of 0 and a missing flag both keep them from being
    // used.
    weights_.AddEdgeWeight({.name = u"Timetdflag", .edge = [](uint32_t street) {
                                return street == 7 ? 1.0 : street == 8 ? 0.0 : kNoNumber;
                            }});
    const CTDWeightsEvalI time = Open({Domain(u"Time", "times.rdc")}, u"Time");
    EXPECT_EQ(time(14, Moment("2024-07-01 08:00")).value, 200);
    EXPECT_EQ(time(16, Moment("2024-07-01 08:00")).value, std::nullopt);
    EXPECT_EQ(time(18, Moment("2024-07-01 08:00")).value, std::nullopt);
}

TEST_F(EvaluatorFactory, ChoosesTheSource) {
    // One table names its value field after the attribute, the other calls it Value; both are
    // understood.
    AddTable("a", {{7, At(7), At(9), 1}}, "Time");
    AddTable("b", {{7, At(7), At(9), 2}});
    AddFile("c.rdt", {.elements = 2 * kStreets, .layers = {{.slice = {}, .numbers = {{14, 3}, {15, 4}}}}});
    // For Time, c.rdt comes first and would give 3, yet the answer is the 1 of table a: tables go
    // before layered files, whatever their place in the list. Table b would give 2 but stands
    // behind a.
    const std::vector<STimeDomain> domains{
        Domain(u"Time", "c.rdt"),      Domain(u"FT_Speed", "c.rdt"), Domain(u"Time", "a.rdc"),
        Domain(u"Time", "b.rdc"),      Domain(u"Length", "b.rdc"),   Domain(u"Time", "b.rdc", Element::turn),
        Domain(u"Other", "missing.x"), Domain(u"TF_Speed", "c.rdt")};
    const auto valueOf = [&](std::u16string_view weight, uint32_t element, Element kind = Element::edge) {
        return Open(domains, weight, 0, kind)(element, Moment("2024-07-01 08:00")).value;
    };
    EXPECT_EQ(valueOf(u"Time", 14), 1) << "tables first, in their order";
    EXPECT_EQ(valueOf(u"Length", 14), 2);
    EXPECT_EQ(valueOf(u"Time", 7, Element::turn), 2) << "turns have no directions";
    EXPECT_EQ(valueOf(u"FT_Speed", 14), 3);
    EXPECT_EQ(valueOf(u"TF_Speed", 15), 4);
    // Unlike a missing .rdc or .rdt file, this source does not make Open throw; there is just no
    // evaluator.
    EXPECT_FALSE(Open(domains, u"Other"));
    EXPECT_FALSE(Open(domains, u"FT_Speed", 1)) << "the file has one level only";
}

TEST_F(EvaluatorFactory, FindsTheSameInTablesAndFiles) {
    constexpr double kFirstMonday = 45474;
    std::mt19937 random(1);
    const auto below = [&](uint32_t limit) { return static_cast<uint32_t>(random() % limit); };
    std::vector<TimetableRow> rows;
    writer::LayeredLevel level{.elements = 2 * kStreets, .elementsPerBlock = 32};
    for (uint32_t number = 1; number <= 300; ++number) {
        const uint32_t street = below(kStreets);
        const uint32_t firstDay = below(5);  // from Monday
        // The days stay within Monday to Friday: a firstDay of 3 leaves below(2), so lastDay is 3
        // or 4. In the same way end is 23 at most.
        const uint32_t lastDay = firstDay + below(5 - firstDay);
        const uint32_t start = below(23);
        const uint32_t end = start + 1 + below(23 - start);
        rows.push_back({street, kEachField | On(kMonday + firstDay) | At(start),
                        On(kMonday + lastDay) | At(end), static_cast<int32_t>(number)});
        // A row covers the same hours on each of its days, but a slice is a single span of time.
        // So a row becomes one weekly layer for each day: Tuesday to Thursday gives three.
        for (uint32_t day = firstDay; day <= lastDay; ++day)
            level.layers.push_back(
                {.slice = {writer::TimeSlice::Kind::periodic, kFirstMonday + day + start / 24.0,
                           kFirstMonday + day + end / 24.0, 7},
                 .numbers = {{2 * street, number}, {2 * street + 1, number}}});
    }
    std::ranges::reverse(level.layers);  // the first row counts, and the last layer
    AddTable("times", rows);
    AddFile("times.rdt", level);

    // A cache of one byte and an ample one must lead to the same answers, so everything is opened
    // anew for each size.
    for (const size_t cacheBytes : {size_t{1}, size_t{1} << 20}) {
        CBlockCache cache(cacheBytes);
        CRtEvaluatorFactory factory({Domain(u"A", "times.rdc"), Domain(u"B", "times.rdt")}, cache);
        const STimedElements edges{0, Element::edge, kStreets, weights_, nullptr};
        const CTDWeightsEvalI table = factory.CreateEvaluator(u"A", edges);
        const CTDWeightsEvalI file = factory.CreateEvaluator(u"B", edges);
        for (int question = 0; question < 2000; ++question) {
            const uint32_t edge = below(2 * kStreets);
            // These are quarter hours of the week after the slices start, so the layers are met in
            // a repetition and not in their first week.
            const local_seconds time = Moment("2024-07-08 00:00") + minutes(15) * below(7 * 24 * 4);
            ASSERT_EQ(table(edge, time).value, file(edge, time).value) << edge << " at " << Text(time);
        }
    }
}

TEST_F(EvaluatorFactory, RefusesATableWithoutItsIndex) {
    AddTable("times", {{7, At(7), At(9), 200}});
    // The index lies beside the table under the same name. Without it Open must throw rather than
    // give an evaluator that finds nothing.
    std::filesystem::remove(folder_.Native() / "times.idx");
    EXPECT_THROW(Open({Domain(u"Time", "times.rdc")}, u"Time"), CXJExceptionEx);
    EXPECT_THROW(Open({Domain(u"Time", "missing.rdc")}, u"Time"), CException);
    EXPECT_THROW(Open({Domain(u"Time", "missing.rdt")}, u"Time"), CException);
}

TEST_F(EvaluatorFactory, SurvivesADamagedIndex) {
    AddTable("times", {{7, At(7), At(9), 200}, {8, At(7), At(9), 300}, {7, At(8), At(10), 400}});
    const std::string sound = folder_.Read("times.idx");
    const auto bytes = std::as_bytes(std::span(sound));
    Sweep({bytes.begin(), bytes.end()}, [&](const std::vector<std::byte>& file) {
        folder_.Write("times.idx", file);
        factories_.clear();
        const CTDWeightsEvalI time = Open({Domain(u"Time", "times.rdc")}, u"Time");
        const local_seconds moment = Moment("2024-07-01 08:00");
        // These are the edges of streets 0 to 9, with and without rows. Damage may change the
        // values, so only the range is checked.
        for (uint32_t edge = 0; edge < 20; ++edge)
            EXPECT_TRUE(time(edge, moment).range.Contains(moment));
    });
}

TEST_F(EvaluatorFactory, TellsOfADamagedLevelButNotOfAMissingOne) {
    AddFile("times.rdt", {.elements = 2 * kStreets});
    std::string file = folder_.Read("times.rdt");
    // The number at byte 12 is the position of the list of levels. The four bytes written there
    // read as 0x7FFFFFFF, lowest byte first, which is far past the end of this small file.
    const size_t levels = LoadLittle<uint32_t>(&file[12]);
    file.replace(levels + 4, 4, "\xFF\xFF\xFF\x7F");  // where the first one starts
    folder_.Write("times.rdt", file);
    for (const uint32_t level : {0, 1}) {
        DeveloperLines lines;
        // Neither level gets an evaluator, so only the reported errors tell the cases apart: a
        // damaged level leaves some, a level that the file does not have leaves none.
        EXPECT_FALSE(Open({Domain(u"Time", "times.rdt")}, u"Time", level));
        EXPECT_EQ(lines.TakeErrors().empty(), level == 1);
    }
}

TEST_F(EvaluatorFactory, AsksForLocalTimesByTheZoneOfTheStreet) {
    writer::Table zones;
    zones.SetBlocks(2, 2);
    zones.AddIntegers("zone_id", {5, 6});
    // Shifts are fractions of a day: 0.25 gives zone 5 six hours, and zone 6 has no shift.
    zones.AddDecimals("shift", {0.25, 0}, 2);
    const auto table = OpenStreetTable(folder_.Write("zones.tgx", writer::WriteTable(zones)));
    // A zone number loses its fraction: 5.9 counts as zone 5, as the six hours of edge 15 show.
    const auto zoneOf = [](uint32_t street) { return street == 7 ? 5.9 : street == 8 ? 6 : kNoNumber; };
    const auto zoneOfTurn = [](uint32_t turn) { return turn == 9 ? 5 : kNoNumber; };
    zones_ = std::make_unique<CTimeZoneConverter>(
        std::make_shared<CTimeZoneReader>(*table),
        CNetWeightInfoI{.name = u"TimeZoneID", .edge = zoneOf, .turn = zoneOfTurn},
        [](uint32_t turn) { return 2 * turn + 1; });
    EXPECT_EQ(zones_->GetShift(Element::edge, 15), hours(6));
    EXPECT_FALSE(zones_->GetShift(Element::edge, 18));
    EXPECT_EQ(zones_->GetShift(Element::turn, 9), hours(6));
    // Turn 7 has no zone of its own, so its first edge, 2 * 7 + 1 = 15, is asked, which lies on
    // street 7. Turn 10 leads to edge 21 on street 10, whose zone is unknown as well.
    EXPECT_EQ(zones_->GetShift(Element::turn, 7), hours(6)) << "that of its first edge";
    EXPECT_FALSE(zones_->GetShift(Element::turn, 10));

    constexpr double kFirstMonday = 45474;
    const writer::TimeSlice firstMorning{writer::TimeSlice::Kind::once, kFirstMonday + 7.0 / 24,
                                         kFirstMonday + 9.0 / 24, 0};
    const writer::LayeredLevel level{
        .elements = 2 * kStreets,
        .layers = {{.slice = firstMorning, .numbers = {{14, 1}, {16, 2}, {18, 3}}}}};
    AddFile("universal.rdt", level, false);
    AddFile("local.rdt", level);
    AddTable("local", {{7, At(7), At(9), 1}, {8, At(7), At(9), 2}, {9, At(7), At(9), 3}});
    // Nobody knows the zones of the edges 18 and 20.
    const struct {
        const char* file;
        uint32_t edge;
        const char* moment;
        const char* expected;
    } cases[]{
        {"universal.rdt", 14, "2024-07-01 08:00", "1, 2024-07-01 07:00 to 2024-07-01 09:00"},
        {"universal.rdt", 18, "2024-07-01 08:00", "3, 2024-07-01 07:00 to 2024-07-01 09:00"},
        {"local.rdt", 14, "2024-07-01 02:00", "1, 2024-07-01 01:00 to 2024-07-01 03:00"},
        {"local.rdt", 14, "2024-07-01 00:00", "none, ever to 2024-07-01 01:00"},
        {"local.rdt", 16, "2024-07-01 08:00", "2, 2024-07-01 07:00 to 2024-07-01 09:00"},
        {"local.rdt", 18, "2024-07-01 08:00", "none, 2024-07-01 08:00 to 2024-07-01 08:00"},
        {"local.rdt", 20, "2024-07-01 08:00", "none, ever to ever"},
        {"local.rdc", 14, "2024-07-01 02:00", "1, 2024-07-01 01:00 to 2024-07-01 03:00"},
        {"local.rdc", 18, "2024-07-01 08:00", "none, 2024-07-01 08:00 to 2024-07-01 08:00"},
        {"local.rdc", 20, "2024-07-01 08:00", "none, ever to ever"},
    };
    // For local sources the time asked for is shifted and the range is shifted back: edge 14 at
    // 2:00 means 8:00 local time, and 7:00 to 9:00 becomes 1:00 to 3:00. The universal file needs
    // no zone, so edge 18 has its value there. In local sources edge 18 gets a range without
    // length, since nobody can tell how long the answer holds. Edge 20 has no numbers in them, so
    // its answer holds in whatever zone it lies.
    for (const auto& [file, edge, moment, expected] : cases)
        EXPECT_EQ(Show(Open({Domain(u"Time", file)}, u"Time"), edge, moment), expected)
            << file << ", edge " << edge;
}

}  // namespace
