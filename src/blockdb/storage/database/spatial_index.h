#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "blockdb/storage/database/browsed_blocks.h"
#include "blockdb/storage/streams/comp_stream.h"
#include "values/shapes/shape.h"

/// Reads an extent that is stored as the least and the greatest coordinates.
SExtent32 ReadExtent(CCompStream& stream);

/// Tells which blocks can hold a shape that meets a rectangle, by the extent of the shapes of each block. All
/// coordinates are the field's integers.
class CKTSpIndexI {
public:
    /// What the index knows of a block.
    enum class State : uint32_t { empty = 0, full = 1, extent = 2 };
    struct Entry {
        State state = State::full;
        SExtent32 extent{};
    };
    /// The greatest coordinates belong to the rectangle.
    struct Rectangle {
        int64_t minX = 0;
        int64_t minY = 0;
        int64_t maxX = 0;
        int64_t maxY = 0;
    };

    /// Where a file keeps the entries of an index, and how it describes a block.
    struct Place {
        uint32_t start;
        uint32_t entryCount;
        Entry (*readEntry)(CCompStream& stream);
    };

    /// The stream belongs to the database. `entryOfBlock` says which entry describes a block.
    CKTSpIndexI(CCompStream& stream, const Place& place, std::span<const uint32_t> entryOfBlock)
        : stream_(stream), place_(place), entryOfBlock_(entryOfBlock) {}

    // When an index cannot be read, shapes may lie anywhere: all blocks are full.

    /// Finds the blocks that touch the rectangle, too.
    CKTBrowsedBlocks Search(const Rectangle& rectangle);
    /// None when there is no such block.
    std::optional<Entry> GetBlockExtent(uint32_t block);
    void ReleaseCaches();

private:
    void Load();
    Entry GetEntry(uint32_t block) const {
        return entries_.empty() ? Entry() : entries_[entryOfBlock_[block]];
    }

    CCompStream& stream_;
    Place place_;
    std::span<const uint32_t> entryOfBlock_;
    bool isLoaded_ = false;
    std::vector<Entry> entries_;
};

/// The file beside a database that holds the spatial indexes of its shape fields.
class CSpatialFile {
public:
    CSpatialFile() = default;
    /// All indexes of a file describe the blocks in the same order. The stream must outlive them.
    CSpatialFile(CCompStream& stream, std::vector<uint32_t> entryOfBlock)
        : stream_(&stream), entryOfBlock_(std::move(entryOfBlock)) {}

    void AddIndex(uint32_t field, const CKTSpIndexI::Place& place) {
        indexes_.push_back({field, {*stream_, place, entryOfBlock_}});
    }
    /// Null when the field has no index.
    CKTSpIndexI* GetIndex(uint32_t field);
    void ReleaseCaches();

private:
    struct FieldIndex {
        uint32_t field;
        CKTSpIndexI index;
    };

    CCompStream* stream_ = nullptr;
    std::vector<uint32_t> entryOfBlock_;
    std::vector<FieldIndex> indexes_;
};
