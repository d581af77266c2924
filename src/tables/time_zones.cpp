#include "tables/time_zones.h"

#include "framework/object/error.h"
#include "framework/util/truncate.h"
#include "values/types/conversion.h"

namespace {

double ReadNumber(XJ::CSTRecordI& record, uint32_t position) {
    const CRDataType* value = record.GetValue(position);
    const std::optional<double> number = value ? ValueToDouble(*value) : std::nullopt;
    RequireFound(number);
    return *number;
}

}  // namespace

CTimeZoneReader::CTimeZoneReader(CCommonDatabaseI& table) {
    const std::optional<uint32_t> id = table.FindLastField(u"zone_id");
    const std::optional<uint32_t> shift = table.FindLastField(u"shift");
    const std::optional<uint32_t> name = table.FindLastField(u"MSTimeZone");
    RequireFound(id && shift);
    hasNames_ = name.has_value();
    std::vector<uint32_t> fields{*id, *shift};
    if (name) fields.push_back(*name);

    table.VisitRecords(fields, [&](SRecordPlace, XJ::CSTRecordI& record) {
        const auto zoneId = static_cast<uint32_t>(TruncateTo<int32_t>(ReadNumber(record, 0)));
        Zone zone{ReadNumber(record, 1), {}};
        if (name) {
            const CRDataType* value = record.GetValue(2);
            if (!value || !value->Get<CMyString>()) ThrowNotSupportedException();
            zone.name = *names_.emplace(*value->Get<CMyString>()).first;
        }
        RequireFound(positions_.try_emplace(zoneId, GetCount()).second);
        zones_.push_back(zone);
    });
}

std::optional<uint32_t> CTimeZoneReader::FindZone(uint32_t zoneId) const {
    const auto found = positions_.find(zoneId);
    return found == positions_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<double> CTimeZoneReader::GetShift(uint32_t zone) const {
    return zone < zones_.size() ? std::optional(zones_[zone].shift) : std::nullopt;
}

std::optional<std::u16string_view> CTimeZoneReader::GetWindowsZoneName(uint32_t zone) const {
    return zone < zones_.size() ? std::optional(zones_[zone].name) : std::nullopt;
}
