#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "blockdb/storage/generation.h"
#include "blockdb/storage/streams/comp_stream.h"
#include "framework/util/geo_extent.h"
#include "platform/guid.h"

// What a file says of the format of a field. The field's type decides which of these structures it is.

struct SFieldParameters {
    GUID codingId = kNoGuid;  ///< of the column, in the second file generation
    uint32_t offset = 0;      ///< of the field's bytes within a value of the column
    uint32_t length = 0;      ///< characters or digits
};

template <class Number>
struct SNumberParameters : SFieldParameters {
    std::optional<Number> nullValue{};
};
/// The parameters of whole numbers and dates.
using SIntegerParameters = SNumberParameters<int32_t>;
struct SFloatParameters : SNumberParameters<double> {
    uint32_t decimals = 0;

    /// The file may hold a negative count, which stands for none.
    uint32_t GetDecimals() const { return static_cast<int32_t>(decimals) < 0 ? 0 : decimals; }
};

/// Markers and pads are units of the stored text, as many bytes of the number as a unit has.
struct STextParameters : SFieldParameters {
    enum class Case : uint32_t {
        asStored = 0,
        upper = 0x100,
        lower = 0x200,
        sentence = 0x300,
        title = 0x400
    };
    enum class Padding : uint32_t { none = 0, right = 0x1000, left = 0x2000 };

    std::optional<uint32_t> codePage{};   ///< else that of the database
    std::optional<uint32_t> unitWidth{};  ///< in bytes; else what the code page has
    std::optional<uint32_t> nullMarker{};
    std::optional<uint32_t> nullNumber{};  ///< of a text that is a number, in the first file generation
    bool isNumberCoded = false;            ///< the text is a stored integer, written out
    Case letterCase = Case::asStored;
    Padding padding = Padding::none;
    uint32_t leftPad = 0;
    uint32_t rightPad = 0;
};

struct SShapeParameters : SFieldParameters {
    std::optional<uint32_t> kindCode{};
    uint32_t partLimit = 0;
    uint32_t secondLimit = 0;
    double unused = 1.0;
    double scale = 1.0;
    SGeoPoint origin{};
    std::array<int32_t, 4> extent{};  ///< least x and y, greatest x and y
};

/// `Parameters` is one of the above. The first file generation keeps them bit by bit, the second in whole
/// bytes that begin with flags.
template <class Parameters, Generation kGeneration = Generation::second>
Parameters ReadParameters(CCompStream& stream);
/// Writes parameters in the form of the second generation.
template <class Parameters>
std::vector<std::byte> WriteParameters(const Parameters& parameters);
