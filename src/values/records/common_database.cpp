#include "values/records/common_database.h"

bool CCommonDatabaseI::AreAllBlocksValid() const {
    for (uint32_t block = 0; block < GetBlockCount(); ++block)
        if (!IsBlockValid(block)) return false;
    return true;
}
