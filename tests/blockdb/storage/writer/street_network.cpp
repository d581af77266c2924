/*
 * Builds street networks as plain data, either read from tab-separated text or generated as a grid
 * from a seed. Streets refer to junctions by their index in `junctions`, and PointsOf resolves
 * these indexes into a full line. The junctions and streets of a generated town draw from one
 * random generator, so adding, dropping or reordering a draw changes what comes after it.
 */
#include "blockdb/storage/writer/street_network.h"

#include <fstream>
#include <random>
#include <sstream>
#include <stdexcept>

namespace writer {

std::vector<LonLat> Network::PointsOf(const Street& street) const {
    // A street that names an unknown junction makes `at` throw std::out_of_range here, not while
    // the network is read.
    std::vector<LonLat> points{junctions.at(street.from)};
    points.insert(points.end(), street.via.begin(), street.via.end());
    points.push_back(junctions.at(street.to));
    return points;
}

namespace {

std::vector<std::string> SplitAtTabs(const std::string& line) {
    std::vector<std::string> fields;
    // The added tab keeps an empty last field, which getline would otherwise drop: a street
    // without points between its ends still gets its field 7. It also gives an empty line one
    // field, so `fields[0]` exists.
    std::istringstream rest(line + '\t');
    for (std::string field; std::getline(rest, field, '\t');)
        fields.push_back(field);
    return fields;
}

uint32_t ToNumber(const std::string& text) {
    return static_cast<uint32_t>(std::stoul(text));
}

std::vector<LonLat> ToPoints(const std::string& text) {
    std::vector<LonLat> points;
    std::istringstream rest(text);
    char comma = 0;
    // Reading ends at the first point that does not parse, and an empty text gives no points.
    // Whitespace separates the points, as in "1,2 3,4".
    for (LonLat point; rest >> point.longitude >> comma >> point.latitude;)
        points.push_back(point);
    return points;
}

}  // namespace

Network ReadNetwork(const std::filesystem::path& file) {
    std::ifstream text(file);
    if (!text) throw std::runtime_error("cannot open " + file.string());
    Network network;
    for (std::string line; std::getline(text, line);) {
        // Lines with another first field are skipped. In a known line, a missing field makes `at`
        // throw, and text that is no number makes the conversion throw.
        const std::vector<std::string> fields = SplitAtTabs(line);
        if (fields[0] == "junction")
            network.junctions.push_back({std::stod(fields.at(1)), std::stod(fields.at(2))});
        else if (fields[0] == "street")
            network.streets.push_back({ToNumber(fields.at(1)), ToNumber(fields.at(2)), fields.at(3) == "1",
                                       std::stod(fields.at(4)), fields.at(5), fields.at(6),
                                       ToPoints(fields.at(7))});
        else if (fields[0] == "ban")
            network.bans.push_back({ToNumber(fields.at(1)), ToNumber(fields.at(2))});
    }
    return network;
}

Network MakeTown(uint32_t columns, uint32_t rows, uint32_t seed) {
    constexpr double kCell = 1.0 / 1024;
    std::mt19937 random(seed);
    // The distributions of the standard library differ between its makers, the generator does not.
    const auto pick = [&](uint32_t count) { return static_cast<uint32_t>(random() % count); };
    // At most a quarter of a cell either way, so neighbours in the grid stay at least about half a
    // cell apart and keep their order.
    const auto shift = [&] { return (pick(1001) / 1000.0 - 0.5) * kCell / 2; };

    Network town;
    for (uint32_t row = 0; row < rows; ++row)
        for (uint32_t column = 0; column < columns; ++column)
            town.junctions.push_back({10 + column * kCell + shift(), 50 + row * kCell + shift()});
    const auto connect = [&](uint32_t from, uint32_t to, uint32_t line, const char* kind) {
        const bool isFast = line % 10 == 0;
        // Braces evaluate their items from left to right, which fixes the order of the draws. A
        // fast street makes neither of these two draws.
        Street street{from,
                      to,
                      !isFast && pick(8) == 0,
                      isFast ? 80.0 : 30.0 + 10 * pick(3),
                      isFast ? "major" : "street",
                      kind + std::to_string(line)};
        const LonLat a = town.junctions[from];
        const LonLat b = town.junctions[to];
        const uint32_t bends = pick(4);
        for (uint32_t bend = 1; bend <= bends; ++bend) {
            // Spaces the bends evenly: three of them lie at 0.25, 0.5 and 0.75 of the way, each
            // then moved by at most 1/32 of a cell.
            const double share = static_cast<double>(bend) / (bends + 1);
            street.via.push_back({a.longitude + share * (b.longitude - a.longitude) + shift() / 8,
                                  a.latitude + share * (b.latitude - a.latitude) + shift() / 8});
        }
        town.streets.push_back(std::move(street));
    };
    for (uint32_t row = 0; row < rows; ++row)
        for (uint32_t column = 0; column < columns; ++column) {
            // Junctions are numbered row by row, as they were added. With 3 columns and 2 rows,
            // junction 1 connects to 2 on its right and to 4 in the next row; the last column and
            // the last row have no such neighbour.
            const uint32_t junction = row * columns + column;
            if (column + 1 < columns) connect(junction, junction + 1, row, "Street ");
            if (row + 1 < rows) connect(junction, junction + columns, column, "Avenue ");
        }
    return town;
}

}  // namespace writer
