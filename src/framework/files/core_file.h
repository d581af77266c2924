#pragma once

#include <cstdint>

#include "framework/object/counted.h"
#include "framework/object/error.h"
#include "framework/text/my_string.h"
#include "platform/file.h"

/// A byte file, whatever lies behind it. Positions and lengths have 32 bits. Failures are thrown as
/// CFileException.
class CCoreFileI {
public:
    virtual CMyUnknownI* GetUnknown() = 0;
    /// Answers the bytes read: fewer than asked only at the end of the file.
    virtual uint32_t Read(void* buffer, uint32_t count) = 0;
    virtual void Write(const void* buffer, uint32_t count) = 0;
    /// Answers the new position. From the beginning the offset is unsigned, else signed.
    virtual uint32_t Seek(int32_t offset, SeekFrom from) = 0;
    virtual void Flush() = 0;

protected:
    ~CCoreFileI() = default;
};

/// A file that its user opens and closes.
class CCoreFileIEx : public CCoreFileI {
public:
    /// Closes without raising anything.
    virtual void Abort() noexcept = 0;
    virtual void Close() = 0;
    virtual void SetLength(uint32_t length) = 0;
    /// False when no file is open.
    virtual bool GetFilePath(CMyString& path) const = 0;
    virtual bool IsOpen() const = 0;

protected:
    ~CCoreFileIEx() = default;
};

namespace XJ {

/// Reads stored objects. Failures are described in the caller's record and answered with false.
class CCoreLoadArcI {
public:
    virtual bool Read(void* buffer, uint32_t count, uint32_t& bytesRead, CXJExceptionI* error) = 0;
    virtual bool Seek(int32_t offset, SeekFrom from, uint32_t& position, CXJExceptionI* error) = 0;

protected:
    ~CCoreLoadArcI() = default;
};

/// Writes stored objects, in the same manner.
class CCoreSaveArcI {
public:
    virtual bool Write(const void* buffer, uint32_t count, CXJExceptionI* error) = 0;
    virtual bool Seek(int32_t offset, SeekFrom from, uint32_t& position, CXJExceptionI* error) = 0;
    virtual bool Flush(CXJExceptionI* error) = 0;

protected:
    ~CCoreSaveArcI() = default;
};

}  // namespace XJ
