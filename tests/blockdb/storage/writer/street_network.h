#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace writer {

struct LonLat {
    double longitude = 0;
    double latitude = 0;
};

struct Street {
    uint32_t from = 0;  ///< junctions
    uint32_t to = 0;
    bool isOneWay = false;  ///< open from `from` to `to` only
    double kmh = 50;
    std::string roadClass = "street";
    std::string name{};
    std::vector<LonLat> via{};  ///< the points between its ends
};

struct TurnBan {
    uint32_t fromStreet = 0;
    uint32_t toStreet = 0;
};

/// What a routing dataset is made of, in plain words.
struct Network {
    std::vector<LonLat> junctions;
    std::vector<Street> streets;
    std::vector<TurnBan> bans;

    /// The points of a street from end to end.
    std::vector<LonLat> PointsOf(const Street& street) const;
};

/// Reads a network from a text file, one item a line, the fields separated by tabs:
///
///     junction  longitude, latitude
///     street    from, to, one-way, km/h, class, name, points as "longitude,latitude longitude,latitude ..."
///     ban       street, street
Network ReadNetwork(const std::filesystem::path& file);

/// A town of streets that cross. Every tenth one is fast; some are one-way, and some bend. The same seed
/// gives the same town.
Network MakeTown(uint32_t columns, uint32_t rows, uint32_t seed);

}  // namespace writer
