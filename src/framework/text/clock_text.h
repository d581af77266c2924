#pragma once

#include <string>

// Times as people of the thread's locale write them in short, such as "4:30 PM" and "3/5/2015". They are
// given in days of CMyDateTime. Empty for those that no calendar of ours reaches.

std::u16string WriteShortTime(double days);
std::u16string WriteShortDate(double days);
