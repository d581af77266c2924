#pragma once

#include <string_view>

#include "blockdb/storage/database/block_set.h"

/// Opens a street database and reads the directory of its blocks. Its spatial indexes are in a file of the
/// same name with the extension ".tgi", unless `spatialPath` names another file. Only shapes of the first
/// file generation need that file. See CKTLLDatabaseXI::Options for `unit`. Failures are thrown.
CMyUnkPtr<CKTBlockSetI> OpenStreets(std::u16string_view path, double unit = 1.0,
                                    std::u16string_view spatialPath = {});
