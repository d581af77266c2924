/*
 * Reads and writes text in the encoding that is settled when the file is opened. Open either marks
 * an emptied file as UTF-8 or examines the whole content. Reading then runs in layers: ReadByte
 * feeds DecodeUnit, which yields UTF-16 units, ReadUnit unifies the line ends, and ReadString and
 * ReadLine collect lines. What a layer has read too early waits in pending_, so SeekToBegin and
 * SeekToEnd must clear it. WriteString expands line feeds and converts its text in one go.
 */
#include "framework/files/text_file.h"

#include <array>
#include <string>
#include <utility>

#include <unicode/utf.h>

#include "framework/text/code_page.h"

namespace {

/// The character of each byte in code page 1252.
const std::array<char16_t, 256>& Latin1Units() {
    // Built once, at the first call, so that decoding a byte later takes a lookup and no
    // converter.
    static const auto units = [] {
        CStlocConv converter;
        converter.SetCodePage("cp1252");
        std::array<char16_t, 256> table{};
        for (size_t i = 0; i < table.size(); ++i) {
            const auto byte = static_cast<char>(i);
            table[i] = converter.ToUnicode({&byte, 1}).front();
        }
        return table;
    }();
    return units;
}

/// By CStStdioFile::Encoding.
constexpr const char* kCodePages[] = {"cp1252", "utf-8", "utf-16le", "utf-16be"};

/// Bytes of the UTF-8 sequence that starts with this one.
constexpr size_t SequenceLength(uint8_t first) {
    // Judges by the first byte alone: 0xE2 gives 3. A stray trail byte such as 0x80 gives 1 and is
    // rejected by U8_NEXT in DecodeUnit.
    return first < 0xC0 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
}

}  // namespace

void CStStdioFile::Open(std::u16string_view path, uint32_t flags) {
    // Finding out the encoding takes reading.
    if ((flags & 3) == CFile::writeOnly) flags = (flags & ~3u) | CFile::readWrite;
    // The low two bits hold the access mode. A file created for writing without keepContent has
    // nothing to examine, so it gets a mark instead.
    const bool isEmptied = (flags & CFile::create) && (flags & 3) && !(flags & CFile::keepContent);
    try {
        file_->Open(path, flags);
        isEmptied ? WriteMark() : DetectEncoding();
    } catch (const std::exception&) {
        // A failure while marking or examining also closes the file, so a failed Open leaves none
        // open.
        file_->Abort();
        throw;
    }
}

void CStStdioFile::WriteMark() {
    encoding_ = Encoding::utf8;
    markBytes_ = kUtf8Mark.size();
    pending_ = {};
    file_->Write(kUtf8Mark.data(), kUtf8Mark.size());
}

void CStStdioFile::DetectEncoding() {
    // Seeking to the end answers the length, which sizes the buffer for the whole file.
    std::string text(file_->Seek(0, SeekFrom::end), '\0');
    file_->Seek(0, SeekFrom::begin);
    text.resize(file_->Read(text.data(), static_cast<uint32_t>(text.size())));
    markBytes_ = 0;
    for (const auto& [mark, encoding] : {std::pair(kUtf8Mark, Encoding::utf8),
                                         {"\xFF\xFE", Encoding::utf16},
                                         {"\xFE\xFF", Encoding::utf16BigEndian}}) {
        if (!text.starts_with(mark)) continue;
        markBytes_ = static_cast<int32_t>(mark.size());
        encoding_ = encoding;
    }
    // Without a mark the entire text decides, and the result also governs what WriteString writes
    // later.
    if (markBytes_ == 0) encoding_ = LooksLikeUtf8(text) ? Encoding::utf8 : Encoding::codePage1252;
    SeekToBegin();
}

void CStStdioFile::SeekToBegin() {
    pending_ = {};
    file_->Seek(markBytes_, SeekFrom::begin);
}

void CStStdioFile::SeekToEnd() {
    pending_ = {};
    file_->Seek(0, SeekFrom::end);
}

std::optional<uint8_t> CStStdioFile::ReadByte() {
    if (pending_.byte) return std::exchange(pending_.byte, std::nullopt);
    uint8_t byte = 0;
    return file_->Read(&byte, 1) == 1 ? std::optional(byte) : std::nullopt;
}

std::optional<char16_t> CStStdioFile::DecodeUnit() {
    if (pending_.lowSurrogate) return std::exchange(pending_.lowSurrogate, std::nullopt);
    const auto first = ReadByte();
    if (!first) return std::nullopt;
    if (encoding_ == Encoding::codePage1252) return Latin1Units()[*first];
    if (encoding_ != Encoding::utf8) {
        const auto second = ReadByte();
        if (!second) return std::nullopt;
        return static_cast<char16_t>(encoding_ == Encoding::utf16 ? *second << 8 | *first
                                                                  : *first << 8 | *second);
    }

    std::array<uint8_t, 4> bytes{*first};
    const size_t length = SequenceLength(*first);
    for (size_t i = 1; i < length; ++i) {
        const auto next = ReadByte();
        if (!next) return std::nullopt;
        // The byte that breaks a sequence may start the next character, so it is put back: E2 41
        // reads as "?" and then "A".
        if (!U8_IS_TRAIL(*next)) {
            pending_.byte = next;
            return u'?';
        }
        bytes[i] = *next;
    }
    size_t end = 0;
    UChar32 character = 0;
    U8_NEXT(bytes, end, length, character);
    if (character < 0) return u'?';
    if (U_IS_BMP(character)) return static_cast<char16_t>(character);
    // A character beyond 16 bits takes two calls: U+1F600 answers D83D now and DE00 next.
    pending_.lowSurrogate = U16_TRAIL(character);
    return U16_LEAD(character);
}

std::optional<char16_t> CStStdioFile::ReadUnit() {
    const auto unit = pending_.unit ? std::exchange(pending_.unit, std::nullopt) : DecodeUnit();
    if (unit != u'\r') return unit;
    // Looks one unit past a carriage return. A line feed there belongs to the same line end and is
    // dropped; anything else waits for the next call, where a second carriage return gets the same
    // test. So CR CR LF reads as two line ends.
    pending_.unit = DecodeUnit();
    if (pending_.unit == u'\n') pending_.unit.reset();
    return u'\n';
}

bool CStStdioFile::ReadString(CMyString& line) {
    std::u16string text;
    // Tells an empty line, which answers true, from the end of the file.
    bool isRead = false;
    while (const auto unit = ReadUnit()) {
        isRead = true;
        if (unit == u'\n') break;
        text += *unit;
    }
    line.Assign(text);
    return isRead;
}

char16_t* CStStdioFile::ReadLine(std::span<char16_t> buffer) {
    size_t length = 0;
    std::optional<char16_t> unit = u'\0';
    // One place stays free for the terminator: a buffer of 4 takes "hel" from "hello", and the
    // next call goes on with "lo".
    while (length + 1 < buffer.size() && unit && unit != u'\n') {
        unit = ReadUnit();
        if (unit) buffer[length++] = *unit;
    }
    if (!buffer.empty()) buffer[length] = u'\0';
    return !unit && length == 0 ? nullptr : buffer.data();
}

void CStStdioFile::WriteString(std::u16string_view text) {
    std::u16string lines;
    for (const char16_t unit : text) {
        // Callers pass bare line feeds. A text that already holds CR LF would be written as CR CR
        // LF, which ReadUnit takes for two line ends.
        if (unit == u'\n') lines += u'\r';
        lines += unit;
    }
    CStlocConv converter;
    // The encoding's value is the index into kCodePages, so both lists must keep the same order.
    converter.SetCodePage(kCodePages[static_cast<size_t>(encoding_)]);
    const std::string bytes = converter.FromUnicode(lines);
    file_->Write(bytes.data(), static_cast<uint32_t>(bytes.size()));
}
