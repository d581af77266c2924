/*
 * Writes a town into a temporary folder, adds its turns and extra fields, and then opens the
 * network and the map, which need the finished files. LineOf takes a street's points from the
 * drawn town, not from the opened network, so tests can compare the two.
 */
#include "routing/places/street_town.h"

StreetTown::StreetTown(writer::NumberedNetwork town, const std::string& fields,
                       const std::vector<writer::Manoeuvre>& banned, std::string_view file)
    : town_(std::move(town)) {
    writer::WriteDataset(folder_.Native(), {town_});
    if (!banned.empty()) {
        folder_.Write("net0.tur", writer::WriteTurns(banned));
    }
    std::string description = folder_.Read("city.rs");
    // The fields go in front of the first closing tag; an empty text leaves the description as it
    // was.
    description.insert(description.find("</tgx:Fields>"), fields);
    folder_.Write("city.rs", description);
    network_ = std::make_unique<CStreetsNetDataSourceI>(SNetworkOptions{.path = folder_.Path(file)});
    // Level() reads through network_, so the map can be made only after it.
    map_ = std::make_unique<CStreetMap>(Level(), network_->GetDataset());
}

std::vector<SGeoPoint> StreetTown::LineOf(uint32_t street) const {
    const writer::Street& drawn = Drawn().streets[street];
    const auto at = [&](int junction) {
        const writer::LonLat place = Drawn().junctions[static_cast<size_t>(junction)];
        return SGeoPoint{place.lon, place.lat};
    };
    std::vector<SGeoPoint> line{at(drawn.from)};
    for (const writer::LonLat& place : drawn.via)
        line.push_back({place.lon, place.lat});
    line.push_back(at(drawn.to));
    return line;
}
