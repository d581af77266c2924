/*
 * Writes numbers that belong to elements and differ by time, as levels made of layers. LevelWriter
 * appends to a body that the levels share: first the blocks of the layers, then the tables of
 * block starts, the layer records, scale and bits, and last the header of the level, whose
 * position it answers. WriteLayeredFile then puts the file header in front of the body and the
 * list of level starts behind it. Offsets count from the start of the file, so they include a
 * header that is written later.
 */
#include "network/writer/layers_writer.h"

#include <algorithm>

#include "blockdb/storage/writer/number_writer.h"
#include "blockdb/storage/writer/small_writers.h"

namespace writer {

namespace {

// Has to match the five words that WriteLayeredFile puts before the body, or the offsets are
// shifted.
constexpr uint32_t kFileHeaderBytes = 20;
constexpr uint32_t kNone = 0xFFFFFFFF;

// Flags of blocks.
constexpr uint32_t kGroupedKeys = 0x02;
constexpr uint32_t kGroupedNumbers = 0x08;
constexpr uint32_t kStoredKeys = 0x20;

/// Writes one level. Whatever is pointed at comes first.
class LevelWriter {
public:
    // Bits come in whole bytes, so 10 elements get 16 of them, and 0 elements get none.
    LevelWriter(const LayeredLevel& level, BitWriter& body)
        : level_(level), body_(body), isTimed_((level.elements + 7) / 8 * 8) {
        for (const TimeLayer& layer : level.layers)
            for (const auto& [element, number] : layer.numbers)
                if (element < isTimed_.size()) isTimed_[element] = true;
    }

    /// Answers where the level starts.
    uint32_t Write() {
        // A base has to stand before the layers over it, because WriteBlocks looks into its table.
        // WriteLayers clears tables without blocks, so it must wait until the blocks of all layers
        // are written.
        for (const TimeLayer& layer : level_.layers)
            tables_.push_back(WriteBlocks(layer));
        const uint32_t records = WriteLayers();
        const uint32_t values = Position();
        body_.WriteU32(1);  // numbers by their length
        body_.WriteDouble(level_.scale);
        body_.WriteU32(level_.noValue);
        const uint32_t bits = isTimed_.empty() ? kNone : Position();
        for (const bool isTimed : isTimed_)
            body_.WriteBit(isTimed);
        body_.PadToWord();

        const uint32_t start = Position();
        for (const uint32_t number :
             {level_.elements, level_.elementsPerBlock, level_.isSequence ? 0u : 1u, values, bits,
              static_cast<uint32_t>(level_.layers.size()), records, 0u, 0u})
            body_.WriteU32(number);
        return start;
    }

private:
    using Numbers = std::map<uint32_t, uint32_t>;

    uint32_t Position() const { return kFileHeaderBytes + body_.GetByteCount(); }

    Numbers InBlock(const TimeLayer& layer, uint32_t first) const {
        return {layer.numbers.lower_bound(first), layer.numbers.lower_bound(first + level_.elementsPerBlock)};
    }

    /// Answers where each block starts.
    std::vector<uint32_t> WriteBlocks(const TimeLayer& layer) {
        std::vector<uint32_t> starts;
        for (uint32_t first = 0; first < level_.elements; first += level_.elementsPerBlock) {
            const Numbers numbers = InBlock(layer, first);
            // As many starts as are listed so far, that is the number of this block; the base is
            // asked for the same one.
            const uint32_t next = layer.base ? tables_[*layer.base][starts.size()] : kNone;
            // Where the base has a block, one is written even without numbers, since it carries
            // the link to the base.
            if (numbers.empty() && next == kNone) {
                starts.push_back(kNone);
                continue;
            }
            starts.push_back(Position());
            WriteBlock(layer, first, numbers, next);
        }
        return starts;
    }

    void WriteBlock(const TimeLayer& layer, uint32_t first, const Numbers& numbers, uint32_t next) {
        // Keys can be left out when the bits of the level already tell them. If a layer has
        // numbers at positions 1 and 3 and the bits mark just these, they are not stored; once
        // another layer marks 2, they are. Over a base they are stored in any case.
        const std::vector<uint32_t> keys = MakeKeys(layer, first, numbers);
        // The marks behind the last element may count or not.
        const bool storesKeys = layer.base || (keys != ListTimed(first, isTimed_.size()) &&
                                               keys != ListTimed(first, level_.elements));
        BitWriter keyColumn;
        if (storesKeys) WriteNumbers(keyColumn, keys, layer.usesGroups);
        std::vector<uint32_t> values;
        for (const auto& [element, number] : numbers)
            values.push_back(number);

        constexpr uint32_t kHeaderBytes = 28;
        // Taken before the header is written, hence the 28 bytes for its seven words. Without
        // stored keys the column is empty and the values begin here.
        const uint32_t keysStart = Position() + kHeaderBytes;
        body_.WriteU32((storesKeys ? kStoredKeys : 0) |
                       (layer.usesGroups ? kGroupedKeys | kGroupedNumbers : 0));
        body_.WriteU32(static_cast<uint32_t>(keys.size()));
        body_.WriteU32(next);
        body_.WriteU32(layer.usesGroups ? keysStart : kNone);  // both say the same
        body_.WriteU32(0);
        body_.WriteU32(keysStart + keyColumn.GetByteCount());
        body_.WriteU32(0);
        body_.Append(keyColumn);
        WriteNumbers(body_, values, layer.usesGroups);
    }

    /// The positions in a block for which the level has a set bit, as far as they lie before `end`.
    std::vector<uint32_t> ListTimed(uint32_t first, size_t end) const {
        std::vector<uint32_t> positions;
        for (uint32_t i = 0; i < level_.elementsPerBlock && first + i < end; ++i)
            if (isTimed_[first + i]) positions.push_back(i);
        return positions;
    }

    /// Positions in the block or, over a base, among the elements that the base itself has there.
    std::vector<uint32_t> MakeKeys(const TimeLayer& layer, uint32_t first, const Numbers& numbers) const {
        // An element of a layer over a base needs a number in that base, since its key is its rank
        // there: if the base has 4, 6 and 9 in this block, element 9 gets key 2.
        const Numbers base = layer.base ? InBlock(level_.layers[*layer.base], first) : Numbers();
        std::vector<uint32_t> keys;
        for (const auto& [element, number] : numbers)
            keys.push_back(layer.base ? static_cast<uint32_t>(std::distance(base.begin(), base.find(element)))
                                      : element - first);
        return keys;
    }

    static void WriteNumbers(BitWriter& bits, const std::vector<uint32_t>& numbers, bool inGroups) {
        if (numbers.empty()) return;
        if (inGroups) {
            TwoStreamNumberWriter column(numbers, 3, 0);
            WriteColumn(bits, column, numbers.size());
        } else {
            NumberWriter column({numbers.begin(), numbers.end()}, {.generation = Generation::first});
            WriteColumn(bits, column, numbers.size());
        }
        // Offsets are in bytes, so the last bits of a column are filled up before anything
        // follows.
        bits.PadToWord();
    }

    /// Answers where the first layer's record starts.
    uint32_t WriteLayers() {
        std::vector<uint32_t> tableStarts;
        for (std::vector<uint32_t>& table : tables_) {
            // A table that leads to no block is dropped, and the record of its layer then says
            // size 0 and kNone.
            if (std::ranges::count(table, kNone) == std::ssize(table)) table.clear();
            tableStarts.push_back(table.empty() ? kNone : Position());
            for (const uint32_t start : table)
                body_.WriteU32(start);
        }
        const uint32_t start = level_.layers.empty() ? kNone : Position();
        for (size_t i = 0; i < level_.layers.size(); ++i) {
            body_.WriteU32(static_cast<uint32_t>(tables_[i].size()));
            WriteSlice(level_.layers[i].slice);
            body_.WriteU32(tableStarts[i]);
            // Records differ in length with their slices, so each one says where the next begins.
            // This word ends the record, which puts the next one a word behind the current
            // position.
            body_.WriteU32(i + 1 < level_.layers.size() ? Position() + sizeof(uint32_t) : kNone);
        }
        return start;
    }

    void WriteSlice(const TimeSlice& slice) {
        body_.WriteU32(static_cast<uint32_t>(slice.kind));
        if (slice.kind == TimeSlice::Kind::unheardOf) {
            body_.WriteU32(4);
            body_.WriteU32(kNone);
        }
        if (slice.kind != TimeSlice::Kind::once && slice.kind != TimeSlice::Kind::periodic) return;
        body_.WriteDouble(slice.start);
        body_.WriteDouble(slice.end);
        if (slice.kind == TimeSlice::Kind::periodic) body_.WriteDouble(slice.period);
    }

    const LayeredLevel& level_;
    BitWriter& body_;
    std::vector<bool> isTimed_;                  ///< in whole bytes
    std::vector<std::vector<uint32_t>> tables_;  ///< of each layer: where its blocks start
};

}  // namespace

std::vector<std::byte> WriteLayeredFile(const std::vector<LayeredLevel>& levels, bool hasLocalTimes) {
    BitWriter body;
    std::vector<uint32_t> starts;
    for (const LayeredLevel& level : levels)
        starts.push_back(LevelWriter(level, body).Write());

    BitWriter file;
    file.WriteBytes("RDDT");
    file.WriteU32(0x01000000);
    file.WriteU32(0);
    // Where the body ends, the number of levels and their starts follow.
    file.WriteU32(kFileHeaderBytes + body.GetByteCount());
    file.WriteU32(hasLocalTimes ? 3 : 2);
    file.Append(body);
    file.WriteU32(static_cast<uint32_t>(starts.size()));
    for (const uint32_t start : starts)
        file.WriteU32(start);
    return file.GetBytes();
}

}  // namespace writer
