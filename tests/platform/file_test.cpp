/*
 * Runs CFile and the file status functions against real files, pipes and devices, reached by
 * Windows paths. Each test makes a temporary folder, whose Path gives the Windows form of a name
 * and Native the folder as the system knows it. Failures are checked as a cause together with a
 * path or a Windows error number. Several tests depend on Linux behaviour: leases, forked
 * processes, and devices under /dev.
 */
#include "platform/file.h"

#include <csignal>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/file_status.h"
#include "platform/last_error.h"
#include "support/temporary_folder.h"

namespace {

TEST(File, OpenSaysWhatWentWrong) {
    const TemporaryFolder disk;
    const std::u16string file = disk.Write("x.txt", "");
    // A missing file differs from a missing folder on the way to it (2 against 3), and a file used
    // as a folder counts as the latter. A name of 300 characters exceeds the 255 bytes that common
    // file systems allow. The folder itself exists but cannot be opened as a file.
    const struct {
        std::u16string path;
        uint32_t flags;
        CFileException::Cause cause;
        int32_t systemError;
    } cases[] = {
        {disk.Path("none.txt"), CFile::readOnly, CFileException::fileNotFound, 2},
        {disk.Path("none/x.txt"), CFile::readOnly, CFileException::badPath, 3},
        {disk.Path("none/x.txt"), CFile::readWrite | CFile::create, CFileException::badPath, 3},
        {disk.Path("x.txt/y.txt"), CFile::readOnly, CFileException::badPath, 3},
        {disk.Path(std::string(300, 'a')), CFile::readOnly, CFileException::badPath, 206},
        {disk.Path(""), CFile::readOnly, CFileException::accessDenied, 5},
        {u"Q:\\x.txt", CFile::readOnly, CFileException::badPath, 3},
    };
    for (const auto& [path, flags, cause, systemError] : cases) {
        CFile opened;
        CFileException error;
        EXPECT_FALSE(opened.Open(path, flags, &error));
        EXPECT_EQ(error.cause, cause);
        EXPECT_EQ(error.systemError, systemError);
        EXPECT_EQ(error.fileName, path);
        // The number in the exception must also be left behind as the last error.
        EXPECT_EQ(platform::GetLastError(), static_cast<uint32_t>(systemError));
    }
}

// Opening a pipe for reading would normally block until a writer comes, and none does here, so
// Open has to refuse without waiting or the test hangs.
TEST(File, DoesNotWaitForPipesAndDevices) {
    const TemporaryFolder disk;
    ASSERT_EQ(mkfifo((disk.Native() / "pipe").c_str(), 0600), 0);
    for (const std::u16string& path : {disk.Path("pipe"), std::u16string(u"C:\\dev\\zero")}) {
        CFileException error;
        EXPECT_FALSE(CFile().Open(path, CFile::readOnly, &error));
        EXPECT_EQ(error.cause, CFileException::accessDenied);
    }
}

// A signal handler cannot capture, so the descriptor that holds the lease is global.
int leased = -1;

TEST(File, WaitsForWhoeverHoldsALease) {
    const TemporaryFolder disk;
    const std::u16string path = disk.Write("x.txt", "abc");
    // The system asks for the lease with this signal.
    std::signal(SIGIO, [](int) { fcntl(leased, F_SETLEASE, F_UNLCK); });
    // Both ways of opening must wait: an existing file, and creation that keeps the content.
    for (const uint32_t flags : {0U, CFile::create | CFile::keepContent}) {
        leased = open((disk.Native() / "x.txt").c_str(), O_RDONLY);
        // This lease is granted only while nobody else has the file open. The Open below conflicts
        // with it, so the system signals the holder, and the handler gives the lease up while Open
        // is still under way.
        ASSERT_EQ(fcntl(leased, F_SETLEASE, F_WRLCK), 0);
        CFileException error;
        EXPECT_TRUE(CFile().Open(path, CFile::readWrite | flags, &error)) << error.systemError;
        // A descriptor left open would deny the next round its lease.
        close(leased);
    }
    std::signal(SIGIO, SIG_DFL);
}

TEST(File, CreatingKeepsOrEmptiesWhatIsThere) {
    const TemporaryFolder disk;
    const std::u16string path = disk.Write("x.txt", "old");
    // One object is opened three times with no Close between, so Open must also work on a file
    // that is already open.
    CFile file;
    ASSERT_TRUE(file.Open(path, CFile::readWrite | CFile::create | CFile::keepContent));
    EXPECT_FALSE(file.IsNew());
    EXPECT_EQ(file.GetLength(), 3u);
    ASSERT_TRUE(file.Open(path, CFile::readWrite | CFile::create));
    EXPECT_FALSE(file.IsNew());
    EXPECT_EQ(file.GetLength(), 0u);
    ASSERT_TRUE(file.Open(disk.Path("y.txt"), CFile::readWrite | CFile::create));
    EXPECT_TRUE(file.IsNew());
}

TEST(File, ReadingAtAPositionLeavesTheFilesOwnAlone) {
    const TemporaryFolder disk;
    CFile file;
    ASSERT_TRUE(file.Open(disk.Write("x.txt", "0123456789"), CFile::readOnly));
    file.Seek(2, SeekFrom::begin);
    // The zeros end the text for EXPECT_STREQ: from position 6 just 4 of the 8 bytes asked for
    // exist.
    char bytes[8] = {};
    EXPECT_EQ(file.ReadAt(6, bytes, sizeof bytes), 4u);
    EXPECT_STREQ(bytes, "6789");
    EXPECT_EQ(file.ReadAt(100, bytes, sizeof bytes), 0u);
    // Still reads at 2, where Seek left the position, although ReadAt was at 6 and 100 meanwhile.
    EXPECT_EQ(file.Read(bytes, 1), 1u);
    EXPECT_EQ(bytes[0], '2');
}

// After a fork both processes share the system's file offset, so the object must keep a position
// of its own. Both begin at 2. The worker goes to 5, writes w there and reads 6; the parent reads
// 2 and writes p at 3.
TEST(File, ForkedProcessesDoNotMoveEachOther) {
    const TemporaryFolder disk;
    CFile file(disk.Write("x.txt", "0123456789"), CFile::readWrite);
    char byte = 0;
    file.Seek(2, SeekFrom::begin);
    const pid_t worker = fork();
    ASSERT_GE(worker, 0);
    if (worker == 0) {
        // What is thrown here ends the worker, or it would run the other tests.
        [&]() noexcept {
            file.Seek(3, SeekFrom::current);
            file.Write("w", 1);
            file.Read(&byte, 1);
            // Leaves without running destructors or exit handlers, so the worker does not clean up
            // what the parent still uses. The byte read travels back as the exit status.
            _exit(byte);
        }();
    }
    int status = 0;
    ASSERT_EQ(waitpid(worker, &status, 0), worker);
    EXPECT_TRUE(WIFEXITED(status));
    EXPECT_EQ(WEXITSTATUS(status), '6');
    file.Read(&byte, 1);
    EXPECT_EQ(byte, '2');
    file.Write("p", 1);
    EXPECT_EQ(disk.Read("x.txt"), "012p4w6789");
}

TEST(File, WritesToPipes) {
    const TemporaryFolder disk;
    const std::string pipe = disk.Native() / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // Without O_NONBLOCK this would wait for a writer, and without a reader the writer's opening
    // would wait in turn.
    const int reader = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
    CFile file(disk.Path("pipe"), CFile::writeOnly);
    // A pipe has no positions, so writing must work without them, and asking for one throws.
    file.Write("ab", 2);
    file.Write("c", 1);
    char bytes[8] = {};
    EXPECT_EQ(read(reader, bytes, sizeof bytes), 3);
    EXPECT_STREQ(bytes, "abc");
    EXPECT_THROW(file.GetPosition(), CFileException);
    close(reader);
}

TEST(File, PositionsBeyondFourGigabytes) {
    const TemporaryFolder disk;
    // Cut to 32 bits this length would be 5. The file is sparse, so it takes hardly any space on
    // the disk.
    constexpr uint64_t kLength = (uint64_t{1} << 32) + 5;
    const std::u16string path = disk.Path("sparse");
    CFile file;
    ASSERT_TRUE(file.Open(path, CFile::readWrite | CFile::create));
    file.SetLength(kLength);
    // Setting the length also moves the position to the new end.
    EXPECT_EQ(file.GetPosition(), kLength);
    EXPECT_EQ(GetFileStatus(path)->size, kLength);
}

TEST(File, FailuresAreThrownWithCauseAndPath) {
    const TemporaryFolder disk;
    const std::u16string path = disk.Write("x.txt", "abc");
    const auto causeOf = [](auto operation) {
        try {
            operation();
        } catch (const CFileException& error) {
            return std::pair(error.cause, error.fileName);
        }
        // Reached if nothing was thrown; none equals no expected cause, so a missing exception
        // fails the comparison.
        return std::pair(CFileException::none, std::u16string());
    };
    CFile file;
    char byte = 0;
    EXPECT_EQ(causeOf([&] { file.Read(&byte, 1); }), std::pair(CFileException::badPath, std::u16string()));
    ASSERT_TRUE(file.Open(path, CFile::readOnly));
    EXPECT_EQ(causeOf([&] { file.Seek(-1, SeekFrom::begin); }), std::pair(CFileException::badSeek, path));
    EXPECT_EQ(causeOf([&] { file.Write("x", 1); }), std::pair(CFileException::accessDenied, path));
    CFile full;
    // This device opens normally but answers each write as a full disk would.
    ASSERT_TRUE(full.Open(u"C:\\dev\\full", CFile::writeOnly));
    EXPECT_EQ(causeOf([&] { full.Write("x", 1); }).first, CFileException::diskFull);
}

TEST(FileStatus, TimesAndAttributes) {
    const TemporaryFolder disk;
    const std::u16string path = disk.Write("x.txt", "abc");
    // An access time of 0 leaves the stored one alone, which is why it is later than the write
    // time below.
    SetFileStatus(path, {.attributes = FileStatus::readOnly, .accessTime = 0, .writeTime = 1000000000});
    const auto status = GetFileStatus(path);
    ASSERT_TRUE(status);
    EXPECT_EQ(status->attributes, FileStatus::readOnly);
    EXPECT_EQ(status->size, 3u);
    EXPECT_EQ(status->writeTime, 1000000000);
    EXPECT_EQ(status->creationTime, 1000000000);
    EXPECT_GT(status->accessTime, 1000000000);

    EXPECT_EQ(GetFileStatus(disk.Path(""))->attributes, FileStatus::folder);
    EXPECT_FALSE(GetFileStatus(disk.Path("none")));
    // The status itself is valid, so it is the missing path that throws.
    EXPECT_THROW(SetFileStatus(disk.Path("none"), *status), CFileException);
}

}  // namespace
