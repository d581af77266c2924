#include "tables/time_zones.h"

#include <cmath>

#include "framework/object/error.h"
#include "framework/util/truncate.h"
#include "values/types/conversion.h"

namespace {

double ReadNumber(XJ::CSTRecordI& record, uint32_t position) {
    const CRDataType* value = record.GetValue(position);
    const std::optional<double> number = value ? StoredNumberOrZero(*value) : std::nullopt;
    RequireFound(number && std::isfinite(*number));
    return *number;
}

std::optional<std::u16string> ReadText(XJ::CSTRecordI& record, uint32_t position) {
    const CRDataType* value = record.GetValue(position);
    return value ? FormulaText(*value) : std::nullopt;
}

}  // namespace

CTimeZoneReader::CTimeZoneReader(CCommonDatabaseI& table)
    : names_(CMyUnkPtr<CCommonDatabaseI>(&table)), name_(table.FindLastField(u"MSTimeZone")) {
    const std::optional<uint32_t> id = table.FindLastField(u"zone_id");
    const std::optional<uint32_t> shift = table.FindLastField(u"shift");
    RequireFound(id && shift);
    std::vector<uint32_t> fields{*id, *shift};
    if (name_) {
        fields.push_back(*name_);
        names_.AddField(*name_);
    }
    table.VisitRecords(fields, [&](SRecordPlace, XJ::CSTRecordI& record) {
        const auto zoneId = static_cast<uint32_t>(TruncateTo<int32_t>(ReadNumber(record, 0)));
        const double days = ReadNumber(record, 1);
        if (name_ && !ReadText(record, 2)) ThrowNotSupportedException();
        RequireFound(positions_.try_emplace(zoneId, GetCount()).second);
        shifts_.push_back(days);
    });
}

std::optional<uint32_t> CTimeZoneReader::FindZone(uint32_t zoneId) const {
    const auto found = positions_.find(zoneId);
    return found == positions_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<double> CTimeZoneReader::GetShift(uint32_t zone) const {
    return zone < GetCount() ? std::optional(shifts_[zone]) : std::nullopt;
}

std::optional<std::u16string> CTimeZoneReader::GetWindowsZoneName(uint32_t zone) const {
    if (zone >= GetCount()) return std::nullopt;
    if (!name_) return u"";
    const std::optional<SRecordPlace> place = names_.GetTable().FindRecord(zone);
    const CMyUnkPtr<XJ::CSTRecordI> record = place ? names_.GetRecord(*place) : nullptr;
    return record ? ReadText(*record, 0) : std::nullopt;
}
