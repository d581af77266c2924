#pragma once

#include <cstdint>
#include <string_view>

#include "platform/exceptions.h"

/// The cause that a CFileException gives for a system error code.
CFileException::Cause FileErrorCause(uint32_t systemError);

/// Whether the operation may succeed when it is tried again: a disk or a share did not answer, or too many
/// files were open.
bool MayPass(const CFileException& error);
/// Throws the last error if it may pass. For callers that take a failed call for a missing file.
void ThrowIfMayPass(std::u16string_view path);
