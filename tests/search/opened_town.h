/*
 * Writes the levels of a network, with any banned manoeuvres, timetables and projection, into a
 * temporary folder and opens a network from there, so that a search can run on a town put together
 * in code. The constructor does all the writing before the network is opened; afterwards the
 * getters hand out the network, its lowest level and the folder. Descend takes a route found on
 * any level and gives it in pieces of level 0.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <iterator>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "network/source/data_source.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/timetable_writer.h"
#include "network/writer/turn_writer.h"
#include "search/result_path.h"
#include "support/developer_lines.h"
#include "support/temporary_folder.h"

/// The numbers that edges or turns have of a weight at certain times.
struct Timetable {
    std::string weight;
    std::string elements;  ///< "edge" or "turn"
    std::vector<writer::TimetableRow> rows;
};

/// A network opened from a dataset of its own. By the ini file, turns cost by their angles, but there are no
/// manoeuvres and no timetables.
class OpenedTown {
public:
    // The comma expression runs both Write calls before the options for network_ are made. The
    // dataset has to be first, because the timetables are entered into the city.rs that it leaves
    // in the folder.
    explicit OpenedTown(const std::vector<writer::NumberedNetwork>& levels, std::string_view file = "city.rs",
                        const std::vector<writer::Manoeuvre>& banned = {},
                        const std::vector<Timetable>& timetables = {}, std::string_view projection = {})
        : network_(
              (Write(levels, banned, projection), Write(timetables), SNetworkOptions{folder_.Path(file)})) {}

    CStreetsNetDataSourceI& GetNetwork() { return network_; }
    CNetworkLevelI& GetLevel() { return network_.GetLevel(0); }
    const TemporaryFolder& GetFolder() const { return folder_; }
    /// A route as it is driven on the lowest level.
    CResultPath Descend(const CResultPath& path) {
        CResultPath driven;
        for (const SResultPathElement& part : path)
            for (const SEdgeStretch<double>& piece :
                 network_.Descend(part.level, {part.edge, part.from, part.to})) {
                const auto& [edge, from, to] = piece;
                // Neighbouring pieces of one edge become one element: 0 to 40 and 40 to 100 leave
                // 0 to 100. Only edge, from and to are filled in, so legs and costs are not
                // carried over.
                if (!driven.empty() && driven.back().edge == edge && std::abs(driven.back().to - from) < 0.01)
                    driven.back().to = static_cast<float>(to);
                else
                    driven.push_back(
                        {.edge = edge, .from = static_cast<float>(from), .to = static_cast<float>(to)});
            }
        return driven;
    }

private:
    void Write(const std::vector<writer::NumberedNetwork>& levels,
               const std::vector<writer::Manoeuvre>& banned, std::string_view projection) {
        writer::WriteDataset(folder_.Native(), levels);
        if (!projection.empty()) folder_.Write("streets.prj", projection);
        if (banned.empty()) return;
        std::vector<writer::LevelMap> maps;
        // Each map joins a level to the one below it, so three levels give two maps and a single
        // level gives none.
        for (size_t upper = 1; upper < levels.size(); ++upper)
            maps.push_back(writer::MapLevels(levels[upper], levels[upper - 1]));
        folder_.Write("net0.tur", writer::WriteTurns(banned, maps));
    }

    void Write(const std::vector<Timetable>& timetables) {
        // Begins with the closing tag that it replaces below, so the time domains come right after
        // the hierarchy. Without that tag in city.rs, replace throws std::out_of_range.
        std::string domains = "</net:Hierarchy><net:TimeDomains>";
        for (size_t i = 0; i < timetables.size(); ++i) {
            const std::string name = "times" + std::to_string(i);
            writer::WriteTimetable(folder_.Native(), name, timetables[i].rows);
            domains += "<net:TimeDomain attribute=\"" + timetables[i].weight + "\" elementtype=\"" +
                       timetables[i].elements + "\" href=\"" + name + ".rdc\"/>";
        }
        constexpr std::string_view kEnd = "</net:Hierarchy>";
        std::string text = folder_.Read("city.rs");
        if (!timetables.empty())
            folder_.Write("city.rs",
                          text.replace(text.find(kEnd), kEnd.size(), domains + "</net:TimeDomains>"));
    }

    DeveloperLines quiet_{};  ///< searches tell how long they took
    // Has to stay before network_: the files are written and read during that member's
    // construction, and the folder must outlast the network.
    TemporaryFolder folder_{};
    CStreetsNetDataSourceI network_;
};
