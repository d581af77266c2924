#include "projections/plane_distance.h"

#include <algorithm>

#include "framework/text/compare.h"

std::optional<CPrjDistance> MeasureBelowStreets(std::u16string_view projection, double milesPerUnit) {
    // These are true along one or two lines. Countries are drawn near to them, where nothing is stretched by
    // more than a tenth.
    constexpr std::u16string_view kNearlyTrue[] = {u"Transverse_Mercator", u"Gauss_Kruger",
                                                   u"Lambert_Conformal_Conic", u"Albers"};
    constexpr double kLeastShare = 0.9;
    const bool isNearlyTrue = std::ranges::any_of(
        kNearlyTrue, [&](std::u16string_view name) { return StrEqualNoCase(name, projection); });
    if (!isNearlyTrue) return std::nullopt;
    return CPrjDistance::InPlane(kLeastShare * milesPerUnit, kLeastShare * milesPerUnit);
}
