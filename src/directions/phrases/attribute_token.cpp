/*
 * Writes the value of an attribute for the element that a phrase is about. With no attribute,
 * element or values, it adds nothing and still succeeds, so the phrase goes on without it.
 */
#include "directions/phrases/attribute_token.h"

#include <cmath>

#include "directions/phrases/token_origin.h"
#include "framework/text/number_text.h"

namespace {

/// Phrases write numbers without decimals, and "-" in every language, as in the keys of mappings.
std::u16string WriteWhole(double value) {
    // Rounding comes before the sign is chosen: -0.4 becomes zero and gets no "-", while -2.5
    // becomes -3.
    const double whole = RoundHalfAway(value);
    return (whole < 0 ? u"-" : u"") + FormatFixed(std::abs(whole), 0);
}

}  // namespace

bool CLngTokenAttribute::Evaluate(const STokenRequest& request, std::u16string& text) const {
    if (!attribute_) return true;
    const std::optional<uint32_t> element = FindOriginElement(network_, request);
    if (!element || !network_.HasValues(*element)) return true;
    switch (network_.GetAttributes()[*attribute_].type) {
        case AttributeType::text: text += network_.GetString(*element, *attribute_); break;
        case AttributeType::integer: text += WriteWhole(network_.GetLong(*element, *attribute_)); break;
        case AttributeType::number: text += WriteWhole(network_.GetDouble(*element, *attribute_)); break;
        case AttributeType::shape: break;
    }
    return true;
}
