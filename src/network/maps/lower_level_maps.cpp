#include "network/maps/lower_level_maps.h"

#include <algorithm>
#include <optional>

#include "blockdb/storage/codecs/number_codec.h"
#include "blockdb/storage/streams/items_read.h"
#include "framework/object/error.h"

// The file, in 32-bit numbers:
//
//     "ULMC", version, first byte of the junctions, first byte of the edges, a number nobody reads
//     junctions: their count, junctions per block, blocks; for each block: its first byte
//     edges: their count, edges per block, blocks, scale of positions, first byte of the table of blocks
//
// A block of junctions is one column of numbers. A block of edges:
//
//     pieces, first byte of the first pieces of each edge, first byte of the pieces    32 bits each
//     first pieces: one column of numbers
//     pieces, in the order of the edge's direction 0:
//         edge record of the level below, where the piece starts                       a number codec each
//         whether direction 0 of both runs the same way                                1 bit

namespace {

constexpr uint32_t kMagic = 0x434D4C55;  // "ULMC"
constexpr uint32_t kVersion = 0x01000000;
constexpr uint32_t kNoEdges = 0xFFFFFFFF;

/// Answers what `read` does, or throws one code for whatever is wrong with the file.
template <class Read>
auto ReadOrThrow(int32_t code, std::u16string_view path, Read&& read) {
    std::optional<decltype(read())> result;
    Require(TryRun([&] { result = read(); }), code, path, u"The map of the level below cannot be read");
    return *std::move(result);
}

/// What edges are made of, as the file tells it.
class CEdgeMapManager final : public CULEdgeMapperI {
public:
    CEdgeMapManager(std::shared_ptr<CCompStream> file, ItemBlocks edges, uint32_t scale, uint32_t lowerEdges,
                    CBlockCache& cache)
        : stream_(std::move(file)),
          edges_(std::move(edges)),
          scale_(scale),
          lowerEdges_(lowerEdges),
          piecesRead_(*stream_),
          blocks_(cache, edges_.GetBlockCount()) {}

    void ReleaseCaches() override { blocks_.Clear(); }

private:
    struct StoredPiece {
        uint32_t lowerEdge;  ///< runs as direction 0 of the edge does
        float from;          ///< in percent along direction 0
    };
    struct Block {
        std::vector<uint32_t> firstPieces;  ///< of each edge, and last the count of pieces
        std::vector<StoredPiece> pieces;

        size_t GetByteCount() const {
            return sizeof *this + firstPieces.size() * sizeof firstPieces[0] +
                   pieces.size() * sizeof pieces[0];
        }
    };

    std::vector<SPiece> GetPieces(uint32_t edge, double to) override;
    Block ReadBlock(uint32_t block);
    std::vector<StoredPiece> ReadPieces(uint32_t count);

    std::shared_ptr<CCompStream> stream_;
    ItemBlocks edges_;
    uint32_t scale_;
    uint32_t lowerEdges_;
    CItemsRead piecesRead_;
    CBlockTable<Block> blocks_;
};

std::vector<CULEdgeMapperI::SPiece> CEdgeMapManager::GetPieces(uint32_t edge, double /*to*/) {
    const uint32_t record = edge / 2;
    Require(record < edges_.GetItemCount(), kXJUnexpected);
    const uint32_t number = record / edges_.GetItemsPerBlock();
    const auto block = blocks_.Get(number, [&] {
        return ReadOrThrow(kXJMissing, stream_->GetPath(), [&] { return ReadBlock(number); });
    });

    const uint32_t* const ends = &block->firstPieces[record % edges_.GetItemsPerBlock()];
    std::vector<SPiece> pieces;
    for (uint32_t piece = ends[0]; piece < ends[1]; ++piece) {
        const double from = piece == ends[0] ? 0 : block->pieces[piece].from;
        const double to = piece + 1 == ends[1] ? 100 : block->pieces[piece + 1].from;
        pieces.push_back({{from, to}, block->pieces[piece].lowerEdge});
    }
    if (edge & 1) {
        std::ranges::reverse(pieces);
        for (SPiece& piece : pieces)
            piece = {{100 - piece.to, 100 - piece.from}, piece.lowerEdge ^ 1};
    }
    return pieces;
}

CEdgeMapManager::Block CEdgeMapManager::ReadBlock(uint32_t number) {
    const uint32_t edges = edges_.Seek(*stream_, number);
    const uint32_t pieces = stream_->ReadU32();
    piecesRead_.Expect(number, pieces);
    const uint32_t firstPiecesStart = stream_->ReadU32();
    const uint32_t piecesStart = stream_->ReadU32();

    Block block;
    stream_->Seek(firstPiecesStart);
    block.firstPieces = ReadNumberColumn<uint32_t, Generation::first>(*stream_, edges);
    block.firstPieces.push_back(pieces);
    RequireWellFormed(std::ranges::is_sorted(block.firstPieces));
    stream_->Seek(piecesStart);
    block.pieces = ReadPieces(pieces);
    return block;
}

std::vector<CEdgeMapManager::StoredPiece> CEdgeMapManager::ReadPieces(uint32_t count) {
    CNumLenDecompDispatcher records(*stream_);
    CNumLenDecompDispatcher positions(*stream_);
    stream_->ExpectItems(count, 1);
    CheckedCount(count, sizeof(StoredPiece));
    std::vector<StoredPiece> pieces(count);
    for (StoredPiece& piece : pieces) {
        const uint32_t record = records.Read(*stream_);
        piece.from = static_cast<float>(positions.Read(*stream_)) / static_cast<float>(scale_);
        const bool runsTheSameWay = stream_->ReadBit();
        piece.lowerEdge = 2 * record + (runsTheSameWay ? 0 : 1);
        RequireWellFormed(record < lowerEdges_);
    }
    return pieces;
}

ItemBlocks ReadJunctionBlocks(CCompStream& file) {
    const uint32_t junctions = file.ReadU32();
    const uint32_t perBlock = file.ReadU32();
    const uint32_t blocks = file.ReadU32();
    return ItemBlocks(file, junctions, perBlock, blocks);
}

std::unique_ptr<CULEdgeMapperI> OpenEdgeMap(std::shared_ptr<CCompStream> file, uint32_t levelEdges,
                                            uint32_t lowerEdges, CBlockCache& cache) {
    const uint32_t edges = file->ReadU32();
    const uint32_t perBlock = file->ReadU32();
    const uint32_t blocks = file->ReadU32();
    const uint32_t scale = file->ReadU32();
    RequireWellFormed(edges <= levelEdges && scale > 0);
    file->Seek(file->ReadU32());
    ItemBlocks edgeBlocks(*file, edges, perBlock, blocks);
    return std::make_unique<CEdgeMapManager>(std::move(file), std::move(edgeBlocks), scale, lowerEdges,
                                             cache);
}

}  // namespace

CJunctionMapManager::CJunctionMapManager(std::shared_ptr<CCompStream> file, ItemBlocks junctions,
                                         uint32_t lowerJunctions, CBlockCache& cache)
    : stream_(std::move(file)),
      junctions_(std::move(junctions)),
      lowerJunctions_(lowerJunctions),
      pagesPerBlock_((junctions_.GetItemsPerBlock() - 1) / kPage + 1),
      pages_(cache, (junctions_.GetItemCount() / junctions_.GetItemsPerBlock() + 1) * pagesPerBlock_) {}

uint32_t CJunctionMapManager::MapJunction(uint32_t junction) {
    Require(junction < junctions_.GetItemCount(), kXJUnexpected);
    const uint32_t block = junction / junctions_.GetItemsPerBlock();
    const uint32_t index = junction % junctions_.GetItemsPerBlock();
    const uint32_t page = index / kPage;
    const auto lower = pages_.Get(block * pagesPerBlock_ + page, [&] {
        return ReadOrThrow(kXJUnspecified, stream_->GetPath(), [&] { return ReadPage(block, page); });
    });
    return (*lower)[index % kPage];
}

std::vector<uint32_t> CJunctionMapManager::ReadPage(uint32_t block, uint32_t page) {
    uint32_t left = junctions_.Seek(*stream_, block);
    CNumLenDecompDispatcher numbers(*stream_);
    stream_->ExpectItems(left, numbers.GetLeastBits());
    std::vector<uint32_t> lower;
    for (uint32_t passed = 0; passed <= page; ++passed, left -= static_cast<uint32_t>(lower.size())) {
        lower.resize(std::min(left, kPage));
        numbers.ReadMany(*stream_, lower);
    }
    RequireWellFormed(
        std::ranges::all_of(lower, [&](uint32_t junction) { return junction < lowerJunctions_; }));
    return lower;
}

SLevelMapReaders OpenLevelMaps(CCompStream file, const CTopoBlockReaderImpl& level,
                               const CTopoBlockReaderImpl& lowerLevel, CBlockCache& cache) {
    const auto stream = std::make_shared<CCompStream>(std::move(file));
    return ReadOrThrow(kXJMissing, stream->GetPath(), [&] {
        RequireWellFormed(stream->ReadU32() == kMagic);
        RequireWellFormed(stream->ReadU32() == kVersion);
        const uint32_t junctionsStart = stream->ReadU32();
        const uint32_t edgesStart = stream->ReadU32();

        SLevelMapReaders maps;
        stream->Seek(junctionsStart);
        ItemBlocks junctions = ReadJunctionBlocks(*stream);
        RequireWellFormed(junctions.GetItemCount() <= level.GetJunctionCount());
        maps.junctions = std::make_unique<CJunctionMapManager>(stream, std::move(junctions),
                                                               lowerLevel.GetJunctionCount(), cache);
        if (edgesStart == kNoEdges) return maps;
        stream->Seek(edgesStart);
        maps.edges = OpenEdgeMap(stream, level.GetEdgeCount(), lowerLevel.GetEdgeCount(), cache);
        return maps;
    });
}
