/*
 * Builds street networks for tests, either from tab-separated text or as a seeded grid, and turns
 * them into the columns of a street table. The Take helpers cut fields off the front of one shared
 * view, so they have to be called in the order of the fields. They throw without saying where, and
 * ReadNetwork adds the number of the line. Junction numbers are looked up only when shapes are
 * made, so a street may stand before its junctions in the text.
 */
#include "blockdb/storage/writer/network.h"

#include <array>
#include <charconv>
#include <cmath>
#include <random>
#include <stdexcept>

#include <unicode/unistr.h>

namespace writer {

namespace {

// The order must be that of RoadClass, because TakeClass casts the index found here to the
// enumerator.
constexpr std::array<std::string_view, 5> kRoadClasses{"highway", "ramp", "major", "street", "roundabout"};

/// Cuts the text up to the next separator off its front.
std::string_view TakeField(std::string_view& text, char separator) {
    const size_t end = text.find(separator);
    const std::string_view field = text.substr(0, end);
    // Without a separator `end` is npos, and end + 1 would wrap to 0 and remove nothing, so that
    // the loops which take fields until the text is empty would not end.
    text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
    return field;
}

/// ICU puts U+FFFD in the place of bytes that form no character.
void RequireUtf8(std::string_view text) {
    std::string copy;
    if (icu::UnicodeString::fromUTF8(text).toUTF8String(copy) != text)
        throw std::runtime_error("it is not written in UTF-8");
}

template <class Number>
Number TakeNumber(std::string_view& text, char separator) {
    const std::string_view field = TakeField(text, separator);
    if (field.empty()) throw std::runtime_error("a number is missing");
    Number number{};
    const auto [end, error] = std::from_chars(field.data(), field.data() + field.size(), number);
    if (error == std::errc::result_out_of_range)
        throw std::runtime_error('"' + std::string(field) + "\" is out of range");
    // The number must fill its field, so "12x" fails although 12 could be read from it. The test
    // for finite numbers turns away "inf" and "nan", which from_chars accepts for doubles.
    if (error != std::errc() || end != field.data() + field.size() || !std::isfinite(number))
        throw std::runtime_error('"' + std::string(field) + "\" is no number");
    return number;
}

LonLat TakePlace(std::string_view& text, char between, char separator) {
    const auto lon = TakeNumber<double>(text, between);
    const auto lat = TakeNumber<double>(text, separator);
    // Longitudes may go up to 360 for towns that pass the 180th meridian; PointAt brings them
    // back.
    if (lon < -180 || lon > 360 || std::abs(lat) > 90)
        throw std::runtime_error("places are longitudes and latitudes in degrees");
    return {lon, lat};
}

RoadClass TakeClass(std::string_view& text) {
    const std::string_view name = TakeField(text, '\t');
    for (size_t i = 0; i < kRoadClasses.size(); ++i)
        if (kRoadClasses[i] == name) return static_cast<RoadClass>(i);
    throw std::runtime_error("no class of roads: " + std::string(name));
}

Street TakeStreet(std::string_view& line) {
    Street street;
    street.from = TakeNumber<int>(line, '\t');
    street.to = TakeNumber<int>(line, '\t');
    const int oneWay = TakeNumber<int>(line, '\t');
    if (oneWay != 0 && oneWay != 1)
        throw std::runtime_error("one-way must be 0 or 1, and the street written as it is driven");
    street.isOneWay = oneWay == 1;
    street.kmh = TakeNumber<double>(line, '\t');
    if (!(street.kmh > 0)) throw std::runtime_error("the speed must be above 0");
    street.roadClass = TakeClass(line);
    street.name = TakeField(line, '\t');
    // What is left of the line are via places, one space apart: "10,50 11,51" gives two. A second
    // space would become part of the next number and make it fail.
    while (!line.empty())
        street.via.push_back(TakePlace(line, ',', ' '));
    return street;
}

// Brings longitudes above 180 back onto the globe before scaling: 190 becomes -170, stored as -170
// * 2^20 = -178257920. Within 180 degrees either way the result fits 32 bits.
Point PointAt(const LonLat& place) {
    const double lon = place.lon > 180 ? place.lon - 360 : place.lon;
    return {static_cast<int32_t>(std::lround(lon / kStreetScale)),
            static_cast<int32_t>(std::lround(place.lat / kStreetScale))};
}

}  // namespace

Network ReadNetwork(std::string_view text) {
    constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
    if (text.starts_with(kUtf8Mark)) text.remove_prefix(kUtf8Mark.size());
    Network network;
    for (int number = 1; !text.empty(); ++number) {
        std::string_view line = TakeField(text, '\n');
        if (line.ends_with('\r')) line.remove_suffix(1);
        try {
            RequireUtf8(line);
            const std::string_view kind = TakeField(line, '\t');
            if (kind == "junction") {
                network.junctions.push_back(TakePlace(line, '\t', '\t'));
            } else if (kind == "street") {
                network.streets.push_back(TakeStreet(line));
            } else if (kind == "ban") {
                const int from = TakeNumber<int>(line, '\t');
                network.bans.push_back({from, TakeNumber<int>(line, '\t')});
            } else if (!kind.empty()) {
                // An empty kind is passed over, so blank lines are allowed, but they still count
                // towards the line number.
                throw std::runtime_error("lines begin with junction, street or ban, and a tab");
            }
        } catch (const std::runtime_error& error) {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    return network;
}

// Junctions are numbered row by row: with 3 columns, row 1 and column 2 make junction 5, which is
// joined to 4 in its own row and to 2 in the row before. Linking backwards only creates each
// street once.
Network MakeGrid(int columns, int rows, uint32_t seed, double cell) {
    constexpr uint32_t kFastEvery = 10;
    // The standard fixes the output of mt19937, so plain remainders give the same town with any
    // library. Every draw moves the generator on: a call of oneIn added or moved alters what
    // follows.
    std::mt19937 random(seed);
    const auto oneIn = [&](uint32_t n) { return random() % n == 0; };

    Network network;
    const auto addStreet = [&](int from, int to, const char* kind, int line) {
        const bool isFast = line % kFastEvery == 0;
        Street street{from, to, {}, kind + std::to_string(line)};
        street.isOneWay = oneIn(8);
        street.kmh = isFast ? 100 : 50;
        street.roadClass = isFast ? RoadClass::major : RoadClass::street;
        network.streets.push_back(std::move(street));
    };
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const int junction = row * columns + column;
            network.junctions.push_back({10 + column * cell, 50 + row * cell});
            if (column > 0) addStreet(junction - 1, junction, "Street ", row);
            if (row > 0) addStreet(junction - columns, junction, "Avenue ", column);
        }
    for (Street& street : network.streets) {
        if (!oneIn(4)) continue;
        const LonLat from = network.junctions[static_cast<size_t>(street.from)];
        const LonLat to = network.junctions[static_cast<size_t>(street.to)];
        street.via = {{(from.lon + to.lon) / 2 + cell / 8, (from.lat + to.lat) / 2 + cell / 8}};
    }
    return network;
}

std::vector<Shape> StreetShapes(const Network& network) {
    std::vector<Shape> shapes;
    for (const Street& street : network.streets) {
        // A negative junction number becomes a huge index, so at() throws std::out_of_range for it
        // as for one too large.
        std::vector<Point> line{PointAt(network.junctions.at(static_cast<size_t>(street.from)))};
        for (const LonLat& place : street.via)
            line.push_back(PointAt(place));
        line.push_back(PointAt(network.junctions.at(static_cast<size_t>(street.to))));
        shapes.push_back({std::move(line)});
    }
    return shapes;
}

// Each column gets one entry per street, in the same order, so that the fields of a record belong
// together. One-way marks and turn bans are not stored here.
Table MakeStreetTable(const Network& network, uint32_t recordsPerBlock, Generation generation) {
    std::vector<std::string> names;
    std::vector<int32_t> classes;
    std::vector<double> speeds;
    for (const Street& street : network.streets) {
        names.push_back(street.name);
        classes.push_back(static_cast<int32_t>(street.roadClass));
        speeds.push_back(street.kmh);
    }
    Table table{.generation = generation};
    table.SetBlocks(network.streets.size(), recordsPerBlock);
    table.AddLines("SHAPE", StreetShapes(network), kStreetScale);
    table.AddTexts("NAME", names);
    table.AddIntegers("CLASS", classes);
    table.AddDecimals("SPEED", speeds, 0);
    return table;
}

}  // namespace writer
