#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "blockdb/index/browsed_blocks.h"
#include "blockdb/storage/database/field_header.h"
#include "blockdb/storage/streams/comp_stream.h"
#include "values/shapes/shape.h"

/// Tells which blocks can hold a shape that meets a rectangle, by the extent of the shapes of each block. All
/// is in the field's integer coordinates.
class CKTSpIndexI {
public:
    /// What the index knows of a block.
    enum class State : uint32_t { empty = 0, full = 1, extent = 2 };
    struct Entry {
        State state = State::full;
        SExtent32 extent{};
    };
    /// Both ends of each range belong to it.
    struct Rectangle {
        int64_t minX = 0;
        int64_t minY = 0;
        int64_t maxX = 0;
        int64_t maxY = 0;
    };

    /// The stream belongs to the database. `entryOfBlock` says which entry of the index describes a block.
    CKTSpIndexI(CCompStream& stream, uint32_t dataOffset, uint32_t entryCount,
                std::span<const uint32_t> entryOfBlock)
        : stream_(stream), dataOffset_(dataOffset), entryCount_(entryCount), entryOfBlock_(entryOfBlock) {}

    /// Blocks that touch the rectangle count. None when the index cannot be read.
    std::optional<CKTBrowsedBlocks> Search(const Rectangle& rectangle);
    std::optional<Entry> GetBlockExtent(uint32_t block);

private:
    bool Load();

    CCompStream& stream_;
    uint32_t dataOffset_;
    uint32_t entryCount_;
    std::span<const uint32_t> entryOfBlock_;
    bool isLoaded_ = false;
    std::vector<Entry> entries_;
};

/// The file beside a database that holds the spatial indexes of its shape fields.
class CSpatialFile {
public:
    CSpatialFile() = default;
    /// CNotSupportedException when the file is malformed or belongs to another database.
    CSpatialFile(std::unique_ptr<CCompStream> stream, const CCfHeaderI& header, const GUID& databaseId,
                 std::span<const GUID> blockIds);

    /// Null when the field has no index.
    CKTSpIndexI* GetIndex(uint32_t field);

private:
    void MapBlocks(const CKtTagAddressIm& tags, uint32_t entryCount, std::span<const GUID> blockIds);
    void ReadIndexes(const CKtTagAddressIm& tags, uint32_t indexCount, uint32_t entryCount,
                     const CCfHeaderI& header);

    struct FieldIndex {
        uint32_t field;
        CKTSpIndexI index;
    };

    std::unique_ptr<CCompStream> stream_;
    std::vector<uint32_t> entryOfBlock_;
    std::vector<FieldIndex> indexes_;
};
