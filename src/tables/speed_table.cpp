#include "tables/speed_table.h"

#include <algorithm>

#include "framework/object/error.h"
#include "values/records/value_record.h"
#include "values/types/conversion.h"

namespace {

class RecordBlock : public CCommonDatabaseBlockI {
public:
    explicit RecordBlock(std::vector<CMyUnkPtr<CValueRecord>> records) : records_(std::move(records)) {}

    uint32_t GetRecordCount() const override { return static_cast<uint32_t>(records_.size()); }
    CMyUnkPtr<XJ::CSTRecordI> GetRecord(uint32_t index) override {
        if (index >= records_.size()) return {};
        return records_[index];
    }

private:
    std::vector<CMyUnkPtr<CValueRecord>> records_;
};

/// Street databases store an empty text as null.
std::u16string ReadText(const CRDataType& value) {
    const CMyString* text = value.Get<CMyString>();
    if (!text) ThrowNotSupportedException();
    return std::u16string(*text);
}

}  // namespace

CRoadGroupsSpeedInfoEditor::CRoadGroupsSpeedInfoEditor(CMyUnkPtr<CCommonDatabaseI> source)
    : source_(std::move(source)), columns_(source_->GetFieldCount()) {
    const std::optional<uint32_t> name = FindLastField(u"name");
    const std::optional<uint32_t> speed = FindLastField(u"speed");
    const std::optional<uint32_t> query = FindLastField(u"query");
    RequireValid(name && speed);
    speedField_ = *speed;
    RequireValid(TryRun([&] { ReadGroups(*name, query); }));
}

const CRoadGroupsSpeedInfoEditor::Column& CRoadGroupsSpeedInfoEditor::GetColumn(uint32_t field) {
    if (!columns_[field]) {
        Column column;
        source_->VisitRecords({&field, 1}, [&](SRecordPlace, XJ::CSTRecordI& record) {
            const CRDataType* value = record.GetValue(0);
            RequireFound(value);
            column.push_back(*value);
        });
        columns_[field] = std::move(column);
    }
    return *columns_[field];
}

void CRoadGroupsSpeedInfoEditor::ReadGroups(uint32_t name, std::optional<uint32_t> query) {
    for (const CRDataType& value : GetColumn(speedField_)) {
        const std::optional<double> speed = FormulaNumber(value);
        RequireFound(speed);
        groups_.push_back({.speed = static_cast<float>(*speed)});
    }
    for (size_t group = 0; group < groups_.size(); ++group) {
        groups_[group].name = ReadText(GetColumn(name)[group]);
        if (query) groups_[group].query = ReadText(GetColumn(*query)[group]);
    }
}

CMyUnkPtr<CCommonDatabaseBlockI> CRoadGroupsSpeedInfoEditor::GetBlock(uint32_t,
                                                                      std::span<const uint32_t> fields) {
    if (std::ranges::any_of(fields, [&](uint32_t field) { return field >= GetFieldCount(); })) return {};
    std::vector<CMyUnkPtr<CValueRecord>> records;
    const bool isRead = TryRun([&] {
        for (size_t group = 0; group < groups_.size(); ++group) {
            std::vector<CRDataType> values;
            for (const uint32_t field : fields)
                values.push_back(field == speedField_ ? CRDataType(double{groups_[group].speed})
                                                      : GetColumn(field)[group]);
            records.push_back(MakeCounted<CValueRecord>(std::move(values)));
        }
    });
    if (!isRead) return {};
    return MakeCounted<RecordBlock>(std::move(records));
}
