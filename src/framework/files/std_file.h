#pragma once

#include <array>
#include <cstddef>
#include <span>
#include <string_view>

#include "framework/files/core_file.h"
#include "platform/file.h"

/// A file of the system behind the engine's file interface. A position of 4 GiB or more does not fit that
/// interface and is refused as a bad seek.
class CMyStdFile : public CCoreFileIEx {
public:
    /// Throws on failure. A file that is opened with CFile::create takes the attributes given, as
    /// FileStatus names them.
    void Open(std::u16string_view path, uint32_t flags, uint32_t attributes = 0);

    uint32_t Read(void* buffer, uint32_t count) override;
    void Write(const void* buffer, uint32_t count) override;
    uint32_t Seek(int32_t offset, SeekFrom from) override;
    void Flush() override;
    void Abort() noexcept override;
    void Close() override;
    void SetLength(uint32_t length) override;
    bool GetFilePath(CMyString& path) const override;
    bool IsOpen() const override { return file_.IsOpen(); }

protected:
    ~CMyStdFile() = default;

    CFile file_;
};

/// Reads ahead for readers that take a few bytes at a time.
class CMyStdCachedFile : public CMyStdFile {
public:
    uint32_t Read(void* buffer, uint32_t count) override;
    void Write(const void* buffer, uint32_t count) override;
    uint32_t Seek(int32_t offset, SeekFrom from) override;
    void Abort() noexcept override;
    void Close() override;
    void SetLength(uint32_t length) override;

protected:
    ~CMyStdCachedFile() = default;

private:
    size_t TakeReadAhead(std::byte* buffer, size_t count);
    /// Moves the file back to where its reader is.
    void DropReadAhead();

    static constexpr size_t kBufferSize = 256;

    std::array<std::byte, kBufferSize> buffer_;
    std::span<const std::byte> readAhead_;  ///< what lies before the file's own position and is not read yet
};

/// Opens a plain file; failures are thrown.
CMyUnkPtr<CMyStdFile> OpenStdFile(std::u16string_view path, uint32_t flags, uint32_t attributes = 0);

/// The position that a seek asks for, before anything tests it.
int64_t SeekTarget(int32_t offset, SeekFrom from, uint64_t position, uint64_t length);
