/*
 * Turns stored bytes of a named code page into UTF-16. Choosing the code page settles the form,
 * the unit width, the byte order and whether plain ASCII can skip the decoder; conversion then
 * relies on these, so it has to come after a successful choice. Whatever path the bytes take, the
 * result is cut at its first zero. Reading a string from a stream adds a length in front and
 * checks it before taking memory.
 */
#include "blockdb/storage/streams/code_page_text.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <string_view>
#include <vector>

#include "framework/object/error.h"
#include "framework/text/utf16.h"

namespace {

struct CodePageRow {
    uint32_t number;
    const char* converter;
};

// Must stay sorted by number, as it is looked up by binary search.
constexpr auto kWindowsCodePages = std::to_array<CodePageRow>({
    {437, "cp437"},          {708, "ASMO-708"},      {775, "cp775"},         {850, "cp850"},
    {852, "cp852"},          {855, "cp855"},         {857, "cp857"},         {860, "cp860"},
    {861, "cp861"},          {862, "cp862"},         {863, "cp863"},         {864, "cp864"},
    {865, "cp865"},          {866, "cp866"},         {869, "cp869"},         {874, "windows-874"},
    {932, "Shift_JIS"},      {936, "GB2312"},        {949, "EUC-KR"},        {950, "Big5"},
    {1250, "windows-1250"},  {1251, "windows-1251"}, {1252, "windows-1252"}, {1253, "windows-1253"},
    {1254, "windows-1254"},  {1255, "windows-1255"}, {1256, "windows-1256"}, {1257, "windows-1257"},
    {1258, "windows-1258"},  {20866, "KOI8-R"},      {21866, "KOI8-U"},      {28591, "ISO-8859-1"},
    {28592, "ISO-8859-2"},   {28593, "ISO-8859-3"},  {28594, "ISO-8859-4"},  {28595, "ISO-8859-5"},
    {28596, "ISO-8859-6"},   {28597, "ISO-8859-7"},  {28598, "ISO-8859-8"},  {28605, "ISO-8859-15"},
    {38598, "ISO-8859-8-I"}, {50221, "ISO-2022-JP"}, {50225, "ISO-2022-KR"}, {51932, "EUC-JP"},
    {52936, "HZ-GB-2312"},   {65000, "UTF-7"},       {65001, "UTF-8"},
});

/// Windows has numbers for the forms of Unicode as well. Their text is taken as it stands, unpaired
/// surrogates included.
constexpr uint32_t ToUnicodeForm(uint32_t id) {
    // Without this, 1200 shifted left by 16 would end in a zero byte, be looked up in the table
    // and be refused as unknown.
    switch (id) {
        case CCodePageConv::Windows(1200): return CCodePageConv::kUtf16;
        case CCodePageConv::Windows(1201): return CCodePageConv::kUtf16BigEndian;
        case CCodePageConv::Windows(12000): return CCodePageConv::kUtf32;
        case CCodePageConv::Windows(12001): return CCodePageConv::kUtf32BigEndian;
        default: return id;
    }
}

constexpr bool IsWindowsAnsi(uint32_t codePage) {
    return codePage >= 1250 && codePage <= 1258;
}

// Bytes that do not fill a unit are dropped: 5 bytes make two 16-bit units. The bytes are copied,
// not cast, since they may lie at any alignment.
template <class Unit>
std::vector<Unit> UnitsOf(std::span<const std::byte> bytes, bool bigEndian) {
    std::vector<Unit> units(bytes.size() / sizeof(Unit));
    if (!units.empty()) std::memcpy(units.data(), bytes.data(), units.size() * sizeof(Unit));
    if (bigEndian)
        for (Unit& unit : units) {
            const auto raw = std::as_writable_bytes(std::span(&unit, 1));
            // The stored bytes 00 41 become 41 00, which a little-endian machine reads as 0x0041.
            std::reverse(raw.begin(), raw.end());
        }
    return units;
}

}  // namespace

bool CCodePageConv::SetCodePage(uint32_t id) {
    constexpr uint32_t kUnicodeMark = 0xFF;
    id = ToUnicodeForm(id);
    bigEndian_ = id == kUtf16BigEndian || id == kUtf32BigEndian;
    unitWidth_ = 1;
    // Only for these may bytes below 128 be widened one by one. In ISO-2022-JP or UTF-7 such bytes
    // can also encode other characters, and in UTF-16 they are parts of units.
    isAscii_ = id == kUtf8 || IsWindowsAnsi(id >> 16);
    // A shifted Windows number has a low byte of 0, while all Unicode forms end in 0xFF, so the
    // low byte tells the two apart.
    if ((id & 0xFF) != kUnicodeMark) {
        const auto row = std::ranges::lower_bound(kWindowsCodePages, id >> 16, {}, &CodePageRow::number);
        // The search gives the first number that is not less, so it may be another page: 1259
        // lands on 20866.
        if (row == kWindowsCodePages.end() || row->number != id >> 16) return false;
        form_ = Form::codePage;
        return converter_.Open(row->converter);
    }
    switch (id) {
        case kUtf8: form_ = Form::utf8; return true;
        case kUtf16:
        case kUtf16BigEndian:
            form_ = Form::utf16;
            unitWidth_ = 2;
            return true;
        case kUtf32:
        case kUtf32BigEndian:
            form_ = Form::utf32;
            unitWidth_ = 4;
            return true;
        default: return false;
    }
}

void CCodePageConv::ToUtf16(std::span<const std::byte> bytes, std::u16string& text) const {
    const auto isAscii = [](std::byte byte) { return byte < std::byte{128}; };
    // Plain ASCII is written into the caller's text directly, which reuses its memory; other bytes
    // take the decoder and a new string.
    if (isAscii_ && std::ranges::all_of(bytes, isAscii)) {
        text.resize(bytes.size());
        std::ranges::transform(bytes, text.begin(),
                               [](std::byte byte) { return static_cast<char16_t>(byte); });
    } else {
        text = Decode(bytes);
    }
    // Cut after decoding, not before: in UTF-16 the letter A is stored as 41 00, so a zero byte
    // there ends nothing.
    text.resize(StrLen(text.c_str()));
}

std::u16string CCodePageConv::ToUtf16(std::span<const std::byte> bytes) const {
    std::u16string text;
    ToUtf16(bytes, text);
    return text;
}

std::u16string CCodePageConv::Decode(std::span<const std::byte> bytes) const {
    const std::string_view narrow(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    switch (form_) {
        case Form::codePage: {
            // The guess applies to code pages alone; a file that names a Unicode form is taken at
            // its word.
            if (prefersUtf8_ && LooksLikeUtf8(narrow)) return Utf8ToUtf16(narrow);
            constexpr char16_t kNoCharacter = 0xFFFD;
            std::u16string text = converter_.ToUnicode(narrow);
            std::ranges::replace(text, kNoCharacter, u'?');
            return text;
        }
        case Form::utf8: return Utf8ToUtf16(narrow);
        case Form::utf16: {
            const auto units = UnitsOf<char16_t>(bytes, bigEndian_);
            return {units.begin(), units.end()};
        }
        case Form::utf32: {
            const auto units = UnitsOf<char32_t>(bytes, bigEndian_);
            return Utf32ToUtf16({units.data(), units.size()});
        }
    }
    return {};
}

std::u16string ReadCodePageString(uint32_t codePage, CCompStream& stream, uint32_t groupBits) {
    const uint32_t length = stream.ReadVarUInt(groupBits);
    // Returns before the code page is looked at, so an empty text can be read under any number.
    if (length == 0) return {};
    CCodePageConv converter;
    if (!converter.SetCodePage(codePage)) ThrowNotSupportedException();
    // Checked before the buffer is allocated, so that a damaged length ends in a read error and
    // not in a huge allocation.
    stream.ExpectItems(length, 8);
    std::vector<std::byte> bytes(CheckedCount(length));
    stream.ReadBytes(bytes);
    return converter.ToUtf16(bytes);
}
