#include "directions/signs/sign_attribute.h"

std::optional<int32_t> CManeuverAttrEvaluator::FindNumber(const CPathI& path, uint32_t element) {
    if (element == 0 || element >= path.GetElementCount()) return std::nullopt;
    if (signFlags_ && signFlags_->GetDouble(element - 1) == 0.0) return std::nullopt;
    return signs_.FindSign(path, element - 1);
}

void CManeuverAttrEvaluator::Reset() {
    CPathNumbers::Reset();
    signs_.Reset();
}
