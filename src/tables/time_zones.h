#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "values/records/common_database.h"

/// The time zones of a dataset, from the table "timezones": the fields "zone_id" and "shift", and the zone's
/// Windows name in "MSTimeZone" if the table has it.
class CTimeZoneReader {
public:
    /// Throws kXJMissing when a field is missing, a record cannot be read or two have one id.
    explicit CTimeZoneReader(CCommonDatabaseI& table);

    uint32_t GetCount() const { return static_cast<uint32_t>(zones_.size()); }
    std::optional<uint32_t> FindZone(uint32_t zoneId) const;
    /// The zone's shift in days.
    std::optional<double> GetShift(uint32_t zone) const;

    bool HasWindowsZoneNames() const { return hasNames_; }
    std::optional<std::u16string_view> GetWindowsZoneName(uint32_t zone) const;

private:
    struct Zone {
        double shift;
        std::u16string_view name;
    };

    std::set<std::u16string> names_;  ///< each once: a small file may have millions of equal ones
    std::vector<Zone> zones_;
    std::unordered_map<uint32_t, uint32_t> positions_;  ///< by zone id
    bool hasNames_ = false;
};
