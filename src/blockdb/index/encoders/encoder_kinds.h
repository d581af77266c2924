#pragma once

#include <cstdint>
#include <memory>

#include "blockdb/index/encoders/key_formula.h"
#include "blockdb/storage/streams/comp_stream.h"
#include "platform/guid.h"

class CCfHeaderI;

/// The ids by which index files name their ways to make keys.
namespace encoder_kinds {

inline constexpr GUID kNumber = "DCEBB60F-F55B-45E9-BA63-98C26B57F996"_guid;
inline constexpr GUID kNumberText = "12D3B9E4-CCC7-41A4-953B-F2CDA6B8696C"_guid;
inline constexpr GUID kSoundex = "A7543A9E-E8FA-43CF-8B4A-94A1FCDD558F"_guid;
inline constexpr GUID kDigitsByLength = "24A13A9E-9727-473E-8587-5366112AC211"_guid;
inline constexpr GUID kDigits = "54CA4661-7043-4C04-96FD-A913DFB8709E"_guid;
inline constexpr GUID kPostcode = "18F27E41-51EA-4069-AD96-DB0E0DE32F4E"_guid;
inline constexpr GUID kCharacterCode = "C45D406F-4DD8-488E-B407-5127B2D665F5"_guid;
inline constexpr GUID kFormula = "9B899476-B7EE-40A9-A15A-0758BA27F915"_guid;

}  // namespace encoder_kinds

/// Reads the parameters of an index's encoder. The kind says what they are, `header` which fields the table
/// has, and `keySizeCode` how wide the keys are in the file. Null when the kind is unknown or its parameters
/// do not fit the table.
std::unique_ptr<CEncFormula> CreateEncoderFromParams(uint32_t keySizeCode, uint32_t codePage,
                                                     const GUID& kind, CCompStream& stream,
                                                     const CCfHeaderI& header);
