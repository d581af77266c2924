#pragma once

#include <string>

#include "network/source/data_source.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/turn_writer.h"
#include "routing/places/street_map.h"
#include "support/temporary_folder.h"

/// A network in a dataset of its own, with its streets on the map.
class StreetTown {
public:
    /// The streets keep their numbers when the layout says so. `fields` are added to the level's description
    /// in "city.rs".
    explicit StreetTown(writer::NumberedNetwork town, const std::string& fields = {},
                        const std::vector<writer::Manoeuvre>& banned = {}, std::string_view file = "city.rs");

    const writer::Network& Drawn() const { return town_.network; }
    CNetworkLevelI& Level() { return network_->GetLevel(0); }
    CStreetMap& Map() { return *map_; }
    /// The points of a street.
    std::vector<SGeoPoint> LineOf(uint32_t street) const;

private:
    const TemporaryFolder folder_{};
    writer::NumberedNetwork town_;
    std::unique_ptr<CStreetsNetDataSourceI> network_;
    std::unique_ptr<CStreetMap> map_;
};
