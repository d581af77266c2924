#include <filesystem>
#include <map>

#include <benchmark/benchmark.h>

#include "network/writer/dataset_writer.h"
#include "network/writer/signs_writer.h"
#include "routing/router/router.h"
#include "support/temporary_folder.h"

// Directions for routes of tens of thousands of streets. They take time in step with the length of the route:
// about a second for 50,000 streets.

namespace {

/// A town of some 200,000 streets. The smallest style of directions is in a folder of its own, "small"; the
/// full one also tells of signs, which stand at every other street of the longest route.
class Town {
public:
    Town() {
        namespace fs = std::filesystem;
        const fs::path& folder = folder_.Native();
        const writer::Network town = writer::MakeGrid(kColumns, kRows, 1);
        for (uint32_t record = 0; record < town.streets.size(); ++record)
            records_[{town.streets[record].from, town.streets[record].to}] = record;

        fs::create_directories(folder / "small");
        writer::WriteDataset(folder, {writer::NumberNetwork(town, {.keepOrder = true})});
        for (const char* file : {"city.xml", "resources.xml"}) {
            fs::rename(folder / file, folder / "small" / file);
            fs::copy_file(fs::path(SAMPLES) / "directions" / file, folder / file);
        }
        std::vector<writer::Sign> signs;
        const std::vector<CResultSegmentI> way = MakeRoute(kLongest, true).segments;
        for (size_t i = 0; i + 1 < way.size(); i += 2)
            signs.push_back({"Exit " + std::to_string(i),
                             {way[i].record, way[i].isReversed},
                             {way[i + 1].record, way[i + 1].isReversed}});
        writer::AddSigns(folder, signs);
    }

    std::u16string GetPath(const char* file) const { return folder_.Path(file); }

    /// To and fro through the rows of the town, which turns at every hundredth street; or also up and down
    /// between two rows, which turns at every street.
    CResultRouteI MakeRoute(size_t streets, bool turnsEverywhere) const {
        CResultRouteI route;
        int junction = 0;
        const auto drive = [&](int distance) {
            const int next = junction + distance;
            route.segments.push_back({.record = records_.at(std::minmax(junction, next)),
                                      .isReversed = next < junction,
                                      .to = 100});
            junction = next;
        };
        for (int direction = 1; route.segments.size() < streets; direction = -direction) {
            for (int column = 1; column < kColumns; ++column) {
                if (turnsEverywhere) drive(column % 2 == 1 ? kColumns : -kColumns);
                drive(direction);
            }
            drive(kColumns);
        }
        route.segments.resize(streets);
        return route;
    }

    static constexpr size_t kLongest = 98000;

private:
    static constexpr int kColumns = 100;
    static constexpr int kRows = 1001;

    TemporaryFolder folder_{};
    std::map<std::pair<int, int>, uint32_t> records_{};  ///< of streets by their ends
};

void TellRoute(benchmark::State& state, const char* style, bool turnsEverywhere) {
    static const Town town;
    CRouterI router(town.GetPath("city.rs"), town.GetPath(style));
    const CResultRouteI route = town.MakeRoute(static_cast<size_t>(state.range(0)), turnsEverywhere);
    const std::vector<CRtStop> stops(2, {.flag = CRtFlag{}});
    size_t items = router.BuildDirections(stops, route).items.size();  // the first one compiles the style
    for (auto _ : state)
        items = router.BuildDirections(stops, route).items.size();
    state.counters["items"] = static_cast<double>(items);
}

void SetLengths(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgName("streets")->Arg(50000)->Arg(Town::kLongest)->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(TellRoute, SmallestStyle, "small/city.xml", false)->Apply(SetLengths);
BENCHMARK_CAPTURE(TellRoute, SmallestStyleWithManyTurns, "small/city.xml", true)->Apply(SetLengths);
BENCHMARK_CAPTURE(TellRoute, FullStyle, "city.xml", false)->Apply(SetLengths);
BENCHMARK_CAPTURE(TellRoute, FullStyleWithManyTurns, "city.xml", true)->Apply(SetLengths);

}  // namespace
