#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "framework/object/counted.h"

// What a search finds: blocks in ascending order, and in each either all records or some. Every search of the
// database answers with a browser, so that results can be combined without being listed.

/// Some records of one block, in ascending order.
class CObjInBlockBrowserI {
public:
    virtual void Reset() = 0;
    /// The place of the next record in its block; none at the end.
    virtual std::optional<uint32_t> Next() = 0;
    virtual bool IsEnd() const = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CObjInBlockBrowserI() = default;
};

struct CKTBrowsedBlock {
    uint32_t blockId = 0;
    CMyUnkPtr<CObjInBlockBrowserI> records{};  ///< empty: all of them

    bool IsFull() const { return !records; }
};

class CKTBlockIDBrowserI {
public:
    virtual void Reset() = 0;
    /// None at the end.
    virtual std::optional<CKTBrowsedBlock> Next() = 0;
    virtual bool IsEnd() const = 0;
    /// The first block from `blockId` on; the next one follows it. Moves backwards, too.
    virtual std::optional<CKTBrowsedBlock> SkipTo(uint32_t blockId) = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CKTBlockIDBrowserI() = default;
};

/// Whole blocks out of a list.
class CKTBlockIDBrowserIm : public CKTBlockIDBrowserI {
public:
    /// The selected blocks, ascending, of a database with `blockCount` of them.
    CKTBlockIDBrowserIm(std::vector<uint32_t> selected, uint32_t blockCount)
        : selected_(std::move(selected)), blockCount_(blockCount) {}

    void Reset() override { next_ = 0; }
    std::optional<CKTBrowsedBlock> Next() override;
    bool IsEnd() const override { return next_ == selected_.size(); }
    /// A block that the database does not have leaves the browser where it is.
    std::optional<CKTBrowsedBlock> SkipTo(uint32_t blockId) override;

private:
    std::vector<uint32_t> selected_;
    uint32_t blockCount_;
    size_t next_ = 0;
};
