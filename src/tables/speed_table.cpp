#include "tables/speed_table.h"

#include <algorithm>
#include <numeric>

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
    : source_(std::move(source)) {
    const std::optional<uint32_t> name = FindField(u"name");
    const std::optional<uint32_t> speed = FindField(u"speed");
    const std::optional<uint32_t> query = FindField(u"query");
    Require(name && speed);
    speedField_ = *speed;
    hasQueries_ = query.has_value();
    Require(TryRun([&] { ReadGroups(*name, query); }));
}

void CRoadGroupsSpeedInfoEditor::ReadGroups(uint32_t name, std::optional<uint32_t> query) {
    std::vector<uint32_t> fields(GetFieldCount());
    std::iota(fields.begin(), fields.end(), 0u);
    source_->VisitRecords(fields, [&](SRecordPlace, XJ::CSTRecordI& record) {
        Group group;
        for (const uint32_t field : fields) {
            const CRDataType* value = record.GetValue(field);
            ThrowIfNull(value);
            group.values.push_back(*value);
        }
        const std::optional<double> speed = FormulaNumber(group.values[speedField_]);
        ThrowIfFalse(speed.has_value(), kXJMissing);
        group.speed = static_cast<float>(*speed);
        group.name = ReadText(group.values[name]);
        if (query) group.query = ReadText(group.values[*query]);
        groups_.push_back(std::move(group));
    });
}

std::optional<float> CRoadGroupsSpeedInfoEditor::GetSpeed(uint32_t group) const {
    return group < groups_.size() ? std::optional(groups_[group].speed) : std::nullopt;
}

std::u16string_view CRoadGroupsSpeedInfoEditor::GetName(uint32_t group) const {
    return group < groups_.size() ? std::u16string_view(groups_[group].name) : std::u16string_view();
}

std::optional<std::u16string_view> CRoadGroupsSpeedInfoEditor::GetQuery(uint32_t group) const {
    if (!hasQueries_ || group >= groups_.size()) return std::nullopt;
    return groups_[group].query;
}

bool CRoadGroupsSpeedInfoEditor::SetSpeed(uint32_t group, float speed) {
    if (group >= groups_.size()) return false;
    groups_[group].speed = speed;
    return true;
}

CMyUnkPtr<CCommonDatabaseBlockI> CRoadGroupsSpeedInfoEditor::GetBlock(uint32_t,
                                                                      std::span<const uint32_t> fields) {
    if (std::ranges::any_of(fields, [&](uint32_t field) { return field >= GetFieldCount(); })) return {};
    std::vector<CMyUnkPtr<CValueRecord>> records;
    for (const Group& group : groups_) {
        std::vector<CRDataType> values;
        for (const uint32_t field : fields)
            values.push_back(field == speedField_ ? CRDataType(double{group.speed}) : group.values[field]);
        records.push_back(MakeCounted<CValueRecord>(std::move(values)));
    }
    return MakeCounted<RecordBlock>(std::move(records));
}
