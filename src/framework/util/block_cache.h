#pragma once

#include <cstddef>
#include <cstdint>
#include <list>
#include <memory>
#include <utility>
#include <vector>

#include "framework/object/error.h"

/// Keeps decoded blocks of any number of files and kinds within one budget of bytes. When it is used up, the
/// blocks that were asked for longest ago go first. A block lives on while anybody holds it, whether the
/// cache still has it or not.
class CBlockCache {
public:
    explicit CBlockCache(size_t budget) : budget_(budget) {}
    CBlockCache(const CBlockCache&) = delete;
    CBlockCache& operator=(const CBlockCache&) = delete;

    size_t GetByteCount() const { return bytes_; }

private:
    template <class Block>
    friend class CBlockTable;

    struct Slot;
    using Order = std::list<Slot*>;
    struct Slot {
        std::shared_ptr<const void> block;  ///< empty while the cache does not have it
        size_t bytes = 0;
        Order::iterator place;
    };

    void Touch(const Slot& slot) { order_.splice(order_.end(), order_, slot.place); }
    /// Keeps a new block in any case, however small the budget.
    void Add(Slot& slot, std::shared_ptr<const void> block, size_t bytes);
    void Drop(Slot& slot);

    size_t budget_;
    size_t bytes_ = 0;
    Order order_;  ///< the slots with a block, the one used last at the end
};

/// The blocks of one kind out of one file, by number. What is decoded column by column has a table for each
/// column, so that blocks never change. `Block` is a vector of numbers or plain structs, or answers its size
/// in memory with GetByteCount.
///
/// The cache must outlive the table.
template <class Block>
class CBlockTable {
public:
    CBlockTable(CBlockCache& cache, uint32_t blocks) : cache_(cache), blocks_(blocks) {}
    CBlockTable(CBlockTable&&) noexcept = default;
    ~CBlockTable() { Clear(); }

    uint32_t GetBlockCount() const { return blocks_; }

    /// The block with a number, which `read` answers when the cache does not have it. kXJUnexpected when
    /// there is no such block; what `read` throws passes, and the next request tries again.
    template <class Read>
    std::shared_ptr<const Block> Get(uint32_t number, Read&& read) {
        return std::static_pointer_cast<const Block>(Find(number, std::forward<Read>(read)));
    }
    /// The same for those who are done with it before anybody asks the cache again.
    template <class Read>
    const Block& Look(uint32_t number, Read&& read) {
        return *static_cast<const Block*>(Find(number, std::forward<Read>(read)).get());
    }
    /// The same, for those who read value after value and mostly stay in one block. The table holds it until
    /// it is asked here for another one.
    template <class Read>
    const Block& Hold(uint32_t number, Read&& read) {
        if (!held_ || heldNumber_ != number) {
            held_ = Find(number, std::forward<Read>(read));
            heldNumber_ = number;
        }
        return *static_cast<const Block*>(held_.get());
    }
    /// Drops all blocks of this table.
    void Clear() {
        held_.reset();
        for (CBlockCache::Slot& slot : slots_)
            if (slot.block) cache_.Drop(slot);
    }

private:
    template <class Read>
    const std::shared_ptr<const void>& Find(uint32_t number, Read&& read) {
        Require(number < blocks_, kXJUnexpected);
        if (slots_.empty()) slots_.resize(blocks_);
        CBlockCache::Slot& slot = slots_[number];
        if (slot.block) {
            cache_.Touch(slot);
        } else {
            auto block = std::make_shared<const Block>(read());
            const size_t bytes = CountBytes(*block);
            cache_.Add(slot, std::move(block), bytes);
        }
        return slot.block;
    }

    static size_t CountBytes(const Block& block) {
        if constexpr (requires { block.GetByteCount(); })
            return block.GetByteCount();
        else
            return sizeof block + block.capacity() * sizeof block[0];
    }

    CBlockCache& cache_;
    uint32_t blocks_;
    /// None until a block is asked for: a file can have many tables.
    std::vector<CBlockCache::Slot> slots_{};
    std::shared_ptr<const void> held_{};
    uint32_t heldNumber_ = 0;
};
