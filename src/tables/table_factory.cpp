/*
 * Picks the reader for a table from the file's extension, compared without regard to case, so that
 * ".TGX" opens like ".tgx", and hands the table back behind the common interface.
 */
#include "tables/table_factory.h"

#include "blockdb/storage/database/open_streets.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "tables/street_table.h"
#include "tables/xbase/xbase_table.h"

CMyUnkPtr<CCommonDatabaseI> OpenStreetTable(std::u16string_view path) {
    return MakeCounted<CKTDB2CommonDBWrap>(OpenStreets(path));
}

CMyUnkPtr<CCommonDatabaseI> OpenTable(std::u16string_view path) {
    const std::u16string_view extension = GetExtension(path);
    if (StrEqualNoCase(extension, u".tgx")) return OpenStreetTable(path);
    Require(StrEqualNoCase(extension, u".dbf"), kXJNotSupported, path,
            u"Tables are files of the kinds .tgx and .dbf");
    const CMyUnkPtr<CCachedFile> file = OpenCachedFile(path, CFile::denyWrite);
    CMyUnkPtr<CCommonDatabaseI> table;
    // The constructor throws for a malformed or empty file. TryRun turns that into false, so that
    // the caller gets one kind of error together with the path.
    const bool isRead = TryRun([&] { table = MakeCounted<CxBaseCommonDatabase>(file); });
    Require(isRead, kXJMissing, path, u"This table cannot be read");
    return table;
}
