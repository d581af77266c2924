/*
 * Checks how CSearchStar tells turns apart, for all pairs of twelve evenly spread streets and both
 * directions of search. The expected kind comes from the angle between the streets, and is then
 * compared with known, missing and wiped angles.
 */
#include "search/level/search_star.h"

#include <gtest/gtest.h>

namespace {

// Twelve streets meet at a junction. Street r leaves it at 15 + 30 * r degrees, over edge 2 * r.
TEST(SearchStar, KnowsTheKindsOfTurns) {
    constexpr uint32_t kArms = 12;
    STopoBlock block{.junctions = 1};
    block.firstSlots.AddPage({{0}});
    const CBlockReader noBans(std::move(block));
    for (uint32_t from = 0; from < kArms; ++from)
        for (uint32_t to = 0; to < kArms; ++to) {
            // Clockwise, from the way that the driver is heading.
            const uint32_t degrees = (30 * (kArms + to - from) + 180) % 360;
            // From street 0, street 3 gives (90 + 180) % 360 = 270, a left turn. Street 6 gives 0
            // and streets 5 and 7 give 330 and 30, all straight on, while street 0 itself gives
            // 180.
            const TurnKind kind = degrees == 180                    ? TurnKind::uTurn
                                  : degrees <= 30 || degrees >= 330 ? TurnKind::straight
                                  : degrees < 180                   ? TurnKind::right
                                                                    : TurnKind::left;
            for (const Travel travel : {Travel::forward, Travel::backward}) {
                SCOPED_TRACE("from " + std::to_string(from) + " to " + std::to_string(to) +
                             (travel == Travel::forward ? " forward" : " backward"));
                std::vector<SStarEdge> edges(kArms);
                for (uint32_t arm = 0; arm < kArms; ++arm) {
                    edges[arm].edge = 2 * arm + (travel == Travel::forward ? 0 : 1);
                    edges[arm].angle = GetAngleClass(15.0 + 30 * arm);
                }
                // A backward search comes from the street that is driven last, so the two change
                // places.
                const SStarEdge& wayBack = edges[travel == Travel::forward ? from : to];
                const SStarEdge& next = edges[travel == Travel::forward ? to : from];
                const auto findKind = [&](std::optional<AngleClass> entryAngle) {
                    const CSearchStar star(noBans, edges, travel, CStar::kNoEdge, entryAngle);
                    return star.From(wayBack).GetTurnKind(next);
                };
                EXPECT_EQ(findKind(kNoAngle), kind);
                // An empty optional is not kNoAngle: here just turning round is still known, by
                // the street.
                EXPECT_EQ(findKind({}), from == to ? TurnKind::uTurn : TurnKind::unknown);
                // The references and the lambda look into this same vector, so they see the
                // change.
                for (SStarEdge& edge : edges)
                    edge.angle = kNoAngle;
                EXPECT_EQ(findKind(kNoAngle), TurnKind::unknown);
            }
        }
}

}  // namespace
