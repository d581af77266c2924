#pragma once

#include "search/level/search_level.h"
#include "search/waves/banned_turns.h"
#include "search/waves/simple_wave.h"

// A wave may go on in the next higher level wherever it comes onto an edge that is part of one there. While
// it stays on such edges it finds no more exits: a search above comes the same way.

/// Adds the exits that a wave found when it went on from an edge. False when there were none.
bool AddExits(CSearchLevel& level, const SWaveArrival& arrival, CBannedTurns& bannedTurns, CSimpleWave& wave);
/// Adds the place above of a start, if there is one.
void AddExitAtStart(CSearchLevel& level, const SWavePoint& start, CBannedTurns& bannedTurns,
                    CSimpleWave& wave);
