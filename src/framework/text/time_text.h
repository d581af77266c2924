#pragma once

#include <ctime>
#include <string>
#include <string_view>

#include <unicode/udat.h>

// Dates and times as text, by a format after the manner of strftime:
//
//   %a %A %b %B   short and full names of weekday and month      %p  AM or PM
//   %d %m %y %Y   day, month, year without and with century      %j  day of the year
//   %H %I %M %S   hour of 24 and of 12, minute, second           %w  weekday, 0 is Sunday
//   %U %W         week of the year from Sunday and from Monday   %Z %z  time zone
//   %c %x %X      date and time, date, time
//
// "#" after the percent sign writes numbers without leading zeros and %c and %x in their long form.

/// In the notation of the thread's locale; unknown directives write nothing.
std::u16string FormatTimeLocale(std::u16string_view format, const std::tm& time);

/// What ICU writes such times with, which are then in GMT. It takes much longer to open than to use. The
/// thread must have a text context.
icu::LocalUDateFormatPointer OpenDateFormat(UDateFormatStyle timeStyle, UDateFormatStyle dateStyle);

/// In English, the same for everybody; empty when the format has an unknown directive.
std::u16string FormatTimePlain(std::u16string_view format, const std::tm& time);
