#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "blockdb/storage/streams/byte_source.h"
#include "platform/guid.h"

/// Reads a file as one run of bits, least significant first. A file whose length is no multiple of 4 reads as
/// if zero bytes made it one.
///
/// Reading beyond that throws kXJFileError with the file's path; the position is undefined afterwards.
/// Several readers may share a stream when each positions it before it reads.
class CCompStream final {
public:
    static constexpr uint32_t kDefaultWords = 1024;

    /// The buffer holds that many 32-bit words.
    explicit CCompStream(std::unique_ptr<ByteSource> source, uint32_t words = kDefaultWords);
    /// Opens a file. Failures are thrown as CFileException.
    explicit CCompStream(std::u16string_view path, uint32_t words = kDefaultWords)
        : CCompStream(OpenFileSource(path), words) {}

    /// Reads up to 57 bits.
    uint64_t ReadBits(uint32_t count) {
        const uint64_t bits = Window() & ((uint64_t{1} << count) - 1);
        Consume(count);
        return bits;
    }
    uint32_t ReadBit() { return static_cast<uint32_t>(ReadBits(1)); }
    uint16_t ReadU16() { return static_cast<uint16_t>(ReadBits(16)); }
    uint32_t ReadU32() { return static_cast<uint32_t>(ReadBits(32)); }
    uint64_t ReadU64() {
        const uint64_t low = ReadBits(32);
        return low | ReadBits(32) << 32;
    }
    /// Refuses to read more numbers than the file can still hold.
    std::vector<uint32_t> ReadU32s(uint64_t count);
    double ReadDouble();
    /// Reads `bits` bits, 8 into each byte; the last byte holds what remains in its low bits.
    void ReadBytes(std::span<std::byte> bytes, uint64_t bits);
    void ReadBytes(std::span<std::byte> bytes) { ReadBytes(bytes, uint64_t{8} * bytes.size()); }
    void SkipBits(uint64_t count);

    /// Reads a number in groups of `groupBits`, the lowest first, each followed by a bit that says whether
    /// another group follows. What goes beyond the number's width is dropped.
    uint32_t ReadVarUInt(uint32_t groupBits) { return static_cast<uint32_t>(ReadVarUInt64(groupBits)); }
    uint64_t ReadVarUInt64(uint32_t groupBits) {
        const uint64_t group = ReadBits(groupBits + 1);
        const bool goesOn = group >> groupBits != 0;
        return goesOn ? ReadFurtherGroups(group, groupBits) : group;
    }
    GUID ReadGuid();

    /// Goes to a byte of the file. The file is read only when the buffer does not hold that byte.
    void Seek(uint32_t byteOffset);
    /// Goes to where something begins that is read as a whole, and later perhaps again. The file is read in
    /// any case: the buffer may still hold what was damaged the last time.
    void SeekAnew(uint32_t byteOffset) {
        endBit_ = 0;
        Seek(byteOffset);
    }
    /// The byte that holds the next bit.
    uint64_t GetBytePosition() const { return GetBitPosition() / 8; }
    // The next bit itself, counted from the start of the file, and the way back to it.
    uint64_t GetBitPosition() const { return 8 * bufferStart_ + bit_; }
    void SeekBit(uint64_t position) {
        Seek(static_cast<uint32_t>(position / 8));
        SkipBits(position % 8);
    }
    bool IsByteAligned() const { return bit_ % 8 == 0; }

    /// Refuses a count from the file that the rest of the file cannot hold, as reading on would.
    void ExpectItems(uint64_t count, uint64_t bitsEach) const {
        constexpr uint64_t kFew = 1 << 16;
        if (count < kFew && bitsEach < kFew && bit_ + count * bitsEach <= endBit_) return;
        ExpectManyItems(count, bitsEach);
    }
    /// Refuses a count of items of which some may take no bits, such as equal ones, in all of the file. There
    /// may be millions of them, but not so many that whoever goes through them never comes to an end.
    void ExpectInAll(uint64_t count) const;
    std::u16string_view GetPath() const { return source_->GetPath(); }
    uint64_t GetLength() const { return source_->GetLength(); }

    // For decoders that look at the coming bits before they know how many belong to them: at least 57 bits of
    // the stream, zeros beyond its end, and the step over those that were used.
    uint64_t Window() {
        if (bit_ + kWindowBits > endBit_ && !lastBuffer_) [[unlikely]]
            Fill();
        uint64_t bits;
        std::memcpy(&bits, buffer_.data() + bit_ / 8, sizeof bits);
        return bits >> (bit_ % 8);
    }
    void Consume(uint32_t count) {
        if (bit_ + count > endBit_) [[unlikely]]
            ThrowEndOfFile();
        bit_ += count;
    }
    static constexpr uint32_t kWindowBits = 57;

private:
    void Fill();
    uint64_t ReadFurtherGroups(uint64_t group, uint32_t groupBits);
    void ExpectManyItems(uint64_t count, uint64_t bitsEach) const;
    [[noreturn]] void ThrowEndOfFile() const;
    uint64_t GetPaddedLength() const { return (GetLength() + 3) / 4 * 4; }

    std::unique_ptr<ByteSource> source_;
    std::vector<std::byte> buffer_;  ///< followed by zeros, so that a window may reach beyond the end
    uint64_t bufferStart_ = 0;       ///< the file's position of the first byte, a multiple of 4
    uint64_t bit_ = 0;               ///< the next one, counted from the start of the buffer
    uint64_t endBit_ = 0;            ///< past the last one that the buffer holds
    bool lastBuffer_ = false;        ///< the buffer reaches the end of the file
};

using CCompFileStream = CCompStream;

/// A count of items before memory is taken for them. CMemoryException where they need 2 GiB or more, whatever
/// the count came from.
size_t CheckedCount(uint64_t count, size_t itemSize = 1);
