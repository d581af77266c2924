#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "values/types/value.h"

/// Makes a key of a text, or refuses it.
using IndexEncoder = std::function<std::optional<uint64_t>(std::u16string_view text)>;

/// Makes the keys under which an index of the first generation files the values of a field. A number in the
/// description of the index says how; most ways let several values share a key.
class CKTFieldKeyCalcIm {
public:
    /// With `isSeparated` every word of a text has a key of its own. Throws kXJUnexpected for an
    /// unknown encoder.
    CKTFieldKeyCalcIm(uint32_t field, uint32_t encoder, bool isSeparated);

    uint32_t GetFieldIndex() const { return field_; }
    /// Appends the keys of a value. False when it has none.
    bool AddKeys(const CRDataType& value, std::vector<uint64_t>& keys) const;

private:
    uint32_t field_;
    bool isSeparated_;
    bool takesNumbers_;
    IndexEncoder encode_;
};
