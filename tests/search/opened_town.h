#pragma once

#include <string_view>
#include <vector>

#include "network/source/data_source.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/turn_writer.h"
#include "platform/debug_output.h"
#include "support/temporary_folder.h"

/// A network opened from a dataset of its own. By the ini file, turns cost by their angles, but there are no
/// manoeuvres.
class OpenedTown {
public:
    explicit OpenedTown(const std::vector<writer::NumberedNetwork>& levels, std::string_view file = "city.rs",
                        const std::vector<writer::Manoeuvre>& banned = {})
        : network_((Write(levels, banned), SNetworkOptions{folder_.Path(file)}), datasets_) {
        // Searches tell how long they took.
        platform::SetDebugSink([](std::u16string_view) {});
    }

    CStreetsNetDataSourceI& GetNetwork() { return network_; }
    CNetworkLevelI& GetLevel() { return network_.GetLevel(0); }

private:
    void Write(const std::vector<writer::NumberedNetwork>& levels,
               const std::vector<writer::Manoeuvre>& banned) {
        writer::WriteDataset(folder_.Native(), levels);
        if (banned.empty()) return;
        std::vector<writer::LevelMap> maps;
        for (size_t upper = 1; upper < levels.size(); ++upper)
            maps.push_back(writer::MapLevels(levels[upper], levels[upper - 1]));
        const std::vector<std::byte> turns = writer::WriteTurns(banned, maps);
        folder_.Write("net0.tur", {reinterpret_cast<const char*>(turns.data()), turns.size()});
    }

    TemporaryFolder folder_{};
    CNetworkDatasetCache datasets_{};
    CStreetsNetDataSourceI network_;
};
