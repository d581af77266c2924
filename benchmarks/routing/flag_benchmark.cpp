#include <filesystem>
#include <random>

#include <benchmark/benchmark.h>
#include <unistd.h>

#include "network/source/data_source.h"
#include "network/writer/dataset_writer.h"
#include "platform/paths.h"
#include "routing/places/flag_creator.h"

// Points are put on the streets of a network with a million edges: anywhere, and in one town whose blocks are
// known after a while.

namespace {

class Country {
public:
    static constexpr int kColumns = 700;
    static constexpr int kRows = 715;
    static constexpr double kCell = 1.0 / 128;

    Country()
        : folder_(std::filesystem::temp_directory_path() / ("flag-benchmark-" + std::to_string(getpid()))) {
        std::filesystem::create_directories(folder_);
        writer::WriteDataset(folder_, {writer::NumberNetwork(writer::MakeGrid(kColumns, kRows, 1))});
        network_ = std::make_unique<CStreetsNetDataSourceI>(
            SNetworkOptions{.path = platform::FromNative(folder_ / "city.rs")}, datasets_);
    }
    ~Country() { std::filesystem::remove_all(folder_); }
    Country(const Country&) = delete;
    Country& operator=(const Country&) = delete;

    CStreetsNetDataSourceI& GetNetwork() { return *network_; }

private:
    std::filesystem::path folder_;
    CNetworkDatasetCache datasets_;
    std::unique_ptr<CStreetsNetDataSourceI> network_;
};

void PutPointsOnStreets(benchmark::State& state) {
    static Country country;
    CStreetMap map(country.GetNetwork().GetLevel(0), country.GetNetwork().GetDataset().distance);
    CRtFlagCreatorI creator(map);
    const auto size = static_cast<double>(state.range(0));
    std::mt19937 random(1);
    std::uniform_real_distribution<double> column(0, std::min<double>(size, Country::kColumns - 1));
    std::uniform_real_distribution<double> row(0, std::min<double>(size, Country::kRows - 1));
    int64_t placed = 0;
    for (auto _ : state)
        placed += creator
                      .CreateFlag({.point = {10 + column(random) * Country::kCell,
                                             50 + row(random) * Country::kCell}})
                      .has_value();
    state.counters["placed"] = static_cast<double>(placed) / static_cast<double>(state.iterations());
}
BENCHMARK(PutPointsOnStreets)->ArgName("cells")->Arg(20)->Arg(1000)->Unit(benchmark::kMicrosecond);

}  // namespace
