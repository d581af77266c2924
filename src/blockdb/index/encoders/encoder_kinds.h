#pragma once

#include <cstdint>
#include <memory>

#include "blockdb/index/encoders/key_formula.h"
#include "blockdb/storage/streams/comp_stream.h"
#include "platform/guid.h"

class CCfHeaderI;

namespace encoder_kinds {

inline constexpr GUID kNumber = "DCEBB60F-F55B-45E9-BA63-98C26B57F996"_guid;

}  // namespace encoder_kinds

/// Reads the parameters of an index's encoder. The kind says what they are, `header` which fields the table
/// has, and `keySizeCode` how wide the keys are in the file. Null when the kind is unknown or its parameters
/// do not fit the table.
std::unique_ptr<CEncFormula> CreateEncoderFromParams(uint32_t keySizeCode, uint32_t codePage,
                                                     const GUID& kind, CCompStream& stream,
                                                     const CCfHeaderI& header);
