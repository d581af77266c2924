#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "blockdb/storage/database/field_format.h"

/// How a text field is stored and shown. Markers and pads are units of the stored text, as many bytes of the
/// number as a unit has.
struct STextFormatParams {
    enum class Case : uint32_t {
        asStored = 0,
        upper = 0x100,
        lower = 0x200,
        sentence = 0x300,
        title = 0x400
    };
    enum class Padding : uint32_t { none = 0, right = 0x1000, left = 0x2000 };

    uint32_t codePage = 0;
    std::optional<uint32_t> unitWidth{};  ///< in bytes; else what the code page has
    std::optional<uint32_t> nullMarker{};
    bool isNumberCoded = false;  ///< the text is a stored integer, written out
    Case letterCase = Case::asStored;
    Padding padding = Padding::none;
    uint32_t leftPad = 0;
    uint32_t rightPad = 0;
    uint32_t length = 0;  ///< in characters
};

std::unique_ptr<CFieldFormat> MakeTextFormat(const STextFormatParams& params);
