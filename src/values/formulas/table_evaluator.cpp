#include "values/formulas/table_evaluator.h"

#include <utility>

#include "values/types/conversion.h"

namespace formulas {

CSecTableEvaluator::CSecTableEvaluator(CMyUnkPtr<CCommonDatabaseI> table, uint32_t field,
                                       CQueryOperI condition, std::vector<CProgram> parameters)
    : table_(std::move(table)),
      condition_(std::move(condition)),
      parameters_(std::move(parameters)),
      fields_(condition_.GetFields()) {
    fields_.push_back(field);
}

const CRDataType* CSecTableEvaluator::Evaluate(SFormulaInput input, CRDataType& room) {
    for (uint32_t i = 0; i < parameters_.size(); ++i) {
        const CRDataType* value = parameters_[i].Evaluate(input, room_);
        if (!value || !condition_.SetParameter(i, *value)) return nullptr;
    }
    condition_.GetParameterKey(key_);
    auto known = answers_.find(key_);
    if (known == answers_.end()) {
        Answer answer = condition_.IsLookup() ? LookUp() : Search();
        if (!answer) return nullptr;  // not remembered: the failure may pass
        known = Remember(std::move(*answer));
    }
    room = known->second;
    return &room;
}

CSecTableEvaluator::Answers::iterator CSecTableEvaluator::Remember(CRDataType answer) {
    constexpr size_t kMaxBytes = 1 << 24;
    const auto* text = answer.Get<CMyString>();
    const size_t units = key_.size() + (text ? text->GetLength() : 0);
    const size_t bytes = 2 * sizeof(Answers::value_type) + units * sizeof(char16_t);
    if (answerBytes_ + bytes > kMaxBytes) {
        answers_.clear();
        answerBytes_ = 0;
    }
    answerBytes_ += bytes;
    return answers_.emplace(key_, std::move(answer)).first;
}

CSecTableEvaluator::Answer CSecTableEvaluator::LookUp() {
    const size_t hash = std::hash<std::u16string>()(key_);
    std::optional<uint32_t> found = index_.Find(hash);
    while (!found && indexedBlocks_ < table_->GetBlockCount()) {
        const bool isReadable = IndexBlock();
        found = index_.Find(hash);  // what stands before damage in the block counts as well
        if (!found && !isReadable) return std::nullopt;
    }
    // The last record answers for keys that none has. An empty table has not even that.
    const CMyUnkPtr<XJ::CSTRecordI> record = ReadRecord(found.value_or(indexedRecords_ - 1));
    if (!record) return std::nullopt;
    // Another key can have the same hash.
    return !found || condition_.Test(*record) ? Read(*record) : Search();
}

bool CSecTableEvaluator::IndexBlock() {
    uint32_t position = indexedRecords_;
    std::u16string key;
    const bool isReadable = VisitRecords(indexedBlocks_, [&](const CMyUnkPtr<XJ::CSTRecordI>& record) {
        if (condition_.GetLookupKey(*record, key)) index_.Add(std::hash<std::u16string>()(key), position);
        ++position;
        return false;
    });
    if (!isReadable) return false;
    ++indexedBlocks_;
    indexedRecords_ = position;
    return true;
}

CSecTableEvaluator::Answer CSecTableEvaluator::Search() {
    CMyUnkPtr<XJ::CSTRecordI> last;
    bool isFound = false;
    const auto test = [&](const CMyUnkPtr<XJ::CSTRecordI>& record) {
        last = record;
        return isFound = condition_.Test(*record);
    };
    for (uint32_t block = 0; block < table_->GetBlockCount() && !isFound; ++block)
        if (!VisitRecords(block, test)) return std::nullopt;
    return last ? Read(*last) : std::nullopt;
}

template <class Visit>
bool CSecTableEvaluator::VisitRecords(uint32_t block, Visit visit) {
    if (!table_->IsBlockValid(block)) return true;
    const CMyUnkPtr<CCommonDatabaseBlockI> records = GetBlock(block);
    if (!records) return false;
    for (uint32_t i = 0; i < records->GetRecordCount(); ++i) {
        const CMyUnkPtr<XJ::CSTRecordI> record = records->GetRecord(i);
        if (!record) {
            blocks_.erase(block);  // the failure may pass
            return false;
        }
        if (visit(record)) return true;
    }
    return true;
}

CMyUnkPtr<XJ::CSTRecordI> CSecTableEvaluator::ReadRecord(uint32_t position) {
    const std::optional<SRecordPlace> place = table_->FindRecord(position);
    if (!place) return {};
    const CMyUnkPtr<CCommonDatabaseBlockI> records = GetBlock(place->block);
    CMyUnkPtr<XJ::CSTRecordI> record = records ? records->GetRecord(place->index) : nullptr;
    if (!record) blocks_.erase(place->block);  // likewise
    return record;
}

CMyUnkPtr<CCommonDatabaseBlockI> CSecTableEvaluator::GetBlock(uint32_t number) {
    constexpr size_t kMaxBlocks = 8192;
    const auto known = blocks_.find(number);
    if (known != blocks_.end()) return known->second;
    CMyUnkPtr<CCommonDatabaseBlockI> block = table_->GetBlock(number, fields_);
    if (blocks_.size() >= kMaxBlocks) blocks_.clear();
    if (block) blocks_.emplace(number, block);
    return block;
}

CSecTableEvaluator::Answer CSecTableEvaluator::Read(XJ::CSTRecordI& record) const {
    const CRDataType* value = record.GetValue(static_cast<uint32_t>(fields_.size() - 1));
    // Formulas cannot work with others, which might also hold a block.
    const bool isUsable = value && (value->Get<CMyString>() || ValueToDouble(*value));
    return isUsable ? CopyValue(*value) : std::nullopt;
}

void CSecTableEvaluator::Reset() {
    answers_.clear();
    answerBytes_ = 0;
    index_.Clear();
    indexedBlocks_ = 0;
    indexedRecords_ = 0;
    blocks_.clear();
    table_->ReleaseCaches();
    for (CProgram& parameter : parameters_)
        parameter.Reset();
}

}  // namespace formulas
