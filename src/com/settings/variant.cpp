/*
 * Copies, converts and frees the values that hosts pass in. Set gives the Variant its own text or
 * its own reference to an object, and Clear gives up exactly that. ToFloat reads the many number
 * types through double and then checks the range.
 */
#include "com/settings/variant.h"

#include <cmath>
#include <limits>

#include "framework/text/number_text.h"

namespace com {

namespace {

bool HoldsObject(const VARIANT& value) {
    return value.type == VARIANT::unknown || value.type == VARIANT::dispatch;
}

// Array and reference flags are high bits that push the type past these ranges, so such values are
// refused.
bool IsKnown(uint16_t type) {
    return type <= VARIANT::boolean || type == VARIANT::unknown ||
           (type >= VARIANT::int8 && type <= VARIANT::machineUint);
}

// The length comes from the BSTR itself, so text after an embedded null counts too.
std::u16string_view GetWholeText(BSTR text) {
    return {text, GetBstrLength(text)};
}

std::optional<double> ToDouble(const VARIANT& value) {
    constexpr double kCurrencyUnits = 10000;
    double number = 0;
    switch (value.type) {
        case VARIANT::int8: return value.int8Value;
        case VARIANT::uint8: return value.uint8Value;
        // A boolean is stored as an int16 whose true is -1, and it is read as that number.
        case VARIANT::boolean:
        case VARIANT::int16: return value.int16Value;
        case VARIANT::uint16: return value.uint16Value;
        case VARIANT::machineInt:
        case VARIANT::int32: return value.int32Value;
        case VARIANT::machineUint:
        case VARIANT::uint32: return value.uint32Value;
        case VARIANT::int64: return static_cast<double>(value.int64Value);
        case VARIANT::uint64: return static_cast<double>(value.uint64Value);
        // Currency counts ten-thousandths: 12500 is 1.25.
        case VARIANT::currency: return static_cast<double>(value.int64Value) / kCurrencyUnits;
        case VARIANT::real4: return value.real4Value;
        case VARIANT::date:
        case VARIANT::real8: return value.real8Value;
        case VARIANT::bstr:
            if (TryParseDouble(GetWholeText(value.bstrValue), number)) return number;
            return std::nullopt;
        default: return std::nullopt;
    }
}

}  // namespace

// Replaces the held value only when the copy is complete. An error is kept as a value of type
// error with its code.
HRESULT Variant::Set(const VARIANT& value) {
    VARIANT copy = value;
    HRESULT result = IsKnown(value.type) ? S_OK : DISP_E_BADVARTYPE;
    if (value.type == VARIANT::bstr && value.bstrValue) {
        copy.bstrValue = AllocBstr(GetWholeText(value.bstrValue));
        if (!copy.bstrValue) result = E_OUTOFMEMORY;
    }
    if (HoldsObject(value) && value.unknownValue) value.unknownValue->AddRef();
    if (result != S_OK) {
        copy = {};
        copy.type = VARIANT::error;
        copy.int32Value = result;
    }
    // The old value goes last, since the given one may be this Variant's own or depend on it.
    // Clearing first could free the text or object before it is copied.
    Clear();
    value_ = copy;
    return result;
}

std::optional<float> Variant::ToFloat() const {
    const std::optional<double> number = ToDouble(value_);
    // A double beyond float, such as 1e39, gives none instead of an undefined conversion.
    const bool isInRange = number && std::abs(*number) <= std::numeric_limits<float>::max();  // NaN is not
    return isInRange ? std::optional(static_cast<float>(*number)) : std::nullopt;
}

void Variant::Clear() {
    // The value is emptied before the release, so code that runs in Release finds no stale pointer
    // here.
    const VARIANT old = Detach();
    if (old.type == VARIANT::bstr) FreeBstr(old.bstrValue);
    if (HoldsObject(old) && old.unknownValue) old.unknownValue->Release();
}

}  // namespace com
