#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

inline namespace ktplatform {

/// What the system knows of a file. Times are whole seconds since 1970; one that the system does not keep
/// equals the write time.
struct FileStatus {
    enum Attribute : uint32_t { readOnly = 0x01, folder = 0x10 };

    uint32_t attributes = 0;
    uint64_t size = 0;
    int64_t creationTime = 0;
    int64_t accessTime = 0;
    int64_t writeTime = 0;
    /// Another one after every change of the file, and for a file that takes its place. Whole seconds do not
    /// tell a file that is still being written from the finished one.
    std::array<uint64_t, 4> version{};
};

/// None when there is no such file or it cannot be examined.
std::optional<FileStatus> GetFileStatus(std::u16string_view path);

/// Sets the file's times, unless the write time is 0, and whether it is read-only. An access time of 0 leaves
/// that time alone. Failures are thrown as CFileException.
void SetFileStatus(std::u16string_view path, const FileStatus& status);

}  // namespace ktplatform
