/*
 * Asks the same town beside the prime meridian and 180 degrees further east, and expects equal
 * answers.
 */
#include "com/asked_town.h"

namespace {

// Some streets lead over the 180th meridian, or junctions lie on it.
TEST(MovedTown, IsTheSameAtThe180thMeridian) {
    // The 180th meridian lies five whole cells east of the second origin, or four and a half with
    // the shift.
    constexpr double kWest = 5 * kTownCell;
    for (const std::string file : {"city.rs", "city.rni"})
        for (const size_t levels : {1, 2})
            for (const double shift : {0.0, kTownCell / 2})
                for (const double latitude : {-17.0, 68.0}) {
                    SCOPED_TRACE(file + ", " + std::to_string(levels) + " levels, " + std::to_string(shift) +
                                 " to the east, at " + std::to_string(latitude));
                    ExpectSameAnswers(AskInTown({-kWest + shift, latitude}, levels, file),
                                      AskInTown({180 - kWest + shift, latitude}, levels, file));
                }
}

}  // namespace
