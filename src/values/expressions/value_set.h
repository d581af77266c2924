#pragma once

#include <span>
#include <vector>

#include "values/expressions/token.h"

namespace expressions {

/// The constants of an IN list, in an order in which one is found by few comparisons. They must outlive it.
class CValueSet {
public:
    /// Constants of one type, at least one.
    CValueSet(std::span<const CToken> constants, bool caseSensitive);

    /// Whether a value equals one of them. CNotSupportedException when it cannot be compared with them.
    bool Contains(const SOperandValue& value) const;

private:
    bool caseSensitive_;
    std::vector<SOperandValue> values_;
};

}  // namespace expressions
