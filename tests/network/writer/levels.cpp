/*
 * Derives a coarse network from a fine one and finds out how the two lie on each other.
 * RoadBuilder joins streets into long roads, and MakeUpperLevel gives the junctions that remain
 * new numbers. MapLevels then goes the other way: LineTracer cuts the line of an upper street into
 * lower streets, and SetPositions turns their lengths into shares. Levels are matched by exactly
 * equal coordinates and by street name, so an upper level must take over the points of the lower
 * one unchanged.
 */
#include "network/writer/levels.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <span>
#include <stdexcept>
#include <tuple>
#include <utility>

#include "network/writer/weights_writer.h"

namespace writer {

namespace {

using Place = std::pair<double, double>;
using Line = std::vector<Place>;

// A pair has the order that a map key needs, and compares coordinates exactly, without tolerance.
Place PlaceOf(LonLat point) {
    return {point.lon, point.lat};
}

/// A street as it is drawn.
Line LineOf(const Network& network, const Street& street) {
    Line line{PlaceOf(network.junctions[static_cast<size_t>(street.from)])};
    for (const LonLat point : street.via)
        line.push_back(PlaceOf(point));
    line.push_back(PlaceOf(network.junctions[static_cast<size_t>(street.to)]));
    return line;
}

// Leaves isOneWay alone, so a one-way street would then allow the wrong direction. Build checks
// for this, and Extend only meets one-way streets that already leave the end of the road.
void TurnRound(Street& street) {
    std::swap(street.from, street.to);
    std::ranges::reverse(street.via);
}

bool AreAlike(const Street& a, const Street& b) {
    const auto key = [](const Street& street) {
        return std::tie(street.name, street.isOneWay, street.kmh, street.roadClass);
    };
    return key(a) == key(b);
}

/// Joins some streets of a network to roads as long as possible.
class RoadBuilder {
public:
    // Unwanted streets count as used from the start and are not listed at their junctions. A side
    // street that is not wanted therefore does not keep a junction alive. A street that returns to
    // its own junction is listed there twice.
    RoadBuilder(const Network& network, bool (*isWanted)(const Street& street))
        : network_(network), streetsAt_(network.junctions.size()), isUsed_(network.streets.size()) {
        for (size_t i = 0; i < network.streets.size(); ++i) {
            const Street& street = network.streets[i];
            isUsed_[i] = !isWanted(street);
            if (isUsed_[i]) continue;
            for (const int junction : {street.from, street.to})
                streetsAt_.at(static_cast<size_t>(junction)).push_back(i);
        }
    }

    std::vector<Street> Build() {
        // The first pass starts roads only at a real end, so that none begins in its middle. What
        // is left then are closed rings, where every junction goes on; the second pass opens each
        // at the street it meets first.
        for (const bool isRing : {false, true})
            for (size_t i = 0; i < network_.streets.size(); ++i) {
                Street street = network_.streets[i];
                if (isUsed_[i]) continue;
                // Extend grows a road only at its `to` end, so a two-way street whose open end is
                // `to` is turned to start there.
                if (GoesOnAt(street.from) && !street.isOneWay && !GoesOnAt(street.to)) TurnRound(street);
                if (GoesOnAt(street.from) && !isRing) continue;
                isUsed_[i] = true;
                while (Extend(street)) {
                }
                roads_.push_back(std::move(street));
            }
        // Empties the builder, so Build can be called only once.
        return std::move(roads_);
    }

private:
    /// Whether a road only goes on at a junction.
    bool GoesOnAt(int junction) const {
        const std::vector<size_t>& streets = streetsAt_[static_cast<size_t>(junction)];
        // Exactly two street ends must meet, and they must belong to different streets, as a loop
        // fills both places by itself.
        if (streets.size() != 2 || streets[0] == streets[1]) return false;
        const Street& a = network_.streets[streets[0]];
        const Street& b = network_.streets[streets[1]];
        // One-way streets 1 to 2 and 3 to 2 both arrive at 2. Nobody can drive through there, so
        // the junction stays.
        const bool bothArriveOrLeave = (a.to == junction) == (b.to == junction);
        return AreAlike(a, b) && !(a.isOneWay && bothArriveOrLeave);
    }

    bool Extend(Street& road) {
        if (!GoesOnAt(road.to)) return false;
        // One of the two streets here is the end of the road itself and already used. If the other
        // is used too, the ring is closed and the road is finished.
        for (const size_t i : streetsAt_[static_cast<size_t>(road.to)]) {
            if (isUsed_[i]) continue;
            isUsed_[i] = true;
            Street next = network_.streets[i];
            if (next.from != road.to) TurnRound(next);
            // The swallowed junction stays as a point of the line. Without it, LineTracer would
            // not find the lower streets that end there.
            road.via.push_back(network_.junctions[static_cast<size_t>(road.to)]);
            road.via.insert(road.via.end(), next.via.begin(), next.via.end());
            road.to = next.to;
            return true;
        }
        return false;
    }

    const Network& network_;
    std::vector<std::vector<size_t>> streetsAt_;
    std::vector<bool> isUsed_;
    std::vector<Street> roads_;
};

/// Finds the streets of a level along which lines are drawn.
class LineTracer {
public:
    // Files each street twice, under the place at either end, with its line as seen from there.
    // Trace can then follow a street whichever way it was drawn. Edges and lengths are read by the
    // number of the street, and the level must outlive the tracer.
    explicit LineTracer(const NumberedNetwork& level)
        : level_(level), lengths_(MeasureStreets(level.network).front().numbers) {
        const std::vector<Street>& streets = level.network.streets;
        for (uint32_t i = 0; i < streets.size(); ++i) {
            Line line = LineOf(level.network, streets[i]);
            const bool isDrawn0 = level.edges[i].code & Edge::drawn0;
            leaving_[line.front()].push_back({i, isDrawn0, line});
            std::ranges::reverse(line);
            leaving_[line.front()].push_back({i, !isDrawn0, line});
        }
    }

    /// The pieces of a street that is drawn along a line. `runsTheSameWay` compares their direction 0 with
    /// the line.
    std::vector<LevelMap::Piece> Trace(std::span<const Place> line, const std::string& name) const {
        std::vector<LevelMap::Piece> pieces;
        while (line.size() > 1) {
            const Leaving& next = FindNext(line, name);
            pieces.push_back({next.street, next.isDirection0});
            // The last place of a piece is also the first of the next, so it stays: a line of 5
            // places minus a street of 3 leaves 3. When a single place is left, the line is used
            // up.
            line = line.subspan(next.line.size() - 1);
        }
        return pieces;
    }
    double GetLength(uint32_t street) const { return lengths_[street]; }

private:
    /// A street as it is driven from one of its ends.
    struct Leaving {
        uint32_t street;
        bool isDirection0;
        Line line;
    };

    // A street fits if its whole line is the beginning of what is left. The minimum keeps the cut
    // within the line, and a longer street then fails because the sizes differ. Of several that
    // fit, the first one filed wins.
    const Leaving& FindNext(std::span<const Place> line, const std::string& name) const {
        const auto found = leaving_.find(line.front());
        if (found != leaving_.end())
            for (const Leaving& leaving : found->second)
                if (level_.network.streets[leaving.street].name == name &&
                    std::ranges::equal(leaving.line, line.first(std::min(line.size(), leaving.line.size()))))
                    return leaving;
        throw std::runtime_error("no street of the lower level lies along " + name);
    }

    const NumberedNetwork& level_;
    std::vector<uint32_t> lengths_;
    std::map<Place, std::vector<Leaving>> leaving_;
};

/// Tells the pieces of a street how far along it they lie.
void SetPositions(std::vector<LevelMap::Piece>& pieces, const LineTracer& lower) {
    double length = 0;
    for (const LevelMap::Piece& piece : pieces)
        length += lower.GetLength(piece.street);
    double before = 0;
    const auto position = [&] {
        // Rounds the running sum, not each length, so pieces leave no gaps. Lengths 300 and 100
        // give 0 to 75000 and 75000 to 100000.
        return static_cast<uint32_t>(std::lround(before / length * 100 * kPositionScale));
    };
    for (LevelMap::Piece& piece : pieces) {
        piece.from = position();
        before += lower.GetLength(piece.street);
        piece.to = position();
    }
}

}  // namespace

bool IsFast(const Street& street) {
    return street.roadClass == RoadClass::highway || street.roadClass == RoadClass::major;
}

Network MakeUpperLevel(const Network& network, bool (*isWanted)(const Street& street)) {
    Network upper{.streets = RoadBuilder(network, isWanted).Build()};
    std::map<int, int> numbers;
    for (Street& street : upper.streets)
        for (int* junction : {&street.from, &street.to}) {
            // Numbers are given at first use: streets 8 to 3 and 3 to 5 make 8, 3 and 5 the
            // junctions 0, 1 and 2. Junctions that no road touches are dropped.
            const auto [found, isNew] = numbers.emplace(*junction, static_cast<int>(numbers.size()));
            if (isNew) upper.junctions.push_back(network.junctions[static_cast<size_t>(*junction)]);
            *junction = found->second;
        }
    return upper;
}

Network MakeUpperNine() {
    const Network nine = MakeNine();
    Network upper;
    for (const size_t junction : {0, 2, 5, 8, 6})
        upper.junctions.push_back(nine.junctions[junction]);
    const auto add = [&](int from, int to, const char* name, std::vector<LonLat> via, bool isOneWay = false) {
        upper.streets.push_back({from, to, std::move(via), name, isOneWay, 100, RoadClass::major});
    };
    // The ends are numbers of the upper level, but the points between are looked up by those of
    // MakeNine.
    add(0, 4, "West Road", {nine.junctions[3]});
    add(4, 3, "Ring Road", {nine.junctions[7]});
    add(2, 3, "East Road", {});
    add(2, 1, "East Road", {}, true);
    return upper;
}

LevelMap MapLevels(const NumberedNetwork& upper, const NumberedNetwork& lower) {
    LevelMap map;
    std::map<Place, uint32_t> lowerJunctions;
    for (uint32_t junction = 0; junction < lower.network.junctions.size(); ++junction)
        lowerJunctions.emplace(PlaceOf(lower.network.junctions[junction]), junction);
    // Throws std::out_of_range if no lower junction lies at exactly this place.
    for (const LonLat& junction : upper.network.junctions)
        map.junctions.push_back(lowerJunctions.at(PlaceOf(junction)));

    const LineTracer tracer(lower);
    for (size_t i = 0; i < upper.edges.size(); ++i) {
        const Street& street = upper.network.streets[i];
        Line line = LineOf(upper.network, street);
        // Pieces are listed along direction 0, so a street drawn against it is reversed before
        // tracing. Their positions then count from the right end, too.
        if ((upper.edges[i].code & Edge::drawn0) == 0) std::ranges::reverse(line);
        map.streets.push_back(tracer.Trace(line, street.name));
        SetPositions(map.streets.back(), tracer);
    }
    return map;
}

}  // namespace writer
