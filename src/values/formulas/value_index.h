#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "values/types/value.h"

namespace formulas {

/// Finds numbers and texts by their keys. It is made for millions of keys: they stand one after another in a
/// single text, and equal values are held once.
class CValueIndex {
public:
    /// None where a key is known to have no value.
    using Value = std::optional<CRDataType>;

    /// Null for a key that was not added.
    const Value* Find(std::u16string_view key) const;
    /// Adds a key that cannot be found yet.
    const Value& Add(std::u16string_view key, Value value);
    /// Asks for no memory, as destructors call it.
    void Clear() noexcept { *this = CValueIndex(); }

    size_t GetCount() const { return entries_.size(); }
    /// The memory that it takes up, roughly.
    size_t GetBytes() const { return bytes_; }

private:
    struct Entry {
        const Value* value = nullptr;
        uint32_t keyEnd = 0;  ///< in `keys_`, where the key of the next entry begins
        uint32_t next = 0;    ///< entry of the same bucket
    };
    struct Hash {
        size_t operator()(const Value& value) const;
    };
    struct Equal {
        bool operator()(const Value& a, const Value& b) const;
    };

    std::u16string_view GetKey(uint32_t entry) const;
    /// The bucket that a key belongs to.
    size_t GetBucket(std::u16string_view key) const;
    /// Puts an entry into its bucket.
    void Link(uint32_t entry);

    static constexpr uint32_t kNone = 0xFFFFFFFF;

    std::u16string keys_;
    std::vector<Entry> entries_;
    std::vector<uint32_t> buckets_;  ///< their first entries
    std::unordered_set<Value, Hash, Equal> values_;
    size_t bytes_ = 0;
};

}  // namespace formulas
