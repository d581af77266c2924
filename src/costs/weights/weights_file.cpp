/*
 * Turns a file of weights into numbers for edges or turns, block by block on demand. The
 * constructor picks the format by its first four bytes and lets the matching header reader list
 * the weights, the columns that fill them and the offsets of the blocks; AddParts then groups
 * columns that have to be decoded together. GetValues finds the part and the block of a weight,
 * has Decode fill a block that is not held yet, and turns stored integers into scaled values or
 * NaN. All reading moves the position of one shared stream, so headers are read in file order and
 * each decoding starts with a seek.
 */
#include "costs/weights/weights_file.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>

#include "blockdb/storage/codecs/decompressor.h"
#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/text/code_page.h"
#include "framework/text/compare.h"
#include "framework/text/utf16.h"
#include "projections/unit.h"

// Weights of both formats begin with these two.
//
//     ".wtc"                                ".wt2"
//      0  "WEIG"                             0  "WEI2"
//      4  elements                           4  version: all weights element by element, or in parts
//      8  unused                             8  elements
//     12  elements per block                12  elements per block
//     16  whether there are azimuths        16  offset of the offsets of the blocks
//     20  offsets of the blocks             20  count of further weights, described behind it

namespace {

constexpr uint32_t kOldMagic = 0x47494557;  // "WEIG"
constexpr uint32_t kMagic = 0x32494557;     // "WEI2"
constexpr uint32_t kSequentialVersion = 0x00010000;
constexpr uint32_t kPartsVersion = 0x01000000;

// Rules of coders.
constexpr uint32_t kNumbers = 1, kWords = 3, kNumberRuns = 11, kWordRuns = 13, kPairs = 22, kPoints = 71;

/// Miles or seconds of a stored number.
std::optional<double> GetUnitFactor(uint32_t unitCode) {
    constexpr double kOneMetre = 1 / kMetresPerRoundMile;  // in miles
    switch (unitCode) {
        case 11: return kOneMetre / 1000;
        case 12: return kOneMetre / 100;
        case 13: return kOneMetre / 10;
        case 14: return kOneMetre;
        case 15: return kOneMetre * 1000;
        case 20: return 0.001;
        // Without a factor, GetValues hands out the plain number and leaves the offset aside.
        default: return std::nullopt;
    }
}

/// The bits of a description that may be there or not.
class Extension {
public:
    Extension(CCompStream& stream, uint32_t bytes) : stream_(stream), left_(bytes * 8) {}

    bool IsEmpty() const { return left_ == 0; }
    uint32_t ReadBits(uint32_t count) {
        Take(count);
        return static_cast<uint32_t>(stream_.ReadBits(count));
    }
    bool ReadFlag() { return !IsEmpty() && ReadBits(1) != 0; }
    double ReadDouble() {
        Take(64);
        return stream_.ReadDouble();
    }
    void Skip() { stream_.SkipBits(left_); }

private:
    void Take(uint32_t bits) {
        // Checked before the subtraction, as the unsigned count would wrap around and let later
        // reads run past the description.
        if (bits > left_) ThrowStreamOverrun();
        left_ -= bits;
    }

    CCompStream& stream_;
    uint32_t left_;
};

std::u16string ReadName(CCompStream& stream) {
    constexpr size_t kMaxUnits = 127;
    // The length counts bytes of UTF-8, up to 255, while the limit below holds for the UTF-16
    // units made of them.
    std::string bytes(static_cast<size_t>(stream.ReadBits(8)), '\0');
    stream.ReadBytes(std::as_writable_bytes(std::span(bytes)));
    std::u16string name = Utf8ToUtf16(bytes);
    if (name.size() > kMaxUnits) ThrowNotSupportedException();
    return name;
}

/// Clock positions, from which azimuths follow in steps of 30 degrees.
int32_t SectorToSteps(uint32_t sector) {
    // Sector 0 gives 3 steps or 90 degrees, 3 gives 0, 4 gives 11 or 330 degrees, and 12 gives 3
    // again.
    return static_cast<int32_t>(sector <= 3 ? 3 - sector : 15 - sector);
}

}  // namespace

/// Reads the values of a column one by one, or only goes over them when a part does without its weights.
class CWeightsDataI::ColumnReader {
public:
    // The unsigned subtraction tests both ends of the part at once. With a part of 4 weights from
    // 10 on, column 12 gives 2 and is wanted, while column 8 wraps to a huge number and is not.
    // The reader keeps references to the column and the stream, so both must outlive it.
    ColumnReader(const SColumn& column, const SPart& part, CCompStream& stream)
        : column_(column),
          stream_(stream),
          isWanted_(column.firstWeight - part.firstWeight < part.weights),
          firstWeight_(column.firstWeight - part.firstWeight) {
        // The bit is read straight from the stream, so this kind has no coder, and Read and Skip
        // must not touch it.
        if (column.kind == SColumn::Kind::directionBit) return;
        coder_ = CreateDecompDispatcher(column.rule);
        coder_->Start(stream);
    }

    /// Reads the first element. False when there is no need to go on: nobody wants the numbers, and as the
    /// first takes no bits, the others take none either, unless they come in runs.
    bool Begin(CWeightsBlock& block) {
        // An unwanted column still has to be gone over if it takes bits, or the columns after it
        // would read from the wrong position. In a run, a first element without bits says nothing
        // about later ones.
        const uint64_t start = stream_.GetBitPosition();
        Read(block, 0);
        return isWanted_ || stream_.GetBitPosition() != start || column_.rule == kNumberRuns ||
               column_.rule == kWordRuns;
    }
    /// Fills the numbers of an element.
    void Read(CWeightsBlock& block, uint32_t element) {
        if (!isWanted_) return Skip();
        const uint32_t weight = firstWeight_;
        switch (column_.kind) {
            case SColumn::Kind::directionBit:
                // Added to the code that the column of directions has stored for this element, so
                // that column must come earlier: it assigns and would wipe out the bit. A code of
                // 3 becomes 7.
                if (stream_.ReadBit()) block.At(element, weight) |= 4;
                break;
            case SColumn::Kind::sectors:
                for (const uint32_t end : {0u, 1u}) {
                    ReadNumbers(1);
                    block.At(element, weight + end) = SectorToSteps(static_cast<uint8_t>(numbers_[0]));
                }
                break;
            case SColumn::Kind::packedPair: {
                ReadNumbers(1);
                const int64_t modulus = column_.modulus;
                // The quotient by the modulus is the difference between the two values and the
                // remainder is the second one. With modulus 360 the stored number is shifted by
                // 180 * 361 = 64980: 0 gives the remainder 180 and the quotient 180, so the second
                // value is 180 and the first is 360, wrapped to 0. 64 bits keep the product from
                // overflowing.
                const int64_t packed = modulus / 2 * (modulus + 1) + static_cast<int32_t>(numbers_[0]);
                const int64_t to = packed % modulus;
                const int64_t from = packed / modulus + to;
                block.At(element, weight) = static_cast<int32_t>(from >= modulus ? from - modulus : from);
                block.At(element, weight + 1) = static_cast<int32_t>(to);
                break;
            }
            case SColumn::Kind::firstOfPair:
                ReadNumbers(2);
                block.At(element, weight) = static_cast<int32_t>(numbers_[0]);
                break;
            case SColumn::Kind::numbers:
                // A column has at most two weights, which is what numbers_ has room for.
                ReadNumbers(column_.weights);
                for (uint32_t i = 0; i < column_.weights; ++i)
                    block.At(element, weight + i) = static_cast<int32_t>(numbers_[i]);
        }
        // Comes after the numbers are stored, since it takes the null out of the block.
        CaptureNull(block, element, weight);
    }

private:
    void Skip() {
        if (column_.kind == SColumn::Kind::directionBit) return stream_.SkipBits(1);
        coder_->Decode(stream_);
        // Sectors take two codes for each element, so both have to be passed.
        if (column_.kind == SColumn::Kind::sectors) coder_->Decode(stream_);
    }

    /// Shorter values keep what the element before left in the other bytes: an empty one repeats it.
    void ReadNumbers(uint32_t count) {
        // After 300, which is 0x012C, a value of the single byte 5 gives 0x0105, or 261. As
        // numbers_ starts with zeros, a coder that gives two bytes each time yields numbers from 0
        // to 65535.
        const SDecodedValue value = coder_->Decode(stream_);
        std::span<const std::byte> bytes = value.bytes;
        if (column_.rule == kPoints) {
            // Values of points begin with four bytes that must be 0; the two coordinates follow
            // them.
            uint32_t isNull;
            if (bytes.size() < sizeof isNull) ThrowNotSupportedException();
            std::memcpy(&isNull, bytes.data(), sizeof isNull);
            if (isNull != 0) ThrowNotSupportedException();
            bytes = bytes.subspan(sizeof isNull);
        }
        if (!bytes.empty())
            std::memcpy(numbers_, bytes.data(), std::min(bytes.size(), count * sizeof numbers_[0]));
        isNull_ = value.null && column_.hasNulls;
    }

    /// The first null of a column tells which numbers are null from there on.
    void CaptureNull(CWeightsBlock& block, uint32_t element, uint32_t weight) const {
        // Nulls are looked up once the block is complete, so an equal number in an element before
        // the first null counts as no value too. Testing the first weight is enough, because all
        // weights of a column get their nulls together.
        if (!isNull_ || block.NullOf(weight)) return;
        for (uint32_t i = 0; i < column_.weights; ++i)
            block.NullOf(weight + i) = block.At(element, weight + i);
    }

    const SColumn& column_;
    CCompStream& stream_;
    bool isWanted_;
    uint32_t firstWeight_;  ///< in the blocks of the part
    std::unique_ptr<CDecompDispatcher> coder_{};
    uint32_t numbers_[2] = {};
    bool isNull_ = false;
};

CWeightsDataI::CWeightsDataI(std::unique_ptr<CCompStream> stream, CBlockCache& cache)
    : stream_(std::move(stream)), cache_(cache) {
    // Columns refer to weights by index, so these two must be in place before a header adds others
    // behind them.
    weights_.resize(2);
    weights_[kBlockID].name = u"BlockID";
    weights_[kDirection].name = u"Direction";
    switch (stream_->ReadU32()) {
        case kOldMagic: ReadOldHeader(); break;
        case kMagic: ReadHeader(); break;
        default: ThrowXJException(kXJFileError, stream_->GetPath(), u"This is no file of weights");
    }
}

void CWeightsDataI::ReadOldHeader() {
    constexpr uint32_t kTableOffset = 20;
    const uint32_t elements = stream_->ReadU32();
    // Unused, but it has to be read to reach the next field.
    stream_->ReadU32();
    const uint32_t elementsPerBlock = stream_->ReadU32();
    const bool hasAzimuths = stream_->ReadU32() != 0;
    ReadBlockOffsets(kTableOffset, elements, elementsPerBlock);
    std::vector<SColumn> columns{{.rule = kNumberRuns, .firstWeight = kBlockID},
                                 {.rule = kWordRuns, .firstWeight = kDirection}};
    if (hasAzimuths) {
        constexpr double kDegreesPerStep = 30;
        columns.push_back({.kind = SColumn::Kind::sectors, .rule = kNumbers, .firstWeight = 2, .weights = 2});
        weights_.push_back({.name = u"FromAzimuth", .factor = kDegreesPerStep});
        weights_.push_back({.name = u"ToAzimuth", .factor = kDegreesPerStep});
    }
    // Here the bit follows the azimuths, unlike in the newer format, where it comes before all
    // further weights. The order of columns is the order in the stream.
    columns.push_back({.kind = SColumn::Kind::directionBit, .firstWeight = kDirection});
    AddParts(columns);
}

void CWeightsDataI::ReadHeader() {
    const uint32_t version = stream_->ReadU32();
    if (version != kSequentialVersion && version != kPartsVersion) ThrowStreamOverrun();
    const uint32_t elements = stream_->ReadU32();
    const uint32_t elementsPerBlock = stream_->ReadU32();
    const uint32_t tableOffset = stream_->ReadU32();
    const uint32_t descriptions = stream_->ReadU32();
    // Must be set before the descriptions are read, as they take from it whether columns have
    // nulls and how pairs are stored.
    hasParts_ = version == kPartsVersion;

    // Type, length of the name, rule, unit and length of the extension: 8 + 8 + 32 + 8 + 8 bits,
    // with nothing in the name or the extension.
    constexpr uint64_t kMinDescriptionBits = 64;
    stream_->ExpectItems(descriptions, kMinDescriptionBits);
    std::vector<SColumn> columns{{.rule = kNumberRuns, .firstWeight = kBlockID},
                                 {.rule = kWordRuns, .firstWeight = kDirection},
                                 {.kind = SColumn::Kind::directionBit, .firstWeight = kDirection}};
    std::vector<SColumn> further;
    for (uint32_t i = 0; i < descriptions; ++i)
        further.push_back(ReadDescription());
    // Waits for all descriptions, since the names it looks for may come in any order. The
    // descriptions themselves must be read before the next call, which seeks to the table.
    NameSectors();
    ReadBlockOffsets(tableOffset, elements, elementsPerBlock);

    if (!hasParts_) columns.insert(columns.end(), further.begin(), further.end());
    AddParts(columns);
    // Each description becomes one part of its own, behind the part of the first two weights. So
    // the index of a part is also its place among the offsets at the start of a block, on which
    // SeekPart relies.
    if (hasParts_)
        for (const SColumn& column : further)
            AddParts({column});
}

CWeightsDataI::SColumn CWeightsDataI::ReadDescription() {
    SStoredWeight weight;
    weight.type = static_cast<uint32_t>(stream_->ReadBits(8));
    weight.name = ReadName(*stream_);
    // The index is taken before the weights are added below, so it is that of the first one this
    // description adds.
    SColumn column{.rule = stream_->ReadU32(),
                   .firstWeight = static_cast<uint32_t>(weights_.size()),
                   .hasNulls = hasParts_};
    const auto unitCode = static_cast<uint32_t>(stream_->ReadBits(8));
    Extension extension(*stream_, static_cast<uint32_t>(stream_->ReadBits(8)));

    constexpr uint32_t kKnownRules[] = {kNumbers, kWords, kNumberRuns, kWordRuns, kPairs, kPoints};
    if (std::ranges::find(kKnownRules, column.rule) == std::end(kKnownRules)) ThrowNotSupportedException();
    weight.factor = GetUnitFactor(unitCode);
    double offsetY = 0.0;
    std::optional<double> scale;  // of points, whatever their unit
    // The order of reads is that of the extension: three doubles for points, one double for unit
    // code 1, a flag, the modulus if that flag is set, and the flag of the restriction. Points
    // with unit code 1 still have to read the fourth double, though the scale replaces it.
    if (column.rule == kPoints) {
        if (extension.IsEmpty()) ThrowNotSupportedException();
        weight.offset = extension.ReadDouble();
        offsetY = extension.ReadDouble();
        scale = extension.ReadDouble();
        weight.isUnsigned = true;
    }
    if (unitCode == 1 && !extension.IsEmpty()) weight.factor = extension.ReadDouble();
    if (scale) weight.factor = scale;
    const bool isPacked = extension.ReadFlag();
    if (isPacked) column.modulus = static_cast<int32_t>(extension.ReadBits(32));
    weight.isOnByDefault = extension.ReadFlag();
    // Passes whatever else the extension holds, so that the next description starts at the right
    // bit.
    extension.Skip();

    const auto addPair = [&](std::u16string first, std::u16string second) {
        weight.name = std::move(first);
        weights_.push_back(weight);
        weight.name = std::move(second);
        weights_.push_back(weight);
        column.weights = 2;
    };
    if (column.rule == kPoints) {
        addPair(weight.name + u"X", weight.name + u"Y");
        // Both weights were copied with the offset of X, so that of Y is put in afterwards.
        weights_.back().offset = offsetY;
    } else if (isPacked) {
        if (column.rule == kPairs) ThrowNotSupportedException();
        // Decoding divides by the modulus.
        if (column.modulus <= 0) ThrowStreamOverrun();
        column.kind = SColumn::Kind::packedPair;
        addPair(u"From" + weight.name, u"To" + weight.name);
    } else if (column.rule == kPairs && hasParts_) {
        addPair(u"From" + weight.name, u"To" + weight.name);
    } else {
        // In files without parts, a pair gives one weight, from its first number.
        if (column.rule == kPairs) column.kind = SColumn::Kind::firstOfPair;
        weights_.push_back(std::move(weight));
    }
    return column;
}

/// Clock positions serve as azimuths where a file has no others.
void CWeightsDataI::NameSectors() {
    const std::optional<uint32_t> from = FindWeight(u"FromSector");
    const std::optional<uint32_t> to = FindWeight(u"ToSector");
    if (!from || !to || FindWeight(u"FromAzimuth") || FindWeight(u"ToAzimuth")) return;
    for (const auto& [weight, name] : {std::pair(*from, u"FromAzimuth"), std::pair(*to, u"ToAzimuth")}) {
        weights_[weight].name = name;
        // A stored 1 becomes 90, 4 becomes 0 and 12 becomes -240: values are not brought into the
        // range from 0 to 360. After the renaming, the weights are no longer found under their old
        // names.
        weights_[weight].factor = -30.0;
        weights_[weight].offset = 120.0;
    }
}

void CWeightsDataI::ReadBlockOffsets(uint32_t tableOffset, uint32_t elements, uint32_t elementsPerBlock) {
    if (elementsPerBlock == 0) ThrowStreamOverrun();
    stream_->ExpectItems(std::min(elements, elementsPerBlock), 1);  // the bit of the direction
    stream_->ExpectInAll(elements);                                 // as equal blocks may lie in one place
    elements_ = elements;
    elementsPerBlock_ = elementsPerBlock;
    stream_->Seek(tableOffset);
    // Rounded up, in 64 bits as the sum may exceed 32: 1000 elements in blocks of 256 make 4
    // blocks. The table is expected to have one entry more than there are blocks; that last one is
    // not read.
    const uint64_t blocks = (uint64_t{elements} + elementsPerBlock - 1) / elementsPerBlock;
    stream_->ExpectItems(blocks + 1, 32);
    for (uint64_t i = 0; i < blocks; ++i)
        blockOffsets_.push_back(stream_->ReadU32());
}

void CWeightsDataI::AddParts(const std::vector<SColumn>& columns) {
    constexpr uint32_t kMaxNumbers = 1 << 24;  // of a block
    constexpr uint32_t kLeastWeights = 2;      // those of a pair, or the first two
    const uint32_t elements = std::max(std::min(elements_, elementsPerBlock_), 1u);
    // Blocks of 1024 elements may have 16384 weights in one part. Larger blocks allow fewer, but
    // at least two, so that a pair fits.
    const uint32_t maxWeights = std::max(kMaxNumbers / elements, kLeastWeights);
    auto first = static_cast<uint32_t>(partOfWeight_.size());
    uint32_t end = first;
    // Each part keeps all columns, also those of other parts, because their bits have to be passed
    // on the way. The table of blocks takes its size from the offsets, which must have been read
    // by now.
    const auto addPart = [&] {
        partOfWeight_.resize(end, static_cast<uint32_t>(parts_.size()));
        parts_.push_back({columns, first, end - first,
                          CBlockTable<CWeightsBlock>(cache_, static_cast<uint32_t>(blockOffsets_.size()))});
        first = end;
    };
    for (const SColumn& column : columns) {
        const uint32_t columnEnd = column.firstWeight + column.weights;
        // The cut is made before the column that would exceed the limit, so a pair stays within
        // one part.
        if (columnEnd > first + maxWeights) addPart();
        // The column of the direction bit points back to weight 1 and must not lower the end.
        end = std::max(end, columnEnd);
    }
    addPart();
}

std::optional<uint32_t> CWeightsDataI::FindWeight(std::u16string_view name) const {
    // Of weights with equal names, the first one is found.
    for (uint32_t weight = 0; weight < weights_.size(); ++weight)
        if (StrEqualNoCase(weights_[weight].name, name)) return weight;
    return std::nullopt;
}

void CWeightsDataI::GetValues(std::span<const uint32_t> elements, uint32_t weight, std::span<double> values) {
    Require(weight < weights_.size(), kXJUnexpected);
    const SStoredWeight& stored = weights_[weight];
    SPart& part = parts_[partOfWeight_[weight]];
    const uint32_t position = weight - part.firstWeight;
    const CWeightsBlock* block = nullptr;  // that of the element before
    uint32_t first = 0;
    for (size_t i = 0; i < elements.size(); ++i) {
        const uint32_t element = elements[i];
        Require(element < elements_, kXJUnexpected);
        // The unsigned difference also wraps for elements before the current block, so one test
        // covers both sides. Elements that follow each other within a block need no new lookup.
        if (!block || element - first >= elementsPerBlock_) [[unlikely]] {
            const uint32_t number = element / elementsPerBlock_;
            block = &part.blocks.Hold(
                number, [&] { return AtPlace(stream_->GetPath(), [&] { return Decode(part, number); }); });
            first = number * elementsPerBlock_;
        }
        const int32_t value = block->At(element - first, position);
        const double plain = stored.isUnsigned ? static_cast<double>(static_cast<uint32_t>(value)) : value;
        // Nulls are compared as stored, before factor and offset apply.
        if (block->IsNull(element - first, position))
            values[i] = std::numeric_limits<double>::quiet_NaN();
        else
            values[i] = stored.factor ? plain * *stored.factor + stored.offset : plain;
    }
}

void CWeightsDataI::ReleaseCaches() {
    for (SPart& part : parts_)
        part.blocks.Clear();
}

CWeightsBlock CWeightsDataI::Decode(const SPart& part, uint32_t number) {
    // The last block may be shorter: of 1000 elements in blocks of 256, block 3 has 1000 - 768 =
    // 232. The number must be that of an existing block, or the subtraction wraps.
    const uint32_t elements = std::min(elementsPerBlock_, elements_ - number * elementsPerBlock_);
    // Must come before the readers are made, as their constructors start the coders on the stream.
    SeekPart(part, number);
    std::vector<ColumnReader> readers;
    readers.reserve(part.columns.size());
    for (const SColumn& column : part.columns)
        readers.emplace_back(column, part, *stream_);
    // A list of several columns includes the direction bit, so each element takes at least one
    // bit. A single column may take none at all.
    stream_->ExpectItems(elements, part.columns.size() > 1 ? 1 : 0);  // the bit of the direction
    CWeightsBlock block(elements, part.weights);
    std::vector<ColumnReader*> unfinished;
    // Begin has read element 0 of every column, so the loop below starts at 1. It goes element by
    // element and through the readers in their order, because the columns alternate in the stream.
    for (ColumnReader& reader : readers)
        if (reader.Begin(block)) unfinished.push_back(&reader);
    for (uint32_t element = 1; element < elements; ++element)
        for (ColumnReader* const reader : unfinished)
            reader->Read(block, element);
    return block;
}

void CWeightsDataI::SeekPart(const SPart& part, uint32_t block) {
    stream_->SeekAnew(blockOffsets_[block]);
    if (!hasParts_) return;
    // The index comes from the address, so the part must be the one in parts_ and not a copy. Part
    // 2 has its offset 64 bits behind the start of the block.
    const auto position = static_cast<uint32_t>(&part - parts_.data());
    stream_->SkipBits(uint64_t{position} * 32);
    stream_->Seek(stream_->ReadU32());
}
