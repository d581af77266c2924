#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "framework/files/std_file.h"
#include "framework/text/my_string.h"

/// A text file of lines, in UTF-8 or UTF-16 when it begins with a byte-order mark. Without one, it holds
/// UTF-8 if all of it is valid, else code page 1252. Lines end with a line feed in memory. In the file they
/// end with CR LF when this class writes it, and with CR, LF or both when it reads. What cannot be decoded
/// reads as "?".
class CStStdioFile {
public:
    CStStdioFile() = default;
    /// Opens a file to read it; throws on failure.
    explicit CStStdioFile(std::u16string_view path) { Open(path, CFile::readOnly | CFile::denyWrite); }

    /// Throws on failure. A file that is created or emptied becomes UTF-8 with the mark.
    void Open(std::u16string_view path, uint32_t flags);
    void Close() { file_->Close(); }
    void Abort() noexcept { file_->Abort(); }
    void Flush() { file_->Flush(); }

    /// Reads a line without its end. False at the end of the file.
    bool ReadString(CMyString& line);
    /// Reads a line with its end, or as much of it as fits, and terminates it. Null at the end of the file.
    char16_t* ReadLine(std::span<char16_t> buffer);
    void WriteString(std::u16string_view text);

    uint32_t ReadBytes(void* buffer, uint32_t count) { return file_->Read(buffer, count); }
    void WriteBytes(const void* buffer, uint32_t count) { file_->Write(buffer, count); }
    void SeekToBegin();
    void SeekToEnd();

private:
    enum class Encoding { codePage1252, utf8, utf16, utf16BigEndian };

    void DetectEncoding();
    void WriteMark();
    std::optional<uint8_t> ReadByte();
    std::optional<char16_t> DecodeUnit();
    /// The next unit of the text, a line feed for every end of a line.
    std::optional<char16_t> ReadUnit();

    CMyUnkPtr<CMyStdCachedFile> file_ = MakeCounted<CMyStdCachedFile>();
    Encoding encoding_ = Encoding::utf8;
    int32_t markBytes_ = 0;

    struct Pending {
        std::optional<uint8_t> byte;           ///< broke a UTF-8 sequence and starts the next one
        std::optional<char16_t> lowSurrogate;  ///< second half of a character
        std::optional<char16_t> unit;          ///< followed a carriage return
    } pending_;
};
