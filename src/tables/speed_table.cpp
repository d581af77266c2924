#include "tables/speed_table.h"

#include <algorithm>

#include "framework/object/error.h"
#include "values/types/conversion.h"

namespace {

/// The records of all groups, with their speeds at the time when the block was asked for.
class GroupBlock : public CCommonDatabaseBlockI {
public:
    GroupBlock(CMyUnkPtr<CCommonDatabaseI> source, std::span<const uint32_t> fields, uint32_t speedField,
               std::vector<float> speeds)
        : fields_(fields.begin(), fields.end()),
          speedField_(speedField),
          records_(std::move(source), fields_),
          speeds_(std::move(speeds)) {
        records_.AddField(speedField);  // some tables have no records without fields
    }

    uint32_t GetRecordCount() const override { return static_cast<uint32_t>(speeds_.size()); }
    CMyUnkPtr<XJ::CSTRecordI> GetRecord(uint32_t index) override;

private:
    class Record;

    std::vector<uint32_t> fields_;
    uint32_t speedField_;
    CRouteDSTable records_;
    std::vector<float> speeds_;
};

class GroupBlock::Record : public XJ::CSTRecordI {
public:
    Record(CMyUnkPtr<GroupBlock> block, CMyUnkPtr<XJ::CSTRecordI> source, float speed)
        : block_(std::move(block)), source_(std::move(source)), speed_(double{speed}) {}

    uint32_t GetFieldCount() const override { return static_cast<uint32_t>(block_->fields_.size()); }
    const CRDataType* GetValue(uint32_t position) override {
        if (position >= GetFieldCount()) return nullptr;
        return block_->fields_[position] == block_->speedField_ ? &speed_ : source_->GetValue(position);
    }

private:
    CMyUnkPtr<GroupBlock> block_;
    CMyUnkPtr<XJ::CSTRecordI> source_;
    CRDataType speed_;
};

CMyUnkPtr<XJ::CSTRecordI> GroupBlock::GetRecord(uint32_t index) {
    if (index >= GetRecordCount()) return {};
    const std::optional<SRecordPlace> place = records_.GetTable().FindRecord(index);
    CMyUnkPtr<XJ::CSTRecordI> source = place ? records_.GetRecord(*place) : nullptr;
    if (!source) return {};
    return MakeCounted<Record>(CMyUnkPtr<GroupBlock>(this), std::move(source), speeds_[index]);
}

}  // namespace

CRoadGroupsSpeedInfoEditor::CRoadGroupsSpeedInfoEditor(CMyUnkPtr<CCommonDatabaseI> source)
    : source_(std::move(source)), texts_(source_) {
    const uint32_t name = GetLastField(u"name");
    speedField_ = GetLastField(u"speed");
    const std::optional<uint32_t> query = FindLastField(u"query");
    texts_.AddField(name);
    if (query) query_ = texts_.AddField(*query);
    std::vector<uint32_t> fields{speedField_, name};
    if (query) fields.push_back(*query);
    const auto addGroup = [&](SRecordPlace, XJ::CSTRecordI& record) {
        const CRDataType* value = record.GetValue(0);
        const std::optional<double> number = value ? FormulaNumber(*value) : std::nullopt;
        RequireFound(number);
        speeds_.push_back(static_cast<float>(*number));
        for (uint32_t text = 1; text < fields.size(); ++text) {
            value = record.GetValue(text);
            RequireFound(value && IsNumberOrText(*value));
        }
    };
    RequireValid(TryRun([&] { source_->VisitRecords(fields, addGroup); }));
}

std::u16string CRoadGroupsSpeedInfoEditor::ReadText(uint32_t group, uint32_t position) const {
    const std::optional<SRecordPlace> place =
        group < GetGroupCount() ? source_->FindRecord(group) : std::nullopt;
    const CMyUnkPtr<XJ::CSTRecordI> record = place ? texts_.GetRecord(*place) : nullptr;
    const CRDataType* value = record ? record->GetValue(position) : nullptr;
    if (!value) {
        // The next request may find the file whole again.
        texts_.Reset();
        source_->ReleaseCaches();
        return {};
    }
    const std::u16string text = ValueToText(*value).value_or(u"");
    return std::u16string(StrTrim(text));
}

CMyUnkPtr<CCommonDatabaseBlockI> CRoadGroupsSpeedInfoEditor::GetBlock(uint32_t,
                                                                      std::span<const uint32_t> fields) {
    if (std::ranges::any_of(fields, [&](uint32_t field) { return field >= GetFieldCount(); })) return {};
    const auto block = MakeCounted<GroupBlock>(source_, fields, speedField_, speeds_);
    for (uint32_t group = 0; group < GetGroupCount(); ++group) {
        const CMyUnkPtr<XJ::CSTRecordI> record = block->GetRecord(group);
        for (uint32_t position = 0; position < fields.size(); ++position)
            if (!record || !record->GetValue(position)) return {};
    }
    return block;
}
