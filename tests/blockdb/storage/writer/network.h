#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "blockdb/storage/writer/table_writer.h"

namespace writer {

/// In degrees. Where a town passes the 180th meridian, longitudes go on beyond; files have them as they are
/// on the globe.
struct LonLat {
    double lon = 0;
    double lat = 0;
};

enum class RoadClass { highway, ramp, major, street, roundabout };

/// Drawn from one junction to another, and open in that direction at least.
struct Street {
    int from = 0;
    int to = 0;
    std::vector<LonLat> via{};
    std::string name{};
    bool isOneWay = false;
    double kmh = 50;
    RoadClass roadClass = RoadClass::street;
};

struct TurnBan {
    int fromStreet = 0;
    int toStreet = 0;
};

/// A street network as a test describes it.
struct Network {
    std::vector<LonLat> junctions{};
    std::vector<Street> streets{};
    std::vector<TurnBan> bans{};
};

/// Reads a network from lines of fields separated by tabs:
///
///     junction  longitude  latitude
///     street    from  to  one-way (0 or 1)  km/h  class  name  lon,lat lon,lat …
///     ban       street  street
///
/// Items are numbered from 0 in their order. Throws std::runtime_error with the number of a line that
/// is not so.
Network ReadNetwork(std::string_view text);

/// A town of `columns` by `rows` junctions, which lie so many degrees apart. The same seed makes the same
/// town.
Network MakeGrid(int columns, int rows, uint32_t seed, double cell = 1.0 / 128);

/// Streets lie in units of 2^-20 degrees.
inline constexpr double kStreetScale = 1.0 / (1 << 20);

std::vector<Shape> StreetShapes(const Network& network);

/// The table of a network's streets, in their order, with the fields SHAPE, NAME, CLASS and SPEED.
Table MakeStreetTable(const Network& network, uint32_t recordsPerBlock,
                      Generation generation = Generation::second);

}  // namespace writer
