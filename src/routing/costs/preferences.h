#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class CNetworkLevelI;

// How much a driver prefers some roads: 0 avoids them, 50 takes them as they are, 100 likes them most.

/// The factor by which a preference multiplies the cost of an edge.
using CWeightCorrI = std::function<double(uint32_t edge)>;
/// Finds the factors of a level for a preference.
using CWeightCorrFactI = std::function<CWeightCorrI(float preference, CNetworkLevelI& level)>;

/// How preferences change the speeds of road groups.
class CPreferenceCoefTable {
public:
    /// Reads a text file: the count of groups, a title, the speed factors of a driver without preferences, a
    /// title, and how much each group depends on the preference. kXJInvalidContent when numbers are
    /// missing.
    explicit CPreferenceCoefTable(std::u16string_view path);

    const std::u16string& GetPath() const { return path_; }
    /// The speed factors of all groups. kXJUnspecified for a preference out of range.
    std::vector<float> GetFactors(float preference) const;

private:
    struct Group {
        double base;
        double sensitivity;
    };
    std::u16string path_;
    std::vector<Group> groups_;
};

/// Corrects costs by the weight "RoadGroup" of edges. On a level without this weight all costs stay as they
/// are.
CWeightCorrI PreferRoadGroups(const CPreferenceCoefTable& table, float preference, CNetworkLevelI& level);

/// Corrects the costs of edges whose weight `flag` is 1. kXJUnspecified for a preference out of range, and
/// CNotSupportedException for a level without the weight.
CWeightCorrI PreferFlagged(std::u16string_view flag, float preference, CNetworkLevelI& level);
