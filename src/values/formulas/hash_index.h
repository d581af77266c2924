#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace formulas {

/// The first record of each hash. It is made for tables of millions of records: they take up some twenty
/// bytes each, whatever their keys are.
class CHashIndex {
public:
    std::optional<uint32_t> Find(uint64_t hash) const;
    /// Records come in their order: one whose hash is known already does not count.
    void Add(uint64_t hash, uint32_t record);
    /// Asks for no memory, as destructors call it.
    void Clear() noexcept { *this = CHashIndex(); }

private:
    static constexpr uint32_t kNone = 0xFFFFFFFF;

    struct SSlot {
        uint64_t GetHash() const { return uint64_t{high} << 32 | low; }

        uint32_t high = 0;  ///< of the hash, in halves because a whole one would be padded
        uint32_t low = 0;
        uint32_t record = kNone;
    };

    /// The slot with this hash, or the free one where it belongs.
    size_t FindSlot(uint64_t hash) const;
    void Grow();

    std::vector<SSlot> slots_;  ///< a power of two; a hash stands in the first free one from its own on
    size_t count_ = 0;
};

}  // namespace formulas
