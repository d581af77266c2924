/*
 * Times one shortest-path search over two forms of the same grid: edges laid out in plain vectors,
 * and stars opened from a topology file held in memory. Both hand the neighbours of a junction to
 * SettleAll through VisitNeighbours, with the length that LengthOf derives from the edge number.
 * The grid, the file and the arrays are built before the timed loops.
 */
#include <functional>
#include <limits>
#include <queue>
#include <vector>

#include <benchmark/benchmark.h>

#include "network/topology/topology.h"
#include "network/writer/topology_writer.h"

// A search that settles every junction of a million streets by length may take 1.5 times as long when it
// opens every star of a topology file anew as over a plain array of the same edges.

namespace {

const writer::NumberedNetwork& Grid() {
    static const writer::NumberedNetwork grid = writer::NumberNetwork(writer::MakeGrid(700, 715, 1));
    return grid;
}
const std::vector<std::byte>& GridFile() {
    static const std::vector<std::byte> file = writer::WriteTopology(Grid());
    return file;
}

/// Some length from 1 to 2.
float LengthOf(uint32_t edge) {
    // The product wraps at 32 bits and its upper half becomes a fraction below 1. Halving the edge
    // number first gives both directions of a street one length: edges 2 and 3 both yield 1 +
    // 40503 / 65536, about 1.618.
    constexpr uint32_t kScatter = 2654435761;
    return 1 + static_cast<float>(edge / 2 * kScatter >> 16) / 0x10000;
}

/// All edges in one array.
class PlainArray {
public:
    PlainArray() {
        std::vector<std::vector<Edge>> stars(Grid().network.junctions.size());
        for (uint32_t record = 0; record < Grid().edges.size(); ++record) {
            const writer::Edge& edge = Grid().edges[record];
            // Record r gives edge 2r from lower to upper and edge 2r + 1 back, each only if that
            // direction is open.
            if (edge.code & writer::Edge::open0) stars[edge.lower].push_back({edge.upper, 2 * record});
            if (edge.code & writer::Edge::open1) stars[edge.upper].push_back({edge.lower, 2 * record + 1});
        }
        for (const std::vector<Edge>& star : stars) {
            firstEdges_.push_back(static_cast<uint32_t>(edges_.size()));
            edges_.insert(edges_.end(), star.begin(), star.end());
        }
        // The closing entry lets the last junction find its end at index junction + 1 like the
        // others.
        firstEdges_.push_back(static_cast<uint32_t>(edges_.size()));
        for (const Edge& edge : edges_)
            lengths_.push_back(LengthOf(edge.edge));
    }

    template <class Take>
    void VisitNeighbours(uint32_t junction, Take take) const {
        for (uint32_t i = firstEdges_[junction]; i < firstEdges_[junction + 1]; ++i)
            take(edges_[i].otherJunction, lengths_[i]);
    }

private:
    struct Edge {
        uint32_t otherJunction;
        uint32_t edge;
    };
    std::vector<uint32_t> firstEdges_;
    std::vector<Edge> edges_;
    std::vector<float> lengths_;
};

class OpenedStars {
public:
    explicit OpenedStars(CTopoManager& topology) : topology_(topology) {}

    template <class Take>
    void VisitNeighbours(uint32_t junction, Take take) {
        // The star is opened again at each visit, which is the work that the plain array is
        // spared.
        const CStarCursorI star = topology_.OpenStar(junction, Travel::forward);
        for (const uint32_t slot : star.GetSlots())
            if (star.IsOpen(slot)) take(star.GetOtherJunction(slot), LengthOf(star.GetEdge(slot)));
    }

private:
    CTopoManager& topology_;
};

/// Answers the sum of the distances from junction 0.
template <class Network>
double SettleAll(Network& network) {
    using Arrival = std::pair<float, uint32_t>;  // distance, junction
    std::priority_queue<Arrival, std::vector<Arrival>, std::greater<>> queue;
    std::vector<float> distances(Grid().network.junctions.size(), std::numeric_limits<float>::infinity());
    distances[0] = 0;
    queue.emplace(0.0F, 0);
    double sum = 0;
    while (!queue.empty()) {
        const auto [distance, junction] = queue.top();
        queue.pop();
        // A junction is queued again whenever a shorter way to it turns up, so older entries with
        // a longer distance remain and are dropped here. As lengths are never negative, the first
        // entry to pass is final.
        if (distance > distances[junction]) continue;
        sum += distance;
        network.VisitNeighbours(junction, [&, start = distance](uint32_t next, float length) {
            if (start + length >= distances[next]) return;
            distances[next] = start + length;
            queue.emplace(distances[next], next);
        });
    }
    return sum;
}

void SettleOverAPlainArray(benchmark::State& state) {
    const PlainArray network;
    for (auto _ : state)
        state.counters["sum"] = SettleAll(network);
}
BENCHMARK(SettleOverAPlainArray)->Unit(benchmark::kMillisecond);

void SettleOverOpenedStars(benchmark::State& state) {
    // Declared before the topology that is given it, so it is destroyed after it.
    CBlockCache cache(64 << 20);
    CTopoManager topology(CCompStream(MakeMemorySource(GridFile())), cache);
    OpenedStars network(topology);
    for (auto _ : state)
        state.counters["sum"] = SettleAll(network);
}
BENCHMARK(SettleOverOpenedStars)->Unit(benchmark::kMillisecond);

}  // namespace
