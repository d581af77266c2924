/*
 * Measures the time per edge to read costs in several ways while following the steps of a search.
 * Town writes a dataset with weights, a timetable, turns and a formula, and Level opens it once
 * for all benchmarks. Replay runs Search to record 100,000 arrivals, then times only a visitor
 * that reads the edges leading on from each. ReadCosts goes through CSearchLevel, ReadPlainArrays
 * through vectors filled from such a level, and the last two benchmarks add turns over several
 * edges and a time of departure.
 */
#include <optional>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>

#include "network/source/data_source.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/timetable_writer.h"
#include "network/writer/turn_writer.h"
#include "network/writer/weights_writer.h"
#include "search/level/search_level.h"
#include "search/waves/simple_wave.h"
#include "support/temporary_folder.h"

// What it takes to ask for the cost of an edge that a search may go on to, in a town of a million streets.
// The edges are those that a search came by, in its order. Stored weights, pairs of weights for the two
// directions, formulas and turn angles may take twice as long as plain arrays with the same numbers.

namespace {

// Whole days plus a fraction for the time: 470 of 1440 minutes add about 0.326.
constexpr double kDeparture = 45474 + (7 * 60 + 50) / 1440.0;  // a Monday, 7:50

/// A tenth of the streets take longer at certain times. A turn over three edges begins on every 50th street.
class Town {
public:
    // The order matters: the plain dataset comes first, then files are written beside it and the
    // descriptor is edited, and the network is opened last, when all of it is in place.
    Town() {
        const writer::NumberedNetwork town = writer::NumberNetwork(writer::MakeGrid(700, 715, 1));
        const auto streets = static_cast<uint32_t>(town.edges.size());
        writer::WriteDataset(folder_.Native(), {town});

        std::vector<writer::WeightColumn> weights = writer::MeasureStreets(town.network);
        for (const char* name : {"FT_Cost", "TF_Cost"}) {
            // Each round copies the column that is last at that moment, so TF_Cost is taken from
            // FT_Cost and both directions hold the same numbers. It must be a copy, as push_back
            // may move the elements of the vector.
            writer::WeightColumn half = weights.back();
            half.name = name;
            half.type = weight_type::kDirectional;
            weights.push_back(std::move(half));
        }
        folder_.Write("net0.wt2", writer::WriteWeights(town, weights));

        std::vector<writer::TimetableRow> rows;
        std::vector<writer::Manoeuvre> turns;
        for (uint32_t street = 0; street < streets; street += 10) {
            rows.push_back({street, 0x808011C0, 0x00803240, 60'000});  // workdays, 7:00 to 9:00
            rows.push_back({street, 0x80801400, 0x008034C0, 50'000});  // workdays, 16:00 to 19:00
            rows.push_back({street, 0x00000580, 0x00000180, 10'000});  // 22:00 to 6:00
        }
        // The bound keeps the third street within the town. Street 50 gives the turn over edges
        // 100, 102 and 104.
        for (uint32_t street = 0; street + 2 < streets; street += 50)
            turns.push_back({2 * street, 2 * street + 2, 2 * street + 4});
        writer::WriteTimetable(folder_.Native(), "times", rows, "Value", 1000);
        folder_.Write("net0.tur", writer::WriteTurns(turns));

        std::string text = folder_.Read("city.rs");
        // Replaces the first occurrence only. If the place is not found, text.replace throws
        // std::out_of_range instead of leaving the text as it was.
        const auto replace = [&](std::string_view place, std::string_view other) {
            text.replace(text.find(place), place.size(), other);
        };
        replace("\"no\"", "\"yes\"");  // turns cost by their angles
        // The closing tag is put back after the new fields. Formula builds on Time: a Time of 3
        // gives 7.
        replace("</tgx:Fields>",
                R"(<tgx:FieldDef name="Time" type="Float" value="streets.SPEED"/>)"
                R"(<tgx:FieldDef name="Formula" type="Float" value="Time * 2 + 1"/></tgx:Fields>)");
        replace("</net:Hierarchy>",
                R"(</net:Hierarchy><net:TimeDomains><net:TimeDomain attribute="Time" elementtype="Edge" )"
                R"(href="times.rdc"/></net:TimeDomains>)");
        folder_.Write("city.rs", text);
        network_.emplace(SNetworkOptions{folder_.Path("city.rs"), size_t{1} << 30});
    }

    CNetworkLevelI& GetLevel() { return network_->GetLevel(0); }

private:
    TemporaryFolder folder_{};
    std::optional<CStreetsNetDataSourceI> network_{};
};

CNetworkLevelI& Level() {
    static Town town;
    return town.GetLevel();
}

/// Where a search came to.
struct Arrival {
    uint32_t edge;
    uint32_t junction;
};

/// The first ones of a search from the middle of the town.
std::vector<Arrival> Search(CSearchLevel& level) {
    constexpr size_t kArrivals = 100'000;
    // Costs are kept by edge, but each junction is settled once: the entry that is popped first
    // wins, and later ones for the same junction are dropped.
    std::vector<float> costs(Level().GetEdgeCount(), kNoWay);
    std::vector<bool> isSettled(Level().GetJunctionCount());
    const uint32_t start = Level().GetEdgeCount() / 2;
    costs[start] = 0;
    CWaveQueue queue(WaveOrder::least);
    queue.Push({0, start, Level().GetEdgeJunctions(start).to});
    std::vector<Arrival> arrivals;
    // The queue must not run dry before the last arrival, so at least that many junctions have to
    // be within reach of the start.
    while (arrivals.size() < kArrivals) {
        const SWaveEntry entry = queue.Pop();
        const uint32_t junction = entry.junction;
        if (isSettled[junction]) continue;
        isSettled[junction] = true;
        arrivals.push_back({entry.way, junction});
        for (const SStarEdge& next : level.GetStar(junction, Travel::forward)) {
            const float cost = entry.key + next.cost;
            if (!(cost < costs[next.edge])) continue;
            costs[next.edge] = cost;
            queue.Push({cost, next.edge, next.otherJunction});
        }
    }
    return arrivals;
}

/// Times `visit`, which is given one arrival after another and answers how many edges lead on from there.
template <class Visit>
void Replay(benchmark::State& state, CSearchLevel& level, Visit visit) {
    const std::vector<Arrival> arrivals = Search(level);
    size_t edges = 0;
    const auto visitAll = [&] {
        edges = 0;
        for (const Arrival& arrival : arrivals)
            edges += visit(arrival);
    };
    visitAll();  // reads the files
    for (auto _ : state)
        visitAll();
    // The rate counts the edges of one pass for every iteration, and inverting it gives seconds
    // per edge: 400,000 edges in 4 ms come out as 10 ns.
    state.counters["per edge"] =
        benchmark::Counter(static_cast<double>(edges),
                           benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

/// The same costs and angles, junction by junction.
struct PlainArrays {
    explicit PlainArrays(CSearchLevel& level) : entryAngles(Level().GetEdgeCount()) {
        for (uint32_t junction = 0; junction < Level().GetJunctionCount(); ++junction) {
            firstEdges.push_back(static_cast<uint32_t>(costs.size()));
            for (const SStarEdge& next : level.GetStar(junction, Travel::forward)) {
                costs.push_back(next.cost);
                angles.push_back(next.angle);
                // The edge leaves this junction, and its twin with the last bit flipped arrives
                // here by the same street, so both have the same angle at this end: leaving by
                // edge 6 fills the entry for arriving by edge 7.
                entryAngles[next.edge ^ 1] = next.angle;
            }
        }
        firstEdges.push_back(static_cast<uint32_t>(costs.size()));
    }

    std::vector<uint32_t> firstEdges;  ///< of each junction
    std::vector<float> costs;
    std::vector<AngleClass> angles;
    std::vector<AngleClass> entryAngles;  ///< by edge
};

// The choice of hasAngles is settled at compile time, so the variant without turn costs carries no
// test for it in the inner loop.
template <bool hasAngles>
void ReadPlainArrays(benchmark::State& state) {
    CSearchLevel level(Level(), {.impedance = u"Time"});
    const PlainArrays arrays(level);
    Replay(state, level, [&](const Arrival& arrival) {
        const uint32_t first = arrays.firstEdges[arrival.junction];
        const uint32_t end = arrays.firstEdges[arrival.junction + 1];
        for (uint32_t i = first; i < end; ++i) {
            float cost = arrays.costs[i];
            if constexpr (hasAngles)
                cost += level.GetWeights().GetTurnCost(
                    kTurnKinds[arrays.entryAngles[arrival.edge]][arrays.angles[i]]);
            benchmark::DoNotOptimize(cost);
        }
        return end - first;
    });
}
template <bool hasAngles>
void ReadCosts(benchmark::State& state, const char16_t* impedance) {
    CSearchLevel level(Level(), {.impedance = impedance});
    Replay(state, level, [&](const Arrival& arrival) {
        // The edge of arrival is passed along because a turn kind depends on both the way in and
        // the way out.
        const CSearchStar star = level.GetStar(arrival.junction, Travel::forward, arrival.edge);
        for (const SStarEdge& next : star) {
            float cost = next.cost;
            if constexpr (hasAngles) cost += level.GetWeights().GetTurnCost(star.GetTurnKind(next));
            benchmark::DoNotOptimize(cost);
        }
        return star.end() - star.begin();
    });
}
void PlainArray(benchmark::State& state) {
    ReadPlainArrays<false>(state);
}
void StoredWeight(benchmark::State& state) {
    ReadCosts<false>(state, u"Time");
}
void PairOfWeights(benchmark::State& state) {
    ReadCosts<false>(state, u"Cost");
}
void Formula(benchmark::State& state) {
    ReadCosts<false>(state, u"Formula");
}
BENCHMARK(PlainArray);
BENCHMARK(StoredWeight);
BENCHMARK(PairOfWeights);
BENCHMARK(Formula);

void PlainArraysWithAngles(benchmark::State& state) {
    ReadPlainArrays<true>(state);
}
void StoredWeightWithAngles(benchmark::State& state) {
    ReadCosts<true>(state, u"Time");
}
BENCHMARK(PlainArraysWithAngles);
BENCHMARK(StoredWeightWithAngles);

void TurnsOverSeveralEdges(benchmark::State& state) {
    CSearchLevel level(Level(), {.impedance = u"Time"});
    Replay(state, level, [&](const Arrival& arrival) {
        const CSearchStar star = level.GetStar(arrival.junction, Travel::forward, arrival.edge);
        // Opened once for each arrival and asked about an edge onward only if it is not empty.
        // Adding the count to the cost keeps both in use.
        const CTurnsCursorI cursor = Level().GetTurns()->OpenCursor(arrival.edge, TurnOrder::reversed);
        for (const SStarEdge& next : star) {
            const size_t turns = cursor.IsEmpty() ? 0 : cursor.GetBrowsers(next.edge).size();
            benchmark::DoNotOptimize(next.cost + static_cast<float>(turns));
        }
        return star.end() - star.begin();
    });
}
BENCHMARK(TurnsOverSeveralEdges);

void DepartureAtTenToEight(benchmark::State& state) {
    CSearchLevel level(Level(), {.impedance = u"Time"});
    // The weight is looked up by name once, outside the timing. Ten to eight on a Monday falls
    // into the workday row from 7:00 to 9:00, which streets 0, 10, 20 and so on have.
    const uint32_t weight = Level().GetWeights().FindWeight(u"Time").value();
    Replay(state, level, [&](const Arrival& arrival) {
        const CSearchStar star = level.GetStar(arrival.junction, Travel::forward);
        for (const SStarEdge& next : star)
            benchmark::DoNotOptimize(Level().GetEdgeValueAt(next.edge, weight, kDeparture));
        return star.end() - star.begin();
    });
}
BENCHMARK(DepartureAtTenToEight);

}  // namespace
