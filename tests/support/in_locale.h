#pragma once

#include <functional>

/// Runs `body` in a thread of its own, whose texts follow `locale` (an ICU name such as "de_DE").
void InLocale(const char* locale, const std::function<void()>& body);
