#pragma once

#include <string_view>

#include "values/records/common_database.h"

/// Opens a table by the extension of its file: ".tgx" a street database, ".dbf" an xBase table. Throws when
/// it cannot; CNotSupportedException for any other file.
CMyUnkPtr<CCommonDatabaseI> OpenTable(std::u16string_view path);
/// Opens a street database, whatever the extension of its file. Throws when it cannot.
CMyUnkPtr<CCommonDatabaseI> OpenStreetTable(std::u16string_view path);
