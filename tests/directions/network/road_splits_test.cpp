/*
 * Builds small tables of road splits in memory, follows paths through them and compares the
 * OBJECTID found for each path element, where -1 stands for none. MakeSplits turns short lists of
 * stretches into table rows. Follow then binds an evaluator to the path and asks it for the
 * elements in order, and afterwards for the streets beside the path. The tests vary the branch
 * taken, the level, the exact position at which a street is left, and rows that cannot be used.
 */
#include "directions/network/road_splits.h"

#include <gtest/gtest.h>

#include "directions/bench/street_tables.h"

namespace {

using namespace bench;

// Positions run along the record of the street, so from 1 to 0 means driving against it. The level
// is what goes into the FCID column.
struct Stretch {
    int street;
    double from;
    double to;
    int level = 0;
};
struct Split {
    int id;
    std::vector<Stretch> road;  ///< that comes there, and its branches
};

// Gives OBJECTID as column 0 and then four columns for each part, so a value stands in column 1 +
// 4 * part + value. MakeSplits has to fill its rows in the same order, and the tests that spoil a
// cell count on it: column 2 is EdgeFID and column 3 is EdgeFrmPos.
std::vector<std::u16string> GetFields() {
    std::vector<std::u16string> fields{u"OBJECTID"};
    for (const std::u16string part : {u"Edge", u"Branch0", u"Branch1", u"Branch2"})
        for (const std::u16string value : {u"FCID", u"FID", u"FrmPos", u"ToPos"})
            fields.push_back(part + value);
    return fields;
}

template <class Table>
CMyUnkPtr<Table> MakeSplits(const std::vector<Split>& splits) {
    MemoryTable::Rows rows;
    for (const auto& [id, road] : splits) {
        std::vector<CRDataType> row{id};
        for (size_t part = 0; part < 4; ++part) {
            // A split with fewer than four parts still needs a full row, so the missing ones are
            // written as zeros.
            const auto [street, from, to, level] = part < road.size() ? road[part] : Stretch{};
            for (const CRDataType& value : {CRDataType(level), {street}, {from}, {to}})
                row.push_back(value);
        }
        rows.push_back(std::move(row));
    }
    return MakeStreetTable<Table>(GetFields(), std::move(rows));
}

/// The splits of each element, and then of the streets beside the path that lead away, see DriveLetters.
std::vector<int32_t> Follow(CMyUnkPtr<CCommonDatabaseI> table, const CPathI& path, std::string_view beside) {
    CNetworkIDConvertor elements;
    elements.Build(path);
    // Each street begins one of the upper level that has the same number.
    const auto findUpper = [](const SDirNetElement& street) -> std::optional<SDirNetElement> {
        // An upper street has none above it, which ends the search upwards.
        if (street.level > 0) return std::nullopt;
        return SDirNetElement{.isAlong = street.isAlong, .level = 1, .number = street.number, .to = 0.5};
    };
    CRoadSplitAttrEvaluator splits(std::make_shared<CRoadSplitsTableAccess>(u"splits.tgx", std::move(table)),
                                   elements, findUpper, -1);
    // Binding has to come before the first GetLong, as the splits depend on the order in which the
    // streets are driven.
    splits.Bind(path);
    std::vector<int32_t> found;
    for (uint32_t element = 0; element < path.GetElementCount(); ++element)
        found.push_back(splits.GetLong(element));
    // These results follow those of the path, so the expected lists are as long as both strings of
    // letters together.
    if (!beside.empty())
        for (const CPathElementI& other : DriveLetters(beside).elements)
            found.push_back(splits.GetLong(elements.GetIndex(other.street)));
    return found;
}

TEST(RoadSplits, BelongToTheBranchThatIsTaken) {
    // From A into B or C, and against the records of D and E into F, which splits once more.
    const std::vector<Split> splits{{5, {{0, 0, 1}, {1, 0, 1}, {2, 1, 0}}},
                                    {6, {{3, 1, 0}, {4, 1, 0}, {5, 0, 1}}},
                                    {7, {{5, 0, 1}, {6, 0, 1}, {7, 0, 1}, {8, 0, 1}}},
                                    {0, {{8, 0, 1}, {9, 0, 1}}},
                                    {9, {{1, 0, 1, 1}, {2, 0, 1, 1}}}};
    // Capital letters drive along the record and small ones against it. Split 5 leads from A into
    // B along or C against, so "AB" gives 5 to B and to c beside it, but not to C. "AC" takes no
    // branch of it, and then B beside the path has none either. "IJ" meets a split whose number is
    // 0, which counts as none.
    const struct {
        const char* streets;
        const char* beside;
        std::vector<int32_t> splits;
        double from = 0.0;
        double to = 1.0;
    } cases[] = {
        {"AB", "cCE", {-1, 5, 5, -1, -1}},
        {"Ac", "Bb", {-1, 5, 5, -1}},
        {"AC", "B", {-1, -1, -1}},
        {"aB", "c", {-1, -1, -1}},
        {"dFI", "eGH", {-1, 6, 7, 6, 7, 7}},
        {"DF", "", {-1, -1}},
        {"AB", "c", {-1, 5, 5}, 0.25, 0.5},
        {"dF", "", {-1, 6}, 0.25, 0.5},
        {"ABAB", "", {-1, 5, -1, -1}},  // each split counts once
        {"IJ", "", {-1, -1}},
        {"BC", "", {-1, -1}},  // which are other streets on the level of the split
        {"A", "", {-1}},
    };
    for (const auto& [streets, beside, expected, from, to] : cases) {
        const CPathI path = DriveLetters(streets, from, to);
        EXPECT_EQ(Follow(MakeSplits<MemoryTable>(splits), path, beside), expected) << streets;
        EXPECT_EQ(Follow(MakeSplits<IndexedTable>(splits), path, beside), expected) << streets;
    }
    // A path without elements gives an empty list and no failure.
    EXPECT_TRUE(Follow(MakeSplits<MemoryTable>(splits), {}, "").empty());
}

// In the first path, A and B lie on upper A, and F and G on upper C. F therefore gets split 5 on
// entering upper C, G gets none, and D gets 7 on leaving it for a lower street. In the second path
// both 5 and 6 lead into C, and 6 wins as its streets are on the lowest level. D has none there,
// being still on upper C.
TEST(RoadSplits, MayBeListedForStreetsOfUpperLevels) {
    const auto table = MakeSplits<MemoryTable>({{5, {{0, 0, 1, 1}, {2, 0, 1, 1}, {4, 1, 0, 1}}},
                                                {6, {{1, 0, 1}, {2, 0, 1}}},
                                                {7, {{2, 0, 1, 1}, {3, 0, 1}}}});
    EXPECT_EQ(Follow(table, DriveDivided("ABFGD", "AACC-"), "eE"), (std::vector{-1, -1, 5, -1, 7, 5, -1}));
    EXPECT_EQ(Follow(table, DriveDivided("ABCD", "AACC"), ""), (std::vector{-1, -1, 6, -1}))
        << "the lowest level comes first";
}

TEST(RoadSplits, MustEndExactlyWhereTheStreetIsLeft) {
    const auto table = MakeSplits<MemoryTable>({{5, {{0, 0, 0.5}, {1, 0, 1}}}});
    CPathI path = DriveLetters("AB", 0.25);
    path.elements[0].street.to = 0.5;
    EXPECT_EQ(Follow(table, path, ""), (std::vector{-1, 5}));
    // Positions are compared without tolerance, while the start at 0.25 need not match the 0 of
    // the split.
    path.elements[0].street.to = 0.5000001;
    EXPECT_EQ(Follow(table, path, ""), (std::vector{-1, -1}));
}

template <class Table>
void ExpectNoneWithoutAStreet() {
    const auto table = MakeSplits<Table>({{5, {{0, 0, 1}, {1, 0, 1}}}});
    // EdgeFID keeps its type but has no value. Street A has the number 0, so a missing value read
    // as 0 would wrongly match it.
    table->At(0, 0, 2) = CRDataType(CRDataType::INT32);
    EXPECT_EQ(Follow(table, DriveLetters("AB"), ""), (std::vector{-1, -1}));
}

TEST(RoadSplits, NeedAStreetThatComesThere) {
    ExpectNoneWithoutAStreet<MemoryTable>();
    ExpectNoneWithoutAStreet<IndexedTable>();
}

TEST(RoadSplits, AreNoneWhereTheTableCannotBeRead) {
    const std::vector<Split> splits{{5, {{0, 0, 1}, {1, 0, 1}}}};
    const std::vector<int32_t> none{-1, -1, -1};
    const auto damaged = MakeSplits<MemoryTable>(splits);
    damaged->damagedBlock = 0;
    EXPECT_EQ(Follow(damaged, DriveLetters("AB"), "C"), none);
    const auto mistaken = MakeSplits<MemoryTable>(splits);
    // Text in EdgeFrmPos makes the row unreadable as a position. As with the damaged block, the
    // result is -1 throughout and not an exception.
    mistaken->At(0, 0, 3) = CMyString(u"?");
    EXPECT_EQ(Follow(mistaken, DriveLetters("AB"), "C"), none);
}

}  // namespace
