#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>

#include "values/records/common_database.h"

/// The time zones of a dataset, from the table "timezones": the fields "zone_id" and "shift", which may be
/// numbers or texts.
class CTimeZoneReader {
public:
    /// Throws kXJMissing when a field is missing, a record cannot be read or two have one id.
    explicit CTimeZoneReader(CCommonDatabaseI& table);

    /// The shift in days of the zone with that id. None when the table lacks it.
    std::optional<double> GetShift(uint32_t zoneId) const;

private:
    std::unordered_map<uint32_t, double> shifts_;
};
