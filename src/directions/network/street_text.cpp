#include "directions/network/street_text.h"

#include "framework/text/compare.h"
#include "values/types/conversion.h"

std::u16string ReadStreetText(const CRDataType& value) {
    // The keys of mappings have "-" in every language.
    if (const auto* number = value.Get<double>(); number && *number < 0)
        return u"-" + ReadStreetText(-*number);
    return StrSqueeze(ValueToText(value).value_or(std::u16string()));
}
