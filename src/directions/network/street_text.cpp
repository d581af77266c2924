#include "directions/network/street_text.h"

#include "framework/text/compare.h"
#include "values/types/conversion.h"

std::u16string ReadStreetText(const CRDataType& value) {
    return StrSqueeze(ValueToText(value).value_or(std::u16string()));
}
