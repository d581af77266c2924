/*
 * Finds the coordinate system that belongs to a data file. LoadDatasetProjection looks for a
 * projection text first and turns to the ".mpa" archive only when there is none, so a broken text
 * is reported and not covered up by an archive beside it. Both ways end in a counted pointer,
 * which stays empty only when neither source exists.
 */
#include "projections/projection_file.h"

#include "framework/files/compound_file.h"
#include "framework/files/file_archive.h"
#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/paths/path_functions.h"
#include "platform/paths.h"
#include "projections/projection_text.h"
#include "projections/stored_system.h"

namespace {

constexpr uint32_t kArchiveMagic = 0xEAB85EFC;

// A failure inside TryRun leaves the pointer empty, and the caller turns that into kXJMissing with
// a message of its own.
CMyUnkPtr<CCoreFileI> OpenStoredProjection(CCompoundFile& archive) {
    CMyUnkPtr<CCoreFileI> projection;
    TryRun([&] { projection = archive.OpenSubFile(u"_PROJECTION_"); });
    return projection;
}

/// Empty when there is no archive.
CMyUnkPtr<CProjectionI> LoadProjectionArchive(std::u16string_view dataPath) {
    const std::u16string path = ReplaceExtension(dataPath, u".mpa");
    if (!platform::Exists(path)) return {};
    return AtPlace(path, [&] {
        const CMyUnkPtr<CCoreFileI> file = OpenStoredProjection(*OpenCompoundFile(path));
        Require(bool{file}, kXJMissing, path, u"This archive has no coordinate system");
        // This takes the number off the stream, so that LoadCSFromArchive starts right at the
        // class name.
        RequireWellFormed(ReadOrThrow<uint32_t>(*file) == kArchiveMagic);
        return LoadCSFromArchive(*file);
    });
}

CMyUnkPtr<CProjectionI> CreateProjectionFromText(std::u16string_view path) {
    // Parsing stays outside TryRun: a malformed text has to reach the caller as an error, and only
    // a failure to build the described system may become a CUnknownCS.
    const SPrjDescription description = ParsePrjText(path);
    CMyUnkPtr<CProjectionI> projection;
    if (!TryRun([&] { projection = CreateCSFromDescription(description); }))
        projection = MakeCounted<CUnknownCS>();
    return projection;
}

}  // namespace

std::optional<std::u16string> FindProjectionFile(std::u16string_view dataPath) {
    // The order decides when both exist: for "roads.dat", "roads.tgx.prj" wins over "roads.prj".
    for (const std::u16string_view extension : {u".tgx.prj", u".prj"}) {
        std::u16string path = ReplaceExtension(dataPath, extension);
        if (platform::Exists(path)) return path;
    }
    return {};
}

CMyUnkPtr<CProjectionI> LoadDatasetProjection(std::u16string_view dataPath) {
    const std::optional<std::u16string> text = FindProjectionFile(dataPath);
    if (!text) return LoadProjectionArchive(dataPath);
    try {
        return CreateProjectionFromText(*text);
    } catch (const CFileException&) {
        // Handlers are tried in order, so this one stands before the general one and keeps file
        // errors as they are.
        throw;
    } catch (const CException& caught) {
        ThrowXJException(kXJMissing, *text, DescribeException(caught).message);
    }
}
