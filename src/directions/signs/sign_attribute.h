#pragma once

#include <memory>
#include <optional>

#include "directions/network/computed_numbers.h"
#include "directions/signs/signpost_recognizer.h"

/// The sign that stands before an element of the path and points to where the path goes on.
class CManeuverAttrEvaluator final : public CAttributeEvalI {
public:
    /// `signFlags` may be null; where it answers 0, no sign stands at the end of a street. Elements without
    /// a sign get `none`.
    CManeuverAttrEvaluator(const CSignPostsI& signs, std::shared_ptr<CAttributeEvalI> signFlags,
                           int32_t none);

    double GetDouble(uint32_t element) override { return numbers_.GetDouble(element); }
    int32_t GetLong(uint32_t element) override { return numbers_.GetLong(element); }
    std::u16string_view GetString(uint32_t element) override { return numbers_.GetString(element); }
    void Bind(const CPathI& path) override;
    void Reset() override;

private:
    std::optional<int32_t> FindSign(uint32_t element);

    CSignpostRecognize signs_;
    std::shared_ptr<CAttributeEvalI> signFlags_;
    const CPathI* path_ = nullptr;
    CAttributeEvalFloat numbers_;
};
