/*
 * Tells a search whether a step would complete a banned turn over several edges, and keeps apart
 * the ways that have begun one. The checks look up candidate turns in index_ by the edges at hand
 * and follow each along a wave's predecessors, past its start and on through the exits of the
 * levels below. SetOut and Extend look the other way: from the edges of a way they choose the
 * number under which it is labelled. Without an index, the checks find nothing.
 */
#include "search/waves/banned_turns.h"

#include <algorithm>
#include <array>

namespace {

using State = CCTBrowserI::State;

// A wave's past is read from its newest edge towards its start. For the forward wave that runs
// against the driving; for the backward wave, which sets out from the arrival, it runs with it.
TurnOrder GetOrder(const CSimpleWave& wave) {
    return wave.travel == Travel::forward ? TurnOrder::reversed : TurnOrder::driven;
}

bool HasDriven(CCTBrowserI turn, const CSimpleWave& wave, WayNumber way);

/// Whether it had driven the rest before it came up from the level below, by an exit there.
bool HasDrivenBelow(CCTBrowserI turn, const CSimpleWave& wave, uint32_t exitId) {
    // The id of a start is the index of an exit of the wave below, so those exits must keep their
    // places while this wave is in use.
    if (!wave.below || !turn.GoDown()) return false;
    const SLevelExit& exit = wave.below->exits[exitId];
    // An exit with a start was reached without a label of its own, so lowerWay says nothing and
    // the turn is followed from that start.
    return exit.start ? HasDrivenBelow(std::move(turn), *wave.below, *exit.start)
                      : HasDriven(std::move(turn), *wave.below, exit.lowerWay);
}

/// Whether a wave has driven the rest of a turn from a start on.
bool HasDrivenFrom(CCTBrowserI turn, const CSimpleWave& wave, const SWavePoint& start) {
    // A wave may start in the midst of an edge, hence the percent. The edges driven before follow,
    // the last one first, so that a turn begun ahead of the stop still counts.
    State state = turn.AdvanceTo(start.edge, start.percent);
    for (size_t i = 0; i < start.drivenBefore.size() && state == State::goesOn; ++i)
        state = turn.Advance(start.drivenBefore[i]);
    return state == State::complete ||
           (state == State::goesOn && HasDrivenBelow(std::move(turn), wave, start.id));
}

/// Whether a wave has driven the rest of a turn, up to the end of a way.
bool HasDriven(CCTBrowserI turn, const CSimpleWave& wave, WayNumber way) {
    for (; !wave.IsStart(way); way = wave.labels[way].predecessor) {
        const State state = turn.Advance(wave.ways.GetLastEdge(way));
        if (state != State::goesOn) return state == State::complete;
    }
    return HasDrivenFrom(std::move(turn), wave, wave.starts.at(way));
}

}  // namespace

// If the turn 4, 6, 9 is banned and a forward wave on 6 is to go on to 9, the turn is looked up by
// 6 and 9 and then followed back over 6 and 4. Had the wave come to 6 from 5, it would be free to
// go on.
bool CBannedTurns::DrivesOne(const CSimpleWave& wave, WayNumber way, uint32_t next, Time time) {
    if (!index_) return false;
    return std::ranges::any_of(
        index_->OpenCursor(wave.ways.GetLastEdge(way), GetOrder(wave)).GetBrowsers(next),
        [&](const CCTBrowserI& turn) { return IsBanned(turn, time) && HasDriven(turn, wave, way); });
}

bool CBannedTurns::DrivesOne(const CSimpleWave& wave, WayNumber way, const SWavePoint& place) {
    if (!index_) return false;
    const Time time = wave.GetTimeAfter(place.seconds);
    return std::ranges::any_of(
        index_->FindUpperTurns(place.edge, place.percent, GetOrder(wave)),
        [&](const CCTBrowserI& turn) { return IsBanned(turn, time) && HasDriven(turn, wave, way); });
}

bool CBannedTurns::DrivesOneFrom(const SWavePoint& place, const CSimpleWave& wave, uint32_t startId) {
    if (!index_) return false;
    const Time time = wave.GetTimeAfter(place.seconds);
    return std::ranges::any_of(
        index_->FindUpperTurns(place.edge, place.percent, GetOrder(wave)), [&](const CCTBrowserI& turn) {
            // There are no labels to walk here, so the turn must be complete already or have its
            // rest below the start.
            return IsBanned(turn, time) && (turn.IsComplete() || HasDrivenBelow(turn, wave, startId));
        });
}

bool CBannedTurns::DrivesOneAcross(const CSimpleWave& wave, WayNumber way, const CSimpleWave& partner,
                                   WayNumber partnerWay) {
    if (!index_) return false;
    // Only the forward wave knows the time.
    const Time time = wave.travel == Travel::forward ? wave.GetTimeAfter(wave.seconds[way])
                                                     : partner.GetTimeAfter(partner.seconds[partnerWay]);
    // DrivesOneInto seeks the far end of a turn only among the partner's ways on this level, but
    // follows the other end down to lower levels. So it is asked both ways round, and
    // DrivesOneThrough finds turns with both ends below.
    return DrivesOneInto(partner, partnerWay, wave, way, time) ||
           DrivesOneInto(wave, way, partner, partnerWay, time) ||
           (wave.travel == Travel::forward ? DrivesOneThrough(wave, way, partner, partnerWay, time)
                                           : DrivesOneThrough(partner, partnerWay, wave, way, time));
}

bool CBannedTurns::DrivesOneInto(const CSimpleWave& partner, WayNumber partnerWay, const CSimpleWave& wave,
                                 WayNumber way, Time time) {
    if (DrivesOne(wave, way, partner.ways.GetLastEdge(partnerWay), time)) return true;
    // Other turns end farther on, in the part of the partner.
    constexpr size_t kLongestTurn = 10;
    std::vector<uint32_t> driven;
    for (WayNumber last = partnerWay; !partner.IsStart(last) && driven.size() < kLongestTurn;) {
        driven.push_back(partner.ways.GetLastEdge(last));
        const WayNumber next = partner.labels[last].predecessor;
        // With C, D and E as the partner's edges from the meeting point on, the first round seeks
        // turns from C to E's predecessor D, the second those from D to E.
        for (CCTBrowserI& turn :
             index_->OpenCursor(driven.back(), GetOrder(wave)).GetBrowsers(partner.ways.GetLastEdge(next))) {
            State state = State::goesOn;
            for (auto back = driven.rbegin(); back != driven.rend() && state == State::goesOn; ++back)
                state = turn.Advance(*back);
            // A turn that is complete by now lies wholly in the partner's part and does not cross
            // the meeting point.
            if (state == State::goesOn && IsBanned(turn, time) && HasDriven(turn, wave, way)) return true;
        }
        last = next;
    }
    return false;
}

bool CBannedTurns::DrivesOneThrough(const CSimpleWave& forward, WayNumber way, const CSimpleWave& backward,
                                    WayNumber nextWay, Time time) {
    if (!forward.below) return false;
    const uint32_t edge = forward.ways.GetLastEdge(way);
    return std::ranges::any_of(index_->FindListedTurns(edge), [&](const CCTBrowserI& turn) {
        // Two copies start at the same edge and are followed apart, one back to the departure, the
        // other on to the arrival.
        CCTBrowserI before = turn;
        CCTBrowserI behind = turn;
        return IsBanned(turn, time) && before.StartAt(edge, TurnOrder::reversed) &&
               HasDriven(before, forward, way) && behind.StartAt(edge, TurnOrder::driven) &&
               behind.Advance(edge) == State::goesOn && HasDriven(behind, backward, nextWay);
    });
}

WayNumber CBannedTurns::SetOut(CSimpleWave& wave, const SWavePoint& start) {
    if (!index_) return CheapestWayOnto(start.edge);
    // Counted down from the highest number, 4294967295 for the first start, so that IsEdge can
    // tell it from an edge. It stands for whatever was driven before the start.
    const uint32_t before = ~static_cast<uint32_t>(wave.starts.size());  // no other start has it
    return Shorten(wave, {before, start.edge});
}

WayNumber CBannedTurns::Extend(CSimpleWave& wave, WayNumber way, uint32_t next) {
    const uint32_t last = wave.ways.GetLastEdge(way);
    // The common case: nothing begun before and nothing begun now, so no list of edges is needed.
    if (way == CheapestWayOnto(last) && !BeginsOne(wave, std::array{last, next}))
        return CheapestWayOnto(next);
    CTurnWays::Way edges = wave.ways.GetEdges(way);
    edges.push_back(next);
    return Shorten(wave, std::move(edges));
}

// Keeps the longest end of the way that still begins a banned turn. Of a, b, c it tries all three,
// then b, c; if neither begins one, c shares the label of the cheapest way onto it.
WayNumber CBannedTurns::Shorten(CSimpleWave& wave, CTurnWays::Way edges) {
    while (edges.size() > 1 && !BeginsOne(wave, edges))
        edges.erase(edges.begin());
    return edges.size() > 1 ? wave.ways.GetNumber(std::move(edges)) : CheapestWayOnto(edges.front());
}

// Needs at least two edges. Times are not asked, so ways stay apart even for turns that are banned
// only at other hours.
bool CBannedTurns::BeginsOne(const CSimpleWave& wave, std::span<const uint32_t> edges) {
    // The opposite of GetOrder, as the turn is followed onwards here, the way the wave grows.
    const TurnOrder order = wave.travel == Travel::forward ? TurnOrder::driven : TurnOrder::reversed;
    const bool isAtStart = !wave.ways.IsEdge(edges[0]);
    std::vector<CCTBrowserI> turns = isAtStart ? index_->FindListedTurns(edges[1])
                                               : index_->OpenCursor(edges[1], order).GetBrowsers(edges[0]);
    return std::ranges::any_of(turns, [&](CCTBrowserI& turn) {
        // A turn completed by these edges no longer counts as begun; it must go on beyond the last
        // one.
        return (!isAtStart || turn.StartAt(edges[1], order)) &&
               std::ranges::all_of(edges.subspan(1),
                                   [&](uint32_t edge) { return turn.Advance(edge) == State::goesOn; });
    });
}

bool CBannedTurns::DrivesOneBetween(const CSimpleWave& forward, const SWavePoint& departure,
                                    const CSimpleWave& backward, const SWavePoint& arrival) {
    if (!index_ || !forward.below) return false;
    const Time time = forward.GetTimeAfter(departure.seconds);
    return std::ranges::any_of(index_->FindListedTurns(departure.edge), [&](const CCTBrowserI& turn) {
        CCTBrowserI before = turn;
        CCTBrowserI behind = turn;
        // Neither place has a label yet, so both copies set out from the places themselves.
        return IsBanned(turn, time) && before.StartAt(departure.edge, TurnOrder::reversed) &&
               HasDrivenFrom(before, forward, departure) && behind.StartAt(arrival.edge, TurnOrder::driven) &&
               HasDrivenFrom(behind, backward, arrival);
    });
}

bool CBannedTurns::EndsWithOne(std::span<const SDrivenEdge> path) {
    if (!index_ || path.size() < 2) return false;
    const SDrivenEdge& last = path.back();
    const std::span<const SDrivenEdge> before = path.first(path.size() - 1);
    return std::ranges::any_of(
        index_->OpenCursor(before.back().edge, TurnOrder::reversed).GetBrowsers(last.edge),
        [&](CCTBrowserI& turn) {
            if (!IsBanned(turn, last.time)) return false;
            State state = State::goesOn;
            // Edges run out while the turn still goes on when the path began in its midst; then it
            // was not driven in full.
            for (auto driven = before.rbegin(); driven != before.rend() && state == State::goesOn; ++driven)
                state = turn.Advance(driven->edge);
            return state == State::complete;
        });
}
