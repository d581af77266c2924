#include "values/formulas/table_evaluator.h"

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
    condition_.GetParameterKey(key_);
    const auto known = answers_.find(key_);
    if (known != answers_.end()) return known->second;
    if (condition_.IsLookup()) {
        if (isIndexed_) return otherwise_;
        BuildIndex();
        const auto indexed = answers_.find(key_);
        return indexed == answers_.end() ? otherwise_ : indexed->second;
    }
    static const Answer kNone;
    Answer found = Search();
    if (!found) return kNone;  // not remembered: the failure may pass
    if (answers_.size() >= kMostAnswers) answers_.clear();
    return answers_.emplace(key_, std::move(found)).first->second;
}

template <class Visit>
bool CSecTableEvaluator::VisitRecords(Visit visit) {
    for (uint32_t block = 0; block < table_->GetBlockCount(); ++block) {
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

CSecTableEvaluator::Answer CSecTableEvaluator::Search() {
    CMyUnkPtr<XJ::CSTRecordI> found;
    const bool isReadable = VisitRecords([&](const CMyUnkPtr<XJ::CSTRecordI>& record) {
        found = record;
        return condition_.Test(*record);
    });
    return isReadable ? Read(found.Get()) : std::nullopt;
}

void CSecTableEvaluator::BuildIndex() {
    CMyUnkPtr<XJ::CSTRecordI> last;
    std::u16string key;
    const bool isReadable = VisitRecords([&](const CMyUnkPtr<XJ::CSTRecordI>& record) {
        last = record;
        // The first record of several with one key counts.
        if (condition_.GetLookupKey(*record, key) && !answers_.contains(key))
            answers_[key] = Read(record.Get());
        return false;
    });
    otherwise_ = isReadable ? Read(last.Get()) : std::nullopt;
    isIndexed_ = isReadable;
}

CSecTableEvaluator::Answer CSecTableEvaluator::Read(XJ::CSTRecordI* record) const {
    const CRDataType* value = record ? record->GetValue(static_cast<uint32_t>(fields_.size() - 1)) : nullptr;
    return value ? CopyValue(*value) : std::nullopt;  // holds no block
}

void CSecTableEvaluator::Reset() {
    answers_.clear();
    isIndexed_ = false;
    table_->ReleaseCaches();
    for (CProgram& parameter : parameters_)
        parameter.Reset();
}

}  // namespace formulas
