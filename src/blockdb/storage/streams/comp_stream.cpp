/*
 * Reads a file as bits through a sliding buffer that starts at a multiple of 4 bytes. Reads look
 * at a window of coming bits and then consume them; the buffer is refilled when the window would
 * pass its end. Skips and seeks outside the buffer only record the new place and mark the buffer
 * empty, so the file is touched at the next read. Counts taken from the file are checked against
 * its length before memory is taken for them.
 */
#include "blockdb/storage/streams/comp_stream.h"

#include <algorithm>
#include <bit>

#include "framework/object/error.h"

static_assert(std::endian::native == std::endian::little, "the window takes the file's bytes as they are");

CCompStream::CCompStream(std::unique_ptr<ByteSource> source, uint32_t words) : source_(std::move(source)) {
    // After a refill the next bit is at most bit 31, and 31 + 57 = 88 fits into the 96 bits of
    // three words.
    constexpr uint32_t kMinWords = 3;  // a window that begins anywhere in the first one
    if (words == 0) ThrowMemoryException();
    buffer_.resize(4 * CheckedCount(std::max(words, kMinWords), 4) + 2 * sizeof(uint64_t));
}

void CCompStream::Fill() {
    const uint64_t position = bit_ / 8;
    // Whole words before the next bit are dropped: at bit 8100 the byte is 1012, so the buffer
    // moves on by 1012 and the bit becomes 4.
    const uint64_t skipped = position - position % 4;
    const size_t capacity = buffer_.size() - 2 * sizeof(uint64_t);
    endBit_ = 0;  // a failed read leaves nothing that could be taken for data
    bufferStart_ += skipped;
    bit_ -= 8 * skipped;

    const size_t read = source_->ReadAt(bufferStart_, std::span(buffer_).first(capacity));
    std::fill(buffer_.begin() + static_cast<ptrdiff_t>(read), buffer_.end(), std::byte{0});
    // Rounded up to whole words, which the zeros just written make readable: 5 bytes read give 64
    // bits.
    endBit_ = (read + 3) / 4 * 32;
    lastBuffer_ = read < capacity;
}

void CCompStream::ThrowEndOfFile() const {
    ThrowXJException(kXJFileError, GetPath());
}

std::vector<uint32_t> CCompStream::ReadU32s(uint64_t count) {
    ExpectItems(count, 32);
    std::vector<uint32_t> numbers(count);
    ReadBytes(std::as_writable_bytes(std::span(numbers)));
    return numbers;
}

double CCompStream::ReadDouble() {
    return std::bit_cast<double>(ReadU64());
}

void CCompStream::ReadBytes(std::span<std::byte> bytes, uint64_t bits) {
    constexpr uint32_t kPieceBytes = kWindowBits / 8;
    constexpr uint32_t kPieceBits = 8 * kPieceBytes;
    std::byte* next = bytes.data();
    // A window of 57 bits holds 7 whole bytes, so pieces are 56 bits; copying the low 7 bytes of
    // the number relies on little-endian order.
    for (; bits >= kPieceBits; bits -= kPieceBits, next += kPieceBytes) {
        const uint64_t piece = ReadBits(kPieceBits);
        std::memcpy(next, &piece, kPieceBytes);
    }
    const uint64_t rest = ReadBits(static_cast<uint32_t>(bits));
    for (uint32_t bit = 0; bit < bits; bit += 8)
        *next++ = static_cast<std::byte>(rest >> bit);
}

void CCompStream::SkipBits(uint64_t count) {
    if (bit_ + count <= endBit_) {
        bit_ += count;
        return;
    }
    const uint64_t target = 8 * bufferStart_ + bit_ + count;
    // The very end is still a valid place to stand; only a read from there fails.
    if (target > 8 * GetPaddedLength()) ThrowEndOfFile();
    // Bit 100 of the file gives a buffer start of 12 and bit 4 within it.
    bufferStart_ = target / 32 * 4;
    bit_ = target % 32;
    endBit_ = 0;
    // Has to be cleared along with the end, as the window does not refill while this is set.
    lastBuffer_ = false;
}

uint64_t CCompStream::ReadFurtherGroups(uint64_t group, uint32_t groupBits) {
    const uint64_t goesOn = uint64_t{1} << groupBits;
    uint64_t value = group ^ goesOn;
    // With groups of 7, 300 is stored as 172 and 2: 172 without its flag is 44, and 2 shifted by 7
    // adds 256. Groups past bit 63 are still read, to leave the stream after the number, but not
    // shifted, which would be undefined.
    for (uint64_t shift = groupBits; group & goesOn; shift += groupBits) {
        group = ReadBits(groupBits + 1);
        if (shift < 64) value |= (group & (goesOn - 1)) << shift;
    }
    return value;
}

GUID CCompStream::ReadGuid() {
    GUID id;
    id.data1 = ReadU32();
    id.data2 = ReadU16();
    id.data3 = ReadU16();
    ReadBytes(std::as_writable_bytes(std::span(id.data4)));
    return id;
}

void CCompStream::Seek(uint32_t byteOffset) {
    const uint64_t offset = byteOffset;
    // An emptied buffer fails this test for each offset, which is how a fresh seek forces a new
    // read.
    if (offset >= bufferStart_ && 8 * (offset - bufferStart_) < endBit_) {
        bit_ = 8 * (offset - bufferStart_);
        return;
    }
    bufferStart_ = offset - offset % 4;
    bit_ = 8 * (offset % 4);
    endBit_ = 0;
    lastBuffer_ = false;
}

void CCompStream::ExpectManyItems(uint64_t count, uint64_t bitsEach) const {
    const uint64_t length = 8 * GetPaddedLength();
    const uint64_t position = 8 * bufferStart_ + bit_;
    const uint64_t rest = length > position ? length - position : 0;
    // Divides because the product of count and size could overflow. The position may lie past the
    // end after a seek, hence the rest of 0 above.
    if (bitsEach != 0 && count > rest / bitsEach) ThrowEndOfFile();
}

void CCompStream::ExpectInAll(uint64_t count) const {
    constexpr uint64_t kWithoutBits = 1 << 22;
    constexpr uint64_t kMostPerByte = 32;
    // The fixed allowance of 4,194,304 decides for files up to 131,072 bytes; beyond that the
    // length does.
    if (count > std::max(kWithoutBits, kMostPerByte * source_->GetLength())) ThrowEndOfFile();
}

size_t CheckedCount(uint64_t count, size_t itemSize) {
    constexpr uint64_t kLimit = uint64_t{1} << 31;
    // For items of 4 bytes, 536,870,912 is the first count refused; dividing the limit avoids an
    // overflow.
    if (count >= kLimit / itemSize) ThrowMemoryException();
    return static_cast<size_t>(count);
}
