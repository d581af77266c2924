#include "values/expressions/value_set.h"

#include <algorithm>

#include "values/expressions/comparison.h"

namespace expressions {

namespace {

/// Puts values in order that can be compared, and others in any.
struct Before {
    bool caseSensitive;

    bool operator()(const SOperandValue& a, const SOperandValue& b) const {
        if (a.type == ValueType::text && b.type == ValueType::text)
            return CompareTexts(a.text, b.text, caseSensitive) < 0;
        if (a.type == ValueType::real || b.type == ValueType::real) return a.AsDouble() < b.AsDouble();
        return a.integer < b.integer;
    }
};

}  // namespace

CValueSet::CValueSet(std::span<const CToken> constants, bool caseSensitive) : caseSensitive_(caseSensitive) {
    values_.reserve(constants.size());
    for (const CToken& constant : constants)
        values_.push_back(constant.GetValue());
    std::ranges::sort(values_, Before{caseSensitive_});
}

bool CValueSet::Contains(const SOperandValue& value) const {
    // Numbers with decimals are equal within a few units of the last place, on either side.
    const auto above = std::ranges::lower_bound(values_, value, Before{caseSensitive_});
    const auto equals = [&](const SOperandValue& constant) {
        return CompareValues(Op::equal, value, constant, caseSensitive_);
    };
    return (above != values_.end() && equals(*above)) ||
           (above != values_.begin() && equals(*std::prev(above)));
}

}  // namespace expressions
