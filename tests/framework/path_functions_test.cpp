/*
 * Checks path functions that work on Windows-style text, then one that looks for a real file. The
 * text tests run through tables of inputs and expected results. The last test writes a file into a
 * temporary folder and resolves references to it from the folder of a descriptor, which is named
 * but not written.
 */
#include "framework/paths/path_functions.h"

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "support/temporary_folder.h"

namespace {

TEST(PathFunctions, ReplaceTheExtensionOfTheNameAlone) {
    const struct {
        std::u16string_view path, replaced;
    } cases[] = {
        {u"C:\\net\\streets.tgi", u"C:\\net\\streets.prj"},
        {u"C:\\net.d\\streets", u"C:\\net.d\\streets.prj"},
        {u"C:\\net.d/city.north.rni", u"C:\\net.d/city.prj"},
        {u"C:x.y", u"C:x.prj"},
        {u"streets.tgi", u"streets.prj"},
        {u"C:\\net.d\\", u"C:\\net.prj"},  // a folder's own name
        {u"", u".prj"},
    };
    // Without a third argument the extension starts at the first dot of the last name:
    // city.north.rni becomes city.prj, while the dot in net.d is left alone.
    for (const auto& [path, replaced] : cases)
        EXPECT_EQ(ReplaceExtension(path, u".prj"), replaced);
    EXPECT_EQ(ReplaceExtension(u"C:\\a.b\\c.tar.gz", u".prj", Extension::fromLastDot), u"C:\\a.b\\c.tar.prj");
    EXPECT_EQ(GetFileTitle(u"C:\\a.b\\readme", Extension::fromLastDot), u"readme");
}

TEST(PathFunctions, ReferencesClimbFromTheirFolder) {
    const struct {
        std::u16string_view folder, relative, path;
    } cases[] = {
        {u"C:\\a\\b", u"x", u"C:\\a\\b\\x"},
        {u"C:\\a\\b", u"..\\..\\x", u"C:\\x"},
        {u"C:\\a", u"..\\..\\x", u"C:\\..\\x"},
        {u"C:\\a", u".\\x", u"C:\\a\\.\\x"},
    };
    for (const auto& [folder, relative, path] : cases)
        EXPECT_EQ(CombineRelativePath(folder, relative), path);
}

TEST(PathFunctions, KnowRoots) {
    const struct {
        std::u16string_view path, root;
    } cases[] = {
        {u"C:\\a\\b", u"C:\\"},   {u"C:x", u""},
        {u"\\\\srv\\share", u""}, {u"\\\\srv\\share\\x", u"\\\\srv\\share\\"},
        {u"a\\b", u""},           {u"\\a", u""},
    };
    for (const auto& [path, root] : cases)
        EXPECT_EQ(GetPathRoot(path), root);
}

TEST(PathFunctions, ResolveWhatADescriptorRefersTo) {
    const TemporaryFolder folder;
    const std::u16string table = folder.Write("data/x.dbf", "x");
    const std::u16string descriptor = folder.Path("net/city.rs");
    EXPECT_EQ(ResolveExistingPath(u"../data/x.dbf", descriptor), table);
    EXPECT_EQ(ResolveExistingPath(table, descriptor), table);
    const std::u16string native = (folder.Native() / "data/x.dbf").u16string();
    EXPECT_EQ(ResolveExistingPath(native, descriptor), table);
    EXPECT_EQ(ResolveExistingPath(u"/" + native, descriptor), table);
    // This path and the next depend on the current drive or folder of the process, not on the
    // descriptor.
    EXPECT_THROW(ResolveExistingPath(u"\\data\\x.dbf", descriptor), CNotSupportedException);
    EXPECT_THROW(ResolveExistingPath(u"C:x.dbf", descriptor), CNotSupportedException);
    try {
        ResolveExistingPath(u"y.dbf", descriptor);
        FAIL() << "there is no such file";
    } catch (const std::exception& caught) {
        const CXJExceptionI error = DescribeException(caught);
        EXPECT_EQ(error.code, -14);
        // The error names the resolved path, not the y.dbf that was asked for.
        EXPECT_EQ(error.source, folder.Path("net/y.dbf"));
    }
}

}  // namespace
