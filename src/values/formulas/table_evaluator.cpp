/*
 * Answers with one field of the first record in another table that meets a condition, or of the
 * last record when none does. Evaluate sets the computed parameters in the condition, makes a key
 * of them and tries the remembered answers before it turns to the table. Lookup conditions use a
 * hash index that grows block by block as far as needed; others scan from the start. Answers and
 * index outlive single calls, so Reset is needed once the other table may have changed.
 */
#include "values/formulas/table_evaluator.h"

#include <utility>

#include "values/types/conversion.h"

namespace formulas {

// The class must declare condition_ before records_ and records_ before field_, as each is
// initialized from the one before.
CSecTableEvaluator::CSecTableEvaluator(CMyUnkPtr<CCommonDatabaseI> table, uint32_t field,
                                       CQueryOperI condition, std::vector<CProgram> parameters)
    : condition_(std::move(condition)),
      parameters_(std::move(parameters)),
      records_(std::move(table), condition_.GetFields(), kMostBlocks),
      field_(records_.AddField(field)) {}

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
    // An estimate that counts two entry sizes for each answer; a key of 10 units and a text of 6
    // add 32 bytes to that. Past 16 MiB all answers are dropped at once.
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
    // Blocks are indexed in order and Add keeps the first record of a hash, so once the hash is
    // found, later blocks cannot change the result.
    while (!found && indexedBlocks_ < records_.GetTable().GetBlockCount()) {
        const bool isReadable = IndexBlock();
        found = index_.Find(hash);  // what stands before damage in the block counts as well
        if (!found && !isReadable) return std::nullopt;
    }
    // The last record answers for keys that none has. An empty table has not even that.
    const std::optional<SRecordPlace> place =
        records_.GetTable().FindRecord(found.value_or(indexedRecords_ - 1));
    const CMyUnkPtr<XJ::CSTRecordI> record = place ? records_.GetRecord(*place) : nullptr;
    if (!record) return std::nullopt;
    // Another key can have the same hash.
    return !found || condition_.Test(*record) ? Read(*record) : Search();
}

bool CSecTableEvaluator::IndexBlock() {
    // Counts records without a lookup key too, as LookUp hands these numbers to FindRecord. After
    // a failure the members keep their old counts, so the next call reads the block again from its
    // start, and hashes already added change nothing.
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
    for (uint32_t block = 0; block < records_.GetTable().GetBlockCount() && !isFound; ++block)
        if (!VisitRecords(block, test)) return std::nullopt;
    return last ? Read(*last) : std::nullopt;
}

template <class Visit>
bool CSecTableEvaluator::VisitRecords(uint32_t block, Visit visit) {
    // True means only that nothing failed to load: an invalid block counts as empty, and a visit
    // that stops early gives true as well.
    if (!records_.GetTable().IsBlockValid(block)) return true;
    const CMyUnkPtr<CCommonDatabaseBlockI> records = records_.GetBlock(block);
    if (!records) return false;
    for (uint32_t i = 0; i < records->GetRecordCount(); ++i) {
        const CMyUnkPtr<XJ::CSTRecordI> record = records_.GetRecord({block, i});
        if (!record) return false;
        if (visit(record)) return true;
    }
    return true;
}

CSecTableEvaluator::Answer CSecTableEvaluator::Read(XJ::CSTRecordI& record) const {
    const CRDataType* value = record.GetValue(field_);
    // Formulas cannot work with others, which might also hold a block.
    return value && IsNumberOrText(*value) ? Answer(*value) : std::nullopt;
}

void CSecTableEvaluator::Reset() {
    answers_.clear();
    answerBytes_ = 0;
    // Index and counters must go back together; with the counters left, LookUp would skip blocks
    // that the index no longer knows.
    index_.Clear();
    indexedBlocks_ = 0;
    indexedRecords_ = 0;
    records_.Reset();
    records_.GetTable().ReleaseCaches();
    for (CProgram& parameter : parameters_)
        parameter.Reset();
}

}  // namespace formulas
