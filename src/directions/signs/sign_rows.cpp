#include "directions/signs/sign_rows.h"

#include "framework/object/error.h"
#include "values/types/conversion.h"

namespace {

enum Field : uint32_t { signPostId, sequence, edgeFcid, edgeFid, fromPosition, toPosition };
constexpr const char16_t* kFieldNames[] = {u"SignPostID", u"Sequence", u"EdgeFCID",
                                           u"EdgeFID",    u"KTFrmPos", u"KTToPos"};

}  // namespace

CSignRows::CSignRows(CMyUnkPtr<CCommonDatabaseI> table) : records_(std::move(table)) {
    CCommonDatabaseI& signs = records_.GetTable();
    bool isIndexed = true;
    for (const char16_t* name : kFieldNames)
        ThrowIfFalse(records_.AddField(name).has_value(), kXJMissing);
    for (const Field field : {signPostId, sequence, edgeFcid, edgeFid})
        isIndexed = isIndexed && signs.GetFieldIndex(*signs.FindField(kFieldNames[field]));
    if (!isIndexed) return;
    streetIndex_ = signs.GetFieldIndex(*signs.FindField(kFieldNames[edgeFid]));
    signIndex_ = signs.GetFieldIndex(*signs.FindField(kFieldNames[signPostId]));
}

std::vector<SSignpostRow> CSignRows::FindStreetRows(uint32_t street) {
    if (IsIndexed()) {
        std::vector<SSignpostRow> rows = Lookup(*streetIndex_, static_cast<int32_t>(street));
        std::erase_if(rows, [street](const SSignpostRow& row) { return row.street != street; });
        return rows;
    }
    ReadTable();
    const auto known = streets_.find(street);
    return known == streets_.end() ? std::vector<SSignpostRow>() : known->second;
}

std::vector<SSignpostRow> CSignRows::FindSignRows(int32_t sign) {
    if (IsIndexed()) {
        std::vector<SSignpostRow> rows = Lookup(*signIndex_, sign);
        std::erase_if(rows, [sign](const SSignpostRow& row) { return row.sign != sign; });
        return rows;
    }
    ReadTable();
    const auto known = signs_.find(sign);
    return known == signs_.end() ? std::vector<SSignpostRow>() : known->second;
}

std::vector<SSignpostRow> CSignRows::Lookup(CCommonDBFieldIndexI& index, const CRDataType& value) {
    std::vector<SSignpostRow> rows;
    if (const auto hits = index.FindRecords(value))
        for (const SRecordPlace place : hits->records)
            if (const std::optional<uint32_t> record = records_.GetTable().MakeRecordID(place))
                rows.push_back(ReadRow(*record));
    return rows;
}

SSignpostRow CSignRows::ReadRow(uint32_t record) {
    const auto getInteger = [&](Field field) {
        const CRDataType* value = records_.GetValue(record, field);
        const int32_t* number = value ? value->Get<int32_t>() : nullptr;
        ThrowIfNull(number);
        return *number;
    };
    const auto getNumber = [&](Field field) {
        const CRDataType* value = records_.GetValue(record, field);
        const std::optional<double> number = value ? ValueToDouble(*value) : std::nullopt;
        ThrowIfFalse(number.has_value(), kXJMissing);
        return *number;
    };
    return {.sign = getInteger(signPostId),
            .sequence = getInteger(sequence),
            .level = static_cast<uint32_t>(getInteger(edgeFcid)),
            .street = static_cast<uint32_t>(getInteger(edgeFid)),
            .from = getNumber(fromPosition),
            .to = getNumber(toPosition)};
}

void CSignRows::ReadTable() {
    if (!streets_.empty()) return;
    const CCommonDatabaseI& table = records_.GetTable();
    for (uint32_t position = 0; position < table.GetRecordCount(); ++position) {
        const std::optional<uint32_t> record = table.PositionToRecordID(position);
        ThrowIfFalse(record.has_value(), kXJMissing);
        const SSignpostRow row = ReadRow(*record);
        streets_[row.street].push_back(row);
        signs_[row.sign].push_back(row);
    }
    records_.Reset();
}
