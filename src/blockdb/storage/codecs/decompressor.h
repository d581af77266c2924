#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"
#include "platform/guid.h"

/// One value as its codec delivers it, valid until the next one is read.
struct SDecodedValue {
    std::span<const std::byte> bytes;
    bool null = false;  ///< only number codecs know nulls
};

/// Decodes one compressed run of values, whatever its rule. The caller positions the stream, starts, and then
/// asks for as many values as there are; several decoders may take turns on one stream.
class CDecompDispatcher {
public:
    virtual ~CDecompDispatcher() = default;

    /// Reads the head of the run. A decoder may be started again.
    virtual void Start(CCompStream& stream) = 0;
    virtual SDecodedValue Decode(CCompStream& stream) = 0;

    // Many values at once. One that is longer than `width` is refused as a stream over-run.

    /// Puts each value into a field of `width` bytes.
    virtual void DecodeFixed(CCompStream& stream, uint32_t width, std::span<std::byte> fields) = 0;
    /// Appends the values to `values` one after another, and puts the position where each ends into `ends`.
    virtual void DecodeVariable(CCompStream& stream, uint32_t width, std::vector<std::byte>& values,
                                std::span<uint32_t> ends) = 0;
};

/// Makes the decoder of a rule. CNotSupportedException for an unknown one.
std::unique_ptr<CDecompDispatcher> CreateDecompDispatcher(uint32_t ruleId);
std::unique_ptr<CDecompDispatcher> CreateDecompDispatcher(const GUID& ruleId);

/// What the values of a rule are like, as far as the fields that use it have to know.
enum class ValueKind : uint8_t {
    fixed,     ///< as many bytes as the column says
    number64,  ///< fixed, and a whole number of 64 bits
    variable,  ///< texts, up to as many bytes
};
/// `fixed` for a rule that CreateDecompDispatcher does not know.
ValueKind GetValueKind(const GUID& ruleId);

/// The rules that other code asks for by name.
namespace rules {
inline constexpr GUID kNumbers = "C682F4E4-5B79-421F-A3CC-1CA9632D5044"_guid;
inline constexpr GUID kNumbers64 = "9710052E-4565-493D-BDCB-5273C15C0C4C"_guid;
inline constexpr GUID kSymbols = "8DF92473-4CD6-4BB5-BE23-9B2B08ED8DBF"_guid;
inline constexpr GUID kWords = "DA04F9E9-58D7-451C-8227-427819ECE1DA"_guid;
inline constexpr GUID kFloats = "0E64875A-36DB-41C6-A3C3-903230C0B589"_guid;
inline constexpr GUID kFrequentWords = "D3B0716B-A9EB-4AC1-84ED-2F13F459CCE0"_guid;
inline constexpr GUID kNumberRuns = "0EA100F5-6463-4C5C-A2A7-006C6CF187EA"_guid;
inline constexpr GUID kNumberRuns64 = "CF0843E2-572B-4934-98EF-365150272882"_guid;
inline constexpr GUID kSymbolRuns = "C05B437A-F77B-4CF9-841D-B5A0FF2648D8"_guid;
inline constexpr GUID kWordRuns = "AC7853B4-C7DF-471D-925A-21C9D35F96E5"_guid;
inline constexpr GUID kFrequentWordRuns = "F247BC09-278F-4D3B-A46E-87781219948E"_guid;
inline constexpr GUID kStringRanges = "6983D415-46F5-4D4C-811A-9F5FD6558C14"_guid;
inline constexpr GUID kNumberPairs = "32342E11-866E-4AF2-83A9-BFCF772DCA71"_guid;
inline constexpr GUID kPoints = "B987C269-FDEF-4B90-85C8-8EDC59F711B9"_guid;
inline constexpr GUID kPolylines = "0F5BEE0B-7929-4836-AE31-688FE185842C"_guid;
inline constexpr GUID kSeparatedSymbols = "C502389F-F7EA-4F9A-BBED-0DF813B4A516"_guid;
inline constexpr GUID kSeparatedPolygons = "AF2D5381-EEF3-4632-BD25-F8BD21F9755E"_guid;
inline constexpr GUID kSeparatedPolygonsWithExtents = "F782AFFD-58A7-4F88-B920-8C51296B9916"_guid;
}  // namespace rules
