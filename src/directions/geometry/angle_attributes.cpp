#include "directions/geometry/angle_attributes.h"

#include <cmath>

#include "directions/geometry/route_angles.h"
#include "directions/geometry/turn_angle_calc.h"
#include "framework/text/number_text.h"

double CAttributeEvalFloat::GetDouble(uint32_t element) {
    if (element >= areKnown_.size() || !areKnown_[element]) SetDouble(element, compute_(element));
    return values_[element];
}

int32_t CAttributeEvalFloat::GetLong(uint32_t element) {
    const double value = RoundHalfAway(GetDouble(element));
    return value >= INT32_MIN && value <= INT32_MAX ? static_cast<int32_t>(value) : 0;
}

std::u16string_view CAttributeEvalFloat::GetString(uint32_t element) {
    const int32_t value = GetLong(element);
    return texts_.emplace_back(Int64ToText(static_cast<uint64_t>(int64_t{value}), value < 0));
}

void CAttributeEvalFloat::SetDouble(uint32_t element, double value) {
    if (element >= areKnown_.size()) {
        areKnown_.resize(element + 1);
        values_.resize(element + 1);
    }
    areKnown_[element] = true;
    values_[element] = value;
}

void CAttributeEvalFloat::Reset() {
    areKnown_.clear();
    values_.clear();
    texts_.clear();
}

double CAzimuthAttrEvaluator::GetDouble(uint32_t element) {
    const auto reachesEnd = [&] {
        if (!path_ || element >= path_->elements.size()) return true;
        const SDirNetElement& street = path_->elements[element].street;
        return end_ == ElementEnd::from ? street.from == 0.0 : street.to == 1.0;
    };
    return stored_ && reachesEnd() ? stored_->GetDouble(element) : MeasureShape(element);
}

double CAzimuthAttrEvaluator::MeasureShape(uint32_t element) const {
    constexpr double kNearby = 0.1 * kMilesPerMeter;
    const CDirShapeI* line = shapes_ ? shapes_->GetShape(element) : nullptr;
    if (!line || line->size() < 2) return -1.0;
    const size_t last = line->size() - 1;
    const auto get = [&](size_t i) { return (*line)[end_ == ElementEnd::from ? i : last - i]; };
    const std::optional<double> first = distance_.Between(get(0), get(1));
    // A first piece of some centimetres tells nothing.
    for (size_t i = last > 1 && first && *first < kNearby ? 2 : 1; i <= last; ++i)
        if (const std::optional<double> azimuth = ComputeAzimuth(get(0), get(i))) return *azimuth;
    return -1.0;
}

double GetTurn(double back, double ahead, double otherwise) {
    return back == -1.0 || ahead == -1.0 ? otherwise : NormalizeAngle(ahead - back + 180.0);
}
