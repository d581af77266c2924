/*
 * Looks up routing units and converts between them. Each row of the table gives the size of one
 * unit in miles or in seconds, so a conversion goes through that base and a new unit needs just
 * one row, not a factor for every pair.
 */
#include "projections/routing_units.h"

#include "framework/text/compare.h"
#include "projections/unit.h"

namespace {

constexpr auto kLength = RoutingQuantity::length;
constexpr auto kTime = RoutingQuantity::time;

// Feet and their kin divide a mile of 5280 feet, metric units one of 1609.347 metres. The nautical mile has
// 1853 metres here; stored impedances rely on it.
constexpr SRoutingUnitRow kRoutingUnits[] = {
    {RoutingUnit::inches, u"inches", kLength, 1.0 / 63360.0},
    {RoutingUnit::feet, u"feet", kLength, 1.0 / 5280.0},
    {RoutingUnit::yards, u"yards", kLength, 1.0 / 1760.0},
    {RoutingUnit::miles, u"miles", kLength, 1.0},
    {RoutingUnit::nauticalMiles, u"nauticalmiles", kLength, 1853.0 / kMetresPerMile},
    {RoutingUnit::millimeters, u"millimeters", kLength, 0.001 / kMetresPerMile},
    {RoutingUnit::centimeters, u"centimeters", kLength, 0.01 / kMetresPerMile},
    {RoutingUnit::meters, u"meters", kLength, 1.0 / kMetresPerMile},
    {RoutingUnit::kilometers, u"kilometers", kLength, 1000.0 / kMetresPerMile},
    {RoutingUnit::decimeters, u"decimeters", kLength, 0.1 / kMetresPerMile},
    {RoutingUnit::seconds, u"seconds", kTime, 1.0},
    {RoutingUnit::minutes, u"minutes", kTime, 60.0},
    {RoutingUnit::hours, u"hours", kTime, 3600.0},
    {RoutingUnit::days, u"days", kTime, 86400.0},
};

}  // namespace

// Searches by number, since the numbers have gaps and cannot serve as an index. The row lies in a
// constant table, so the pointer stays valid and nobody frees it.
const SRoutingUnitRow* GetRoutingUnitRow(RoutingUnit unit) {
    for (const SRoutingUnitRow& row : kRoutingUnits)
        if (row.unit == unit) return &row;
    return nullptr;
}

std::optional<RoutingUnit> FindRoutingUnit(std::u16string_view name) {
    for (const SRoutingUnitRow& row : kRoutingUnits)
        if (StrEqualNoCase(row.name, name)) return row.unit;
    return {};
}

std::optional<double> ConvertRoutingUnits(double value, RoutingUnit from, RoutingUnit to) {
    const SRoutingUnitRow* source = GetRoutingUnitRow(from);
    const SRoutingUnitRow* target = GetRoutingUnitRow(to);
    // Without the test of the kinds, miles would be divided by seconds.
    if (!source || !target || source->kind != target->kind) return {};
    // Into the base unit, then out of it: 90 minutes are 60 * 90 = 5400 seconds, and 5400 / 3600
    // gives 1.5 hours.
    return source->factor * value / target->factor;
}
