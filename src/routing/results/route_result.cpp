#include "routing/results/route_result.h"

#include <bit>
#include <cstring>

#include "framework/object/error.h"

// A stored route: the mark, version 0 and the count of segments, 32 bits each; then for each segment the
// record, the level, the leg (16 bits), whether it is reversed, its ends and its cost.

namespace {

constexpr uint32_t kMark = 0x90897867;

static_assert(std::endian::native == std::endian::little);

template <class Value>
void Append(std::vector<std::byte>& bytes, Value value) {
    const auto begin = reinterpret_cast<const std::byte*>(&value);
    bytes.insert(bytes.end(), begin, begin + sizeof value);
}

template <class Value>
Value ReadValue(const CResultRouteI::ReadBytes& read) {
    Value value;
    read(std::as_writable_bytes(std::span(&value, 1)));
    return value;
}

}  // namespace

CResultRouteI CResultRouteI::Build(const CResultPath& path, CStreetsNetDataSourceI& network,
                                   double timeZoneShift) {
    CResultRouteI route;
    for (const SResultPathElement& element : path) {
        CNetworkLevelI& level = network.GetLevel(element.level);
        CResultSegmentI& segment =
            route.segments.emplace_back(CResultSegmentI{.record = level.GetEdgeRecord(element.edge),
                                                        .level = element.level,
                                                        .leg = static_cast<uint16_t>(element.leg),
                                                        .isReversed = level.IsAgainstStreet(element.edge),
                                                        .from = element.from,
                                                        .to = element.to,
                                                        .cost = element.cost,
                                                        .time = element.time});
        if (segment.time) segment.time->start += timeZoneShift;
    }
    return route;
}

std::vector<std::byte> CResultRouteI::Save() const {
    std::vector<std::byte> bytes;
    Append(bytes, kMark);
    Append(bytes, uint32_t{0});
    Append(bytes, static_cast<uint32_t>(segments.size()));
    for (const CResultSegmentI& segment : segments) {
        Append(bytes, segment.record);
        Append(bytes, segment.level);
        Append(bytes, segment.leg);
        Append(bytes, uint32_t{segment.isReversed});
        Append(bytes, segment.from);
        Append(bytes, segment.to);
        Append(bytes, segment.cost);
    }
    return bytes;
}

bool CResultRouteI::Load(const ReadBytes& read) {
    segments.clear();
    return TryRun([&] {
        const bool isRoute = ReadValue<uint32_t>(read) == kMark && ReadValue<uint32_t>(read) == 0;
        RequireValid(isRoute);
        for (auto left = ReadValue<uint32_t>(read); left > 0; --left) {
            CResultSegmentI segment;
            segment.record = ReadValue<uint32_t>(read);
            segment.level = ReadValue<uint32_t>(read);
            segment.leg = ReadValue<uint16_t>(read);
            segment.isReversed = ReadValue<uint32_t>(read) != 0;
            segment.from = ReadValue<float>(read);
            segment.to = ReadValue<float>(read);
            segment.cost = ReadValue<float>(read);
            segments.push_back(segment);
        }
    });
}
