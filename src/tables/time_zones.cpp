/*
 * Reads the whole table into a map when the reader is constructed, so that later lookups only
 * search memory.
 */
#include "tables/time_zones.h"

#include <array>
#include <cmath>

#include "framework/object/error.h"
#include "framework/util/truncate.h"
#include "values/types/conversion.h"

namespace {

// Throws for an absent value, a text that is no number, and for infinity and NaN.
double ReadNumber(XJ::CSTRecordI& record, uint32_t position) {
    const CRDataType* value = record.GetValue(position);
    const std::optional<double> number = value ? NumberUnlessWord(*value) : std::nullopt;
    RequireFound(number && std::isfinite(*number));
    return *number;
}

}  // namespace

CTimeZoneReader::CTimeZoneReader(CCommonDatabaseI& table) {
    // This order fixes the positions read below: 0 is the id, 1 the shift.
    const std::array fields{table.GetLastField(u"zone_id"), table.GetLastField(u"shift")};
    table.VisitRecords(fields, [&](SRecordPlace, XJ::CSTRecordI& record) {
        // An id of -1 is kept as 4294967295.
        const auto zoneId = static_cast<uint32_t>(TruncateTo<int32_t>(ReadNumber(record, 0)));
        const double days = ReadNumber(record, 1);
        RequireFound(shifts_.try_emplace(zoneId, days).second);
    });
}

std::optional<double> CTimeZoneReader::GetShift(uint32_t zoneId) const {
    const auto found = shifts_.find(zoneId);
    return found == shifts_.end() ? std::nullopt : std::optional(found->second);
}
