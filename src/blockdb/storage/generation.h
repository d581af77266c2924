#pragma once

#include <cstdint>

/// The generations of database files. The network's own files hold their columns as the first one does.
enum class Generation : uint8_t { first = 1, second = 2 };
