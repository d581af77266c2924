#include "costs/layers/layered_level.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <unordered_set>

#include "blockdb/storage/codecs/decompressor.h"
#include "framework/object/error.h"
#include "framework/text/date_time.h"

// A level, in 32-bit numbers, with positions in the file for what lies elsewhere:
//
//     elements, elements per block, flags
//     value rule: decompression rule, scale (a double), the number that stands for no value
//     bits of the elements that have values at certain times
//     layers, first layer
//
// A layer:
//
//     blocks, time slice, list of where its blocks start, next layer
//
// A block of a layer, in one part or more:
//
//     flags, elements, next part
//     keys, 0, numbers, 0

namespace {

constexpr uint32_t kNone = 0xFFFFFFFF;

std::chrono::seconds ToSeconds(double days) {
    constexpr double kMaxDays = 1e9;  // beyond every calendar
    return std::chrono::seconds(std::llround(std::clamp(days, -kMaxDays, kMaxDays) * kSecondsPerDay));
}

TimeRange ReadSpan(CCompStream& stream) {
    constexpr std::chrono::local_days kFirstDay(std::chrono::year(1899) / 12 / 30);
    const double start = stream.ReadDouble();
    const double end = stream.ReadDouble();
    RequireWellFormed(start <= end);
    return {kFirstDay + ToSeconds(start), kFirstDay + ToSeconds(end)};
}

/// None for a kind of slices that this version does not know.
std::optional<CRdtTimeSliceI> ReadTimeSlice(CCompStream& stream) {
    enum Kind : uint32_t { always, once, periodic };
    switch (stream.ReadU32()) {
        case always: return CRdtTimeSliceI{};
        case once: return CRdtTimeSliceI{.first = ReadSpan(stream)};
        case periodic: {
            CRdtTimeSliceI slice{.first = ReadSpan(stream)};
            const double period = stream.ReadDouble();
            RequireWellFormed(period > 0);
            slice.period = std::max(ToSeconds(period), std::chrono::seconds(1));
            slice.first.to = std::min(slice.first.to, slice.first.from + slice.period);
            return slice;
        }
        default: stream.SkipBits(uint64_t{8} * stream.ReadU32()); return std::nullopt;
    }
}

std::vector<uint32_t> ReadColumn(CCompStream& stream, uint32_t rule, uint32_t count) {
    const std::unique_ptr<CDecompDispatcher> codec = CreateDecompDispatcher(rule);
    codec->Start(stream);
    std::vector<uint32_t> numbers(AllocationSize(count, sizeof(uint32_t)) / sizeof(uint32_t));
    codec->DecodeFixed(stream, sizeof(uint32_t), std::as_writable_bytes(std::span(numbers)));
    return numbers;
}

}  // namespace

CRdtLevel::CRdtLevel(CCompStream& stream, uint32_t start, CBlockCache& cache)
    : stream_(stream),
      cache_(cache),
      layout_(ReadLayout(stream, start)),
      finder_(layout_.slices),
      blockStarts_(cache, static_cast<uint32_t>(layout_.layers.size())) {}

CRdtLevel::Layout CRdtLevel::ReadLayout(CCompStream& stream, uint32_t start) {
    enum Flags : uint32_t { kLayersOverlap = 1 };
    stream.Seek(start);
    Layout layout{};
    layout.elements = stream.ReadU32();
    layout.elementsPerBlock = stream.ReadU32();
    RequireWellFormed(layout.elementsPerBlock > 0 && layout.elementsPerBlock % 8 == 0);
    const uint32_t flags = stream.ReadU32();
    const uint32_t ruleStart = stream.ReadU32();
    const uint32_t bitsStart = stream.ReadU32();
    stream.SkipBits(32);
    ReadLayers(stream, stream.ReadU32(), layout);
    if (!(flags & kLayersOverlap)) ExtendBackwards(layout.slices);

    stream.Seek(ruleStart);
    layout.valueRule = stream.ReadU32();
    layout.scale = stream.ReadDouble();
    layout.noValue = stream.ReadU32();

    stream.Seek(bitsStart);
    stream.ExpectItems(layout.elements, 1);
    layout.timedElements.resize((uint64_t{layout.elements} + 31) / 32);
    stream.ReadBytes(std::as_writable_bytes(std::span(layout.timedElements)), layout.elements);
    return layout;
}

void CRdtLevel::ReadLayers(CCompStream& stream, uint32_t start, Layout& layout) {
    std::unordered_set<uint32_t> starts;
    while (start != kNone) {
        RequireWellFormed(starts.insert(start).second);
        stream.Seek(start);
        const uint32_t blocks = stream.ReadU32();
        const std::optional<CRdtTimeSliceI> slice = ReadTimeSlice(stream);
        const uint32_t tableStart = stream.ReadU32();
        start = stream.ReadU32();
        if (!slice) continue;
        layout.layers.push_back({blocks, tableStart});
        layout.slices.push_back(*slice);
    }
}

std::vector<uint32_t> CRdtLevel::Layout::ListTimedElements(uint32_t block) const {
    const uint64_t first = uint64_t{block} * elementsPerBlock;
    const uint64_t end = std::min<uint64_t>(first + elementsPerBlock, elements);
    std::vector<uint32_t> positions;
    for (uint64_t element = first; element < end; ++element)
        if (IsTimed(static_cast<uint32_t>(element)))
            positions.push_back(static_cast<uint32_t>(element - first));
    return positions;
}

TimeDomainValue CRdtLevel::Evaluate(uint32_t element, std::chrono::local_seconds time) {
    if (element >= layout_.elements || !layout_.IsTimed(element)) return {std::nullopt, kAllTime};
    const CRdtLayerFinderI::Answer& inForce = finder_.Find(time);
    for (const uint32_t layer : inForce.layers)
        if (const std::optional<double> value = GetValue(layer, element)) return {value, inForce.range};
    return {std::nullopt, inForce.range};
}

std::optional<double> CRdtLevel::GetValue(uint32_t layer, uint32_t element) {
    const auto starts = blockStarts_.Get(layer, [&] {
        stream_.SeekAnew(layout_.layers[layer].tableStart);
        return stream_.ReadU32s(layout_.layers[layer].blocks);
    });
    const uint32_t block = element / layout_.elementsPerBlock;
    if (block >= starts->size() || (*starts)[block] == kNone) return std::nullopt;

    const uint32_t start = (*starts)[block];
    const uint64_t key = uint64_t{start} << 32 | block;
    const auto values =
        blocks_.try_emplace(key, cache_, 1u).first->second.Get(0, [&] { return ReadBlock(start, block); });
    const uint32_t position = element % layout_.elementsPerBlock;
    const auto found = std::ranges::lower_bound(values->positions, position);
    if (found == values->positions.end() || *found != position) return std::nullopt;
    const uint32_t number = values->numbers[static_cast<size_t>(found - values->positions.begin())];
    if (number == layout_.noValue) return std::nullopt;
    return static_cast<int32_t>(number) * layout_.scale;
}

struct CRdtLevel::Part {
    uint32_t start;
    uint32_t next;
    std::vector<uint32_t> keys;
    std::vector<uint32_t> numbers;
};

/// The keys of the last part are positions in the block. Each other part replaces numbers of the next one,
/// and its keys say which.
CRdtLayerBlock CRdtLevel::ReadBlock(uint32_t start, uint32_t block) {
    std::vector<Part> parts;
    while (start != kNone) {
        RequireWellFormed(std::ranges::find(parts, start, &Part::start) == parts.end());
        parts.push_back(ReadPart(start, block));
        start = parts.back().next;
    }

    CRdtLayerBlock result{std::move(parts.back().keys), std::move(parts.back().numbers)};
    RequireWellFormed(std::ranges::is_sorted(result.positions));
    parts.pop_back();
    std::vector<uint32_t> places(result.positions.size());  // of the part's numbers in the result
    std::iota(places.begin(), places.end(), 0u);
    for (; !parts.empty(); parts.pop_back()) {
        Part& part = parts.back();
        for (size_t i = 0; i < part.keys.size(); ++i) {
            RequireWellFormed(part.keys[i] < places.size());
            part.keys[i] = places[part.keys[i]];
            result.numbers[part.keys[i]] = part.numbers[i];
        }
        places = std::move(part.keys);
    }
    return result;
}

CRdtLevel::Part CRdtLevel::ReadPart(uint32_t start, uint32_t block) {
    enum Flags : uint32_t {
        kKeyRule = 0x06,
        kGroupedKeys = 0x02,
        kNumberRule = 0x18,
        kGroupedNumbers = 0x08,
        kKeySource = 0x60,
        kTimedElements = 0x00,  ///< the keys are the positions of all timed elements of the block
        kStoredKeys = 0x20,
    };
    constexpr uint32_t kNumbersByLength = 1;
    constexpr uint32_t kNumbersInGroups = 6;

    stream_.SeekAnew(start);
    const uint32_t flags = stream_.ReadU32();
    const uint32_t count = stream_.ReadU32();
    Part part{.start = start, .next = stream_.ReadU32(), .keys = {}, .numbers = {}};
    const uint32_t keysStart = stream_.ReadU32();
    stream_.SkipBits(32);
    const uint32_t numbersStart = stream_.ReadU32();
    stream_.SkipBits(32);
    RequireWellFormed(count <= layout_.elementsPerBlock);
    if (count == 0) {
        RequireWellFormed(part.next != kNone);
        return part;
    }

    const uint32_t keySource = flags & kKeySource;
    if (keySource == kStoredKeys) {
        if (keysStart != kNone) stream_.Seek(keysStart);
        part.keys = ReadColumn(
            stream_, (flags & kKeyRule) == kGroupedKeys ? kNumbersInGroups : kNumbersByLength, count);
    } else if (keySource == kTimedElements) {
        part.keys = layout_.ListTimedElements(block);
        RequireWellFormed(part.keys.size() == count);
    } else {
        ThrowNotSupportedException();
    }
    stream_.Seek(numbersStart);
    part.numbers = ReadColumn(
        stream_, (flags & kNumberRule) == kGroupedNumbers ? kNumbersInGroups : layout_.valueRule, count);
    return part;
}

void CRdtLevel::ReleaseCaches() {
    blockStarts_.Clear();
    blocks_.clear();
}
