/*
 * Times BuildDirections alone: a temporary town is written, a router opened on it, and 51 stops
 * are solved into one route before the loop starts. Town owns both the folder and the router, so
 * the reference to the router is good only as long as the town lives.
 */
#include <filesystem>

#include <benchmark/benchmark.h>
#include <unistd.h>

#include "network/writer/dataset_writer.h"
#include "platform/debug_output.h"
#include "platform/paths.h"
#include "routing/places/flag_creator.h"
#include "routing/router/router.h"

// Somebody drives from one end of a town to the other and back, 25 times, over 50,000 streets in all.

namespace {

class Town {
public:
    static constexpr int kColumns = 1000;
    static constexpr int kRows = 20;
    static constexpr double kCell = 1.0 / 128;

    // The process number keeps runs at the same time out of each other's folder. The files must be
    // written before the router opens them.
    Town()
        : folder_(std::filesystem::temp_directory_path() /
                  ("directions-benchmark-" + std::to_string(getpid()))) {
        std::filesystem::create_directories(folder_);
        writer::WriteDataset(folder_, {writer::NumberNetwork(writer::MakeGrid(kColumns, kRows, 1))});
        router_ = std::make_unique<CRouterI>(platform::FromNative(folder_ / "city.rs"),
                                             platform::FromNative(folder_ / "city.xml"));
    }
    ~Town() { std::filesystem::remove_all(folder_); }
    Town(const Town&) = delete;
    Town& operator=(const Town&) = delete;

    CRouterI& GetRouter() { return *router_; }

private:
    std::filesystem::path folder_;
    std::unique_ptr<CRouterI> router_;
};

void TellALongRoute(benchmark::State& state) {
    platform::SetDebugSink([](std::u16string_view) {});
    Town town;
    CRouterI& router = town.GetRouter();
    CRtFlagCreatorI places(router.GetStreets());
    std::vector<CRtStop> stops;
    for (int i = 0; i <= 50; ++i) {
        // Even stops lie at column 1 and odd ones at column 998, each a row further, starting over
        // after row 19. Fifty legs of 997 columns make about 50,000 streets.
        const int column = i % 2 == 0 ? 1 : Town::kColumns - 2;
        const int row = i % Town::kRows;
        stops.push_back(
            {.flag =
                 places.CreateFlag({.point = {10 + column * Town::kCell, 50 + row * Town::kCell}}).value()});
    }
    const CResultRouteI route = router.Solve(stops).value();
    size_t items = 0;
    for (auto _ : state)
        items = router.BuildDirections(stops, route).items.size();
    state.counters["items"] = static_cast<double>(items);
}
BENCHMARK(TellALongRoute)->Unit(benchmark::kMillisecond);

}  // namespace
