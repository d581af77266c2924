#pragma once

#include <cstddef>
#include <functional>
#include <vector>

/// Reads a file again and again, each time with one byte changed. It may throw.
void Sweep(const std::vector<std::byte>& sound,
           const std::function<void(const std::vector<std::byte>&)>& read);

/// Whether the process never has more than 100 MB above what it had before. Can only tell when it has not had
/// more by then, so it is best asked in a process of its own.
bool TakesLittleMemory(const std::function<void()>& run);
