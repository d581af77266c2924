/*
 * Serves small reads and writes from one window of an underlying file. position_ belongs to the
 * caller and moves independently of the file's own position, so MoveFileTo precedes each transfer.
 * The window covers start_ to end_, and once it is changed, WriteBack must run before it moves, or
 * the bytes are lost.
 */
#include "framework/files/cached_file.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <utility>

#include "framework/files/std_file.h"
#include "framework/object/error.h"

namespace {

constexpr uint32_t kLastPosition = std::numeric_limits<int32_t>::max();

}  // namespace

CCachedFile::CCachedFile(CMyUnkPtr<CCoreFileIEx> file)
    : file_(std::move(file)), position_(file_->Seek(0, SeekFrom::current)) {}

CCachedFile::~CCachedFile() {
    CCachedFile::Abort();
}

void CCachedFile::CheckTransfer(uint32_t count) const {
    if (!IsOpen()) ThrowFileException(CFileException::badPath);
    if (uint64_t{position_} + count > kLastPosition) ThrowNotSupportedException();
}

void CCachedFile::MoveFileTo(uint32_t position) {
    file_->Seek(static_cast<int32_t>(position), SeekFrom::begin);
}

void CCachedFile::WriteBack() {
    if (isChanged_) {
        MoveFileTo(start_);
        file_->Write(window_.data(), end_ - start_);
    }
    // Reached only when the write has succeeded: after an exception the window still counts as
    // changed.
    isChanged_ = false;
    end_ = start_;
}

uint32_t CCachedFile::Read(void* buffer, uint32_t count) {
    CheckTransfer(count);
    if (count == 0) return 0;
    if (count > kWindowBytes) {
        if (isChanged_) WriteBack();
        MoveFileTo(position_);
        count = file_->Read(buffer, count);
    } else {
        // A request must lie wholly in the window, else the window restarts at the position: with
        // bytes 0 to 2048 held, 100 bytes at 2000 reload from 2000. At the end of the file less
        // may arrive, so the count is cut below.
        if (position_ < start_ || position_ + count > end_) {
            WriteBack();
            MoveFileTo(position_);
            start_ = end_ = position_;
            end_ += file_->Read(window_.data(), std::min(kWindowBytes, kLastPosition - start_));
        }
        count = std::min(count, end_ - position_);
        std::memcpy(buffer, window_.data() + (position_ - start_), count);
    }
    position_ += count;
    return count;
}

void CCachedFile::Write(const void* buffer, uint32_t count) {
    CheckTransfer(count);
    // A position right at end_ counts as inside, so that successive writes gather in one window.
    // More than kWindowBytes never fit, so the window is emptied before they go straight to the
    // file.
    const bool isInWindow = position_ >= start_ && position_ <= end_;
    if (!isInWindow || position_ + count > start_ + kWindowBytes) {
        WriteBack();
        start_ = end_ = position_;
    }
    if (count > kWindowBytes) {
        MoveFileTo(position_);
        file_->Write(buffer, count);
    } else if (count > 0) {
        std::memcpy(window_.data() + (position_ - start_), buffer, count);
        end_ = std::max(end_, position_ + count);
        isChanged_ = true;
    }
    position_ += count;
}

uint32_t CCachedFile::Seek(int32_t offset, SeekFrom from) {
    CheckTransfer(0);
    // Changed bytes may reach beyond the file's present end, so the larger of both ends counts.
    const uint32_t length = from == SeekFrom::end ? std::max(file_->Seek(0, from), isChanged_ ? end_ : 0) : 0;
    const int64_t target = SeekTarget(offset, from, position_, length);
    if (target < 0 || target > kLastPosition) ThrowNotSupportedException();
    return position_ = static_cast<uint32_t>(target);
}

void CCachedFile::Flush() {
    WriteBack();
    file_->Flush();
}

void CCachedFile::Abort() noexcept {
    RunQuietly([&] { WriteBack(); });
    file_->Abort();
}

void CCachedFile::Close() {
    if (!IsOpen()) return;
    WriteBack();
    file_->Close();
}

void CCachedFile::SetLength(uint32_t length) {
    // Must come first: changed bytes written after a cut could lengthen the file again.
    WriteBack();
    file_->SetLength(length);
}

CMyUnkPtr<CCachedFile> OpenCachedFile(std::u16string_view path, uint32_t flags) {
    return MakeCounted<CCachedFile>(OpenStdFile(path, flags));
}
