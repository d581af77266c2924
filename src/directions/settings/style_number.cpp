/*
 * Reads numbers for the section readers, which pass the parser's context as the place. A malformed
 * text is reported and not thrown, so the caller always gets a number and goes on with it.
 */
#include "directions/settings/style_number.h"

#include <string>

#include "framework/text/number_text.h"
#include "framework/util/error_report.h"
#include "platform/number.h"

namespace {

void Tell(std::u16string_view text, std::u16string_view place) {
    ReportError(place, std::u16string(u"\"").append(text).append(u"\" is no number"));
}

}  // namespace

double ReadStyleNumber(std::u16string_view text, std::u16string_view place) {
    size_t end = 0;
    // Called only to learn where the number ends; the value comes from ParseDoubleDot below, which
    // does not depend on how a comma is treated here.
    StrToDouble(text, end);
    // A decimal comma is read where people write one, but nowhere else.
    const bool hasComma = text.find(u',') != text.npos;
    if (end == 0 || end != text.size() || hasComma) Tell(text, place);
    return ParseDoubleDot(text);
}

int32_t ReadStyleInteger(std::u16string_view text, std::u16string_view place) {
    size_t end = 0;
    const int32_t number = platform::ParseInt32(text, &end);
    // Text left over after the digits is reported, but the number is kept: "12px" stops at 2 of 4
    // characters and still gives 12.
    if (end == 0 || end != text.size()) Tell(text, place);
    return number;
}
