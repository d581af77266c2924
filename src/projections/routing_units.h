#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

/// The units in which lengths and times are reported and configured. The numbers are stored in datasets.
enum class RoutingUnit : uint32_t {
    inches = 1,
    feet = 3,
    yards = 4,
    miles = 5,
    nauticalMiles = 6,
    millimeters = 7,
    centimeters = 8,
    meters = 9,
    kilometers = 10,
    decimeters = 12,
    seconds = 20,
    minutes = 21,
    hours = 22,
    days = 23,
};

enum class RoutingQuantity : uint32_t { length = 0, time = 1 };

struct SRoutingUnitRow {
    RoutingUnit unit;
    std::u16string_view name;
    RoutingQuantity kind;
    double factor;  ///< miles or seconds
};

/// Null when the number, which may come from a file, is no unit.
const SRoutingUnitRow* GetRoutingUnitRow(RoutingUnit unit);

/// By the name that descriptors use ("meters"), in any letter case.
std::optional<RoutingUnit> FindRoutingUnit(std::u16string_view name);

/// None between a length and a time, and for numbers that are no unit.
std::optional<double> ConvertRoutingUnits(double value, RoutingUnit from, RoutingUnit to);
