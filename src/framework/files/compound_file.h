#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "framework/files/core_file.h"

namespace QCompoundFile {
class CSubFile;
}

/// Several named files in one: a directory, then the bytes of the sub-files one after another. It lives while
/// any of its sub-files is in use.
class CCompoundFile {
public:
    /// Reads the directory; CArchiveException when it is malformed. `path` is only named in failures.
    explicit CCompoundFile(CMyUnkPtr<CCoreFileI> file, std::u16string_view path = {});
    CCompoundFile(const CCompoundFile&) = delete;
    CCompoundFile& operator=(const CCompoundFile&) = delete;

    virtual CMyUnknownI* GetUnknown() = 0;

    /// Throws when there is no such sub-file. The case of the name counts.
    CMyUnkPtr<CCoreFileI> OpenSubFile(std::u16string_view name);

    /// Writes what has changed, the directory included.
    void Flush();

protected:
    /// Writes a changed directory, but cannot tell when that fails: call Flush first.
    ~CCompoundFile();

private:
    friend class QCompoundFile::CSubFile;

    /// Offsets count from the end of the directory.
    struct Entry {
        std::u16string name;
        uint32_t start = 0;
        uint32_t usedEnd = 0;
        uint32_t allottedEnd = 0;
        uint32_t openCount = 0;

        uint32_t Length() const { return usedEnd - start; }
    };

    void ReadDirectory();
    Entry ReadEntry(uint32_t expectedStart);
    void WriteDirectory();
    [[noreturn]] void ThrowMalformed() const;
    uint64_t DataStart() const;
    /// Throws unless the sub-file can grow by this much.
    void CheckGrowth(const Entry& entry, uint32_t increase) const;
    void Grow(Entry& entry, uint32_t increase);
    /// Moves the file to a position within a sub-file.
    void SeekTo(const Entry& entry, uint32_t position);

    CMyUnkPtr<CCoreFileI> file_;
    std::u16string path_;
    std::vector<Entry> entries_;
    bool isChanged_ = false;
};

/// Opens a compound file to read it.
CMyUnkPtr<CCompoundFile> OpenCompoundFile(std::u16string_view path);
