#pragma once

#include <cstddef>
#include <utility>

#include "framework/files/core_file.h"
#include "framework/util/little_endian.h"

/// Reads and writes stored objects in any file.
class CCoreFileArc final : public XJ::CCoreLoadArcI, public XJ::CCoreSaveArcI {
public:
    explicit CCoreFileArc(CMyUnkPtr<CCoreFileI> file) : file_(std::move(file)) {}

    bool Read(void* buffer, uint32_t count, uint32_t& bytesRead, CXJExceptionI* error) override;
    bool Write(const void* buffer, uint32_t count, CXJExceptionI* error) override;
    bool Seek(int32_t offset, SeekFrom from, uint32_t& position, CXJExceptionI* error) override;
    bool Flush(CXJExceptionI* error) override;

private:
    CMyUnkPtr<CCoreFileI> file_;
};

// Bytes and numbers that must be there. What the archive reports is thrown.
void ReadBytesOrThrow(XJ::CCoreLoadArcI& source, void* buffer, uint32_t count);
void WriteBytesOrThrow(XJ::CCoreSaveArcI& target, const void* buffer, uint32_t count);

template <class Number>
Number ReadOrThrow(XJ::CCoreLoadArcI& source) {
    std::byte bytes[sizeof(Number)];
    ReadBytesOrThrow(source, bytes, sizeof bytes);
    return LoadLittle<Number>(bytes);
}
template <class Number>
void WriteOrThrow(XJ::CCoreSaveArcI& target, Number value) {
    std::byte bytes[sizeof(Number)];
    StoreLittle(bytes, value);
    WriteBytesOrThrow(target, bytes, sizeof bytes);
}

/// Reads a text that is stored behind the 32-bit count of its bytes: UTF-8 when it begins with the byte-order
/// mark, else code page 1252. Throws when the text is not all there.
CMyString ReadTextToString(XJ::CCoreLoadArcI& source);
