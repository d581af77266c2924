#include "search/waves/banned_turns.h"

#include <algorithm>

namespace {

using State = CCTBrowserI::State;

TurnOrder GetOrder(const CSimpleWave& wave) {
    return wave.travel == Travel::forward ? TurnOrder::reversed : TurnOrder::driven;
}

bool HasDriven(CCTBrowserI turn, const CSimpleWave& wave, uint32_t edge);

/// Whether it had driven the rest before it came up from the level below, by an exit there.
bool HasDrivenBelow(CCTBrowserI turn, const CSimpleWave& wave, uint32_t exitId) {
    if (!wave.below || !turn.GoDown()) return false;
    const SLevelExit& exit = wave.below->exits[exitId];
    return exit.start ? HasDrivenBelow(std::move(turn), *wave.below, *exit.start)
                      : HasDriven(std::move(turn), *wave.below, exit.lowerEdge);
}

/// Whether a wave has driven the rest of a turn from a start on.
bool HasDrivenFrom(CCTBrowserI turn, const CSimpleWave& wave, const SWavePoint& start) {
    State state = turn.AdvanceTo(start.edge, start.percent);
    for (size_t i = 0; i < start.drivenBefore.size() && state == State::goesOn; ++i)
        state = turn.Advance(start.drivenBefore[i]);
    return state == State::complete ||
           (state == State::goesOn && HasDrivenBelow(std::move(turn), wave, start.id));
}

/// Whether a wave has driven the rest of a turn, up to the end of an edge.
bool HasDriven(CCTBrowserI turn, const CSimpleWave& wave, uint32_t edge) {
    for (; !wave.HasStartOn(edge); edge = wave.labels[edge].predecessor)
        if (const State state = turn.Advance(edge); state != State::goesOn) return state == State::complete;
    return HasDrivenFrom(std::move(turn), wave, wave.GetStartOn(edge));
}

}  // namespace

bool CBannedTurns::DrivesOne(const CSimpleWave& wave, uint32_t edge, uint32_t next, Time time) {
    if (!index_) return false;
    turns_.clear();
    index_->OpenCursor(edge, GetOrder(wave)).GetBrowsers(next, turns_);
    return std::ranges::any_of(
        turns_, [&](const CCTBrowserI& turn) { return IsBanned(turn, time) && HasDriven(turn, wave, edge); });
}

bool CBannedTurns::DrivesOne(const CSimpleWave& wave, uint32_t edge, const SWavePoint& place) {
    if (!index_) return false;
    turns_.clear();
    index_->FindUpperTurns(place.edge, place.percent, GetOrder(wave), turns_);
    const Time time = wave.GetTimeAfter(place.seconds);
    return std::ranges::any_of(
        turns_, [&](const CCTBrowserI& turn) { return IsBanned(turn, time) && HasDriven(turn, wave, edge); });
}

bool CBannedTurns::DrivesOneFrom(const SWavePoint& place, const CSimpleWave& wave, uint32_t startId) {
    if (!index_) return false;
    turns_.clear();
    index_->FindUpperTurns(place.edge, place.percent, GetOrder(wave), turns_);
    const Time time = wave.GetTimeAfter(place.seconds);
    return std::ranges::any_of(turns_, [&](CCTBrowserI turn) {
        const bool isWithinEdge = turn.Advance(kNoTurnEdge) == State::complete;
        return IsBanned(turn, time) && (isWithinEdge || HasDrivenBelow(turn, wave, startId));
    });
}

bool CBannedTurns::DrivesOneAcross(const CSimpleWave& wave, uint32_t edge, const CSimpleWave& partner,
                                   uint32_t partnerEdge) {
    if (!index_) return false;
    // Only the forward wave knows the time.
    const Time time = wave.travel == Travel::forward ? wave.GetTimeAfter(wave.seconds[edge])
                                                     : partner.GetTimeAfter(partner.seconds[partnerEdge]);
    return DrivesOneInto(partner, partnerEdge, wave, edge, time) ||
           DrivesOneInto(wave, edge, partner, partnerEdge, time);
}

bool CBannedTurns::DrivesOneInto(const CSimpleWave& partner, uint32_t partnerEdge, const CSimpleWave& wave,
                                 uint32_t edge, Time time) {
    if (DrivesOne(wave, edge, partnerEdge, time)) return true;
    // Other turns end farther on, in the part of the partner.
    constexpr size_t kLongestTurn = 10;
    std::vector<uint32_t> driven;
    for (uint32_t last = partnerEdge; !partner.HasStartOn(last) && driven.size() < kLongestTurn;) {
        driven.push_back(last);
        const uint32_t next = partner.labels[last].predecessor;
        turns_.clear();
        index_->OpenCursor(last, GetOrder(wave)).GetBrowsers(next, turns_);
        for (CCTBrowserI& turn : turns_) {
            State state = State::goesOn;
            for (auto back = driven.rbegin(); back != driven.rend() && state == State::goesOn; ++back)
                state = turn.Advance(*back);
            if (state == State::goesOn && IsBanned(turn, time) && HasDriven(turn, wave, edge)) return true;
        }
        last = next;
    }
    return false;
}

bool CBannedTurns::DrivesOneBetween(const CSimpleWave& forward, const SWavePoint& departure,
                                    const CSimpleWave& backward, const SWavePoint& arrival) {
    if (!index_) return false;
    turns_.clear();
    index_->FindListedTurns(departure.edge, turns_);
    const Time time = forward.GetTimeAfter(departure.seconds);
    return std::ranges::any_of(turns_, [&](const CCTBrowserI& turn) {
        CCTBrowserI before = turn;
        CCTBrowserI behind = turn;
        return IsBanned(turn, time) && before.StartAt(departure.edge, TurnOrder::reversed) &&
               HasDrivenFrom(before, forward, departure) && behind.StartAt(arrival.edge, TurnOrder::driven) &&
               HasDrivenFrom(behind, backward, arrival);
    });
}

bool CBannedTurns::DrivesOne(std::span<const SDrivenEdge> path) {
    for (size_t count = 1; count <= path.size(); ++count)
        if (EndsWithOne(path.first(count))) return true;
    return false;
}

bool CBannedTurns::EndsWithOne(std::span<const SDrivenEdge> path) {
    if (!index_ || path.size() < 2) return false;
    const SDrivenEdge& last = path.back();
    const std::span<const SDrivenEdge> before = path.first(path.size() - 1);
    turns_.clear();
    index_->OpenCursor(before.back().edge, TurnOrder::reversed).GetBrowsers(last.edge, turns_);
    return std::ranges::any_of(turns_, [&](CCTBrowserI& turn) {
        if (!IsBanned(turn, last.time)) return false;
        State state = State::goesOn;
        for (auto driven = before.rbegin(); driven != before.rend() && state == State::goesOn; ++driven)
            state = turn.Advance(driven->edge);
        return state == State::complete;
    });
}
