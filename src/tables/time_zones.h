#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "values/records/record_reader.h"

/// The time zones of a dataset, from the table "timezones": the fields "zone_id" and "shift", and the zone's
/// Windows name in "MSTimeZone" if the table has it. Any of them may be texts or numbers.
class CTimeZoneReader {
public:
    /// Throws kXJMissing when a field is missing, a record cannot be read or two have one id.
    explicit CTimeZoneReader(CCommonDatabaseI& table);

    uint32_t GetCount() const { return static_cast<uint32_t>(shifts_.size()); }
    std::optional<uint32_t> FindZone(uint32_t zoneId) const;
    /// The zone's shift in days.
    std::optional<double> GetShift(uint32_t zone) const;

    bool HasWindowsZoneNames() const { return name_.has_value(); }
    std::optional<std::u16string> GetWindowsZoneName(uint32_t zone) const;

private:
    std::vector<double> shifts_;
    std::unordered_map<uint32_t, uint32_t> positions_;  ///< by zone id
    /// Read when somebody asks for them: a small file may have millions.
    mutable CRouteDSTable names_;
    std::optional<uint32_t> name_;  ///< the field, if the table has it
};
