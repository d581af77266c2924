/*
 * Compares the stars CTopoManager opens, with their edges and banned turns, against a plain
 * reading of the network they came from. A network is numbered, written to bytes in memory and
 * opened again through a CBlockCache. DescribeStar and ShowStar put both sides into the same text,
 * so one comparison covers edge numbers, order, openness, neighbours and bans. ExpectStars also
 * asks for the ends of each edge from the block of either end. The last tests look at the memory a
 * sparse block takes and at the sorting of azimuths.
 */
#include <algorithm>
#include <random>
#include <set>
#include <sstream>

#include <gtest/gtest.h>

#include "network/topology/topology.h"
#include "network/topology/turn_kind.h"
#include "network/writer/topology_writer.h"

namespace {

using writer::Network;
using writer::Street;

/// Junctions and streets without any order, among them loops, parallel streets and lonely junctions.
Network MakeTangle(uint32_t seed) {
    // The same seed gives the same streets, as the standard fixes the engine and the braces below
    // evaluate from left to right. Ends stay below 25, so junctions 25 to 29 have no streets.
    std::mt19937 random(seed);
    const auto below = [&](size_t count) { return static_cast<int>(random() % count); };
    Network tangle;
    tangle.junctions.resize(30);
    for (int street = 0; street < 50; ++street)
        tangle.streets.push_back(
            {.from = below(25), .to = below(street % 5 == 0 ? 3 : 25), .isOneWay = below(3) == 0});
    writer::BanTurns(tangle, 100, random);
    return tangle;
}

/// What a search finds at a junction, and by which of these edges it must not go on when it came by another.
/// Only streets and bans as they were described are asked.
std::string DescribeStar(const Network& network, uint32_t junction, Travel travel) {
    struct End {
        uint32_t edge;
        int other;
        bool isOpen;
    };
    std::vector<End> star;
    for (uint32_t record = 0; record < network.streets.size(); ++record) {
        const Street& street = network.streets[record];
        const auto here = static_cast<int>(junction);
        const bool isBackward = travel == Travel::backward;
        // An edge number is twice the record plus a bit that is 1 on the way from a higher
        // junction to a lower one. A backward search drives the edge towards this junction, which
        // flips the bit. Street 4 from 7 to 3 is edge 9 at junction 7 going forward and edge 8
        // going backward; the latter runs against the drawing and is closed if the street is
        // one-way.
        const auto add = [&](int other, bool leavesAsDrawn, uint32_t direction) {
            const bool isDrivenAsDrawn = leavesAsDrawn != isBackward;
            star.push_back(
                {2 * record + (direction ^ isBackward), other, isDrivenAsDrawn || !street.isOneWay});
        };
        // A loop passes both tests and gives two ends. Going forward, they have bit 0 as drawn and
        // bit 1 against it, hence the <= in the second test.
        if (street.from == here) add(street.to, true, street.to < here ? 1 : 0);
        if (street.to == here) add(street.from, false, street.from <= here ? 1 : 0);
    }
    std::set<std::pair<int, int>> bans;
    for (const writer::TurnBan& ban : network.bans)
        bans.insert({ban.fromStreet, ban.toStreet});

    std::ostringstream shown;
    for (const End& next : star) {
        shown << next.edge << (next.isOpen ? " to " : " closed to ") << next.other;
        for (const End& entry : star) {
            std::pair turn(static_cast<int>(entry.edge / 2), static_cast<int>(next.edge / 2));
            // A backward search came by the street that is driven later, so the ban is looked up
            // the other way round.
            if (travel == Travel::backward) std::swap(turn.first, turn.second);
            if (bans.contains(turn)) shown << " not from " << entry.edge / 2;
        }
        shown << "; ";
    }
    return shown.str();
}

std::string ShowStar(CTopoManager& topology, uint32_t junction, Travel travel) {
    std::ostringstream shown;
    const CStarCursorI star = topology.OpenStar(junction, travel);
    for (const uint32_t slot : star.GetSlots()) {
        shown << star.GetEdge(slot) << (star.IsOpen(slot) ? " to " : " closed to ")
              << star.GetOtherJunction(slot);
        for (const uint32_t entry : star.GetSlots()) {
            // Flipping the last bit gives the same street driven the other way, by which the
            // search would have come to this junction.
            const uint32_t entryEdge = star.GetEdge(entry) ^ 1;
            if (topology.OpenStar(junction, travel, entryEdge).IsTurnBanned(slot))
                shown << " not from " << entryEdge / 2;
        }
        shown << "; ";
    }
    return shown.str();
}

void ExpectStars(const writer::NumberedNetwork& town, size_t budget) {
    const std::vector<std::byte> file = writer::WriteTopology(town);
    CBlockCache cache(budget);
    CTopoManager topology(CCompStream(MakeMemorySource(file)), cache);
    std::vector<uint32_t> junctions(town.network.junctions.size());
    std::iota(junctions.begin(), junctions.end(), 0u);
    std::ranges::shuffle(junctions, std::mt19937(1));
    for (const uint32_t junction : junctions)
        for (const Travel travel : {Travel::forward, Travel::backward})
            EXPECT_EQ(ShowStar(topology, junction, travel), DescribeStar(town.network, junction, travel))
                << "junction " << junction << (travel == Travel::forward ? " forward" : " backward");

    for (uint32_t edge = 0; edge < 2 * town.edges.size(); ++edge) {
        const Street& street = town.network.streets[edge / 2];
        // The drawn direction is the odd edge where a street is drawn from a higher junction to a
        // lower one, as from 5 to 2. Otherwise, and for loops, it is the even one.
        const bool isDrawn = (edge & 1) == (street.from > street.to ? 1 : 0);
        for (const int end : {street.from, street.to}) {
            const auto ends = topology.GetEdgeEnds(town.BlockOf(static_cast<uint32_t>(end)), edge);
            ASSERT_TRUE(ends) << edge;
            EXPECT_EQ(ends->from, static_cast<uint32_t>(isDrawn ? street.from : street.to)) << edge;
            EXPECT_EQ(ends->to, static_cast<uint32_t>(isDrawn ? street.to : street.from)) << edge;
            EXPECT_EQ(ends->isOpen, isDrawn || !street.isOneWay) << edge;
        }
    }
}

TEST(Star, HoldsWhatTheNetworkDescribes) {
    ExpectStars(writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout), 1 << 20);
    for (uint32_t seed = 1; seed <= 10; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        const bool isSmallCache = seed % 2 == 0;
        ExpectStars(writer::NumberNetwork(MakeTangle(seed), {.junctionsPerBlock = seed, .keepOrder = true}),
                    isSmallCache ? 0 : 1 << 20);
    }
}

TEST(Star, TakesNoMemoryForLonelyJunctions) {
    constexpr int kJunctions = 1'000'000;
    constexpr int kAway = 700'001;
    Network network = MakeTangle(1);
    // Even junctions move up by an odd distance, 4 to 700,005, so no two fall together and streets
    // that met still meet. Bans name streets by number and stay valid.
    for (Street& street : network.streets)
        for (int* end : {&street.from, &street.to})
            if (*end % 2 == 0) *end += kAway;
    network.junctions.resize(kJunctions);
    const std::vector<std::byte> file = writer::WriteTopology(
        writer::NumberNetwork(network, {.junctionsPerBlock = kJunctions, .keepOrder = true}));
    CBlockCache cache(1 << 20);
    CTopoManager topology(CCompStream(MakeMemorySource(file)), cache);
    EXPECT_LT(topology.GetBlock(0)->GetByteCount(), 200'000u);
    for (const int first : {0, 100'000, kAway, kJunctions - 30})
        for (int junction = first; junction < first + 30; ++junction) {
            const auto number = static_cast<uint32_t>(junction);
            EXPECT_EQ(ShowStar(topology, number, Travel::forward),
                      DescribeStar(network, number, Travel::forward))
                << junction;
        }
}

TEST(Star, SortsAzimuthsIntoSectors) {
    // Sectors are 30 degrees wide and include their lower bound, and their numbers fall as the
    // azimuth grows: 60 gives 2 less than 0 does. 360 counts as 0 and -10 as 350; a missing
    // azimuth or NaN gives class 0.
    const struct {
        std::optional<double> azimuth;
        AngleClass expected;
    } cases[]{{0, 3},     {29.9, 3}, {30, 2},  {60, 1},           {90, 12}, {330, 4},
              {359.9, 4}, {360, 3},  {-10, 4}, {std::nullopt, 0}, {NAN, 0}};
    for (const auto& test : cases)
        EXPECT_EQ(GetAngleClass(test.azimuth), test.expected) << test.azimuth.value_or(-1);
}

}  // namespace
