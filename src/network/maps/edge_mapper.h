#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <span>
#include <vector>

#include "network/maps/edge_stretch.h"

/// A part of an edge of the level below that lies along an edge.
struct SLowerStretch : SEdgeStretch<double> {
    double upperTo = 0.0;  ///< where it ends, in percent of the edge that it lies along
};
/// In the order in which they are driven.
using CULEdgesCollectionI = std::vector<SLowerStretch>;

/// A part of an edge that something covers, in percent of its length as it is driven.
struct SCoveredPart {
    double from;
    double to;

    /// A stretch that covers less of a part than this, in percent, only touches it. Searches find places on
    /// higher levels in single precision, step by step.
    static constexpr double kTouch = 0.0001;

    bool ReachesTo(double place) const { return to >= place - kTouch; }
    /// Where a place of the edge lies on the part, in percent of the part.
    double Locate(double place) const {
        if (place <= from + kTouch) return 0.0;
        if (place >= to - kTouch) return 100.0;
        return (place - from) / (to - from) * 100;
    }
};

/// The parts that lie on a stretch, of all that make up an edge one after the other. A place where two parts
/// meet belongs to the earlier one when the stretch ends there, and to the later one when it only starts
/// there. Parts at the ends of the edge may be too short to be told apart from these, and still belong to it.
template <std::derived_from<SCoveredPart> Part>
std::span<const Part> FindPartsOnStretch(std::span<const Part> parts, double from, double to) {
    const auto begin = parts.begin();
    const auto end = parts.end() - 1;
    const auto last =
        to == 100 ? end : std::find_if(begin, end, [to](const Part& part) { return part.ReachesTo(to); });
    const auto first = from == 0 ? begin : std::find_if(begin, last, [from](const Part& part) {
        return part.to > from + Part::kTouch;
    });
    return {first, last + 1};
}

/// Knows which edges of the level below make up an edge.
class CULEdgeMapperI {
public:
    virtual ~CULEdgeMapperI() = default;

    /// The edges below along a directed edge between two positions in percent, see FindPartsOnStretch.
    /// kXJUnexpected for an edge that is not mapped, or unless 0 <= from <= to <= 100.
    CULEdgesCollectionI MapEdge(uint32_t edge, double from, double to);

    virtual void ReleaseCaches() = 0;

protected:
    /// An edge of the level below, and which part of the upper edge it covers.
    struct SPiece : SCoveredPart {
        uint32_t lowerEdge;
    };

private:
    /// The pieces of an edge as they are driven. Those behind `to` may be missing.
    virtual std::vector<SPiece> GetPieces(uint32_t edge, double to) = 0;
};
