/*
 * Checks which landmarks CLandmarksCache finds for each element of a path, at which position and
 * with which preposition. MakeLandmarks builds a table from short rows, and Find binds a cache to
 * a path and writes all lists as one text to compare. Letters stand for streets, A for street 0,
 * and a small letter drives the street backwards. The tests go from landmarks at the end of a
 * street to those passed along it, then to prepositions, streets of upper levels and tables with
 * bad values.
 */
#include "directions/network/path_landmarks.h"

#include <sstream>

#include <gtest/gtest.h>

#include "directions/bench/street_tables.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"

namespace {

using namespace bench;

struct Row {
    const char16_t* type;
    const char16_t* text;
    int street;
    double from;
    double to;
    int association = 0;
    int importance = 0;
    int level = 0;
};

CMyUnkPtr<MemoryTable> MakeLandmarks(const std::vector<Row>& landmarks) {
    MemoryTable::Rows rows;
    // The text goes into both the name and the preposition column, so one field of Row serves
    // either kind. Tests that change cells count these columns from 0: importance is 2 and the
    // street is 6.
    for (const Row& row : landmarks)
        rows.push_back({CMyString(row.type), row.association, row.importance, CMyString(row.text),
                        CMyString(row.text), row.level, row.street, row.from, row.to});
    return MakeStreetTable<MemoryTable>(
        {u"LMType", u"AssociationID", u"CalcImportance", u"Name0", u"PrepositionCode", u"EdgeFCID",
         u"EdgeFID", u"EdgeFrmPos", u"EdgeToPos"},
        std::move(rows));
}

/// The landmarks of each element: "1: Mill 0.5 behind@2, Inn 1; 3: Mill 0".
std::string Find(const std::vector<CMyUnkPtr<MemoryTable>>& tables, LandmarkRecognizerType type,
                 const CPathI& path) {
    std::vector<CLandmarksSetupI> setup;
    for (const CMyUnkPtr<MemoryTable>& table : tables)
        setup.push_back({type, std::make_shared<CLandmarkTable>(u"landmarks.tgx", table)});
    CLandmarksCache landmarks(setup, type);
    landmarks.Bind(path);
    std::ostringstream text;
    for (uint32_t element = 0; element < path.GetElementCount(); ++element) {
        const SLandmarkLists& found = landmarks.Find(element);
        // The lists of an element run in parallel, one index for each landmark. An empty
        // preposition means that none was found, and its element is then not written.
        for (size_t i = 0; i < found.names.size(); ++i) {
            text << (i > 0 ? ", " : (text.tellp() > 0 ? "; " : "") + std::to_string(element) + ": ")
                 << platform::ToUtf8(found.names[i]) << " " << found.positions[i];
            if (!found.prepositions[i].empty())
                text << " " << platform::ToUtf8(found.prepositions[i]) << "@" << found.prepositionElements[i];
        }
    }
    return text.str();
}

// A row counts only if its from and to run the way the street is driven: Mill for A, Inn for a.
// Blanks around types and names are cut off. The more important Bank comes before Old Church
// although its row is later. If the path stops at 0.75 of B, the landmarks at the end of B are not
// reached.
TEST(PathLandmarks, GuideWhoTurnsWhereTheyStand) {
    const auto table = MakeLandmarks({{u"JG", u"Mill", 0, 0, 1},
                                      {u"JG", u"Inn", 0, 1, 0},
                                      {u" JG ", u" Old Church ", 1, 0.5, 1},
                                      {u"PG", u"Pond", 1, 0.5, 1},
                                      {u"JG", u"Bank", 1, 0, 1, 0, 7},
                                      {u"JG", u"Moon", 0, 0, 1, 0, 0, 1}});
    const struct {
        const char* streets;
        const char* landmarks;
        double from = 0.0;
        double to = 1.0;
    } cases[] = {
        {"AB", "0: Mill 1; 1: Bank 1, Old Church 1"},
        {"ba", "1: Inn 1"},
        {"AB", "0: Mill 1", 0.75, 0.75},
        {"ACA", "0: Mill 1; 2: Mill 1"},
        {"C", ""},
    };
    for (const auto& [streets, landmarks, from, to] : cases)
        EXPECT_EQ(Find({table}, LandmarkRecognizerType::guidance, DriveLetters(streets, from, to)), landmarks)
            << streets;
    EXPECT_EQ(Find({table}, LandmarkRecognizerType::guidance, {}), "");
}

TEST(PathLandmarks, LieAlongTheStreetsThatPassThem) {
    const auto table = MakeLandmarks({{u"PG", u"Mill", 0, 0.25, 0.5},
                                      {u"PG", u"Inn", 0, 0, 0},
                                      {u"PG", u"Pond", 1, 1, 1, 0, 7},
                                      {u"PG", u"Lake", 1, 0.5, 1, 0, 8},
                                      {u"JG", u"Bank", 0, 0.25, 0.5}});
    const struct {
        const char* streets;
        const char* landmarks;
        double from = 0.0;
        double to = 1.0;
    } cases[] = {
        {"AB", "0: Mill 0.25, Inn 0; 1: Lake 0.5, Pond 1"},
        {"ba", "0: Lake 0, Pond 0; 1: Mill 0.5, Inn 1"},
        {"AC", "0: Mill 0.0625", 0.2, 1},
        {"AC", "", 0.3, 1},
        {"Ca", "1: Mill 0.833333", 0, 0.6},
        {"A", "0: Mill 0", 0.5, 0.5},
    };
    for (const auto& [streets, landmarks, from, to] : cases)
        EXPECT_EQ(Find({table}, LandmarkRecognizerType::passage, DriveLetters(streets, from, to)), landmarks)
            << streets;
}

// A landmark and its preposition share an association number, and the nearest match on a later
// element wins: "behind" on C beats "far behind" on D, and "at" on the landmark's own street is
// passed over. The search reaches seven elements ahead, so C is found at 7 but not at 8.
TEST(PathLandmarks, HaveThePrepositionOfAStreetSoonBehindThem) {
    const std::vector<Row> rows{{u"JG", u"Mill", 0, 0, 1, 1},   {u"RG", u"far behind", 3, 0, 1, 1},
                                {u"RG", u"behind", 2, 0, 1, 1}, {u"RG", u"at", 0, 0, 1, 1},
                                {u"RG", u"over", 1, 0, 1, 2},   {u"JG", u"Inn", 4, 0, 1, 3},
                                {u"RG", u"past", 5, 0, 0.5, 3}};
    const auto find = [&](const CPathI& path) {
        return Find({MakeLandmarks(rows)}, LandmarkRecognizerType::guidance, path);
    };
    EXPECT_EQ(find(DriveLetters("ABCD")), "0: Mill 1 behind@2");
    EXPECT_EQ(find(DriveLetters("DCBA")), "3: Mill 1");
    EXPECT_EQ(find(DriveLetters("ABBBBBBC")), "0: Mill 1 behind@7");
    EXPECT_EQ(find(DriveLetters("ABBBBBBBC")), "0: Mill 1");
    EXPECT_EQ(find(DriveLetters("EF")), "0: Inn 1 past@1");
    CPathI path = DriveLetters("EFB");
    // The row for "past" covers 0 to 0.5, and the path now joins that street at 0.5.
    path.elements[1].street.from = 0.5;
    EXPECT_EQ(find(path), "0: Inn 1") << "that part is not driven";
    // What belongs together stands in one table.
    EXPECT_EQ(Find({MakeLandmarks({rows[0]}), MakeLandmarks({rows[2]})}, LandmarkRecognizerType::guidance,
                   DriveLetters("ABC")),
              "0: Mill 1");
}

// Rows of level 1 name a street that several driven elements make up. With AA, the upper street
// ends with element 1, so its Mill stands there and merges with the Mill listed for B itself.
TEST(PathLandmarks, MayBeListedForStreetsOfUpperLevels) {
    const auto table = MakeLandmarks({{u"JG", u"Mill", 0, 0, 1, 1, 0, 1},
                                      {u"JG", u"Mill", 1, 0, 1, 1},
                                      {u"JG", u"Inn", 0, 0, 1, 2, 0, 1},
                                      {u"RG", u"behind", 1, 1, 0, 1, 0, 1},
                                      {u"RG", u"past", 3, 0, 0.5, 2},
                                      {u"PG", u"Pond", 0, 0.125, 0.25, 0, 0, 1},
                                      {u"PG", u"Pond", 0, 0.25, 0.5},
                                      {u"PG", u"Lake", 0, 0.5, 0.75, 0, 0, 1},
                                      {u"PG", u"Gate", 0, 0.4999, 0.4999, 0, 0, 1},
                                      {u"PG", u"Gate", 1, 0, 0},
                                      {u"JG", u"Bank", 6, 0, 1, 3},
                                      {u"RG", u"before", 7, 0, 1, 3}});
    // Half of the upper street falls on each element: Pond at 0.125 becomes 0.25 on element 0, the
    // same place as its own row, and Lake at 0.5 becomes 0 on element 1. Gate at 0.4999 is close
    // enough to the start of B to be told once. The reach of seven counts driven elements, even
    // when six of them form one upper street.
    const struct {
        LandmarkRecognizerType type;
        const char* streets;
        const char* upper;
        const char* landmarks;
    } cases[] = {
        {LandmarkRecognizerType::guidance, "ABCD", "AAbb", "1: Mill 1 behind@2, Inn 1"},
        {LandmarkRecognizerType::guidance, "ABCD", "AA--", "1: Mill 1, Inn 1 past@3"},
        {LandmarkRecognizerType::guidance, "baCD", "aabb", ""},
        {LandmarkRecognizerType::guidance, "GEEEEEEH", "-CCCCCC-", "0: Bank 1 before@7"},
        {LandmarkRecognizerType::guidance, "GEEEEEEEH", "-CCCCCCC-", "0: Bank 1"},
        {LandmarkRecognizerType::passage, "ABCD", "AA--", "0: Pond 0.25; 1: Gate 0, Lake 0"},
        {LandmarkRecognizerType::passage, "Cba", "-aa", "1: Gate 1, Lake 0.5; 2: Pond 0.5"},
    };
    for (const auto& [type, streets, upper, landmarks] : cases)
        EXPECT_EQ(Find({table}, type, DriveDivided(streets, upper)), landmarks) << streets << " on " << upper;
}

TEST(PathLandmarks, ComeFromAllTablesThatCanBeRead) {
    const std::vector<Row> rows{{u"JG", u"Mill", 0, 0, 1}, {u"JG", u"Inn", 2, 0, 1}};
    // The damaged table must not keep the others from being read. In the next one, "jg" in small
    // letters is not a known type.
    const auto damaged = MakeLandmarks(rows);
    damaged->damagedBlock = 0;
    const auto mistaken = MakeLandmarks({{u"jg", u"Mill", 0, 0, 1}});
    const auto decimal = MakeLandmarks(rows);
    // An importance that is not whole does not lift Mill above Bank, whose importance is 1.
    // Importance orders the landmarks across tables; equal ones keep the order of the tables.
    decimal->At(0, 0, 2) = 1.5;
    const auto second = MakeLandmarks({{u"JG", u"Bank", 0, 0, 1, 0, 1}, {u"JG", u"Bar", 0, 0, 1}});
    EXPECT_EQ(Find({damaged, mistaken, MakeLandmarks(rows), decimal, second, MakeLandmarks({})},
                   LandmarkRecognizerType::guidance, DriveLetters("AB")),
              "0: Bank 1, Mill 1, Bar 1");
    EXPECT_EQ(Find({decimal}, LandmarkRecognizerType::guidance, DriveLetters("C")), "0: Inn 1")
        << "rows of other streets do not matter";

    const auto unplaced = MakeLandmarks(rows);
    // A street number without a value drops just this row, so Inn is still found.
    unplaced->At(0, 0, 6) = CRDataType(CRDataType::INT32);
    EXPECT_EQ(Find({unplaced}, LandmarkRecognizerType::guidance, DriveLetters("AC")), "1: Inn 1");
    unplaced->At(0, 1, 6) = CMyString(u"two");
    // Has to exist before the call whose errors it collects.
    DeveloperLines lines;
    EXPECT_EQ(Find({unplaced}, LandmarkRecognizerType::guidance, DriveLetters("AC")), "");
    EXPECT_NE(lines.TakeErrors().find("EdgeFID"), std::string::npos);
}

}  // namespace
