/*
 * Presents the entries of one container file as separate files. The directory is read and checked
 * on construction and kept in entries_; each sub-file refers to its entry by index and translates
 * its own position through SeekTo. All sub-files share file_ and its position, so they seek before
 * each transfer. Growth changes only the entry in memory, and the directory is written back by
 * Flush or the destructor.
 */
#include "framework/files/compound_file.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

#include "framework/files/std_file.h"
#include "framework/util/little_endian.h"

// Layout, all numbers unsigned 32-bit little-endian:
//
//   0         magic "CFIL"
//   4         number of entries n
//   8         n entries of 524 bytes: name (UTF-16, 256 units, padded with 0), start, used end, allotted end
//   8 + 524n  the sub-files, each from its start to its allotted end, without gaps

namespace {

constexpr std::array<char, 4> kMagic = {'C', 'F', 'I', 'L'};
constexpr uint32_t kHeaderBytes = 8;
constexpr uint32_t kNameUnits = 256;
constexpr uint32_t kNameBytes = kNameUnits * sizeof(char16_t);
constexpr uint32_t kEntryBytes = kNameBytes + 3 * sizeof(uint32_t);
// 8 + 524 * 8196502 is 4294967056; one entry more would pass 4294967295.
constexpr uint32_t kMaxEntries = 8196502;  // keeps the directory's size within 32 bits
constexpr uint32_t kMaxBytes = 0x7FFFFFFF;

}  // namespace

// One open view of an entry. It holds a counted pointer to the container, which therefore outlives
// it, and openCount tells how many views an entry has. position_ counts from the start of the
// entry and never exceeds its length, so that the subtractions in Read and Write cannot wrap.
class QCompoundFile::CSubFile : public CCoreFileI {
public:
    CSubFile(CMyUnkPtr<CCompoundFile> owner, size_t index) : owner_(std::move(owner)), index_(index) {
        ++GetEntry().openCount;
    }
    CSubFile(const CSubFile&) = delete;
    CSubFile& operator=(const CSubFile&) = delete;

    uint32_t Read(void* buffer, uint32_t count) override {
        const uint32_t available = std::min(count, GetEntry().Length() - position_);
        owner_->SeekTo(GetEntry(), position_);
        const uint32_t bytesRead = owner_->file_->Read(buffer, available);
        position_ += bytesRead;
        return bytesRead;
    }

    void Write(const void* buffer, uint32_t count) override {
        CCompoundFile::Entry& entry = GetEntry();
        const uint32_t room = entry.Length() - position_;
        // Only the part behind the entry's end needs growth: with a length of 100, 30 bytes at
        // position 90 have room for 10 and miss 20.
        const uint32_t missing = count > room ? count - room : 0;
        // Checked before anything is written, so that a refused growth leaves the file as it was.
        // Grow follows the write, so a write that throws does not lengthen the entry.
        if (missing > 0) owner_->CheckGrowth(entry, missing);
        owner_->SeekTo(entry, position_);
        owner_->file_->Write(buffer, count);
        if (missing > 0) owner_->Grow(entry, missing);
        position_ += count;
    }

    uint32_t Seek(int32_t offset, SeekFrom from) override {
        const uint32_t length = GetEntry().Length();
        const int64_t target = SeekTarget(offset, from, position_, length);
        // Targets outside the entry are moved to its nearest end instead of being refused.
        return position_ = static_cast<uint32_t>(std::clamp<int64_t>(target, 0, length));
    }

    void Flush() override { owner_->Flush(); }

protected:
    ~CSubFile() { --GetEntry().openCount; }

private:
    CCompoundFile::Entry& GetEntry() { return owner_->entries_[index_]; }

    CMyUnkPtr<CCompoundFile> owner_;
    size_t index_;
    uint32_t position_ = 0;
};

CCompoundFile::CCompoundFile(CMyUnkPtr<CCoreFileI> file, std::u16string_view path)
    : file_(std::move(file)), path_(path) {
    ReadDirectory();
}

CCompoundFile::~CCompoundFile() {
    // A failure is swallowed here; call Flush first to learn of it.
    if (isChanged_) RunQuietly([this] { WriteDirectory(); });
}

void CCompoundFile::ThrowMalformed() const {
    throw CArchiveException(CArchiveException::badIndex, path_);
}

void CCompoundFile::ReadDirectory() {
    file_->Seek(0, SeekFrom::begin);
    std::array<char, kHeaderBytes> header{};
    if (file_->Read(header.data(), kHeaderBytes) < kHeaderBytes) ThrowMalformed();
    const auto count = LoadLittle<uint32_t>(header.data() + kMagic.size());
    if (!std::equal(kMagic.begin(), kMagic.end(), header.begin()) || count > kMaxEntries) ThrowMalformed();
    // One by one, so that a damaged count ends with the file and not with the memory.
    for (uint32_t i = 0; i < count; ++i)
        entries_.push_back(ReadEntry(i == 0 ? 0 : entries_.back().allottedEnd));
}

// Starts count from the end of the directory, and each entry must begin where the one before is
// allotted to end: after an entry with start 0, used end 80 and allotted end 100, only a start of
// 100 is accepted.
CCompoundFile::Entry CCompoundFile::ReadEntry(uint32_t expectedStart) {
    std::array<char, kEntryBytes> bytes;
    if (file_->Read(bytes.data(), kEntryBytes) < kEntryBytes) ThrowMalformed();
    std::array<char16_t, kNameUnits> name;
    std::memcpy(name.data(), bytes.data(), kNameBytes);
    const char* offsets = bytes.data() + kNameBytes;
    // The search stops before the last unit, so a name without a terminating 0 is cut to 255
    // units.
    Entry entry{
        .name = {name.begin(), std::find(name.begin(), name.end() - 1, u'\0')},
        .start = LoadLittle<uint32_t>(offsets),
        .usedEnd = LoadLittle<uint32_t>(offsets + 4),
        .allottedEnd = LoadLittle<uint32_t>(offsets + 8),
    };
    const bool isOrdered = entry.start <= entry.usedEnd && entry.usedEnd <= entry.allottedEnd;
    if (!isOrdered || entry.start != expectedStart || entry.allottedEnd > kMaxBytes) ThrowMalformed();
    return entry;
}

// Rewrites the whole directory in place. The number of entries stays as it was read, so the
// directory keeps its size and the sub-files behind it are not touched.
void CCompoundFile::WriteDirectory() {
    std::vector<char> bytes(kHeaderBytes + kEntryBytes * entries_.size());
    std::ranges::copy(kMagic, bytes.data());
    StoreLittle(bytes.data() + kMagic.size(), static_cast<uint32_t>(entries_.size()));
    char* place = bytes.data() + kHeaderBytes;
    for (const Entry& entry : entries_) {
        std::array<char16_t, kNameUnits> name{};
        entry.name.copy(name.data(), kNameUnits - 1);
        std::memcpy(place, name.data(), kNameBytes);
        StoreLittle(place + kNameBytes, entry.start);
        StoreLittle(place + kNameBytes + 4, entry.usedEnd);
        StoreLittle(place + kNameBytes + 8, entry.allottedEnd);
        place += kEntryBytes;
    }
    file_->Seek(0, SeekFrom::begin);
    file_->Write(bytes.data(), static_cast<uint32_t>(bytes.size()));
    // Comes last, so that after a failed write the directory still counts as changed and a later
    // Flush tries again.
    isChanged_ = false;
}

void CCompoundFile::Flush() {
    if (isChanged_) WriteDirectory();
    file_->Flush();
}

CMyUnkPtr<CCoreFileI> CCompoundFile::OpenSubFile(std::u16string_view name) {
    const auto entry = std::ranges::find(entries_, name, &Entry::name);
    if (entry == entries_.end()) ThrowFileException(CFileException::fileNotFound, -1, path_);
    return MakeCounted<QCompoundFile::CSubFile>(CMyUnkPtr<CCompoundFile>(this),
                                                static_cast<size_t>(entry - entries_.begin()));
}

// Computed in 64 bits, so that callers can add offsets and compare with kMaxBytes without
// wrapping.
uint64_t CCompoundFile::DataStart() const {
    return kHeaderBytes + uint64_t{kEntryBytes} * entries_.size();
}

void CCompoundFile::CheckGrowth(const Entry& entry, uint32_t increase) const {
    // Any other entry is followed directly by the next one, whose bytes would be overwritten.
    if (&entry != &entries_.back()) ThrowNotSupportedException();
    // The one view allowed is the writer itself; a second view of the same entry blocks growth.
    if (entry.openCount != 1) ThrowFileException(CFileException::lockViolation, -1, path_);
    if (DataStart() + entry.allottedEnd + increase > kMaxBytes)
        ThrowFileException(CFileException::diskFull, -1, path_);
}

void CCompoundFile::Grow(Entry& entry, uint32_t increase) {
    // Both ends move by the same amount, which keeps the order that ReadEntry demands.
    entry.usedEnd += increase;
    entry.allottedEnd += increase;
    isChanged_ = true;
}

void CCompoundFile::SeekTo(const Entry& entry, uint32_t position) {
    // ReadEntry limits the offsets alone, without the directory in front of them. This check
    // covers the sum, so that the cast to int32_t below cannot overflow.
    if (DataStart() + entry.usedEnd > kMaxBytes) ThrowMalformed();
    file_->Seek(static_cast<int32_t>(DataStart() + entry.start + position), SeekFrom::begin);
}

CMyUnkPtr<CCompoundFile> OpenCompoundFile(std::u16string_view path) {
    return MakeCounted<CCompoundFile>(OpenStdFile(path, CFile::readOnly | CFile::denyWrite), path);
}
