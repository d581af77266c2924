/*
 * Gives the junctions and streets of a network their final numbers and describes each street as an
 * edge between its lower and its higher junction. Junctions are sorted along a Hilbert curve, so
 * that near ones tend to get near numbers, and streets by the numbers of their ends. NumberNetwork
 * checks all references first, then orders junctions, then streets, and each step rewrites the
 * numbers that point to what it moved. BanTurns and MakeNine supply networks to work with.
 */
#include "network/writer/numbering.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>
#include <utility>

namespace writer {

namespace {

/// Names an item as its line in the text of a town does.
[[noreturn]] void Refuse(const char* kind, int first, int second, const std::string& reason) {
    throw std::runtime_error(std::string(kind) + ' ' + std::to_string(first) + ' ' + std::to_string(second) +
                             ": " + reason);
}

void CheckNumbers(const char* kind, int first, int second, size_t count, const char* items) {
    // The sign is tested before the cast, which would turn a negative number into a huge one. With
    // 9 items, 0 to 8 pass.
    const auto isThere = [&](int number) { return number >= 0 && static_cast<size_t>(number) < count; };
    if (!isThere(first) || !isThere(second))
        Refuse(kind, first, second, "there are " + std::to_string(count) + ' ' + items + ", numbered from 0");
}

/// How far along the Hilbert curve a cell of a square of 2^16 by 2^16 cells lies.
uint64_t PlaceOnCurve(uint32_t x, uint32_t y) {
    // Each round takes one bit of x and y, from the highest down, to choose a quarter, and adds
    // the cells of the quarters that the curve passes before it. They are passed in the order
    // lower left, upper left, upper right, lower right, as numbered by the exclusive or. The cells
    // (0,0), (1,0), (1,1) and (0,1) get the places 0, 1, 2 and 3.
    uint64_t place = 0;
    for (uint32_t side = 1 << 15; side > 0; side /= 2) {
        const bool isRight = x & side;
        const bool isUpper = y & side;
        place += uint64_t{side} * side * ((isRight ? 3 : 0) ^ (isUpper ? 1 : 0));
        // The curve runs through the lower quarters turned.
        if (isUpper) continue;
        // Inverting mirrors the position within the quarter. It changes the higher bits as well,
        // but later rounds look only at lower ones.
        if (isRight) {
            x = ~x;
            y = ~y;
        }
        std::swap(x, y);
    }
    return place;
}

/// The numbers of items in the order of their keys.
template <class Key>
std::vector<int> OrderOf(const std::vector<Key>& keys) {
    std::vector<int> order(keys.size());
    std::iota(order.begin(), order.end(), 0);
    // Stable, so items with equal keys, such as parallel streets, keep their old order and the
    // numbering is reproducible.
    std::ranges::stable_sort(order, {}, [&](int item) { return keys[static_cast<size_t>(item)]; });
    return order;
}

/// Puts items in an order and answers the new number of each old one.
template <class Item>
std::vector<int> Reorder(std::vector<Item>& items, const std::vector<int>& order) {
    // The order lists old numbers by new place, and the result is its inverse: {2, 0, 1} gives {1,
    // 2, 0}. Each item must occur exactly once, since it is moved out.
    std::vector<Item> ordered;
    std::vector<int> numbers(items.size());
    for (const int item : order) {
        numbers[static_cast<size_t>(item)] = static_cast<int>(ordered.size());
        ordered.push_back(std::move(items[static_cast<size_t>(item)]));
    }
    items = std::move(ordered);
    return numbers;
}

void OrderJunctions(Network& network) {
    if (network.junctions.empty()) return;
    const auto [west, east] = std::ranges::minmax(network.junctions, {}, &LonLat::lon);
    const auto [south, north] = std::ranges::minmax(network.junctions, {}, &LonLat::lat);
    // One extent for both axes keeps the proportions of the map. The tiny minimum avoids a
    // division by zero when all junctions share one place. Cells run from 0 to 65535; a junction
    // halfway lands in 32767.
    const double extent = std::max({east.lon - west.lon, north.lat - south.lat, 1e-9});
    const auto cellOf = [&](double distance) { return static_cast<uint32_t>(distance / extent * 0xFFFF); };

    std::vector<uint64_t> places;
    for (const LonLat& junction : network.junctions)
        places.push_back(PlaceOnCurve(cellOf(junction.lon - west.lon), cellOf(junction.lat - south.lat)));
    const std::vector<int> numbers = Reorder(network.junctions, OrderOf(places));
    for (Street& street : network.streets) {
        street.from = numbers.at(static_cast<size_t>(street.from));
        street.to = numbers.at(static_cast<size_t>(street.to));
    }
}

// Needs the new junction numbers, so it must run after OrderJunctions. The smaller end leads the
// key, whichever way a street is drawn.
void OrderStreets(Network& network) {
    std::vector<std::pair<int, int>> ends;
    for (const Street& street : network.streets)
        ends.push_back(std::minmax(street.from, street.to));
    const std::vector<int> numbers = Reorder(network.streets, OrderOf(ends));
    for (TurnBan& ban : network.bans) {
        ban.fromStreet = numbers.at(static_cast<size_t>(ban.fromStreet));
        ban.toStreet = numbers.at(static_cast<size_t>(ban.toStreet));
    }
}

// Direction 0 runs from the lower to the higher junction. A one-way street from 5 to 4 becomes the
// edge 4, 5 with only open1; a two-way one gets open0 as well, but not drawn0.
Edge EdgeOf(const Street& street) {
    const auto [lower, upper] = std::minmax(street.from, street.to);
    const bool isDrawn0 = street.from <= street.to;
    const uint8_t drawn = isDrawn0 ? Edge::open0 | Edge::drawn0 : Edge::open1;
    const uint8_t opposite = isDrawn0 ? Edge::open1 : Edge::open0;
    Edge edge{static_cast<uint32_t>(lower), static_cast<uint32_t>(upper), drawn};
    if (!street.isOneWay) edge.code |= opposite;
    return edge;
}

}  // namespace

std::optional<uint32_t> NumberedNetwork::JunctionOf(const TurnBan& ban) const {
    const Edge& from = edges.at(static_cast<size_t>(ban.fromStreet));
    const Edge& to = edges.at(static_cast<size_t>(ban.toStreet));
    const bool atLower = from.lower == to.lower || from.lower == to.upper;
    const bool atUpper = from.upper == to.lower || from.upper == to.upper;
    // Streets that share both ends or neither have no single junction. For 1-4 and 4-7 only the
    // upper end matches, which gives 4. A loop has two equal ends, so both tests always agree, and
    // the next line decides for it.
    if (from.lower != from.upper && atLower == atUpper) return std::nullopt;
    if (!atLower && !atUpper) return std::nullopt;
    return atLower ? from.lower : from.upper;
}

NumberedNetwork NumberNetwork(Network network, const LayoutOptions& layout) {
    // Must come before the ordering, which uses these numbers as indexes.
    for (const Street& street : network.streets)
        CheckNumbers("street", street.from, street.to, network.junctions.size(), "junctions");
    const std::vector<TurnBan> bans = network.bans;  // by the numbers that their author knows
    for (const TurnBan& ban : bans)
        CheckNumbers("ban", ban.fromStreet, ban.toStreet, network.streets.size(), "streets");
    if (!layout.keepOrder) {
        OrderJunctions(network);
        OrderStreets(network);
    }
    NumberedNetwork numbered{std::move(network), layout, {}};
    for (const Street& street : numbered.network.streets) {
        Edge edge = EdgeOf(street);
        edge.block = numbered.BlockOf(edge.lower);
        numbered.edges.push_back(edge);
    }
    // JunctionOf reads the edges, so this waits until all are there. Bans are renumbered but never
    // moved, so index i means the same ban in both lists.
    for (size_t i = 0; i < bans.size(); ++i)
        if (!numbered.JunctionOf(numbered.network.bans[i]))
            Refuse("ban", bans[i].fromStreet, bans[i].toStreet,
                   "these streets do not meet at exactly one junction");
    return numbered;
}

void BanTurns(Network& network, int pairs, std::mt19937& random) {
    // Keeping the order makes the street numbers of the copy valid for the caller's network, too.
    // Pairs that do not meet at one junction are skipped, so fewer bans than `pairs` may result.
    // There must be a street to pick from.
    const NumberedNetwork streets = NumberNetwork(network, {.keepOrder = true});
    const auto pick = [&] { return static_cast<int>(random() % network.streets.size()); };
    for (int i = 0; i < pairs; ++i) {
        const TurnBan ban{pick(), pick()};
        if (streets.JunctionOf(ban)) network.bans.push_back(ban);
    }
}

Network MakeNine() {
    // A power of two, so the coordinates are exact in binary and can be compared for equality.
    constexpr double kCell = 1.0 / 128;
    Network nine;
    // Three rows of three, from south to north: junction 5 lies at column 2, row 1.
    for (int junction = 0; junction < 9; ++junction)
        nine.junctions.push_back({10 + junction % 3 * kCell, 50 + junction / 3 * kCell});
    const auto add = [&](int from, int to, const char* name, double kmh, bool isOneWay = false) {
        // The speed alone decides the class, so the streets with 100 are those that IsFast picks.
        const RoadClass roadClass = kmh == 100 ? RoadClass::major : RoadClass::street;
        nine.streets.push_back({from, to, {}, name, isOneWay, kmh, roadClass});
    };
    add(0, 1, "Low Street", 50);
    add(1, 2, "Low Street", 50);
    add(3, 4, "Mid Street", 50);
    add(5, 4, "Mid Street", 50);
    add(6, 7, "Ring Road", 100);
    add(7, 8, "Ring Road", 100);
    add(0, 3, "West Road", 100);
    add(3, 6, "West Road", 100);
    add(1, 4, "Centre Lane", 30, true);
    add(4, 7, "Centre Lane", 30);
    add(5, 2, "East Road", 100, true);
    add(5, 8, "East Road", 100);
    // Streets count in the order of the calls above: no turn from Low Street, 0 to 1, into Centre
    // Lane, 1 to 4.
    nine.bans = {{0, 8}};
    return nine;
}

}  // namespace writer
