#pragma once

#include <array>
#include <cstddef>
#include <string_view>

#include "framework/files/core_file.h"

/// Spares another file small reads and writes: bytes around the position are held in a window, and what is
/// written there reaches the file when the window moves on, and with Flush, SetLength and Close. Positions
/// from 2 GiB on are refused with CNotSupportedException.
class CCachedFile : public CCoreFileIEx {
public:
    /// The file must be open, and nobody else may move it.
    explicit CCachedFile(CMyUnkPtr<CCoreFileIEx> file);
    CCachedFile(const CCachedFile&) = delete;
    CCachedFile& operator=(const CCachedFile&) = delete;

    uint32_t Read(void* buffer, uint32_t count) override;
    void Write(const void* buffer, uint32_t count) override;
    uint32_t Seek(int32_t offset, SeekFrom from) override;
    void Flush() override;
    void Abort() noexcept override;
    void Close() override;
    /// The position stays.
    void SetLength(uint32_t length) override;
    /// Writes what has changed, and empties the window: what is read next comes from the file.
    void WriteBack();
    bool GetFilePath(CMyString& path) const override { return file_->GetFilePath(path); }
    bool IsOpen() const override { return file_->IsOpen(); }

protected:
    /// Writes what is left, but cannot tell when that fails: call Close first.
    ~CCachedFile();

private:
    static constexpr uint32_t kWindowBytes = 2048;

    /// Throws unless so many bytes can be read or written here.
    void CheckTransfer(uint32_t count) const;
    void MoveFileTo(uint32_t position);

    CMyUnkPtr<CCoreFileIEx> file_;
    uint32_t position_;
    std::array<std::byte, kWindowBytes> window_;
    uint32_t start_ = 0;  ///< of the window
    uint32_t end_ = 0;    ///< behind its last byte, without a gap before
    bool isChanged_ = false;
};

/// Opens a file for many small reads; failures are thrown.
CMyUnkPtr<CCachedFile> OpenCachedFile(std::u16string_view path, uint32_t flags);
