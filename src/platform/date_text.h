#pragma once

#include <ctime>
#include <string>
#include <string_view>

namespace platform {
inline namespace kt {

enum class DateReading { done, notADate, outOfRange };

/// Reads a date, a time of day or both, as people of an ICU locale type them: "3/5/2015 4:30 PM",
/// "5. März 2015", "2015-03-05". Where the locale's order of day and month gives no date, the other one is
/// taken. Two-digit years lie between 1930 and 2029; a date without a year is of this year, a time alone of
/// 30 December 1899. Years reach from 100 to 9999.
DateReading ReadDateText(std::u16string_view text, const std::string& locale, std::tm& result);

}  // namespace kt
}  // namespace platform
