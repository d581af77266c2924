/*
 * Reads byte blocks and length-prefixed text from a source file, and turns a short read into an
 * exception instead of partial data. ReadTextToString takes the count, collects the bytes through
 * ReadBytes and converts them by the code page that the leading mark selects.
 */
#include "framework/files/file_archive.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "framework/text/code_page.h"

namespace {

// A damaged count costs no more memory than the source has bytes, give or take one piece.
constexpr uint32_t kPieceBytes = 1 << 16;
constexpr uint32_t kMaxTextBytes = 0x7FFFFFFF;

std::string ReadBytes(XJ::CCoreLoadArcI& source, uint32_t count) {
    std::string bytes;
    while (bytes.size() < count) {
        const size_t done = bytes.size();
        const uint32_t piece = std::min(kPieceBytes, count - static_cast<uint32_t>(done));
        // Memory grows only after the previous piece has arrived: a count of 150000 is read as
        // 65536, 65536 and 18928 bytes.
        bytes.resize(done + piece);
        ReadBytesOrThrow(source, bytes.data() + done, piece);
    }
    return bytes;
}

}  // namespace

void ReadBytesOrThrow(XJ::CCoreLoadArcI& source, void* buffer, uint32_t count) {
    if (source.Read(buffer, count) < count) ThrowXJException(kXJUnspecified);
}

CMyString ReadTextToString(XJ::CCoreLoadArcI& source) {
    const auto length = ReadOrThrow<uint32_t>(source);
    if (length > kMaxTextBytes) ThrowStreamOverrun();

    const std::string bytes = ReadBytes(source, length);
    const bool isUtf8 = bytes.starts_with(kUtf8Mark);
    CStlocConv converter;
    converter.SetCodePage(isUtf8 ? "utf-8" : "windows-1252");
    return converter.ToUnicode(std::string_view(bytes).substr(isUtf8 ? kUtf8Mark.size() : 0)).c_str();
}
