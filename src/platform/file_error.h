#pragma once

#include <cstdint>

#include "platform/exceptions.h"

/// The cause that a CFileException gives for a system error code.
CFileException::Cause FileErrorCause(uint32_t systemError);
