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

// Stored objects are read from any file, and written to any.
using CCoreLoadArcI = CCoreFileI;
using CCoreSaveArcI = CCoreFileI;

}  // namespace XJ
