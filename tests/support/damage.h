#pragma once

#include <cstddef>
#include <functional>
#include <vector>

/// Reads a file again and again, each time with one byte changed. It may throw.
void Sweep(const std::vector<std::byte>& sound,
           const std::function<void(const std::vector<std::byte>&)>& read);
