/*
 * Finds the sign for a path element by looking at the element before it, first on the path itself
 * and then on its undivided form.
 */
#include "directions/signs/sign_attribute.h"

std::optional<int32_t> CManeuverAttrEvaluator::FindNumber(const CPathI& path, uint32_t element) {
    // Element 0 has nothing before it, and `before` would wrap around.
    if (element == 0 || element >= path.GetElementCount()) return std::nullopt;
    const uint32_t before = element - 1;
    std::optional<int32_t> sign;
    // A flag of 0 skips only this search, not the one on the undivided path.
    if (!signFlags_ || signFlags_->GetDouble(before) != 0.0) sign = FindSign(path, before);
    if (sign || !path.undivided) return sign;
    // Elements are numbered differently there, so `before` has to be translated first.
    const std::optional<uint32_t> ending = path.undivided->FindEnding(before);
    return ending ? FindSign(path.undivided->path, *ending) : std::nullopt;
}

/// Where rows of the table cannot be read, there is no sign.
std::optional<int32_t> CManeuverAttrEvaluator::FindSign(const CPathI& path, uint32_t element) {
    std::optional<int32_t> sign;
    if (!TryRun([&] { sign = signs_.FindSign(path, element); }))
        report_.Report(u"Signs", u"Some of the streets along which they point cannot be read");
    return sign;
}

void CManeuverAttrEvaluator::Reset() {
    CPathNumbers::Reset();
    signs_.Reset();
}
