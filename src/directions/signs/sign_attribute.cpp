#include "directions/signs/sign_attribute.h"

CManeuverAttrEvaluator::CManeuverAttrEvaluator(const CSignPostsI& signs,
                                               std::shared_ptr<CAttributeEvalI> signFlags, int32_t none)
    : signs_(signs),
      signFlags_(std::move(signFlags)),
      numbers_([this, none](uint32_t element) { return FindSign(element).value_or(none); }) {}

std::optional<int32_t> CManeuverAttrEvaluator::FindSign(uint32_t element) {
    if (!path_ || element == 0 || element >= path_->GetElementCount()) return std::nullopt;
    if (signFlags_ && signFlags_->GetDouble(element - 1) == 0.0) return std::nullopt;
    return signs_.FindSign(*path_, element - 1);
}

void CManeuverAttrEvaluator::Bind(const CPathI& path) {
    path_ = &path;
    numbers_.Bind(path);
}

void CManeuverAttrEvaluator::Reset() {
    path_ = nullptr;
    signs_.Reset();
    numbers_.Reset();
}
