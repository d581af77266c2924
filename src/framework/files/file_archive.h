#pragma once

#include <utility>

#include "framework/files/core_file.h"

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

/// Reads a text that is stored behind the 32-bit count of its bytes: UTF-8 when it begins with the byte-order
/// mark, else code page 1252. Throws when the text is not all there.
CMyString ReadTextToString(XJ::CCoreLoadArcI& source);
