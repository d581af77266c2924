#include "directions/signs/sign_rows.h"

#include "framework/object/error.h"
#include "values/types/conversion.h"

namespace {

enum Field : uint32_t { signPostId, sequence, edgeFcid, edgeFid, fromPosition, toPosition };
constexpr const char16_t* kFieldNames[] = {u"SignPostID", u"Sequence", u"EdgeFCID",
                                           u"EdgeFID",    u"KTFrmPos", u"KTToPos"};

uint32_t FindField(const CCommonDatabaseI& table, Field field) {
    const std::optional<uint32_t> found = table.FindField(kFieldNames[field]);
    ThrowIfFalse(found.has_value(), kXJMissing);
    return *found;
}

}  // namespace

CSignRows::CSignRows(CMyUnkPtr<CCommonDatabaseI> table)
    : records_(std::move(table)),
      streets_{FindField(records_.GetTable(), edgeFid)},
      signs_{FindField(records_.GetTable(), signPostId)} {
    CCommonDatabaseI& signs = records_.GetTable();
    for (const Field field : {signPostId, sequence, edgeFcid, edgeFid, fromPosition, toPosition})
        records_.AddField(FindField(signs, field));
    for (const Field field : {signPostId, sequence, edgeFcid, edgeFid})
        isIndexed_ = isIndexed_ && signs.GetFieldIndex(FindField(signs, field));
    streets_.index = signs.GetFieldIndex(streets_.field);
    signs_.index = signs.GetFieldIndex(signs_.field);
}

std::vector<SSignpostRow> CSignRows::FindStreetRows(uint32_t street) {
    std::vector<SSignpostRow> rows = Find(streets_, static_cast<int32_t>(street));
    std::erase_if(rows, [street](const SSignpostRow& row) { return row.street != street; });
    return rows;
}

std::vector<SSignpostRow> CSignRows::FindSignRows(int32_t sign) {
    std::vector<SSignpostRow> rows = Find(signs_, sign);
    std::erase_if(rows, [sign](const SSignpostRow& row) { return row.sign != sign; });
    return rows;
}

void CSignRows::Reset() {
    records_.Reset();
    records_.GetTable().ReleaseCaches();
}

std::vector<SSignpostRow> CSignRows::Find(Finder& finder, int32_t value) {
    CCommonDatabaseI& table = records_.GetTable();
    std::vector<SSignpostRow> rows;
    const auto read = [&](std::span<const SRecordPlace> places) {
        for (const SRecordPlace place : places)
            if (const std::optional<uint32_t> record = table.MakeRecordID(place))
                rows.push_back(ReadRow(*record));
    };
    if (finder.index) {
        if (const auto hits = finder.index->FindRecords(value)) read(hits->records);
        return rows;
    }
    if (!finder.rows) {
        finder.rows.emplace();
        table.VisitRecords({{finder.field}}, [&finder](SRecordPlace place, XJ::CSTRecordI& record) {
            const CRDataType* found = record.GetValue(0);
            if (const int32_t* number = found ? found->Get<int32_t>() : nullptr)
                (*finder.rows)[*number].push_back(place);
        });
    }
    if (const auto known = finder.rows->find(value); known != finder.rows->end()) read(known->second);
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
