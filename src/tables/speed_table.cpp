/*
 * Shows a source table of road groups with speeds that can differ from the stored ones. The
 * constructor reads speed, name and condition of each record into the group lists. GetBlock later
 * returns a single block of all groups, which takes the speed field from a copy of the current
 * speeds and other fields from the source.
 */
#include "tables/speed_table.h"

#include <algorithm>

#include "framework/object/error.h"
#include "values/records/record_reader.h"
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
        // GetValue passes positions on to the source unchanged, so this additional field must not
        // move the others. Callers do not see it, as GetFieldCount goes by fields_.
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
    // The speed comes from the block's copy even if the source still holds another one.
    const CRDataType* GetValue(uint32_t position) override {
        if (position >= GetFieldCount()) return nullptr;
        return block_->fields_[position] == block_->speedField_ ? &speed_ : source_->GetValue(position);
    }

private:
    // Keeps the block alive while a caller holds the record, which reads the block's fields_ and
    // speedField_.
    CMyUnkPtr<GroupBlock> block_;
    CMyUnkPtr<XJ::CSTRecordI> source_;
    CRDataType speed_;
};

CMyUnkPtr<XJ::CSTRecordI> GroupBlock::GetRecord(uint32_t index) {
    if (index >= GetRecordCount()) return {};
    // The index counts through the whole source, which may have several blocks, so it has to be
    // turned into a place first.
    const std::optional<SRecordPlace> place = records_.GetTable().FindRecord(index);
    CMyUnkPtr<XJ::CSTRecordI> source = place ? records_.GetRecord(*place) : nullptr;
    if (!source) return {};
    return MakeCounted<Record>(CMyUnkPtr<GroupBlock>(this), std::move(source), speeds_[index]);
}

/// Without the blanks that pad it in some tables. Decimals are written in the language of this thread.
std::u16string ReadText(XJ::CSTRecordI& record, uint32_t position) {
    const CRDataType* value = record.GetValue(position);
    RequireFound(value && IsNumberOrText(*value));
    const std::u16string text = ValueToText(*value).value_or(u"");
    return std::u16string(StrTrim(text));
}

}  // namespace

CRoadGroupsSpeedInfoEditor::CRoadGroupsSpeedInfoEditor(CMyUnkPtr<CCommonDatabaseI> source)
    : source_(std::move(source)) {
    const uint32_t name = GetLastField(u"name");
    speedField_ = GetLastField(u"speed");
    const std::optional<uint32_t> query = FindLastField(u"query");
    std::vector<uint32_t> fields{speedField_, name};
    if (query) fields.push_back(*query);
    // Groups are numbered as the visit meets the records. GroupBlock::GetRecord relies on this:
    // group 5 has to be what the source finds at position 5.
    source_->VisitRecords(fields, [&](SRecordPlace, XJ::CSTRecordI& record) {
        const CRDataType* speed = record.GetValue(0);
        const std::optional<double> number = speed ? FormulaNumber(*speed) : std::nullopt;
        RequireFound(number);
        AddGroup(static_cast<float>(*number), ReadText(record, 1),
                 query ? std::optional(ReadText(record, 2)) : std::nullopt);
    });
}

CMyUnkPtr<CCommonDatabaseBlockI> CRoadGroupsSpeedInfoEditor::GetBlock(uint32_t,
                                                                      std::span<const uint32_t> fields) {
    if (std::ranges::any_of(fields, [&](uint32_t field) { return field >= GetFieldCount(); })) return {};
    const auto block = MakeCounted<GroupBlock>(source_, fields, speedField_, speeds_);
    // Reads each requested value once before the block is handed out, so that one unreadable
    // record or value withholds the whole block instead of showing up halfway through a caller's
    // loop.
    for (uint32_t group = 0; group < GetGroupCount(); ++group) {
        const CMyUnkPtr<XJ::CSTRecordI> record = block->GetRecord(group);
        for (uint32_t position = 0; position < fields.size(); ++position)
            if (!record || !record->GetValue(position)) return {};
    }
    return block;
}
