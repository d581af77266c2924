/*
 * Turns computed numbers into rounded integers and their texts, caching the numbers and texts
 * until Reset.
 */
#include "directions/network/computed_numbers.h"

#include "framework/text/number_text.h"

int32_t CAttributeEvalFloat::GetLong(uint32_t element) {
    const double value = RoundHalfAway(GetDouble(element));
    // NaN fails both comparisons and gives 0, like numbers out of range, whose cast would be
    // undefined.
    return value >= INT32_MIN && value <= INT32_MAX ? static_cast<int32_t>(value) : 0;
}

std::u16string_view CAttributeEvalFloat::GetString(uint32_t element) {
    return texts_.Get(element, [this](uint32_t number) {
        const int64_t value = GetLong(number);
        return Int64ToText(value);
    });
}

void CAttributeEvalFloat::Reset() {
    values_.Clear();
    texts_.Clear();
}
