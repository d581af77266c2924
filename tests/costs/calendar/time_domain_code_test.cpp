/*
 * Checks how DecodeTimeDomainCode splits a code into its fields and which codes it refuses.
 * Decoded writes the result as one line of text, so that each case compares all the fields at once
 * and a field that should not be there shows as well.
 */
#include "costs/calendar/time_domain_code.h"

#include <string>

#include <gtest/gtest.h>

namespace {

/// The fields that a code names, in a fixed order.
std::string Decoded(STimeDomainCode code) {
    const auto pattern = DecodeTimeDomainCode(code);
    if (!pattern) return "invalid";
    std::string text = "kind " + std::to_string(static_cast<int>(pattern->kind));
    const auto add = [&text](const char* name, int value) {
        // 0 stands for a field that the code does not name, so it is left out.
        if (value != 0) text += std::string(", ") + name + " " + std::to_string(value);
    };
    add("year", pattern->year);
    add("month", pattern->month);
    add("week of year", pattern->weekOfYear);
    add("week of month", pattern->weekOfMonth);
    add("day", pattern->dayOfMonth);
    add("weekday", pattern->dayOfWeek);
    // Tested for presence and not for 0, because minute 0 is midnight, a time that a code can
    // name.
    if (pattern->minuteOfDay) text += ", minute " + std::to_string(*pattern->minuteOfDay);
    return text + (pattern->flag ? ", flag" : "");
}

}  // namespace

TEST(TimeDomainCode, Decodes) {
    struct Case {
        STimeDomainCode code;
        const char* fields;
    };
    // Minutes count from midnight: 510 is 8 * 60 + 30, or 8:30, and 1439 is 23:59, the last one
    // possible. The refused codes go just one past a limit, such as month 13 or minute 60.
    for (const Case& c : {
             Case{0x00000000, "kind 0, minute 0"}, Case{0x00000600, "kind 0"},
             Case{0x7F00063B, "kind 0, year 2132"},
             Case{0x85267A1E, "kind 1, year 2010, month 3, day 15, minute 510, flag"},
             Case{0x00597E00, "kind 2, month 12, week of month 5, weekday 7"},
             Case{0x00624E00, "kind 3, month 1, week of month 1, weekday 1"},
             Case{0x008DD5FB, "kind 4, month 6, weekday 2, minute 1439"},  // bits 14 to 16 say nothing
             Case{0x00BAE600, "kind 5, week of year 53, weekday 4"},       // nor does bit 14
             Case{0x00C00000, "invalid"},                                  // kind 6
             Case{0x00000640, "invalid"},                                  // hour 25
             Case{0x0000003C, "invalid"},                                  // minute 60
             Case{0x003A0000, "invalid"},                                  // month 13
             Case{0x00418000, "invalid"},                                  // week of month 6
             Case{0x00BB0000, "invalid"},                                  // week of year 54
         })
        EXPECT_EQ(Decoded(c.code), c.fields) << std::hex << c.code;
}
