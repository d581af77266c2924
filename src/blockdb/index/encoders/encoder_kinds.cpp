/*
 * Makes the key formula of an index from the encoder's description in its file. Kinds that encode
 * one field are turned into formula text with their parameters filled in, so they share a parser
 * with formulas that a file brings itself. The latter name their fields, which are looked up in
 * the table's header.
 */
#include "blockdb/index/encoders/encoder_kinds.h"

#include "blockdb/storage/database/field_header.h"
#include "blockdb/storage/streams/code_page_text.h"
#include "framework/text/number_text.h"

using namespace encoder_kinds;

namespace {

/// The formula of a kind that encodes one field; empty for an unknown kind.
std::u16string ReadFormula(const GUID& kind, uint32_t keySizeCode, CCompStream& stream) {
    const auto readNumber = [&](uint32_t groupBits) { return Int64ToText(stream.ReadVarUInt(groupBits)); };
    if (kind == kNumber) return std::u16string(CEncFormula::kInput);
    if (kind == kNumberText) return uR"(StrToInt("$Input"))";
    if (kind == kPostcode) return uR"(PostalCode("$Input"))";
    if (kind == kCharacterCode) return uR"(CharCode("$Input", )" + readNumber(7) + u")";
    if (kind == kDigitsByLength) return u"VarSL(" + readNumber(15) + uR"(, "$Input"))";
    if (kind == kDigits) {
        // Needs a statement of its own: the operands of + have no fixed order, so two reads in one
        // expression could swap the numbers.
        const std::u16string shift = readNumber(7);
        return u"FixSL(" + shift + u", " + readNumber(15) + uR"(, "$Input"))";
    }
    if (kind == kSoundex) {
        const bool isWide = keySizeCode == 1 || keySizeCode == 3;
        return isWide ? uR"(SndxFix("$Input", 'CENSUS-32'))" : uR"(SndxFix("$Input", 'CENSUS-16'))";
    }
    return {};
}

/// Reads a formula that the index brings itself. A list of its fields comes first, which its text names as
/// well.
std::unique_ptr<CEncFormula> ReadOwnFormula(uint32_t codePage, CCompStream& stream,
                                            const CCfHeaderI& header) {
    // At least 8 bits for the length of the name and 128 for the GUID.
    constexpr uint64_t kMinEntryBits = 17 * 8;
    const uint32_t fieldCount = stream.ReadVarUInt(7);
    stream.ExpectItems(fieldCount, kMinEntryBits);
    for (uint32_t i = 0; i < fieldCount; ++i) {
        // The product has 64 bits, as a length from 536,870,912 on would wrap in 32.
        stream.SkipBits(uint64_t{8} * stream.ReadVarUInt(7));  // its name
        stream.ReadGuid();
    }
    auto encoder = std::make_unique<CEncFormula>();
    if (!encoder->Parse(ReadCodePageString(codePage, stream))) return nullptr;
    const auto numberOf = [&](std::u16string_view name) { return header.FindField(name); };
    return encoder->ResolveFieldNames(numberOf) ? std::move(encoder) : nullptr;
}

}  // namespace

std::unique_ptr<CEncFormula> CreateEncoderFromParams(uint32_t keySizeCode, uint32_t codePage,
                                                     const GUID& kind, CCompStream& stream,
                                                     const CCfHeaderI& header) {
    if (kind == kFormula) return ReadOwnFormula(codePage, stream, header);
    // The field's GUID comes before the parameters of the kind, so it must be read before
    // `ReadFormula` is called.
    const std::optional<uint32_t> field = header.FindField(stream.ReadGuid());
    if (!field) return nullptr;
    auto encoder = std::make_unique<CEncFormula>(field);
    return encoder->Parse(ReadFormula(kind, keySizeCode, stream)) ? std::move(encoder) : nullptr;
}
