#pragma once

#include <string_view>
#include <vector>

#include "network/source/data_source.h"
#include "network/writer/dataset_writer.h"
#include "support/temporary_folder.h"

/// A network opened from a dataset of its own. By the ini file, turns cost by their angles.
class OpenedTown {
public:
    explicit OpenedTown(const std::vector<writer::NumberedNetwork>& levels, std::string_view file = "city.rs")
        : network_((writer::WriteDataset(folder_.Native(), levels), SNetworkOptions{folder_.Path(file)}),
                   datasets_) {}

    CStreetsNetDataSourceI& GetNetwork() { return network_; }
    CNetworkLevelI& GetLevel() { return network_.GetLevel(0); }

private:
    TemporaryFolder folder_{};
    CNetworkDatasetCache datasets_{};
    CStreetsNetDataSourceI network_;
};
