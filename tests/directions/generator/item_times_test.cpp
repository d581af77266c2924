/*
 * Checks at which hours items of directions begin and end, against one trip planned by hand. Each
 * case hands GetItemTimes an item, the place where it ends, the path and the plan. Several items
 * lie at the same place, the start of the second street, and only their kind decides which part of
 * the pause there is theirs.
 */
#include "directions/generator/item_times.h"

#include <gtest/gtest.h>

namespace {

// Plans count time in days.
constexpr double kHour = 1.0 / 24;

/// An hour to the stop in the middle, five hours there, a quarter of an hour's rest, and an hour on.
struct Trip {
    CPathI path{.elements = {{.street = {}, .leg = 0}, {.street = {}, .leg = 1}}, .stops = {{}, {}, {}}};
    // The pause of 5.25 hours before the second street holds both the stay and the rest: the stay
    // ends at 9 + 5 = 14, the rest at 14.25, and the hour's drive at 15.25. The third element is
    // the end of the route.
    CTripPlan plan{
        .elements = {{{8 * kHour}, 0.0}, {{9 * kHour}, 5.25 * kHour}, {{15.25 * kHour}, 0.0}},
        .stops = {{{8 * kHour, 0.0}, 0.0}, {{9 * kHour, 0.0}, 5 * kHour}, {{15.25 * kHour, 0.0}, 0.0}}};
};

TEST(ItemTimes, TellWhenAnItemBeginsAndEnds) {
    const struct {
        const char* name;
        CRouteItemI item;
        SPathPosition end;
        double startHour;
        double endHour;
    } cases[] = {
        {"first departure", {.kind = ItemKind::departure, .leg = 0}, {1, 0.0}, 8, 8},
        {"drive", {.kind = ItemKind::maneuver, .position = {0, 0.5}}, {1, 0.0}, 8.5, 9},
        {"arrival", {.kind = ItemKind::arrival, .position = {0, 1.0}, .leg = 0}, {1, 0.0}, 9, 14},
        {"later departure", {.kind = ItemKind::departure, .position = {1, 0.0}, .leg = 1}, {1, 1.0}, 14, 14},
        {"break after the stay", {.kind = ItemKind::restBreak, .position = {1, 0.0}}, {1, 0.0}, 14, 14.25},
        {"turn after the break", {.kind = ItemKind::maneuver, .position = {1, 0.0}}, {1, 0.0}, 14.25, 14.25},
        {"header of a day", {.kind = ItemKind::dayHeader, .position = {1, 0.0}}, {1, 1.0}, 14.25, 14.25},
    };
    Trip trip;
    for (const auto& [name, item, end, startHour, endHour] : cases) {
        const SItemTimes times = GetItemTimes(item, end, trip.path, trip.plan);
        ASSERT_TRUE(times.start && times.end) << name;
        EXPECT_NEAR(times.start->time / kHour, startHour, 1e-9) << name;
        EXPECT_NEAR(times.end->time / kHour, endHour, 1e-9) << name;
        EXPECT_FALSE(times.start->utcShift) << name << ": the streets know none";
    }
    // Has to come after the loop, where the later departure is expected at 14. Once the plan lists
    // a rest at this place, the departure waits for it.
    trip.plan.restBreaks = {{1, 0.0}};
    const CRouteItemI departure{.kind = ItemKind::departure, .position = {1, 0.0}, .leg = 1};
    EXPECT_NEAR(GetItemTimes(departure, {1, 1.0}, trip.path, trip.plan).end->time / kHour, 14.25, 1e-9)
        << "nobody departs before the rest";
}

}  // namespace
