#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/exceptions.h"

inline namespace ktplatform {

enum class SeekFrom : uint32_t { begin = 0, current = 1, end = 2 };

/// A file of the system. Failures are thrown as CFileException with the cause, the system's error and the
/// path; an operation on a closed file as bad path. The destructor closes without raising anything.
///
/// The position is kept here: that of the system's descriptor is shared with every process that is forked
/// while the file is open.
class CFile {
public:
    /// What Open takes, added up. Other bits are accepted and mean nothing here: the system does not keep
    /// others from a file that is open.
    enum OpenFlags : uint32_t {
        readOnly = 0,
        writeOnly = 1,
        readWrite = 2,
        denyWrite = 0x20,
        shareAll = 0x40,
        create = 0x1000,       ///< when absent; an existing file is emptied
        keepContent = 0x2000,  ///< with create: an existing file is opened as it is
    };

    CFile() = default;
    /// Opens a file; throws on failure.
    CFile(std::u16string_view path, uint32_t flags);
    CFile(CFile&& other) noexcept;
    CFile& operator=(CFile&& other) noexcept;
    ~CFile() { Abort(); }

    /// Answers false on failure and describes it in `error`, when given. To read, access to folders, pipes
    /// and devices is denied.
    bool Open(std::u16string_view path, uint32_t flags, CFileException* error = nullptr);
    void Close();
    /// Closes without raising anything and forgets the path.
    void Abort() noexcept;

    bool IsOpen() const { return descriptor_ >= 0; }
    const std::u16string& GetPath() const { return path_; }
    /// Whether Open has made the file.
    bool IsNew() const { return isNew_; }

    /// Answers the bytes read: fewer than asked only at the end of the file.
    size_t Read(void* buffer, size_t count);
    /// Reads at a given position and leaves the file's own position alone. Several threads may do so at once.
    size_t ReadAt(uint64_t position, void* buffer, size_t count) const;
    void Write(const void* buffer, size_t count);
    void Flush();

    /// Answers the new position.
    uint64_t Seek(int64_t offset, SeekFrom from);
    uint64_t GetPosition() const;
    uint64_t GetLength() const;
    /// Ends the file at `length` and moves there.
    void SetLength(uint64_t length);

private:
    /// Throws the error of a failed system call; a result that is none passes through.
    int64_t Check(int64_t result) const;
    void CheckOpen() const;

    int descriptor_ = -1;
    uint64_t position_ = 0;
    bool isNew_ = false;
    std::u16string path_;
};

}  // namespace ktplatform
