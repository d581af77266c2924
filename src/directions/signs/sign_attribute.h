#pragma once

#include <memory>

#include "directions/network/path_numbers.h"
#include "directions/signs/signpost_recognizer.h"
#include "framework/util/error_report.h"

/// The sign that stands before an element of the path and points to where the path goes on.
class CManeuverAttrEvaluator final : public CPathNumbers {
public:
    /// `signFlags` may be null; where it answers 0, no sign stands at the end of a street.
    CManeuverAttrEvaluator(const CSignPostsI& signs, std::shared_ptr<CAttributeEvalI> signFlags, int32_t none)
        : CPathNumbers(none), signs_(signs), signFlags_(std::move(signFlags)) {}

    void Reset() override;

private:
    std::optional<int32_t> FindNumber(const CPathI& path, uint32_t element) override;

    std::optional<int32_t> FindSign(const CPathI& path, uint32_t element);

    CSignpostRecognize signs_;
    CReportOnce report_{};
    std::shared_ptr<CAttributeEvalI> signFlags_;
};
