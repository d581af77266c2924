/*
 * Builds a turn file for several levels from manoeuvres on the lowest one. The turns of each level
 * derive from those of the level below, and are sorted before anything is written, since sections
 * and the next level refer to a turn by its place in that order. All blocks are made in memory
 * first, because the directories in front of them hold absolute offsets. Edges are directed:
 * street 7 has the edges 14 and 15.
 */
#include "network/writer/turn_writer.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <tuple>
#include <utility>

#include "blockdb/storage/writer/number_writer.h"

namespace writer {

namespace {

// Marks an edge that a level does not have, a missing second edge, an untold lower turn and the
// start of an empty list.
constexpr uint32_t kNone = 0xFFFFFFFF;
constexpr double kUnitsPerPercent = 100000;

/// What a place in a manoeuvre is on some level: a part of a directed edge, in percent.
struct Place {
    // Stays kNone, with start and end at 0, where the level lacks the edge.
    uint32_t edge = kNone;
    double start = 0;
    double end = 0;
};

/// A manoeuvre on some level, as it is driven or from its end on.
struct Turn {
    // Reversal changes only the order of the places; their edges and percentages stay as they are
    // driven.
    bool isReversed = false;
    size_t source = 0;  ///< the turn that it is on the level below, or its manoeuvre on the lowest one
    // Must hold at least one place, since FirstEdge reads the front.
    std::vector<Place> places;

    uint32_t FirstEdge() const { return places.front().edge; }
    /// The places with which it begins that lie on one edge.
    size_t CountFirst() const {
        // Places on edges 4, 4, 9 give 2, and SecondEdge then reads 9 at index 2. If all lie on
        // one edge, the result is their number and SecondEdge answers kNone.
        const auto isElsewhere = [this](const Place& place) { return place.edge != FirstEdge(); };
        return static_cast<size_t>(std::ranges::find_if(places, isElsewhere) - places.begin());
    }
    uint32_t SecondEdge() const { return CountFirst() < places.size() ? places[CountFirst()].edge : kNone; }
};

// Each manoeuvre becomes two turns, as driven and reversed, which share its index as their source.
// An edge counts in full here, from 0 to 100 percent.
std::vector<Turn> MakeLowestLevel(const std::vector<Manoeuvre>& manoeuvres) {
    std::vector<Turn> turns;
    for (size_t i = 0; i < manoeuvres.size(); ++i)
        for (const bool isReversed : {false, true}) {
            Turn turn{isReversed, i, {}};
            for (const uint32_t edge : manoeuvres[i])
                turn.places.push_back({edge, 0, 100});
            if (isReversed) std::ranges::reverse(turn.places);
            turns.push_back(std::move(turn));
        }
    return turns;
}

/// Where the directed edges of a level lie along those of the next higher one.
std::map<uint32_t, Place> MapEdges(const LevelMap& map) {
    std::map<uint32_t, Place> places;
    for (uint32_t street = 0; street < map.streets.size(); ++street)
        for (const LevelMap::Piece& piece : map.streets[street]) {
            const double from = static_cast<double>(piece.from) / kPositionScale;
            const double to = static_cast<double>(piece.to) / kPositionScale;
            // The lower edge that runs along direction 0 of the upper street: piece street 7 gives
            // 14, or 15 if it runs the other way.
            const uint32_t along = 2 * piece.street + (piece.runsTheSameWay ? 0 : 1);
            places[along] = {2 * street, from, to};
            // Flipping the last bit gives the opposite edge, whose range counts from the other
            // end: 20 to 50 percent becomes 50 to 80.
            places[along ^ 1] = {2 * street + 1, 100 - to, 100 - from};
        }
    return places;
}

// Takes `lower` in its final order, since the index there becomes the source. The result still has
// to go through Order.
std::vector<Turn> MakeUpperLevel(const std::vector<Turn>& lower, const LevelMap& map) {
    const std::map<uint32_t, Place> upperPlaces = MapEdges(map);
    std::vector<Turn> turns;
    for (size_t i = 0; i < lower.size(); ++i) {
        Turn turn{lower[i].isReversed, i, {}};
        for (const Place& place : lower[i].places) {
            const auto found = upperPlaces.find(place.edge);
            // Added before the outcome of the search is looked at, so a missing edge leaves a gap
            // and the turn keeps its number of places.
            Place& upper = turn.places.emplace_back();
            if (found == upperPlaces.end()) continue;
            // Fits one range into another: the part from 50 to 100 percent of an edge that covers
            // 20 to 60 percent of the upper one has the factor 0.4, and so lies at 40 to 60.
            const double percent = (found->second.end - found->second.start) / 100;
            upper = {found->second.edge, found->second.start + percent * place.start,
                     found->second.start + percent * place.end};
        }
        // A turn with no place on this level is dropped, and with it from the levels above. The
        // numbers of a turn therefore differ between levels, and its source links them.
        if (std::ranges::any_of(turn.places, [](const Place& place) { return place.edge != kNone; }))
            turns.push_back(std::move(turn));
    }
    return turns;
}

/// Turns that begin alike get consecutive numbers, the longest first.
void Order(std::vector<Turn>& turns) {
    // The complement of the size falls as the size grows, which puts long turns first in an
    // ascending sort. Missing edges come last, as kNone is the largest number. Among equals the
    // order from before is kept.
    std::ranges::stable_sort(turns, {}, [](const Turn& turn) {
        return std::tuple(turn.isReversed, turn.FirstEdge(), turn.SecondEdge(), ~turn.places.size());
    });
}

uint32_t CodePosition(double percent) {
    // 37.5 percent becomes 3750000. Rounding makes 59.9999999 the same code as 60, where a plain
    // cast would fall one short.
    return static_cast<uint32_t>(std::lround(percent * kUnitsPerPercent));
}

/// Numbers of several columns and single bits, as they follow each other.
class Items {
public:
    // Items are gathered before any bit is written, because a NumberWriter takes its whole column
    // when it is made, and all heads precede the first item.
    void AddBit(bool bit) { items_.push_back({kBit, bit}); }
    /// Columns are numbered in the order of their heads.
    void Add(size_t column, size_t number) { items_.push_back({column, static_cast<uint32_t>(number)}); }

    // `columns` has to exceed each column number that was added. A column without numbers still
    // gets its writer and its head.
    BitWriter Write(size_t columns) const {
        std::vector<std::vector<uint64_t>> numbers(columns);
        for (const Item& item : items_)
            if (item.column != kBit) numbers[item.column].push_back(item.value);
        std::vector<NumberWriter> writers;
        for (const std::vector<uint64_t>& column : numbers)
            writers.emplace_back(column, NumberRule{.generation = Generation::first});

        BitWriter bits;
        for (NumberWriter& writer : writers)
            writer.WriteHead(bits);
        // Goes through the same items as the pass above, so each writer meets its numbers in the
        // order in which it was given them.
        for (const Item& item : items_)
            if (item.column == kBit)
                bits.WriteBit(item.value != 0);
            else
                writers[item.column].WriteNext(bits);
        return bits;
    }

private:
    // The largest size_t, which cannot be the index of a column.
    static constexpr size_t kBit = ~size_t{0};
    struct Item {
        size_t column;
        uint32_t value;
    };
    std::vector<Item> items_;
};

/// A block and what its entry in a directory says after its offset.
struct Block {
    BitWriter bits;
    std::vector<uint32_t> entry;
};
using Blocks = std::vector<Block>;

// The lowest level has two columns: number of places and edge. Higher ones have five: number of
// places, source, edge, start and end. The reversal bit precedes each turn.
Blocks WriteTurnBlocks(const std::vector<Turn>& turns, const TurnLayout& layout, bool isLowest) {
    Blocks blocks;
    // 2500 turns at 1000 to a block give blocks of 1000, 1000 and 500. The step must be above 0,
    // or the loop would not end.
    for (size_t first = 0; first < turns.size(); first += layout.turnsPerBlock) {
        const size_t end = std::min<size_t>(first + layout.turnsPerBlock, turns.size());
        Items items;
        size_t places = 0;
        for (size_t i = first; i < end; ++i) {
            items.AddBit(turns[i].isReversed);
            items.Add(0, turns[i].places.size());
            // The column stays even if the sources are withheld, so that the later columns keep
            // their numbers.
            if (!isLowest) items.Add(1, layout.hasLowerTurns ? turns[i].source : kNone);
            for (const Place& place : turns[i].places) {
                items.Add(isLowest ? 1 : 2, place.edge);
                // A gap is written as its edge alone. Whoever reads the places has to check for
                // kNone before expecting two positions.
                if (isLowest || place.edge == kNone) continue;
                items.Add(3, CodePosition(place.start));
                items.Add(4, CodePosition(place.end));
            }
            places += turns[i].places.size();
        }
        // The entry tells the number of turns, the number of their places and the first turn.
        blocks.push_back({items.Write(isLowest ? 2 : 5),
                          {static_cast<uint32_t>(end - first), static_cast<uint32_t>(places),
                           static_cast<uint32_t>(first)}});
    }
    return blocks;
}

/// The records of a section under their edges.
template <class Record>
using Records = std::multimap<uint32_t, Record>;

/// Records of one edge stay in one block. `write` is given those of a block and answers its bits; it may add
/// to its entry.
template <class Record, class Write>
Blocks WriteSection(const Records<Record>& records, uint32_t recordsPerBlock, Write write) {
    Blocks blocks;
    for (auto first = records.begin(); first != records.end();) {
        Records<Record> part;
        // Takes all records of an edge at once, so a block can exceed the limit: with a limit of
        // 3, edges with 2, 2 and 1 records give blocks of 4 and 1. The limit must be above 0, or
        // `part` would stay empty.
        while (first != records.end() && part.size() < recordsPerBlock) {
            const auto end = records.upper_bound(first->first);
            part.insert(first, end);
            first = end;
        }
        Block block{{}, {static_cast<uint32_t>(part.size())}};
        block.bits = write(part, block.entry);
        // Comes after `write`, so its additions stand between the count and the first and last
        // edge.
        block.entry.insert(block.entry.end(), {part.begin()->first, part.rbegin()->first});
        blocks.push_back(std::move(block));
    }
    return blocks;
}

/// Turns with consecutive numbers that begin with the same two edges.
struct Group {
    // Points into the sorted vector, which must not change while the groups are in use.
    const Turn* turn;
    uint32_t first;
    uint32_t count;
    // Whether each turn of the group has just two places.
    bool isSimple;
};

// Relies on Order having put turns with equal keys side by side. The groups are filed under the
// second edge, the one that is turned into.
Blocks WritePairs(const std::vector<Turn>& turns, uint32_t recordsPerBlock) {
    const auto key = [](const Turn& turn) {
        return std::tuple(turn.isReversed, turn.FirstEdge(), turn.SecondEdge());
    };
    Records<Group> groups;
    // A turn matches its own key, so `end` moves on by at least one. If turns 0 to 2 begin with
    // edges 4, 9 and turn 3 with 4, 11, the groups are 0 with count 3 and 3 with count 1.
    for (uint32_t first = 0, end = 0; first < turns.size(); first = end) {
        const Turn& turn = turns[first];
        bool isSimple = true;
        for (; end < turns.size() && key(turns[end]) == key(turn); ++end)
            isSimple &= turns[end].places.size() == 2;
        // No pair exists if a turn begins in a gap, has a gap after its first edge or stays on one
        // edge.
        if (turn.FirstEdge() != kNone && turn.SecondEdge() != kNone)
            groups.emplace(turn.SecondEdge(), Group{&turn, first, end - first, isSimple});
    }
    return WriteSection(groups, recordsPerBlock, [](const Records<Group>& part, std::vector<uint32_t>&) {
        Items items;
        for (const auto& [edge, group] : part) {
            // Both edges share column 0, the second before the first.
            items.Add(0, edge);
            items.Add(0, group.turn->FirstEdge());
            items.AddBit(group.turn->isReversed);
            items.AddBit(group.isSimple);
            items.Add(1, group.first);
            items.Add(2, group.count);
        }
        return items.Write(3);
    });
}

/// The turns that begin on an edge: those that lie within it, or the others.
Blocks WriteBeginnings(const std::vector<Turn>& turns, uint32_t recordsPerBlock, bool areWithin) {
    // The multimap keeps turns of one edge in the order of insertion, so their numbers rise.
    Records<uint32_t> records;
    for (uint32_t i = 0; i < turns.size(); ++i)
        if (turns[i].FirstEdge() != kNone && (turns[i].CountFirst() == turns[i].places.size()) == areWithin)
            records.emplace(turns[i].FirstEdge(), i);
    return WriteSection(records, recordsPerBlock, [&](const Records<uint32_t>& part, std::vector<uint32_t>&) {
        Items items;
        for (const auto& [edge, number] : part) {
            const Turn& turn = turns[number];
            const Place& first = turn.places.front();
            const Place& last = turn.places[turn.CountFirst() - 1];
            items.Add(0, edge);
            // First where the turn leaves off on the edge, then where it sets in. Places 10 to 30
            // and 30 to 45 give 45 and 10 as driven, but 10 and 45 reversed, as `first` and `last`
            // have then swapped.
            items.Add(1, CodePosition(turn.isReversed ? last.start : last.end));
            items.Add(1, CodePosition(turn.isReversed ? first.end : first.start));
            items.AddBit(turn.isReversed);
            items.Add(2, number);
            items.Add(3, 1);
        }
        return items.Write(4);
    });
}

/// Under each edge the turns in which it takes part, each in one of its two orders.
Blocks WriteLists(const std::vector<Turn>& turns, const TurnLayout& layout) {
    // A set lists a turn once under an edge even if several of its places lie there, and keeps the
    // numbers rising.
    std::map<uint32_t, std::set<uint32_t>> lists;
    // The mere access creates an empty list. The same edge numbers are used for every level.
    for (const uint32_t edge : layout.edgesWithoutTurns)
        lists[edge];
    for (uint32_t i = 0; i < turns.size(); ++i)
        for (const Place& place : turns[i].places)
            if (place.edge != kNone && !turns[i].isReversed) lists[place.edge].insert(i);
    return WriteSection(Records<std::set<uint32_t>>(lists.begin(), lists.end()), layout.recordsPerBlock,
                        [&](const Records<std::set<uint32_t>>& part, std::vector<uint32_t>& entry) {
                            std::vector<uint64_t> all;
                            Items items;
                            for (const auto& [edge, list] : part) {
                                // Counted up as it goes, because the extra column of long lists
                                // shifts those behind it by one.
                                size_t column = 0;
                                items.Add(column++, edge);
                                if (layout.hasLongLists) items.Add(column++, 7);
                                // The start is an index into the numbers of the whole block: lists
                                // of 3 and 2 turns start at 0 and 3.
                                items.Add(column++, list.empty() ? kNone : all.size());
                                items.Add(column++, list.size());
                                all.insert(all.end(), list.begin(), list.end());
                            }
                            BitWriter bits = items.Write(layout.hasLongLists ? 4 : 3);
                            NumberWriter column(all, {.generation = Generation::first});
                            WriteColumn(bits, column, all.size());
                            entry.push_back(static_cast<uint32_t>(all.size()));
                            return bits;
                        });
}

// Has to agree with what WriteDirectories writes: a word for the number of blocks, then for each
// block its offset and entry. Two blocks with entries of three words take 1 + 2 * 4 = 9 words, or
// 36 bytes.
uint32_t CountDirectoryBytes(const std::vector<Blocks>& directories) {
    size_t words = 0;
    for (const Blocks& blocks : directories) {
        ++words;
        for (const Block& block : blocks)
            words += 1 + block.entry.size();
    }
    return static_cast<uint32_t>(words * sizeof(uint32_t));
}

/// Appends the directories to `file` and the blocks that they lead to to `body`, which begins at `bodyStart`.
void WriteDirectories(const std::vector<Blocks>& directories, BitWriter& file, BitWriter& body,
                      uint32_t bodyStart) {
    for (const Blocks& blocks : directories) {
        file.WriteU32(static_cast<uint32_t>(blocks.size()));
        for (const Block& block : blocks) {
            // Read before the block is appended, so it is where the block begins. The padding
            // below keeps the next one at a whole word.
            file.WriteU32(bodyStart + body.GetByteCount());
            for (const uint32_t number : block.entry)
                file.WriteU32(number);
            body.Append(block.bits);
            body.PadToWord();
        }
    }
}

}  // namespace

// Each level adds four directories to the index: pairs, beginnings that leave their edge,
// beginnings within it, and lists. Two maps thus make three levels and twelve such directories.
std::vector<std::byte> WriteTurns(const std::vector<Manoeuvre>& manoeuvres, const std::vector<LevelMap>& maps,
                                  const TurnLayout& layout) {
    std::vector<Blocks> index;
    std::vector<Blocks> levels;
    std::vector<Turn> turns = MakeLowestLevel(manoeuvres);
    for (size_t level = 0; level <= maps.size(); ++level) {
        if (level > 0) turns = MakeUpperLevel(turns, maps[level - 1]);
        const bool isLowest = level == 0;
        Order(turns);
        levels.push_back(WriteTurnBlocks(turns, layout, isLowest));
        index.push_back(WritePairs(turns, layout.recordsPerBlock));
        // The lowest level gets empty directories, one word each, so that each level has the same
        // number of them.
        for (const bool areWithin : {false, true})
            index.push_back(isLowest ? Blocks() : WriteBeginnings(turns, layout.recordsPerBlock, areWithin));
        index.push_back(WriteLists(turns, layout));
    }

    // The five words of the header written below.
    constexpr uint32_t kIndexStart = 20;
    const uint32_t levelsStart = kIndexStart + CountDirectoryBytes(index);
    const uint32_t bodyStart = levelsStart + CountDirectoryBytes(levels);
    BitWriter file;
    for (const uint32_t number :
         {uint32_t{0x1234ABCD}, uint32_t{layout.hasLongLists ? 0x01000000u : 0x00070200u}, kIndexStart,
          levelsStart, static_cast<uint32_t>(levels.size())})
        file.WriteU32(number);
    BitWriter body;
    // The order follows levelsStart, which lies behind the index. Both calls share `body`, so the
    // blocks of the levels continue after those of the index.
    WriteDirectories(index, file, body, bodyStart);
    WriteDirectories(levels, file, body, bodyStart);
    file.Append(body);
    return file.GetBytes();
}

}  // namespace writer
