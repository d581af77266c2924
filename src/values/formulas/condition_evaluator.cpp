/*
 * Answers 1 or 0, never null, for a condition by handing it a record made of its words, each a
 * program that runs only when the condition reads it.
 */
#include "values/formulas/condition_evaluator.h"

namespace formulas {

/// A record whose fields are the words of the condition, computed when they are read.
class CBoolEvaluator::Words final : public XJ::CSTRecordI {
public:
    Words(CBoolEvaluator& owner, SFormulaInput input) : owner_(owner), input_(input) {}

    uint32_t GetFieldCount() const override {
        return static_cast<uint32_t>(owner_.condition_.GetFields().size());
    }
    const CRDataType* GetValue(uint32_t position) override {
        // With condition fields {2, 0}, position 0 runs words_[2] into room_[2]; a room for each
        // word lets several values stand at once.
        const uint32_t word = owner_.condition_.GetFields()[position];
        return owner_.words_[word].Evaluate(input_, owner_.room_[word]);
    }
    CMyUnknownI* GetUnknown() override { return nullptr; }

private:
    CBoolEvaluator& owner_;
    SFormulaInput input_;
};

const CRDataType* CBoolEvaluator::Evaluate(SFormulaInput input, CRDataType& room) {
    Words words(*this, input);
    room.Fill<double>() = condition_.Test(words) == truth_ ? 1.0 : 0.0;
    return &room;
}

void CBoolEvaluator::Reset() {
    for (CProgram& word : words_)
        word.Reset();
}

}  // namespace formulas
