/*
 * Stores keys end to end in one growing text and finds them through a chained hash table whose
 * links are entry numbers. Add keeps a value once in a set, appends the key and links the new
 * entry. Find walks the chain of the key's bucket, comparing whole keys. Entries point at the
 * elements of the set, whose addresses stay put when the set rehashes.
 */
#include "values/formulas/value_index.h"

#include <bit>
#include <cmath>
#include <functional>
#include <utility>

#include "values/types/conversion.h"

namespace formulas {

const CValueIndex::Value* CValueIndex::Find(std::u16string_view key) const {
    uint32_t entry = buckets_.empty() ? kNone : buckets_[GetBucket(key)];
    while (entry != kNone && GetKey(entry) != key)
        entry = entries_[entry].next;
    return entry == kNone ? nullptr : entries_[entry].value;
}

const CValueIndex::Value& CValueIndex::Add(std::u16string_view key, Value value) {
    const auto [held, isNew] = values_.insert(std::move(value));
    keys_ += key;
    entries_.push_back({.value = &*held, .keyEnd = static_cast<uint32_t>(keys_.size())});
    // Keeps at least one bucket per entry: the fifth entry finds four buckets and makes eight. A
    // key's bucket depends on their number, so each entry is linked anew, which also overwrites
    // its old `next`.
    if (entries_.size() > buckets_.size()) {
        buckets_.assign(std::bit_ceil(entries_.size()), kNone);
        for (uint32_t entry = 0; entry < entries_.size(); ++entry)
            Link(entry);
    } else {
        Link(static_cast<uint32_t>(entries_.size() - 1));
    }

    bytes_ += sizeof(Entry) + sizeof(uint32_t) + key.size() * sizeof(char16_t);
    if (isNew) {
        const auto* text = *held ? (*held)->Get<CMyString>() : nullptr;
        bytes_ += 2 * sizeof(Value) + (text ? text->GetLength() * sizeof(char16_t) : 0);
    }
    return *held;
}

std::u16string_view CValueIndex::GetKey(uint32_t entry) const {
    // A key begins where the one before it ends: after "ab" and "cde" the ends are 2 and 5, so
    // entry 1 spans units 2 to 4.
    const uint32_t begin = entry == 0 ? 0 : entries_[entry - 1].keyEnd;
    return std::u16string_view(keys_).substr(begin, entries_[entry].keyEnd - begin);
}

size_t CValueIndex::GetBucket(std::u16string_view key) const {
    return std::hash<std::u16string_view>()(key) & (buckets_.size() - 1);  // a power of two
}

void CValueIndex::Link(uint32_t entry) {
    uint32_t& first = buckets_[GetBucket(GetKey(entry))];
    entries_[entry].next = std::exchange(first, entry);
}

size_t CValueIndex::Hash::operator()(const Value& value) const {
    const auto* text = value ? value->Get<CMyString>() : nullptr;
    if (text) return std::hash<CMyString>()(*text);
    return std::hash<double>()(value ? ValueToDouble(*value).value_or(0.0) : 0.0);
}

bool CValueIndex::Equal::operator()(const Value& a, const Value& b) const {
    // A column full of NaN, none of which equals another, would end in one bucket.
    const auto isNan = [](const Value& value) {
        const auto* number = value ? value->Get<double>() : nullptr;
        return number && std::isnan(*number);
    };
    return a == b || (isNan(a) && isNan(b));
}

}  // namespace formulas
