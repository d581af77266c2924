/*
 * Converts the stored bytes of a text field into a string value. Each value is decoded and
 * compared with the null marker first, then changed in case, cut to the field's length and padded.
 * The constructor prepares the marker and the padding as decoded text, so conversion only compares
 * and appends. Scratch text is shared between calls, so one format object serves one conversion at
 * a time.
 */
#include "blockdb/storage/database/text_format.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "blockdb/storage/codecs/codec.h"
#include "blockdb/storage/streams/code_page_text.h"
#include "framework/text/letter_case.h"
#include "framework/text/number_text.h"
#include "framework/text/utf16.h"

namespace {

using Case = STextParameters::Case;
using Padding = STextParameters::Padding;

std::u16string ChangeCase(std::u16string_view text, Case letterCase) {
    switch (letterCase) {
        case Case::upper: return UpperCase(text);
        case Case::lower: return LowerCase(text);
        case Case::title: return TitleCase(text);
        case Case::sentence: {
            const uint32_t first = CharUnits(text, 0);
            // Half a surrogate pair has no case, so a text that begins with one stays as stored,
            // rest included.
            if (first == 1 && (IsHighSurrogate(text[0]) || IsLowSurrogate(text[0])))
                return std::u16string(text);
            return TitleCase(text.substr(0, first)) + LowerCase(text.substr(first));
        }
        default: return std::u16string(text);
    }
}

class TextFormat final : public CFieldFormat {
public:
    TextFormat(const STextParameters& params, uint32_t codePage)
        : params_(params), isUsable_(converter_.SetCodePage(codePage)) {
        if (!isUsable_) return;
        if (params.nullMarker && !params.isNumberCoded) nullText_ = DecodeUnit(*params.nullMarker);
        if (params.padding == Padding::right) pad_ = DecodeUnit(params.rightPad);
        if (params.padding == Padding::left) pad_ = DecodeUnit(params.leftPad);
        // Padding counts characters, so the pad must be exactly one or none. A pad unit of zero
        // decodes to an empty text, which turns padding off.
        pad_.resize(CharsToUnits(pad_, 1));
        // No sound field is padded any further, and each of its values could take millions of characters.
        constexpr uint32_t kMaxPadded = 0xFFFF;
        isUsable_ = pad_.empty() || params.length <= kMaxPadded;
    }

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        if (!isUsable_) return false;
        if (!Decode(bytes)) {
            value.SetNull();
            return true;
        }
        if (params_.letterCase != Case::asStored && !text_.empty())
            text_ = ChangeCase(text_, params_.letterCase);
        // The length counts characters while the string counts UTF-16 units, so the limit is
        // translated before the cut.
        const uint32_t units = CharsToUnits(text_, params_.length);
        text_.resize(units);
        if (!pad_.empty()) Pad();
        value.Fill<CMyString>().Assign(text_);
        return true;
    }

private:
    std::u16string DecodeUnit(uint32_t unit) const {
        std::array<std::byte, 8> bytes{};
        std::memcpy(bytes.data(), &unit, sizeof unit);
        // Only as many bytes as a unit is wide are decoded: 0x20 gives the byte 20 at width 1, and
        // 20 00 at width 2.
        const size_t width = params_.unitWidth.value_or(converter_.GetUnitWidth());
        return converter_.ToUtf16(std::span(bytes).first(std::min(width, bytes.size())));
    }

    /// Puts the stored text into `text_`. False for a null.
    bool Decode(std::span<const std::byte> bytes) {
        if (!params_.isNumberCoded) {
            converter_.ToUtf16(bytes, text_);
            return !params_.nullMarker || text_ != nullText_;
        }
        const auto stored = LoadNumber<uint32_t>(bytes);
        // The raw unsigned number is compared, before it is read as signed: 0xFFFFFFFF is null if
        // marked so, otherwise it becomes "-1".
        if (stored == params_.nullMarker || stored == params_.nullNumber) return false;
        text_ = Int64ToText(static_cast<int32_t>(stored));
        return true;
    }

    void Pad() {
        const uint32_t chars = CharCount(text_);
        if (chars >= params_.length) return;
        std::u16string pads;
        for (uint32_t i = chars; i < params_.length; ++i)
            pads += pad_;
        // With length 5, "abc" gets two pads, after it for right padding and before it for left.
        text_.insert(params_.padding == Padding::right ? text_.size() : 0, pads);
    }

    STextParameters params_;
    CCodePageConv converter_;
    // Must stay declared after the converter, as its first value comes from a call on it and
    // members are built in declaration order.
    bool isUsable_;
    std::u16string nullText_;
    std::u16string pad_;   ///< one character; empty when nothing is padded
    std::u16string text_;  ///< keeps its room from value to value
};

}  // namespace

std::unique_ptr<CFieldFormat> MakeTextFormat(const STextParameters& params, uint32_t codePage) {
    return std::make_unique<TextFormat>(params, codePage);
}
