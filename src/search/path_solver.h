#pragma once

#include <span>
#include <utility>

#include "framework/object/ui_context.h"
#include "network/source/data_source.h"
#include "search/wave_driver.h"

/// Finds the cheapest routes through stops.
///
/// What it reads of the network stays, and so does the memory of its searches. So one solver is kept for all
/// routes with the same settings, and made anew when values of edges change. Barriers may come and go.
class CPathSolver {
public:
    /// The network must outlive this.
    CPathSolver(CStreetsNetDataSourceI& network, SSearchSettings settings)
        : driver_(network, std::move(settings)) {}

    /// Empty when there is no way from one of the stops to the next. With a clock, on a route of one leg,
    /// edges cost what they do when they are driven. Throws CUserException when the host wants to stop,
    /// kXJOutOfMemory when it refuses an indicator of progress, and kXJMissing for fewer than two stops, a
    /// stop without a place, and a lowest level that lacks a weight.
    CResultPath Run(std::span<const SStopPosition> stops, CUIPacketType& context,
                    const MakeLegClock& makeClock = {});

private:
    CWaveDriver driver_;
};
