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
    const Answer& answer = Find();
    if (!answer) return nullptr;
    room = *answer;
    return &room;
}

const CSecTableEvaluator::Answer& CSecTableEvaluator::Find() {
    static const Answer kNone;
    condition_.GetParameterKey(key_);
    const uint32_t blockCount = table_->GetBlockCount();
    const Answer* found = index_.Find(key_);
    while (!found && condition_.IsLookup() && indexedBlocks_ < blockCount &&
           index_.GetBytes() < kMaxIndexBytes) {
        if (!IndexBlock(indexedBlocks_)) return kNone;
        ++indexedBlocks_;
        found = index_.Find(key_);
    }
    if (found) return *found;
    if (indexedBlocks_ == blockCount) return last_;

    if ((found = searched_.Find(key_))) return *found;
    Answer answer = Search();
    if (!answer) return kNone;  // not remembered: the failure may pass
    if (searched_.GetCount() >= kMaxSearches) searched_.Clear();
    return searched_.Add(key_, std::move(answer));
}

template <class Visit>
bool CSecTableEvaluator::VisitRecords(uint32_t firstBlock, uint32_t endBlock, Visit visit) {
    for (uint32_t block = firstBlock; block < endBlock; ++block) {
        if (!table_->IsBlockValid(block)) continue;
        const CMyUnkPtr<CCommonDatabaseBlockI> records = table_->GetBlock(block, fields_);
        if (!records) return false;
        for (uint32_t i = 0; i < records->GetRecordCount(); ++i) {
            const CMyUnkPtr<XJ::CSTRecordI> record = records->GetRecord(i);
            if (!record) return false;
            if (visit(record)) return true;
        }
    }
    return true;
}

bool CSecTableEvaluator::IndexBlock(uint32_t block) {
    CMyUnkPtr<XJ::CSTRecordI> last;
    std::u16string key;
    const bool isReadable = VisitRecords(block, block + 1, [&](const CMyUnkPtr<XJ::CSTRecordI>& record) {
        last = record;
        // The first record of several with one key counts.
        if (condition_.GetLookupKey(*record, key) && !index_.Find(key)) index_.Add(key, Read(record.Get()));
        return false;
    });
    if (isReadable && last) last_ = Read(last.Get());
    return isReadable;
}

CSecTableEvaluator::Answer CSecTableEvaluator::Search() {
    CMyUnkPtr<XJ::CSTRecordI> found;
    const bool isReadable =
        VisitRecords(indexedBlocks_, table_->GetBlockCount(), [&](const CMyUnkPtr<XJ::CSTRecordI>& record) {
            found = record;
            return condition_.Test(*record);
        });
    if (!isReadable) return std::nullopt;
    return found ? Read(found.Get()) : last_;
}

CSecTableEvaluator::Answer CSecTableEvaluator::Read(XJ::CSTRecordI* record) const {
    const CRDataType* value = record->GetValue(static_cast<uint32_t>(fields_.size() - 1));
    // Formulas cannot work with others, which might also hold a block.
    const bool isUsable = value && (value->Get<CMyString>() || ValueToDouble(*value));
    return isUsable ? CopyValue(*value) : std::nullopt;
}

void CSecTableEvaluator::Reset() {
    index_.Clear();
    indexedBlocks_ = 0;
    last_.reset();
    searched_.Clear();
    table_->ReleaseCaches();
    for (CProgram& parameter : parameters_)
        parameter.Reset();
}

}  // namespace formulas
