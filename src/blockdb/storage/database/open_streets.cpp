/*
 * Opens a street database together with its spatial file and returns the block set of the new
 * database object. The spatial stream is opened first and travels in the options. Errors of the
 * database file are thrown with its path as their place.
 */
#include "blockdb/storage/database/open_streets.h"

#include "framework/object/error_place.h"
#include "framework/paths/path_functions.h"
#include "framework/util/error_report.h"
#include "platform/last_error.h"
#include "platform/paths.h"

namespace {

/// Null when there is no such file, or when it cannot be opened.
std::unique_ptr<CCompStream> OpenSpatialFile(std::u16string_view path) {
    std::unique_ptr<CCompStream> stream;
    // A failure in here leaves `stream` null, so trouble with the spatial file alone does not end
    // the opening at this point.
    TryOrTell(path, [&] {
        if (platform::Exists(path)) stream = std::make_unique<CCompStream>(path);
    });
    return stream;
}

}  // namespace

CMyUnkPtr<CKTBlockSetI> OpenStreets(std::u16string_view path, double unit, std::u16string_view spatialPath) {
    return AtPlace(path, [&] {
        // Refused before either file is touched.
        if (path.size() >= kMaxPathUnits)
            ThrowFileException(CFileException::badPath, platform::kErrorNameTooLong, path);
        CKTLLDatabaseXI::Options options{.unit = unit};
        options.spatialStream = OpenSpatialFile(spatialPath.empty() ? ReplaceExtension(path, u".tgi")
                                                                    : std::u16string(spatialPath));
        return MakeCounted<CKTLLDatabaseXI>(std::make_unique<CCompStream>(path), std::move(options))
            ->GetBlockSet(1);
    });
}
