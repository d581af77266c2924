#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace writer {

/// A stretch of a street, for who drives from one place on it to another.
struct Stretch {
    uint32_t street = 0;  ///< its record
    // In fractions of its length as the record stores it.
    double from = 0;
    double to = 1;
    uint32_t level = 0;
};

/// A row of a table of landmarks.
struct Landmark {
    std::string type;  ///< "JG" at the end of its stretch, "PG" along it, "RG" a preposition for others
    std::string text;  ///< the name, or the preposition
    Stretch stretch;
    int32_t association = 0;  ///< of a landmark with its prepositions
    int32_t importance = 0;
};

/// Puts up landmarks in the folder of a dataset, for who turns at them and for who passes them.
void AddLandmarks(const std::filesystem::path& folder, const std::vector<Landmark>& landmarks);

/// Where a road splits into two or three.
struct RoadSplit {
    int32_t id;
    Stretch road;
    std::vector<Stretch> branches;
};

void AddRoadSplits(const std::filesystem::path& folder, const std::vector<RoadSplit>& splits);

}  // namespace writer
