#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "blockdb/storage/database/browsed_blocks.h"
#include "framework/object/counted.h"

class CKTBlockSetI;
class CKTRecSetI;
class CRecTest;

/// The blocks that a query selects, one after another. Where the indexes of the database could only name
/// candidates, their records are tested as the browser gets to them.
class CKTFltrBlockIDBrowser {
public:
    /// Selects everything that was found.
    explicit CKTFltrBlockIDBrowser(CKTBrowsedBlocks found);
    /// Selects only the records that pass a prepared test. They are read through `blocks`, so that the block
    /// is still decoded when the caller reads it there. Throws for a test that cannot be done on these
    /// records.
    CKTFltrBlockIDBrowser(CKTBrowsedBlocks candidates, std::unique_ptr<CRecTest> test,
                          CMyUnkPtr<CKTBlockSetI> blocks);
    CKTFltrBlockIDBrowser(CKTFltrBlockIDBrowser&&) noexcept;
    CKTFltrBlockIDBrowser& operator=(CKTFltrBlockIDBrowser&&) noexcept;
    ~CKTFltrBlockIDBrowser();

    /// Back to the first block.
    void Reset() { next_ = 0; }
    /// None at the end. A block may be left with no records. They belong to the browser until it moves again.
    /// Throws when the block cannot be read or tested.
    std::optional<CKTBrowsedBlock> Next();
    /// The first block from `block` on; does not move backwards.
    std::optional<CKTBrowsedBlock> SkipTo(uint32_t block);

private:
    CMyUnkPtr<CKTRecSetI> ReadRecords(uint32_t block);
    bool Passes(CKTRecSetI& records, uint32_t index);

    CKTBrowsedBlocks found_;
    size_t next_ = 0;
    std::unique_ptr<CRecTest> test_;  ///< null: all that was found is selected
    CMyUnkPtr<CKTBlockSetI> blocks_;
    std::vector<uint32_t> fields_;   ///< in the order of the test
    std::vector<uint32_t> records_;  ///< of the current block, as far as they passed
};
