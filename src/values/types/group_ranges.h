#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "values/types/value.h"

/// Sorts values into groups. Each group has a text that lists its values and ranges, such as "1..10,15" or
/// "A..C"; "*" as the last group takes all others.
class CGroupRanges {
public:
    /// Reads the groups for values of one type: numbers or texts. No other value has a group.
    CGroupRanges(std::span<const std::u16string> groups, CRDataType::Type type);

    /// The first group in whose ranges the value lies. None for a null text.
    std::optional<uint32_t> Find(const CRDataType& value) const;

private:
    struct Range {
        double low = 0.0;  ///< of numbers
        double high = 0.0;
        std::u16string lowText{};  ///< of texts
        std::u16string highText{};
        uint32_t group = 0;
    };

    Range ReadRange(std::u16string_view low, std::u16string_view high) const;

    CRDataType::Type type_;
    std::vector<Range> ranges_;
    std::optional<uint32_t> otherwise_;
};
