#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <iterator>
#include <limits>
#include <utility>
#include <vector>

/// How a search comes to a junction.
template <class Way>
struct SWaveEntry {
    float key = 0;  ///< finite
    Way way{};      ///< the edge, or whatever tells more of the way there
    uint32_t junction = 0;
};

/// Which entry of a queue comes next.
enum class WaveOrder : uint8_t {
    least,      ///< the one with the least key
    nearLeast,  ///< any that is about as near, which takes less time to find
};

/// Edges that a search has come to, in buckets by their keys. What lies beyond the last bucket waits until
/// all others are empty, and is then spread over them.
template <class Way = uint32_t>
class CWaveQueue {
public:
    using Entry = SWaveEntry<Way>;

    explicit CWaveQueue(WaveOrder order = WaveOrder::nearLeast) { Clear(order); }

    bool IsEmpty() const { return size_ == 0; }
    /// No key is less than this. It is the least one itself when the order is exact.
    float GetLeastKey() const { return size_ == 0 ? std::numeric_limits<float>::infinity() : leastKey_; }
    /// The entry that Pop would take. The queue must not be empty.
    const Entry& GetFirst() const {
        return order_ == WaveOrder::least ? buckets_[current_].front() : buckets_[current_].back();
    }

    [[gnu::always_inline]] void Push(const Entry& entry) {
        std::vector<Entry>& bucket = buckets_[FindBucket(entry.key)];
        bucket.push_back(entry);
        if (++size_ == 1) {
            GoToNextBucket();
        } else {
            leastKey_ = std::min(leastKey_, entry.key);
            if (order_ == WaveOrder::least && &bucket == &buckets_[current_])
                std::ranges::push_heap(bucket, std::greater(), &Entry::key);
        }
    }

    /// The queue must not be empty.
    Entry Pop() {
        std::vector<Entry>& bucket = buckets_[current_];
        if (order_ == WaveOrder::least) std::ranges::pop_heap(bucket, std::greater(), &Entry::key);
        const Entry first = bucket.back();
        bucket.pop_back();
        if (--size_ == 0)
            current_ = kBeyond;  // what comes next may lie anywhere
        else if (bucket.empty())
            GoToNextBucket();
        else if (order_ == WaveOrder::least)
            leastKey_ = bucket.front().key;
        else if (--patience_ == 0)
            Narrow();
        return first;
    }

    /// From now on, any near entry may come before the least one.
    void Loosen() { order_ = WaveOrder::nearLeast; }

    void Clear(WaveOrder order) {
        for (std::vector<Entry>& bucket : buckets_)
            bucket.clear();
        order_ = order;
        size_ = 0;
        current_ = kBeyond;
    }

private:
    static constexpr size_t kBeyond = 128;  ///< the bucket of what lies beyond all others

    size_t FindBucket(float key) const {
        if (current_ == kBeyond) return kBeyond;
        const float bucket = (key - firstKey_) / width_;
        return static_cast<size_t>(
            std::clamp(bucket, static_cast<float>(current_), static_cast<float>(kBeyond)));
    }

    // The numbers below are about the best ones by measurement. Half or twice as much hardly takes longer.

    void GoToNextBucket() {
        // A bucket is too wide when as much as an eighth of the queue comes out of it. But for a few entries
        // it is not worth it to spread all again.
        constexpr size_t kPartOfQueue = 8;
        constexpr size_t kLeastPatience = 64;
        while (current_ < kBeyond && buckets_[current_].empty())
            ++current_;
        if (current_ == kBeyond) Spread(std::numeric_limits<float>::infinity());
        leastKey_ = firstKey_ + static_cast<float>(current_) * width_;
        patience_ = size_ / kPartOfQueue + kLeastPatience;
        if (order_ == WaveOrder::nearLeast) return;
        std::ranges::make_heap(buckets_[current_], std::greater(), &Entry::key);
        leastKey_ = buckets_[current_].front().key;
    }

    /// Makes buckets narrower when one fills again and again while it is emptied: few entries, some of them
    /// far off, had made them so wide that a search would go far astray in one.
    [[gnu::noinline]] void Narrow() {
        for (; current_ < kBeyond; ++current_) {
            std::ranges::copy(buckets_[current_], std::back_inserter(buckets_[kBeyond]));
            buckets_[current_].clear();
        }
        // In such large steps, two or three are enough, however far off some entries are.
        constexpr float kNarrowing = 16;
        Spread(width_ / kNarrowing);
        GoToNextBucket();
    }

    /// Spreads what lay beyond the last bucket over all of them; the least entry comes into the first one.
    /// They are as wide as suits the nearer half: wide ones are seldom opened, and narrow ones have few to
    /// sort.
    [[gnu::noinline]] void Spread(float mostWidth) {
        constexpr float kLeastWidth = 1e-30F;
        std::vector<Entry> entries = std::exchange(buckets_[kBeyond], {});
        const auto middle = entries.begin() + static_cast<ptrdiff_t>(entries.size() / 2);
        std::ranges::nth_element(entries, middle, {}, &Entry::key);
        firstKey_ = std::ranges::min_element(entries.begin(), middle + 1, {}, &Entry::key)->key;
        // With more buckets, the next one is opened too often; with fewer, a search goes on from too many
        // entries before their turn.
        constexpr float kBucketsForHalf = 8;
        width_ = std::max(std::min((middle->key - firstKey_) / kBucketsForHalf, mostWidth), kLeastWidth);
        current_ = 0;
        for (const Entry& entry : entries)
            buckets_[FindBucket(entry.key)].push_back(entry);
    }

    std::array<std::vector<Entry>, kBeyond + 1> buckets_{};
    size_t current_ = kBeyond;  ///< those before it are empty
    WaveOrder order_{};
    size_t size_ = 0;
    size_t patience_ = 0;  ///< how many entries may still come from the bucket that is open
    float leastKey_ = 0;
    float firstKey_ = 0;  ///< where the first bucket begins
    float width_ = 0;     ///< of a bucket
};
