/*
 * Checks how a CNetWeightsCollectionI files the weights it is given: by names whose case does not
 * matter, with the two directions of a pair, the two ends of a street, and streets and turns
 * brought together. Each test builds its own collection, adds weights in a chosen order and reads
 * them back by name or number. The evaluators mostly return constants, so the number that comes
 * back tells which of them the collection kept.
 */
#include "costs/weights/weights.h"

#include <gtest/gtest.h>

namespace {

CWeightsEvalI Always(double value) {
    return [value](uint32_t) { return value; };
}

// An unknown name makes value() throw, which fails the test instead of reading some other weight.
const CNetWeightInfoI& Get(const CNetWeightsCollectionI& weights, std::u16string_view name) {
    return weights.GetWeight(weights.FindWeight(name).value());
}

TEST(Weights, CloseOneWayStreetsInOneDirection) {
    // The element number stands for the direction code.
    CNetWeightsCollectionI weights;
    weights.AddEdgeWeight(
        {.name = u"Direction", .edge = [](uint32_t code) { return static_cast<double>(code); }});
    weights.AddOneWay(true, {});
    const CNetWeightInfoI& oneWay = Get(weights, u"oneway");
    EXPECT_EQ(oneWay.type, weight_type::kRestriction);
    EXPECT_TRUE(oneWay.isOnByDefault);
    struct Case {
        uint32_t code;
        double along;
        double against;
    };
    // Codes 4 to 7 mirror codes 0 to 3: code 1 gives 1 along and 0 against, and code 5 gives 0 and
    // 1.
    for (const Case& c :
         {Case{0, 1, 1}, {1, 1, 0}, {2, 0, 1}, {3, 0, 0}, {4, 1, 1}, {5, 0, 1}, {6, 1, 0}, {7, 0, 0}}) {
        EXPECT_EQ(oneWay.edge(c.code), c.along) << c.code;
        EXPECT_EQ(oneWay.reverse(c.code), c.against) << c.code;
    }
}

TEST(Weights, KnowTheTimesOfTheirPairs) {
    // Street 0 is stored in direction 0, street 1 in direction 1.
    CNetWeightsCollectionI weights;
    weights.AddEdgeWeight(
        {.name = u"Direction", .edge = [](uint32_t street) { return street == 0 ? 7 : 3; }});
    const auto atTime = [](double value) {
        return [value](uint32_t, std::chrono::local_seconds) { return TimeDomainValue{value, kAllTime}; };
    };
    // At that time, streets may only be driven as they are stored.
    weights.AddOneWay(true, atTime(5));
    constexpr uint32_t kType = weight_type::kDirectional;
    weights.AddEdgeWeight({.name = u"FT_Time", .type = kType, .edge = Always(1), .edgeAtTime = atTime(10)});
    weights.AddEdgeWeight({.name = u"TF_Time", .type = kType, .edge = Always(2), .edgeAtTime = atTime(20)});
    const std::chrono::local_seconds now{};
    // The expected values cross over between the streets: edges 0 and 3 get 10 from FT_Time, edges
    // 1 and 2 get 20 from TF_Time.
    for (const uint32_t edge : {0u, 1u, 2u, 3u}) {
        const bool isAgainst = edge == 1 || edge == 2;
        EXPECT_EQ(Get(weights, u"OneWay").edgeAtTime(edge, now).value, isAgainst) << edge;
        EXPECT_EQ(Get(weights, u"Time").edgeAtTime(edge, now).value, isAgainst ? 20 : 10) << edge;
    }
}

TEST(Weights, JoinTheTwoDirectionsOfAStreet) {
    constexpr uint32_t kType = weight_type::kRestriction | weight_type::kDirectional;
    CNetWeightsCollectionI weights;
    weights.AddEdgeWeight({.name = u"TF_Bus", .type = kType, .edge = Always(2)});
    // One half alone makes no joined weight. TF comes first here, so joining must not depend on
    // the order of adding.
    EXPECT_FALSE(weights.FindWeight(u"Bus"));
    weights.AddEdgeWeight({.name = u"FT_Bus", .type = kType, .isOnByDefault = true, .edge = Always(1)});
    const CNetWeightInfoI& both = Get(weights, u"Bus");
    EXPECT_EQ(both.type, weight_type::kRestriction);
    EXPECT_TRUE(both.isOnByDefault);
    EXPECT_EQ(both.edge(0), 1);
    EXPECT_EQ(both.reverse(0), 2);
}

TEST(Weights, TurnRoundWhatAStreetHasAtItsEnds) {
    CNetWeightsCollectionI weights;
    weights.AddEdgeWeight({.name = u"FromX", .edge = Always(1)});
    weights.AddEdgeWeight({.name = u"ToX", .edge = Always(2)});
    weights.AddEdgeWeight({.name = u"FromSector", .edge = Always(3)});
    // Binding comes after both ends are added, as each takes the other's evaluator for its
    // reverse. FromSector has no ToSector and so stays without one.
    weights.BindEnds();
    EXPECT_EQ(Get(weights, u"FromX").reverse(0), 2);
    EXPECT_EQ(Get(weights, u"ToX").reverse(0), 1);
    EXPECT_FALSE(Get(weights, u"FromSector").reverse);
}

TEST(Weights, ServeStreetsAndTurnsUnderOneName) {
    CNetWeightsCollectionI weights;
    weights.AddEdgeWeight({.name = u"Time", .edge = Always(1)});
    weights.AddEdgeWeight({.name = u"TIME", .edge = Always(2)});
    weights.AddTurnWeight({.name = u"time", .turn = Always(3)});
    weights.AddTurnWeight({.name = u"Time", .turn = Always(4)});
    weights.AddTurnWeight({.name = u"Delay", .turn = Always(5)});
    // The first evaluator of a name wins: weight 0 keeps 1 and 3, while 2 and 4 are dropped. Delay
    // becomes weight 1. A wrong count ends the test here, before the numbers are used.
    ASSERT_EQ(weights.GetWeightCount(), 2u);
    EXPECT_EQ(weights.GetWeight(0).edge(0), 1);
    EXPECT_EQ(weights.GetWeight(0).turn(0), 3);
    EXPECT_FALSE(weights.GetWeight(1).edge);

    weights.AddEdgeWeight({.name = u"Toll", .type = weight_type::kRestriction, .edge = Always(1)});
    weights.AddTurnWeight({.name = u"Toll", .turn = Always(6)});
    EXPECT_FALSE(Get(weights, u"Toll").turn) << "what costs something is not closed";
    weights.AddTurnWeight({.name = u"Toll", .type = weight_type::kRestriction, .turn = Always(1)});
    EXPECT_TRUE(Get(weights, u"Toll").turn);
}

}  // namespace
