/*
 * Answers which value an element has at a time, from layers of compressed blocks. The constructor
 * reads the layout: slices, value rule and the bits of timed elements. Evaluate then gets the
 * layers in force from the finder, and GetValue goes from layer to block to page, reading block
 * starts and pages when they are first needed and keeping them in tables on the shared cache. A
 * page is put together from a chain of parts. All reads share one stream, so each must seek to its
 * place first.
 */
#include "costs/layers/layered_level.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <functional>
#include <numeric>
#include <unordered_set>

#include "blockdb/storage/codecs/decompressor.h"
#include "framework/object/error.h"
#include "framework/text/date_time.h"
#include "framework/util/error_report.h"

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

// Ends the chains of layers and parts, and marks a block that a layer does not have.
constexpr uint32_t kNone = 0xFFFFFFFF;

std::chrono::seconds ToSeconds(double days) {
    constexpr double kMaxDays = 1e9;  // beyond every calendar
    return std::chrono::seconds(std::llround(std::clamp(days, -kMaxDays, kMaxDays) * kSecondsPerDay));
}

// Days count from 30 December 1899, with the time of day as a fraction: 1.5 is noon on the 31st.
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
            // A period that rounds to 0 would mean that the slice does not come back.
            slice.period = std::max(ToSeconds(period), std::chrono::seconds(1));
            // TestAt looks at one repetition only, so none may reach into the next: 30 hours in a
            // period of 24 become 24.
            slice.first.to = std::min(slice.first.to, slice.first.from + slice.period);
            return slice;
        }
        // An unknown kind gives its length in bytes, so the fields behind it can still be read.
        default: stream.SkipBits(uint64_t{8} * stream.ReadU32()); return std::nullopt;
    }
}

/// Reads up to `count` numbers. Of ascending ones only those before `end`, which are no more than that.
std::vector<uint32_t> ReadColumn(CCompStream& stream, uint32_t rule, uint32_t count,
                                 std::optional<uint32_t> end = {}) {
    constexpr uint32_t kAtOnce = 1024;
    const std::unique_ptr<CDecompDispatcher> codec = CreateDecompDispatcher(rule);
    codec->Start(stream);
    if (end) count = std::min(count, *end);
    std::vector<uint32_t> numbers;
    while (numbers.size() < count && !(end && !numbers.empty() && numbers.back() >= *end)) {
        const size_t done = numbers.size();
        numbers.resize(std::min<size_t>(count, done + kAtOnce));
        codec->DecodeFixed(stream, sizeof(uint32_t),
                           std::as_writable_bytes(std::span(numbers).subspan(done)));
    }
    if (end) {
        // The searches by lower_bound, here and in GetValue, need this order.
        RequireWellFormed(std::ranges::is_sorted(numbers));
        numbers.erase(std::ranges::lower_bound(numbers, *end), numbers.end());
    }
    return numbers;
}

}  // namespace

// The finder and the table of block starts are made from the layout, so `layout_` must stay
// declared before them.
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
    // With a multiple of 8, the bits of each block begin at a whole byte, as HasTimedElements
    // needs.
    RequireWellFormed(layout.elementsPerBlock > 0 && layout.elementsPerBlock % 8 == 0);
    const uint32_t flags = stream.ReadU32();
    const uint32_t ruleStart = stream.ReadU32();
    const uint32_t bitsStart = stream.ReadU32();
    stream.SkipBits(32);
    // This seeks elsewhere in the file, so the other fields of the head must be read before it.
    ReadLayers(stream, stream.ReadU32(), layout);
    if (!(flags & kLayersOverlap)) FillPeriod(layout.slices);

    stream.Seek(ruleStart);
    layout.valueRule = stream.ReadU32();
    layout.scale = stream.ReadDouble();
    layout.noValue = stream.ReadU32();

    if (layout.elements == 0) return layout;  // then there may be no bits either
    stream.Seek(bitsStart);
    layout.timedElements = stream.ReadU32s((uint64_t{layout.elements} + 31) / 32);
    return layout;
}

void CRdtLevel::ReadLayers(CCompStream& stream, uint32_t start, Layout& layout) {
    std::unordered_set<uint32_t> starts;
    while (start != kNone) {
        // A layer that comes up twice would make the chain endless.
        RequireWellFormed(starts.insert(start).second);
        stream.Seek(start);
        const uint32_t blocks = stream.ReadU32();
        const std::optional<CRdtTimeSliceI> slice = ReadTimeSlice(stream);
        const uint32_t tableStart = stream.ReadU32();
        // Set before a layer of unknown kind is skipped, so that the chain goes on behind it.
        start = stream.ReadU32();
        if (!slice) continue;
        layout.layers.push_back({blocks, tableStart});
        layout.slices.push_back(*slice);
    }
}

std::vector<uint32_t> CRdtLevel::Layout::ListTimedElements(uint32_t block, uint32_t end) const {
    const uint32_t first = block * elementsPerBlock;
    std::vector<uint32_t> positions;
    for (uint32_t position = 0; position < std::min(GetElementCount(block), end); ++position)
        if (IsTimed(first + position)) positions.push_back(position);
    return positions;
}

bool CRdtLevel::Layout::HasTimedElements(uint32_t block, uint32_t count) const {
    const uint32_t first = block * elementsPerBlock;
    const uint32_t end = first + GetElementCount(block);
    // For 13 elements this takes 2 bytes, whose 16 bits include places 13 to 15. The loop below
    // counts those, so that both totals can be accepted. Going by bytes relies on little-endian
    // words.
    const auto bytes = std::as_bytes(std::span(timedElements)).subspan(first / 8, (end - first + 7) / 8);
    const auto marked = std::transform_reduce(
        bytes.begin(), bytes.end(), 0u, std::plus(),
        [](std::byte byte) { return static_cast<uint32_t>(std::popcount(std::to_integer<uint8_t>(byte))); });
    uint32_t behind = 0;
    for (uint32_t place = end; place % 8 != 0; ++place)
        behind += IsTimed(place);
    return count == marked || count == marked - behind;
}

TimeDomainValue CRdtLevel::Evaluate(uint32_t element, std::chrono::local_seconds time) {
    if (!IsTimed(element)) return {std::nullopt, kAllTime};
    const CRdtLayerFinderI::Answer& inForce = finder_.Find(time);
    // The last layer comes first; one without a number for the element leaves the answer to the
    // next. The range is that of the whole set of layers, so it may end before the value changes.
    for (const uint32_t layer : inForce.layers)
        if (const std::optional<double> value = GetValue(layer, element)) return {value, inForce.range};
    return {std::nullopt, inForce.range};
}

std::optional<double> CRdtLevel::GetValue(uint32_t layer, uint32_t element) {
    const uint32_t block = element / layout_.elementsPerBlock;
    if (block >= layout_.layers[layer].blocks) return std::nullopt;
    // What is damaged is not read again for each element.
    const auto starts = blockStarts_.Get(layer, [&] {
        std::vector<uint32_t> read;
        TryOrTell(stream_.GetPath(), [&] {
            stream_.SeekAnew(layout_.layers[layer].tableStart);
            read = stream_.ReadU32s(layout_.layers[layer].blocks);
        });
        return read;
    });
    // The layer has at least one block here, so an empty list means that reading it failed. It
    // stays in the table and throws again at each question.
    RequireWellFormed(!starts->empty());
    const uint32_t start = (*starts)[block];
    if (start == kNone) return std::nullopt;

    const uint64_t key = uint64_t{start} << 32 | block;
    const uint32_t position = element % layout_.elementsPerBlock;
    const uint32_t pageSize = layout_.GetPageSize(block);
    // 5000 elements in pages of 2048 give 5000 / 2048 + 1 = 3 pages. An exact multiple gives one
    // page more than is used.
    const uint32_t pages = layout_.GetElementCount(block) / pageSize + 1;
    const auto values = blocks_.try_emplace(key, cache_, pages).first->second.Get(position / pageSize, [&] {
        CRdtLayerBlock read;
        // The right side runs first, so the flag is set after `read` was replaced.
        read.isDamaged =
            !TryOrTell(stream_.GetPath(), [&] { read = ReadPage(start, block, position / pageSize); });
        return read;
    });
    RequireWellFormed(!values->isDamaged);
    const auto found = std::ranges::lower_bound(values->positions, position);
    if (found == values->positions.end() || *found != position) return std::nullopt;
    const uint32_t number = values->numbers[static_cast<size_t>(found - values->positions.begin())];
    if (number == layout_.noValue) return std::nullopt;
    // Stored numbers are signed: 0xFFFFFFFF with a scale of 0.5 is -0.5, unless it stands for no
    // value.
    return static_cast<int32_t>(number) * layout_.scale;
}

struct CRdtLevel::PartHead {
    uint32_t flags;
    uint32_t count;
    uint32_t keysStart;
    uint32_t numbersStart;
};

/// The keys of the last part are positions in the block. Each other part replaces numbers of the next one,
/// and its keys say which. They ascend, so that what lies behind the page need not be read.
CRdtLayerBlock CRdtLevel::ReadPage(uint32_t start, uint32_t block, uint32_t page) {
    const uint32_t pageSize = layout_.GetPageSize(block);
    const std::vector<PartHead> heads = ReadHeads(start);
    CRdtLayerBlock result = ReadPart(heads.back(), block, (page + 1) * pageSize);
    std::vector<uint32_t> places(result.positions.size());  // of the part's numbers in the result
    std::iota(places.begin(), places.end(), 0u);
    // Goes from the part next to the last back to the first, which therefore wins. If the last
    // part has positions 3, 7 and 20, `places` is 0, 1, 2. A part with keys 1 and 2 replaces the
    // numbers of 7 and 20 and leaves `places` as 1, 2. Key 1 of the part before it then means
    // place 2, the number of 20.
    for (size_t i = heads.size() - 1; i-- > 0;) {
        // Keys from `places.size()` on belong to numbers behind the page, and leaving them out
        // keeps the index into `places` in range.
        CRdtLayerBlock part = ReadPart(heads[i], block, static_cast<uint32_t>(places.size()));
        for (size_t number = 0; number < part.numbers.size(); ++number) {
            uint32_t& place = part.positions[number];
            place = places[place];
            result.numbers[place] = part.numbers[number];
        }
        places = std::move(part.positions);
    }
    const auto before =
        std::ranges::lower_bound(result.positions, page * pageSize) - result.positions.begin();
    return {.positions = {result.positions.begin() + before, result.positions.end()},
            .numbers = {result.numbers.begin() + before, result.numbers.end()}};
}

std::vector<CRdtLevel::PartHead> CRdtLevel::ReadHeads(uint32_t start) {
    // Seven 32-bit numbers, behind which the keys lie when the head gives no position for them.
    constexpr uint32_t kHeadBytes = 28;
    std::vector<PartHead> heads;
    std::unordered_set<uint32_t> starts;
    uint64_t numbers = 0;
    while (start != kNone) {
        RequireWellFormed(starts.insert(start).second);
        stream_.SeekAnew(start);
        PartHead& head = heads.emplace_back();
        head.flags = stream_.ReadU32();
        head.count = stream_.ReadU32();
        const uint32_t next = stream_.ReadU32();
        head.keysStart = stream_.ReadU32();
        if (head.keysStart == kNone) head.keysStart = start + kHeadBytes;
        stream_.SkipBits(32);
        head.numbersStart = stream_.ReadU32();
        RequireWellFormed(head.count <= layout_.elementsPerBlock);
        numbers += head.count;
        start = next;
    }
    // There is at least one head, since GetValue turns kNone away before. The last one must list
    // elements, as the others only replace its numbers.
    RequireWellFormed(heads.back().count > 0);
    stream_.ExpectInAll(numbers);
    return heads;
}

/// Reads only the numbers whose keys lie before `end`. The keys are answered as positions.
CRdtLayerBlock CRdtLevel::ReadPart(const PartHead& head, uint32_t block, uint32_t end) {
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

    CRdtLayerBlock part;
    if (head.count == 0) return part;
    const uint32_t keySource = head.flags & kKeySource;
    if (keySource == kStoredKeys) {
        stream_.Seek(head.keysStart);
        const uint32_t rule = (head.flags & kKeyRule) == kGroupedKeys ? kNumbersInGroups : kNumbersByLength;
        part.positions = ReadColumn(stream_, rule, head.count, end);
    } else if (keySource == kTimedElements) {
        // Without stored keys, only the count shows that numbers and marked elements belong
        // together; a wrong one would shift values to other elements.
        RequireWellFormed(layout_.HasTimedElements(block, head.count));
        part.positions = layout_.ListTimedElements(block, end);
    } else {
        ThrowNotSupportedException();
    }
    // The keys before `end` come first in their column, so as many numbers from the start of
    // theirs match them.
    stream_.Seek(head.numbersStart);
    part.numbers = ReadColumn(
        stream_, (head.flags & kNumberRule) == kGroupedNumbers ? kNumbersInGroups : layout_.valueRule,
        static_cast<uint32_t>(part.positions.size()));
    return part;
}

// Layout and finder stay, so later questions read only block starts and pages again, including
// those that failed.
void CRdtLevel::ReleaseCaches() {
    blockStarts_.Clear();
    blocks_.clear();
}
