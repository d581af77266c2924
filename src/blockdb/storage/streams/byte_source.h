#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

/// Where a bit stream takes its bytes from.
class ByteSource {
public:
    virtual ~ByteSource() = default;

    /// Answers the bytes read: fewer than asked only at the end.
    virtual size_t ReadAt(uint64_t position, std::span<std::byte> bytes) = 0;
    virtual uint64_t GetLength() const = 0;
    /// The file's path, for error messages.
    virtual std::u16string_view GetPath() const = 0;
};

/// Fills all of `bytes`. Throws CFileException when the file ends before.
void ReadExactly(ByteSource& file, uint64_t position, std::span<std::byte> bytes);

/// Opens a file for reading. Failures are thrown as CFileException.
std::unique_ptr<ByteSource> OpenFileSource(std::u16string_view path);
/// Reads from memory that the caller keeps.
std::unique_ptr<ByteSource> MakeMemorySource(std::span<const std::byte> bytes, std::u16string path = {});
