/*
 * Checks which sign a driver follows from one street to the next. Sign tables are built from rows,
 * and drives are written as letters, one for each street, where a small letter runs the street
 * backwards. The first tests ask the recognizer for the sign followed from street 0, and some ask
 * both a plain and an indexed table, whose answers may differ. The later ones bind a whole path to
 * the evaluator and ask it for the sign at an element.
 */
#include "directions/signs/signpost_recognizer.h"

#include <gtest/gtest.h>

#include "directions/bench/street_tables.h"
#include "directions/signs/sign_attribute.h"

namespace {

using namespace bench;

struct Sign {
    int id;
    int sequence;
    int street;
    double from;
    double to;
    int level = 0;
};

template <class Table>
CSignPostsI MakeSigns(const std::vector<Sign>& signs) {
    MemoryTable::Rows rows;
    // The values have to follow the order of the column names below, so the level goes under
    // EdgeFCID and the street under EdgeFID.
    for (const Sign& sign : signs)
        rows.push_back({sign.id, sign.sequence, sign.level, sign.street, sign.from, sign.to});
    return CSignPostsI(MakeStreetTable<Table>(
        {u"SignPostID", u"Sequence", u"EdgeFCID", u"EdgeFID", u"KTFrmPos", u"KTToPos"}, std::move(rows)));
}

struct Drive {
    const char* streets;
    std::optional<int32_t> sign;         ///< that is followed from the first one
    std::optional<int32_t> indexedSign;  ///< the same for a table with indexes
};

void Check(const std::vector<Sign>& signs, const std::vector<Drive>& drives) {
    CSignpostRecognize plain(MakeSigns<MemoryTable>(signs));
    CSignpostRecognize indexed(MakeSigns<IndexedTable>(signs));
    for (const auto& [streets, sign, indexedSign] : drives) {
        EXPECT_EQ(plain.FindSign(DriveLetters(streets), 0), sign) << streets;
        EXPECT_EQ(indexed.FindSign(DriveLetters(streets), 0), indexedSign) << streets;
    }
}

// Sign 8 points into C backwards, as its positions run from 1 to 0, so Ac follows it and AC
// follows nothing. The first street may be driven either way if the sign covers it whole, as aB
// shows.
TEST(Signposts, AreFollowedStreetByStreet) {
    Check({{7, 1, 0, 0, 1}, {7, 2, 1, 0, 1}, {8, 1, 0, 0, 1}, {8, 2, 2, 1, 0}}, {{"AB", 7, 7},
                                                                                 {"aB", 7, 7},
                                                                                 {"Ab", {}, {}},
                                                                                 {"Ac", 8, 8},
                                                                                 {"AC", {}, {}},
                                                                                 {"AD", {}, {}},
                                                                                 {"A", {}, {}},
                                                                                 {"BA", {}, {}}});
}

TEST(Signposts, MayPointAlongPartsOfStreets) {
    Check({{7, 1, 0, 0.5, 1}, {7, 2, 1, 0, 0.4}, {7, 3, 1, 0.4, 1}, {7, 4, 2, 0, 1}},
          {{"ABC", 7, {}}, {"aBC", {}, {}}, {"AB", 7, {}}, {"ABD", {}, {}}});
    // AB finds 7 in the plain table although C is still to come, while the indexed one wants the
    // sign driven to its end.
    Check({{7, 1, 0, 0, 1}, {7, 2, 1, 0, 1}, {7, 3, 2, 0, 1}, {8, 1, 3, 0, 1}, {8, 2, 1, 0, 1}},
          {{"ABC", 7, 7}, {"ABD", {}, {}}, {"AB", 7, {}}, {"DBA", 8, 8}, {"DB", 8, {}}});
}

// Sequence 0 marks the target, which may come several streets later and be driven either way. The
// search ahead is limited: with one more C in between, B is no longer found.
TEST(Signposts, NameTheirTargetWhereTheyCountFromZero) {
    Check({{7, 1, 0, 0, 1}, {7, 0, 1, 0, 1}},
          {{"AB", 7, 7}, {"Ab", 7, 7}, {"ACCCCCCCCB", 7, 7}, {"ACCCCCCCCCB", {}, {}}, {"AC", {}, {}}});
}

TEST(Signposts, MayHaveDamagedRowsElsewhere) {
    const CSignPostsI signs = MakeSigns<MemoryTable>({{7, 1, 0, 0, 1}, {7, 2, 1, 0, 1}, {8, 1, 2, 0, 1}});
    // Row 2 belongs to sign 8 and column 4 is its KTFrmPos, so a text now stands where a number is
    // needed.
    static_cast<MemoryTable&>(*signs.table).At(0, 2, 4) = CMyString(u"?");
    CSignpostRecognize recognizer(signs);
    EXPECT_EQ(recognizer.FindSign(DriveLetters("AB"), 0), 7);
    EXPECT_THROW(recognizer.FindSign(DriveLetters("CB"), 0), CXJExceptionEx);
}

/// Says that no sign stands at the end of the third street.
class Flags final : public CAttributeEvalI {
    double GetDouble(uint32_t element) override { return element == 2 ? 0 : 1; }
};

TEST(Signposts, BelongToTheStreetBehindThem) {
    CManeuverAttrEvaluator signs(
        MakeSigns<MemoryTable>({{7, 1, 0, 0, 1}, {7, 2, 1, 0, 1}, {8, 1, 1, 0, 1}, {8, 2, 0, 0, 1}}),
        std::make_shared<Flags>(), -1);
    const CPathI path = DriveLetters("ABAB");
    // The second round shows that an evaluator can be bound again after Reset and gives the same
    // answers.
    for (int round = 0; round < 2; ++round) {
        signs.Bind(path);
        // Element 1 is B after A, hence 7, and element 2 is A after B, hence 8. Element 3 would be
        // 7 again, but the flag of element 2 is 0. Nothing lies before element 0, and 4 is past
        // the end.
        const int32_t expected[] = {-1, 7, 8, -1, -1};
        for (uint32_t element = 0; element < std::size(expected); ++element)
            EXPECT_EQ(signs.GetLong(element), expected[element]) << element;
        signs.Reset();
    }
}

TEST(Signposts, MayBeListedForStreetsOfUpperLevels) {
    const CSignPostsI signs = MakeSigns<MemoryTable>({{7, 1, 0, 0, 1, 1},
                                                      {7, 2, 1, 0, 1, 1},
                                                      {8, 1, 1, 0, 1},
                                                      {8, 2, 4, 0, 1},
                                                      {9, 1, 1, 0, 1, 1},
                                                      {9, 2, 5, 0, 1}});
    // The second text names the upper street above each letter. In ABCDF on AABB- the upper A
    // gives way to the upper B before C, hence 7 at element 2, and the upper B leads to F on level
    // 0, hence 9 at element 4.
    const struct {
        const char* streets;
        const char* upper;
        std::vector<int32_t> signs;
    } cases[] = {
        {"ABCDF", "AABB-", {-1, -1, 7, -1, 9}},
        {"ABECF", "AABB-", {-1, -1, 8, -1, 9}},  // which the streets of the lowest level have
        {"ABCDF", "AACC-", {-1, -1, -1, -1, -1}},
    };
    for (const auto& [streets, upper, expected] : cases) {
        const CPathI path = DriveDivided(streets, upper);
        CManeuverAttrEvaluator found(signs, nullptr, -1);
        found.Bind(path);
        for (uint32_t element = 0; element < path.GetElementCount(); ++element)
            EXPECT_EQ(found.GetLong(element), expected[element]) << streets << " on " << upper << element;
    }
}

}  // namespace
