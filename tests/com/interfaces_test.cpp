#include <cstring>

#include <gtest/gtest.h>

#include "com/ktrouter.h"

namespace {

/// How many methods the table of an interface has, with those of its bases.
template <class Interface>
size_t CountMethods() {
    struct Successor : Interface {
        virtual void AddOne() = 0;
    };
    // By the Itanium C++ ABI, a pointer to a virtual method begins with its place in bytes, on some systems
    // plus one.
    const auto last = &Successor::AddOne;
    size_t place = 0;
    std::memcpy(&place, &last, sizeof place);
    return place / sizeof(void*);
}

// Hosts that were built before call methods by their places. So never change a number: write a successor, as
// IKTRouterSetup2 is, and add it here.
TEST(Interfaces, KeepTheirMethodsForever) {
    EXPECT_EQ(CountMethods<IKTRouterPoint>(), 11);
    EXPECT_EQ(CountMethods<IKTRouterEnvelope>(), 15);
    EXPECT_EQ(CountMethods<IKTPointsCollection>(), 13);
    EXPECT_EQ(CountMethods<IKTNetAttribute>(), 10);
    EXPECT_EQ(CountMethods<IKTNetAttribute2>(), 10);
    EXPECT_EQ(CountMethods<IKTNetAttributesCollection>(), 9);
    EXPECT_EQ(CountMethods<IKTNetBarrier>(), 11);
    EXPECT_EQ(CountMethods<IKTNetBarriersCollection>(), 10);
    EXPECT_EQ(CountMethods<IKTRoadPreferences>(), 9);
    EXPECT_EQ(CountMethods<IKTSpeedGroup>(), 11);
    EXPECT_EQ(CountMethods<IKTSpeedGroup2>(), 11);
    EXPECT_EQ(CountMethods<IKTSpeedGroups>(), 9);
    EXPECT_EQ(CountMethods<IKTTripPlanSettings>(), 23);
    EXPECT_EQ(CountMethods<IKTFlag>(), 15);
    EXPECT_EQ(CountMethods<IKTStop>(), 19);
    EXPECT_EQ(CountMethods<IKTStopsCollection>(), 13);
    EXPECT_EQ(CountMethods<IKTDirItem>(), 18);
    EXPECT_EQ(CountMethods<IKTDirections>(), 14);
    EXPECT_EQ(CountMethods<IKTProgressSink>(), 8);
    EXPECT_EQ(CountMethods<IKTRestriction>(), 13);
    EXPECT_EQ(CountMethods<IKTFlagCreator>(), 12);
    EXPECT_EQ(CountMethods<IKTFlagCreator2>(), 12);
    EXPECT_EQ(CountMethods<IKTNetAttributesAccess>(), 8);
    EXPECT_EQ(CountMethods<IKTRouter>(), 19);
    EXPECT_EQ(CountMethods<IKTRoutingMetaData>(), 9);
    EXPECT_EQ(CountMethods<IKTRouterSetup>(), 12);
    EXPECT_EQ(CountMethods<IKTRouterSetup2>(), 12);
    EXPECT_EQ(CountMethods<IKTRouterFactory>(), 9);
    EXPECT_EQ(CountMethods<IKTDTInput>(), 13);
    EXPECT_EQ(CountMethods<IKTPolygon>(), 5);
    EXPECT_EQ(CountMethods<IKTDTDump>(), 5);
    EXPECT_EQ(CountMethods<IKTDTOutput>(), 7);
    EXPECT_EQ(CountMethods<IKTDTRouter>(), 4);
    EXPECT_EQ(CountMethods<IClassID>(), 5);
}

}  // namespace
