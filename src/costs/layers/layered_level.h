#pragma once

#include <algorithm>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"
#include "costs/calendar/time_domain_rows.h"
#include "costs/layers/layer_finder.h"
#include "framework/util/block_cache.h"

/// The numbers that a layer has for a block of elements, or for a page of a large one.
struct CRdtLayerBlock {
    std::vector<uint32_t> positions;  ///< of the elements in their block, in ascending order
    std::vector<uint32_t> numbers;    ///< of each
    bool isDamaged = false;

    size_t GetByteCount() const {
        return sizeof *this + (positions.capacity() + numbers.capacity()) * sizeof(uint32_t);
    }
};

/// The values that the elements of a level have at certain times. They lie in layers, each of which is in
/// force in some time slice; where several have a value for an element, that of the last one counts.
class CRdtLevel {
public:
    /// Reads the level that starts at a byte of the file. The stream and the cache must outlive it. Throws
    /// CArchiveException for a malformed level, and so does a question that needs a malformed block.
    CRdtLevel(CCompStream& stream, uint32_t start, CBlockCache& cache);

    /// Whether an element has values at certain times.
    bool IsTimed(uint32_t element) const { return element < layout_.elements && layout_.IsTimed(element); }
    /// The time is of the kind that the file has, see CRdtReader.
    TimeDomainValue Evaluate(uint32_t element, std::chrono::local_seconds time);
    void ReleaseCaches();

private:
    struct Layer {
        uint32_t blocks;
        uint32_t tableStart;  ///< where the starts of its blocks are listed
    };
    struct Layout {
        uint32_t elements;
        uint32_t elementsPerBlock;
        std::vector<uint32_t> timedElements;  ///< a bit for each element: it has values at certain times
        uint32_t valueRule;
        double scale;
        uint32_t noValue;
        std::vector<Layer> layers;
        std::vector<CRdtTimeSliceI> slices;  ///< of each layer

        bool IsTimed(uint32_t element) const { return timedElements[element / 32] >> element % 32 & 1; }
        /// In a block, of which the last one may be shorter.
        uint32_t GetElementCount(uint32_t block) const {
            return std::min(elementsPerBlock, elements - block * elementsPerBlock);
        }
        /// Their positions in a block, as far as these lie before `end`.
        std::vector<uint32_t> ListTimedElements(uint32_t block, uint32_t end) const;
        /// Whether a block has so many of them. The last byte may also mark places behind the last element,
        /// and these may count or not.
        bool HasTimedElements(uint32_t block, uint32_t count) const;
        /// The elements of a page. Where numbers take no bits, a small file can have any amount of large
        /// blocks. But each page is decoded from the start of its block, so these must not have many.
        uint32_t GetPageSize(uint32_t block) const {
            constexpr uint32_t kMinPage = 2048;
            constexpr uint32_t kMaxPages = 64;
            return std::max(kMinPage, GetElementCount(block) / kMaxPages + 1);
        }
    };
    struct PartHead;

    static Layout ReadLayout(CCompStream& stream, uint32_t start);
    static void ReadLayers(CCompStream& stream, uint32_t start, Layout& layout);

    std::optional<double> GetValue(uint32_t layer, uint32_t element);
    CRdtLayerBlock ReadPage(uint32_t start, uint32_t block, uint32_t page);
    std::vector<PartHead> ReadHeads(uint32_t start);
    CRdtLayerBlock ReadPart(const PartHead& head, uint32_t block, uint32_t end);

    CCompStream& stream_;
    CBlockCache& cache_;
    Layout layout_;
    CRdtLayerFinderI finder_;
    CBlockTable<std::vector<uint32_t>> blockStarts_;  ///< of each layer
    /// By where they start and which elements they are read for: layers may share blocks. Each table has the
    /// pages of one.
    std::unordered_map<uint64_t, CBlockTable<CRdtLayerBlock>> blocks_{};
};
