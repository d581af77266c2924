/*
 * Builds small compound files as byte strings, writes them to a temporary folder and opens them
 * through the engine. The bytes start with a mark and a count, then one directory entry for each
 * sub-file, then the data. The tests read within a sub-file, refuse broken directories and look
 * for names that are not there. The last two let the final sub-file grow and follow its new ends
 * into the directory, which must be on the disk after a flush.
 */
#include "framework/files/compound_file.h"

#include <gtest/gtest.h>

#include "framework/files/file_archive.h"
#include "framework/files/std_file.h"
#include "support/temporary_folder.h"

namespace {

using namespace std::string_literals;

// Copies the number as it lies in memory, so the directory gets the byte order of the machine that
// runs the test.
std::string U32(uint32_t value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// The name fills 512 bytes, padded with zeros, so it may have at most 256 units. The three offsets
// count from the end of the directory, not from the start of the file.
std::string Entry(const std::u16string& name, uint32_t start, uint32_t usedEnd, uint32_t allottedEnd) {
    std::string bytes(512, '\0');
    std::memcpy(bytes.data(), name.data(), name.size() * sizeof(char16_t));
    return bytes + U32(start) + U32(usedEnd) + U32(allottedEnd);
}

// The first sub-file uses 10 of its 12 bytes, and the two dots are its spare room. "last" uses 12
// to 15 and has none.
const std::string kTwoFiles =
    "CFIL" + U32(2) + Entry(u"_PROJECTION_", 0, 10, 12) + Entry(u"last", 12, 15, 15) + "0123456789..abc";

// Gives none when nothing is thrown. Exceptions of other types pass through and fail the test.
template <class Operation>
CFileException::Cause CauseOf(Operation operation) {
    try {
        operation();
    } catch (const CFileException& error) {
        return error.cause;
    }
    return CFileException::none;
}

TEST(CompoundFile, ReadsWithinTheSubFile) {
    const TemporaryFolder disk;
    auto file = OpenCompoundFile(disk.Write("x.mpa", kTwoFiles))->OpenSubFile(u"_PROJECTION_");
    char bytes[100] = {};
    EXPECT_EQ(file->Read(bytes, sizeof bytes), 10u);
    EXPECT_EQ(bytes, "0123456789"s);
    // Reading ends at the used end, 10, so the two spare bytes stay hidden.
    EXPECT_EQ(file->Read(bytes, sizeof bytes), 0u);
    // A seek past the end stops at the used length: 10 + 5 gives 10, and 3 back from there gives
    // 7.
    EXPECT_EQ(file->Seek(5, SeekFrom::end), 10u);
    EXPECT_EQ(file->Seek(-3, SeekFrom::current), 7u);
    EXPECT_EQ(file->Read(bytes, 1), 1u);
    EXPECT_EQ(bytes[0], '7');
}

TEST(CompoundFile, RefusesAMalformedDirectory) {
    // Entries must follow each other without gaps from offset 0, with start <= used end <=
    // allotted end.
    const std::string cases[] = {
        "",
        "CFIL",
        "CFIX" + U32(0),
        "CFIL" + U32(0xFFFFFFFF),
        "CFIL" + U32(8000000),                                          // more than the file holds
        "CFIL" + U32(1) + Entry(u"a", 0, 1, 1).substr(1),               // cut short
        "CFIL" + U32(1) + Entry(u"a", 1, 1, 1),                         // a gap in front
        "CFIL" + U32(2) + Entry(u"a", 0, 4, 4) + Entry(u"b", 5, 6, 6),  // a gap between
        "CFIL" + U32(2) + Entry(u"a", 0, 4, 4) + Entry(u"b", 4, 3, 6),  // ends before it starts
        "CFIL" + U32(1) + Entry(u"a", 0, 4, 3),                         // larger than its room
        "CFIL" + U32(1) + Entry(u"a", 0, 4, 0x80000000),
    };
    const TemporaryFolder disk;
    for (const std::string& bytes : cases) {
        const std::u16string path = disk.Write("x.mpa", bytes);
        try {
            OpenCompoundFile(path);
            ADD_FAILURE() << "case " << &bytes - cases;
        } catch (const CArchiveException& error) {
            EXPECT_EQ(error.cause, CArchiveException::badIndex);
            EXPECT_EQ(error.fileName, path);
        }
    }
}

TEST(CompoundFile, NoSuchSubFile) {
    const TemporaryFolder disk;
    const auto empty = OpenCompoundFile(disk.Write("x.mpa", "CFIL" + U32(0)));
    EXPECT_EQ(CauseOf([&] { empty->OpenSubFile(u"_PROJECTION_"); }), CFileException::fileNotFound);
    const auto other = OpenCompoundFile(disk.Write("y.mpa", kTwoFiles));
    // Names match by exact case: the file does hold "last".
    EXPECT_EQ(CauseOf([&] { other->OpenSubFile(u"LAST"); }), CFileException::fileNotFound);
}

TEST(CompoundFile, OnlyTheLastSubFileGrows) {
    const TemporaryFolder disk;
    const auto compound =
        MakeCounted<CCompoundFile>(OpenStdFile(disk.Write("x", kTwoFiles), CFile::readWrite));
    const auto first = compound->OpenSubFile(u"_PROJECTION_");
    first->Seek(0, SeekFrom::end);
    // At position 10 of 12 one more byte would fit the allotted room, yet the write is refused.
    EXPECT_THROW(first->Write("x", 1), CNotSupportedException);

    const auto last = compound->OpenSubFile(u"last");
    last->Seek(1, SeekFrom::begin);
    {
        const auto other = compound->OpenSubFile(u"last");
        // The write would reach 1 + 4 = 5 bytes, past the present 3. Growing is refused while a
        // second handle to the same sub-file is open, and works once that one is gone.
        EXPECT_EQ(CauseOf([&] { last->Write("BCDE", 4); }), CFileException::lockViolation);
    }
    last->Write("BCDE", 4);
    last->Flush();
    // Both ends of the entry move from 15 to 12 + 5 = 17.
    EXPECT_EQ(disk.Read("x"), "CFIL" + U32(2) + Entry(u"_PROJECTION_", 0, 10, 12) +
                                  Entry(u"last", 12, 17, 17) + "0123456789..aBCDE");
}

TEST(CompoundFile, FlushTellsThatTheDirectoryIsNotWritten) {
    const TemporaryFolder disk;
    const auto file = OpenStdFile(disk.Write("x", kTwoFiles), CFile::readWrite);
    const auto last = MakeCounted<CCompoundFile>(file)->OpenSubFile(u"last");
    last->Seek(0, SeekFrom::end);
    last->Write("d", 1);
    // With the file beneath gone, the changed directory cannot be stored, and Flush has to throw
    // instead of hiding the loss.
    file->Abort();
    EXPECT_THROW(last->Flush(), CFileException);
}

}  // namespace
