#pragma once

#include <string>
#include <vector>

#include "blockdb/storage/database/block_set.h"
#include "blockdb/storage/writer/network.h"
#include "support/temporary_folder.h"
#include "values/records/common_database.h"

/// A street database in files of its own.
class Town {
public:
    static constexpr uint32_t kPerBlock = 5;

    explicit Town(writer::Network streets);

    CMyUnkPtr<CKTBlockSetI> OpenBlocks() const;
    const std::filesystem::path& GetFolder() const { return folder_.Native(); }

    const writer::Network network;
    const std::vector<writer::Shape> shapes;

private:
    TemporaryFolder folder_;
};

/// The numbers of a block's records, or the texts, joined by blanks; "null", and "-" for what cannot be read.
std::string ShowColumn(CCommonDatabaseI& table, uint32_t block, uint32_t field);
