/*
 * Checks the tables of units, datums, spheroids, projection kinds and parameters by looking rows
 * up and comparing codes and numbers. Lookups that may find nothing are reduced to a code, with
 * one sentinel for a missing row, so found and not found compare alike. The unit tests run in both
 * directions, from a name or factor to a code and from each row's names back to its own code. The
 * datum test follows the link from a datum to the numbers of its spheroid.
 */
#include "projections/catalogue.h"

#include <gtest/gtest.h>

#include "projections/unit.h"

namespace {

constexpr uint32_t kNone = 0xFFFFFFFF;

template <class Row>
uint32_t CodeOf(const Row* row) {
    return row ? row->code : kNone;
}

TEST(Units, AreFoundByEitherNameInAnyCase) {
    const struct {
        std::u16string_view name;
        uint32_t code;
    } cases[] = {
        {u"Meter", 0},   {u"METRE", 0},         {u"us survey foot", 2},
        {u"Mile_US", 9}, {u"Statute mile", 35}, {u"Degree", 32001},
        {u"gon", 32005}, {u"Mil_6400", 32009},  {u"Statute_mile", kNone},
        {u"", kNone},
    };
    for (const auto& [name, code] : cases) {
        const auto unit = SUnitInfo::FindByName(name);
        EXPECT_EQ(unit ? unit->code : kNone, code);
    }
}

// Every name leads back to its own row: no name was mistyped into another, none hides behind another.
TEST(Units, EveryNameLeadsToItsOwnUnit) {
    size_t names = 0;
    // The loop probes every code and skips those without a row. A unit with a code of 33000 or
    // more would escape it.
    for (uint32_t code = 0; code < 33000; ++code) {
        const SUnitRow* row = GetUnitRow(code);
        if (!row) continue;
        for (const std::u16string_view name : {row->wktName, row->epsgName}) {
            // A row may lack one of its names. Looking up the empty text finds nothing, so the
            // assertion below would fail on it.
            if (name.empty()) continue;
            ++names;
            const auto found = SUnitInfo::FindByName(name);
            ASSERT_TRUE(found) << code;
            EXPECT_EQ(found->code, code);
            EXPECT_EQ(found->factor, row->factor);
        }
    }
    // Each row counts once for each name it has, so a new unit with two names raises this to 102.
    // The count also keeps the test from passing when no row is found at all.
    EXPECT_EQ(names, 100u);
}

TEST(Units, AreFoundByFactor) {
    EXPECT_EQ(SUnitInfo::FindByFactor(0.017453292519943295, true)->code, kDegree);
    EXPECT_EQ(SUnitInfo::FindByFactor(0.0157079632679489, true)->code, 32004u);  // grad, never gon
    EXPECT_EQ(SUnitInfo::FindByFactor(0.3048006096012, false)->code, 2u);
    // The factor 1.0 alone is ambiguous between metre and radian. The second argument decides:
    // true asks for an angular unit, false for a linear one.
    EXPECT_EQ(SUnitInfo::FindByFactor(1.0, false)->code, kMetre);  // not the radian
    EXPECT_FALSE(SUnitInfo::FindByFactor(0.5, true));
}

TEST(Units, CodesWithoutUnitGiveTheMetre) {
    for (const uint32_t code : {45u, 31999u, 32010u, kNone}) {
        EXPECT_EQ(SUnitInfo(code).code, kMetre);
        EXPECT_EQ(SUnitInfo(code).factor, 1.0);
    }
}

TEST(Catalogue, FindsRowsByNameInAnyCase) {
    EXPECT_EQ(CodeOf(FindDatumByName(u"d_wgs_1984")), 2u);
    EXPECT_EQ(CodeOf(FindDatumByName(u"North American Datum 1927")), 0u);
    // This name begins with the whole name of datum 2, so only a comparison to the end of the text
    // gives 32002.
    EXPECT_EQ(CodeOf(FindDatumByName(u"D_WGS_1984_SPHERE")), 32002u);
    EXPECT_EQ(CodeOf(FindDatumByName(u"")), kNone);
    EXPECT_EQ(CodeOf(FindSpheroidByName(u"wgs 84")), 3u);
    EXPECT_EQ(CodeOf(FindSpheroidByName(u"GRS_1980_SPHERE")), 32000u);
    EXPECT_EQ(CodeOf(FindProjectionKind(u"robinson")), 11u);
    EXPECT_EQ(CodeOf(FindProjectionKind(u"Lambert Conic Conformal (2SP)")), 1u);
    EXPECT_EQ(CodeOf(FindProjectionKind(u"Mercator")), kNone);
    EXPECT_EQ(CodeOf(GetPrjParamRow(39)), kNone);
    EXPECT_EQ(GetPrjParamRow(kPrimeMeridian)->wktName, u"Prime_Meridian");
}

TEST(Catalogue, EveryDatumHasItsSpheroid) {
    const struct {
        uint32_t datum;
        double semiMajorAxis;
    } cases[] = {{0, 6378206.4},     {1, 6378137.0},      {2, 6378137.0},       {3, 6378260.2421499},
                 {4, 6378206.4},     {5, 6378274.642304}, {6, 6378205.2415615}, {32000, 6378137.0},
                 {32001, 6378137.0}, {32002, 6378137.0}};
    for (const auto& [datum, semiMajorAxis] : cases)
        EXPECT_EQ(GetDatumRow(datum)->GetSpheroid().semiMajorAxis, semiMajorAxis) << datum;
    // Datums 1 and 2 share the semi-major axis 6378137, so the loop above cannot tell them apart.
    // Their flattenings differ only from the eleventh decimal on.
    EXPECT_EQ(GetDatumRow(1)->GetSpheroid().flattening, 0.003352810681182319);
    EXPECT_EQ(GetDatumRow(2)->GetSpheroid().flattening, 0.0033528106647474805);
}

}  // namespace
