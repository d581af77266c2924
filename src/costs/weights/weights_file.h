#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "blockdb/storage/streams/comp_stream.h"
#include "costs/weights/weights.h"
#include "framework/util/block_cache.h"

/// A weight of which a file holds a value for every element.
struct SStoredWeight {
    std::u16string name;
    uint32_t type = weight_type::kNone;
    bool isOnByDefault = false;      ///< of a restriction
    std::optional<double> factor{};  ///< values are number * factor + offset
    double offset = 0.0;
    bool isUnsigned = false;
};

/// The stored numbers of some weights in one block of elements, side by side.
class CWeightsBlock {
public:
    CWeightsBlock(uint32_t elements, uint32_t weights)
        : weights_(weights), numbers_(size_t{elements} * weights), nulls_(weights) {}

    int32_t& At(uint32_t element, uint32_t weight) { return numbers_[size_t{element} * weights_ + weight]; }
    int32_t At(uint32_t element, uint32_t weight) const {
        return numbers_[size_t{element} * weights_ + weight];
    }
    /// The number that stands for no value, if there is one.
    std::optional<int32_t>& NullOf(uint32_t weight) { return nulls_[weight]; }
    bool IsNull(uint32_t element, uint32_t weight) const { return nulls_[weight] == At(element, weight); }

    size_t GetByteCount() const { return sizeof *this + numbers_.size() * sizeof numbers_[0]; }

private:
    uint32_t weights_;
    std::vector<int32_t> numbers_;
    std::vector<std::optional<int32_t>> nulls_;
};

/// A file with the weights of a level's edges or turns: ".wt2", or the older ".wtc". Blocks are decoded when
/// their values are first asked for, in files that allow it weight by weight.
class CWeightsDataI {
public:
    // The weights that every file has.
    static constexpr uint32_t kBlockID = 0;    ///< the block of junctions that has the edge
    static constexpr uint32_t kDirection = 1;  ///< see DirectionCode

    /// Throws kXJFileError with the path for a file of another kind, and CArchiveException for a malformed
    /// one.
    CWeightsDataI(std::unique_ptr<CCompStream> stream, CBlockCache& cache);

    const std::vector<SStoredWeight>& GetWeights() const { return weights_; }
    std::optional<uint32_t> FindWeight(std::u16string_view name) const;
    uint32_t GetElementCount() const { return elements_; }
    std::u16string_view GetPath() const { return stream_->GetPath(); }

    /// The values of some elements. NaN where one has none. kXJUnexpected for a missing element.
    void GetValues(std::span<const uint32_t> elements, uint32_t weight, std::span<double> values);
    double GetValue(uint32_t element, uint32_t weight) {
        double value = 0.0;
        GetValues({&element, 1}, weight, {&value, 1});
        return value;
    }
    void ReleaseCaches();

private:
    /// What one coder of a block gives for each element.
    struct SColumn {
        enum class Kind : uint8_t {
            numbers,       ///< a number for each of its weights
            firstOfPair,   ///< two numbers, of which only the first counts
            packedPair,    ///< one number that holds two
            sectors,       ///< two clock positions, one after another
            directionBit,  ///< not coded: a bit that adds 4 to the direction
        };
        Kind kind = Kind::numbers;
        uint32_t rule = 0;  ///< of the coder
        uint32_t firstWeight = 0;
        uint32_t weights = 1;
        int32_t modulus = 0;    ///< of a packed pair
        bool hasNulls = false;  ///< the coder tells which numbers stand for no value
    };
    /// Weights that are decoded together.
    struct SPart {
        std::vector<SColumn> columns;  ///< which lie between each other, so that all have to be gone through
        uint32_t firstWeight;
        uint32_t weights;
        CBlockTable<CWeightsBlock> blocks;
    };
    class ColumnReader;

    void ReadOldHeader();
    void ReadHeader();
    /// Reads the columns of a description and adds its weights.
    SColumn ReadDescription();
    void NameSectors();
    void ReadBlockOffsets(uint32_t tableOffset, uint32_t elements, uint32_t elementsPerBlock);
    /// Adds the weights of columns that lie between each other, mostly as one part.
    void AddParts(const std::vector<SColumn>& columns);
    CWeightsBlock Decode(const SPart& part, uint32_t block);
    void SeekPart(const SPart& part, uint32_t block);

    std::unique_ptr<CCompStream> stream_;
    CBlockCache& cache_;
    std::vector<SStoredWeight> weights_;
    uint32_t elements_ = 0;
    uint32_t elementsPerBlock_ = 1;
    std::vector<uint32_t> blockOffsets_;
    bool hasParts_ = false;  ///< each block begins with the offsets of its parts
    std::vector<SPart> parts_;
    std::vector<uint32_t> partOfWeight_;
};
