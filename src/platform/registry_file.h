#pragma once

#include <string_view>

namespace platform {
inline namespace kt {

// Keeps the registry between processes. The engine itself never asks for it. Failures to read or write are
// thrown as CFileException.

/// Writes all keys and values to a text file.
void SaveRegistry(std::u16string_view path);
/// Adds the keys and values of such a file. One that is malformed changes nothing: CArchiveException.
void LoadRegistry(std::u16string_view path);

}  // namespace kt
}  // namespace platform
