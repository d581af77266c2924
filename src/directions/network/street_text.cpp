#include "directions/network/street_text.h"

#include "framework/text/compare.h"
#include "values/types/conversion.h"

std::u16string ReadStreetText(const CRDataType& value) {
    if (StoredNumber(value).value_or(1.0) <= 0.0) return {};
    return StrSqueeze(ValueToText(value).value_or(std::u16string()));
}
