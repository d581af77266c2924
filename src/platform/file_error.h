#pragma once

#include <string_view>

#include "platform/exceptions.h"

inline namespace ktplatform {

/// What the last error says of an operation on a file.
CFileException LastFileError(std::u16string_view path);

/// Whether the operation may succeed when it is tried again: a disk or a share did not answer, or too many
/// files were open.
bool MayPass(const CFileException& error);
/// Throws the last error if it may pass. For callers that take a failed call for a missing file.
void ThrowIfMayPass(std::u16string_view path);

}  // namespace ktplatform
