#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "projections/distance.h"
#include "projections/unit.h"
#include "tables/descriptors/network_descriptor.h"
#include "tables/speed_table.h"
#include "tables/time_zones.h"
#include "values/records/common_database.h"

/// A routing dataset is described by an ini file (".rni") or an XML document (".rs").
enum class NetworkFileKind : uint32_t { other = 0, ini = 1, xml = 2 };
NetworkFileKind GetNetworkFileKind(std::u16string_view path);

/// What an opened dataset offers to those who read its network.
struct SNetworkDataset {
    /// The streets of each level, with the fields that the dataset describes. Weights read these.
    std::vector<CMyUnkPtr<CCommonDatabaseI>> described;
    /// The same records for all that does not depend on descriptions: places, areas and directions. Tables of
    /// the ini form have all fields of their database here, and behind them the described ones.
    std::vector<CMyUnkPtr<CCommonDatabaseI>> streets;
    SCSUnitInfo unit;       ///< of the coordinates
    CPrjDistance distance;  ///< in miles, between any places
    /// In miles as well, but as the dataset measures the lines of its streets, which may be on a plain map.
    /// Only places along one street are told by it.
    CPrjDistance lineMeasure;
    /// In miles as well; no street between two points is shorter. None on maps that may show streets much
    /// longer than they are.
    std::optional<CPrjDistance> leastDistance;

    // Only datasets of the XML form have these.
    std::shared_ptr<const CDescriptorReader> document;  ///< has parts for directions, too
    std::shared_ptr<const CNetworkDataDescriptor> descriptor;
    /// The ones that formulas read and users change; empty without speeds.
    CMyUnkPtr<CRoadGroupsSpeedInfoEditor> speeds;
    std::shared_ptr<const CTimeZoneReader> timeZones;  ///< null without any
};

/// Throws when the dataset cannot be used: kXJFileNotFound for a missing file, kXJInvalidContent for a
/// descriptor that is not as it should be, kXJUnspecified for a file of another kind.
SNetworkDataset OpenNetworkDataset(const std::u16string& path);
SNetworkDataset OpenIniNetworkDataset(const std::u16string& path);
SNetworkDataset OpenXmlNetworkDataset(const std::u16string& path);

// Keys of an ini descriptor, all of which are required. When one is missing, the exception names it; it is
// kXJFileNotFound without the descriptor, else kXJUnspecified.
std::u16string GetRequiredString(std::u16string_view section, std::u16string_view key,
                                 std::u16string_view path);
/// The file that a key names, counted from the folder of the descriptor.
std::u16string GetProfilePath(std::u16string_view section, std::u16string_view key, std::u16string_view path);
