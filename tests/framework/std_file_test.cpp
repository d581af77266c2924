/*
 * Checks buffered and plain files against what must end up on disk. One group runs random reads,
 * writes, seeks and length changes on a file and on PlainBytes, a string with a position, and
 * compares the two. Another puts WatchedFile under a CCachedFile to count the transfers that get
 * through and to make them fail on demand. The rest cover refused positions, read-only files and
 * failed creation. Written bytes may wait in memory until Flush or Close, which decides when a
 * write or its error shows up.
 */
#include "framework/files/std_file.h"

#include <random>

#include <gtest/gtest.h>

#include "framework/files/cached_file.h"
#include "framework/object/error.h"
#include "platform/file_status.h"
#include "platform/paths.h"
#include "support/temporary_folder.h"

namespace {

/// What a file does, done on a string.
struct PlainBytes {
    std::string bytes;
    size_t position = 0;

    std::string Read(size_t count) {
        // The check comes first because substr throws when position lies beyond the end, as it may
        // after a seek.
        const std::string read = position < bytes.size() ? bytes.substr(position, count) : std::string();
        position += read.size();
        return read;
    }
    void Write(const std::string& text) {
        if (text.empty()) return;
        // A write beyond the end fills the gap with zeros: with 2 bytes and position 5, writing
        // one byte gives 6. An empty write, handled above, leaves the length as it is.
        if (bytes.size() < position + text.size()) bytes.resize(position + text.size());
        bytes.replace(position, text.size(), text);
        position += text.size();
    }
    void SetLength(size_t length) {
        bytes.resize(length);
        position = length;
    }
};

/// Compares random steps with those on plain bytes. `most` is how many a file takes at a time, and a little
/// more than it holds in memory.
template <class Open>
void CompareWithPlainBytes(uint32_t most, Open open) {
    // Fixed seeds make a failing run repeatable, and the trace names the seed.
    for (uint32_t seed = 0; seed < 20; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::mt19937 random(seed);
        const auto upTo = [&](size_t last) { return static_cast<uint32_t>(random() % (last + 1)); };
        // Three times in four at most 20 bytes, to work within the buffer; otherwise up to most,
        // to go past it.
        const auto pickCount = [&] { return upTo(random() % 4 ? 20 : most); };
        const TemporaryFolder disk;
        const CMyUnkPtr<CCoreFileIEx> file = open(disk.Path("x"));
        PlainBytes model;
        for (int step = 0; step < 500; ++step) {
            switch (upTo(6)) {
                case 0:
                case 1:
                case 2: {
                    const uint32_t count = pickCount();
                    std::string read(count, '\0');
                    // Cut to the count the file returned, so a short read at the end is compared
                    // by length too.
                    read.resize(file->Read(read.data(), count));
                    ASSERT_EQ(read, model.Read(count));
                    break;
                }
                case 3: {
                    // The letter changes with the step, so bytes left from the step before do not
                    // pass for new ones.
                    const std::string text(pickCount(), static_cast<char>('a' + step % 26));
                    file->Write(text.data(), static_cast<uint32_t>(text.size()));
                    model.Write(text);
                    break;
                }
                case 4: {
                    // Up to 100 past the end, where a read gives nothing and a write leaves a gap.
                    model.position = upTo(model.bytes.size() + 100);
                    file->Seek(static_cast<int32_t>(model.position), SeekFrom::begin);
                    break;
                }
                case 5: {
                    const uint32_t back = upTo(model.bytes.size());
                    model.position = model.bytes.size() - back;
                    file->Seek(-static_cast<int32_t>(back), SeekFrom::end);
                    break;
                }
                case 6: {
                    if (random() % 8 == 0) {
                        file->Flush();
                    } else if (random() % 4 == 0) {
                        // The new length may cut or extend. The model's position goes to the end,
                        // so the file is sent there too instead of relying on where SetLength
                        // leaves it.
                        model.SetLength(upTo(3 * most));
                        file->SetLength(static_cast<uint32_t>(model.bytes.size()));
                        file->Seek(0, SeekFrom::end);
                    }
                    break;
                }
            }
            // Asking for the position is itself a Seek, so buffered bytes have to survive one
            // after each step.
            ASSERT_EQ(file->Seek(0, SeekFrom::current), model.position);
        }
        file->Close();
        EXPECT_EQ(disk.Read("x"), model.bytes);
    }
}

constexpr uint32_t kNewFile = CFile::readWrite | CFile::create;

TEST(StdCachedFile, BehavesLikePlainBytes) {
    CompareWithPlainBytes(600, [](std::u16string_view path) {
        const auto file = MakeCounted<CMyStdCachedFile>();
        file->Open(path, kNewFile);
        return file;
    });
}

TEST(CachedFile, BehavesLikePlainBytes) {
    CompareWithPlainBytes(2500, [](std::u16string_view path) { return OpenCachedFile(path, kNewFile); });
}

/// Tells what reaches the file itself.
class WatchedFile : public CMyStdFile {
public:
    uint32_t Read(void* buffer, uint32_t count) override {
        ++reads;
        if (isBroken) ThrowFileException(CFileException::hardIO);
        return CMyStdFile::Read(buffer, count);
    }
    void Write(const void* buffer, uint32_t count) override {
        ++writes;
        if (isBroken) ThrowFileException(CFileException::hardIO);
        CMyStdFile::Write(buffer, count);
    }
    int reads = 0;
    int writes = 0;
    bool isBroken = false;

protected:
    // Protected, so a plain local WatchedFile does not compile; the tests get theirs from
    // MakeCounted.
    ~WatchedFile() = default;
};

TEST(CachedFile, SparesTheFileSmallTransfers) {
    const TemporaryFolder disk;
    const auto watched = MakeCounted<WatchedFile>();
    watched->Open(disk.Write("x", std::string(3000, 'x')), CFile::readWrite);
    const auto file = MakeCounted<CCachedFile>(watched);
    std::string bytes(2500, '\0');
    for (int i = 0; i < 60; ++i)
        EXPECT_EQ(file->Read(bytes.data(), 32), 32u);
    // The 60 x 32 = 1,920 bytes came from a single read.
    EXPECT_EQ(watched->reads, 1);
    file->Seek(0, SeekFrom::begin);
    EXPECT_EQ(file->Read(bytes.data(), 2500), 2500u);
    file->Seek(10, SeekFrom::begin);
    for (int i = 0; i < 60; ++i)
        file->Write("abcd", 4);
    // The 2,500 bytes cost one read more. The writes cover positions 10 to 249 and need none, and
    // they stay in memory until Flush sends them as one.
    EXPECT_EQ(watched->reads, 2) << "the window is still there";
    EXPECT_EQ(watched->writes, 0);
    file->Flush();
    EXPECT_EQ(watched->writes, 1);
}

TEST(CachedFile, HasNothingWhereAReadFailed) {
    const TemporaryFolder disk;
    const auto watched = MakeCounted<WatchedFile>();
    watched->Open(disk.Write("x", std::string(5000, 'x') + std::string(5000, 'y')), CFile::readOnly);
    const auto file = MakeCounted<CCachedFile>(watched);
    const auto readAt = [&](int32_t position) {
        char byte = 0;
        file->Seek(position, SeekFrom::begin);
        file->Read(&byte, 1);
        return byte;
    };
    EXPECT_EQ(readAt(9000), 'y');
    watched->isBroken = true;
    // The second attempt shows that the first failure left no window claiming to hold position 10.
    // Once reads work again the byte must be x, not a y kept from around position 9000.
    for (int attempt = 0; attempt < 2; ++attempt)
        EXPECT_THROW(readAt(10), CFileException);
    watched->isBroken = false;
    EXPECT_EQ(readAt(10), 'x');
}

// As on a network share that has gone.
TEST(CachedFile, LetsNothingOutWhenItIsDropped) {
    const TemporaryFolder disk;
    const auto watched = MakeCounted<WatchedFile>();
    for (const bool isAborted : {false, true}) {
        watched->isBroken = false;
        watched->Open(disk.Path("x"), kNewFile);
        CMyUnkPtr<CCachedFile> file = MakeCounted<CCachedFile>(watched);
        EXPECT_EQ(file->Read(nullptr, 0), 0u);
        file->Write("a", 1);
        // The written byte is still in memory, so dropping the file may push it into a failing
        // Write. That error must not leave the destructor, and the watched file has to be closed
        // either way.
        watched->isBroken = true;
        if (isAborted) file->Abort();
        file.Release();
        EXPECT_FALSE(watched->IsOpen());
    }
}

TEST(CachedFile, RefusesWhatItCannotReach) {
    const TemporaryFolder disk;
    const auto file = OpenCachedFile(disk.Write("x", "abcd"), CFile::readOnly);
    char byte = 0;
    EXPECT_THROW(file->Seek(-1, SeekFrom::begin), CNotSupportedException);
    // The file has 4 bytes, so this would be position -1.
    EXPECT_THROW(file->Seek(-5, SeekFrom::end), CNotSupportedException);
    EXPECT_THROW(file->Seek(0, static_cast<SeekFrom>(3)), CNotSupportedException);
    // The seek alone is accepted; it is the read there that is refused, and the file works on
    // afterwards.
    file->Seek(0x7FFFFFFF, SeekFrom::begin);
    EXPECT_THROW(file->Read(&byte, 1), CNotSupportedException);
    file->Seek(0, SeekFrom::begin);
    EXPECT_EQ(file->Read(&byte, 1), 1u);
    // Kept in memory, so the refusal comes at Close. Abort then gives the byte up, and the disk
    // keeps abcd.
    file->Write("B", 1);
    EXPECT_THROW(file->Close(), CFileException) << "it was opened for reading";
    file->Abort();
    EXPECT_THROW(file->Read(&byte, 1), CFileException);
    EXPECT_EQ(disk.Read("x"), "abcd");
}

TEST(StdCachedFile, ReadsOnAfterAFailure) {
    const TemporaryFolder disk;
    const auto file = MakeCounted<CMyStdCachedFile>();
    file->Open(disk.Write("x", "abcd"), CFile::readOnly);
    char byte = 0;
    file->Read(&byte, 1);
    // The failure must leave the position just behind a, so that the next read gives b.
    EXPECT_THROW(file->SetLength(2), CFileException);
    file->Read(&byte, 1);
    EXPECT_EQ(byte, 'b');
}

TEST(StdFile, AFailedCreationDeletesOnlyANewFile) {
    const TemporaryFolder disk;
    disk.Write("old", "content");
    // Opening succeeds and keepContent spares what is there; it is the folder status that fails.
    // Cleaning up may then remove just the file that this call created.
    constexpr uint32_t kFlags = CFile::readWrite | CFile::create | CFile::keepContent;
    // A plain file cannot be made a folder.
    EXPECT_THROW(OpenStdFile(disk.Path("old"), kFlags, FileStatus::folder), CFileException);
    EXPECT_THROW(OpenStdFile(disk.Path("new"), kFlags, FileStatus::folder), CFileException);
    EXPECT_EQ(disk.Read("old"), "content");
    EXPECT_FALSE(platform::Exists(disk.Path("new")));
}

TEST(StdFile, PositionsThatDoNotFitAreRefused) {
    const TemporaryFolder disk;
    CFile large;
    ASSERT_TRUE(large.Open(disk.Path("large"), CFile::readWrite | CFile::create));
    large.SetLength((uint64_t{1} << 32) + 10);
    const auto file = OpenStdFile(disk.Path("large"), CFile::readOnly);
    // The length is 4,294,967,306, so 11 back is the largest position that 32 bits hold. The end
    // itself would be cut to 10; it is refused instead, and the position stays.
    EXPECT_EQ(file->Seek(-11, SeekFrom::end), 0xFFFFFFFF);
    try {
        file->Seek(0, SeekFrom::end);
        FAIL() << "a position of 4 GiB was cut";
    } catch (const CFileException& error) {
        EXPECT_EQ(error.cause, CFileException::badSeek);
    }
    EXPECT_EQ(file->Seek(0, SeekFrom::current), 0xFFFFFFFF);
}

}  // namespace
