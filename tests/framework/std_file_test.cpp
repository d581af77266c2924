#include "framework/files/std_file.h"

#include <random>

#include <gtest/gtest.h>

#include "platform/file_status.h"
#include "platform/paths.h"
#include "support/temporary_folder.h"

namespace {

/// What a file does, done on a string.
struct PlainBytes {
    std::string bytes;
    size_t position = 0;

    std::string Read(size_t count) {
        const std::string read = position < bytes.size() ? bytes.substr(position, count) : std::string();
        position += read.size();
        return read;
    }
    void Write(const std::string& text) {
        if (bytes.size() < position + text.size()) bytes.resize(position + text.size());
        bytes.replace(position, text.size(), text);
        position += text.size();
    }
    void SetLength(size_t length) {
        bytes.resize(length);
        position = length;
    }
};

TEST(CachedFile, BehavesLikePlainBytes) {
    for (uint32_t seed = 0; seed < 20; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        std::mt19937 random(seed);
        const auto upTo = [&](size_t most) { return static_cast<uint32_t>(random() % (most + 1)); };
        const TemporaryFolder disk;
        const auto file = MakeCounted<CMyStdCachedFile>();
        file->Open(disk.Path("x"), CFile::readWrite | CFile::create);
        PlainBytes model;
        for (int step = 0; step < 500; ++step) {
            switch (upTo(6)) {
                case 0:
                case 1:
                case 2: {
                    const uint32_t count = upTo(random() % 4 ? 20 : 600);
                    std::string read(count, '\0');
                    read.resize(file->Read(read.data(), count));
                    ASSERT_EQ(read, model.Read(count));
                    break;
                }
                case 3: {
                    const std::string text(upTo(300), static_cast<char>('a' + step % 26));
                    file->Write(text.data(), static_cast<uint32_t>(text.size()));
                    model.Write(text);
                    break;
                }
                case 4: {
                    model.position = upTo(model.bytes.size());
                    file->Seek(static_cast<int32_t>(model.position), SeekFrom::begin);
                    break;
                }
                case 5: {
                    const auto back = static_cast<int32_t>(upTo(model.position));
                    model.position -= static_cast<size_t>(back);
                    file->Seek(-back, SeekFrom::current);
                    break;
                }
                case 6: {
                    if (random() % 8 == 0) {
                        file->Flush();
                    } else {
                        model.SetLength(upTo(2000));
                        file->SetLength(static_cast<uint32_t>(model.bytes.size()));
                    }
                    break;
                }
            }
            ASSERT_EQ(file->Seek(0, SeekFrom::current), model.position);
        }
        file->Close();
        EXPECT_EQ(disk.Read("x"), model.bytes);
    }
}

TEST(CachedFile, ReadsOnAfterAFailure) {
    const TemporaryFolder disk;
    const auto file = MakeCounted<CMyStdCachedFile>();
    file->Open(disk.Write("x", "abcd"), CFile::readOnly);
    char byte = 0;
    file->Read(&byte, 1);
    EXPECT_THROW(file->SetLength(2), CFileException);
    file->Read(&byte, 1);
    EXPECT_EQ(byte, 'b');
}

TEST(StdFile, AFailedCreationDeletesOnlyANewFile) {
    const TemporaryFolder disk;
    disk.Write("old", "content");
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
