#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

/// Where the slots of each junction of a block begin, see CBlockReader; those of the next one are behind
/// them. Junctions without slots take hardly any memory where thousands of them follow each other.
class CFirstSlots {
public:
    static constexpr uint32_t kPage = 4096;

    /// Adds the first slots of the next junctions, in ascending order. Only the last page may have less than
    /// `kPage` of them.
    void AddPage(std::span<const uint32_t> firstSlots);
    /// Tells how many slots there are, after all pages.
    void End(uint32_t slots);

    /// Where the first slot of a junction stands in GetNumbers, and behind it that of the next one.
    size_t GetPlace(uint32_t junction) const {
        return pages_.empty() ? junction : pages_[junction / kPage] + junction % kPage;
    }
    const std::vector<uint32_t>& GetNumbers() const { return numbers_; }
    std::vector<uint32_t>& GetNumbers() { return numbers_; }
    size_t GetByteCount() const { return (pages_.capacity() + numbers_.capacity()) * sizeof numbers_[0]; }

private:
    static constexpr uint32_t kNone = std::numeric_limits<uint32_t>::max();

    std::vector<uint32_t> pages_{};     ///< where each begins in `numbers_`; none while all stand there
    std::vector<uint32_t> numbers_{0};  ///< the last one is the end of the page before
    uint32_t lastPage_ = 0;
    uint32_t emptyPage_ = kNone;  ///< serves for all without slots
};
