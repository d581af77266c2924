#pragma once

#include <cstdint>
#include <vector>

#include "network/maps/edge_stretch.h"

/// A part of an edge of the level below that lies along an edge.
struct SLowerStretch : SEdgeStretch<double> {
    double upperTo = 0.0;  ///< where it ends, in percent of the edge that it lies along
};
/// In the order in which they are driven.
using CULEdgesCollectionI = std::vector<SLowerStretch>;

/// Knows which edges of the level below make up an edge.
class CULEdgeMapperI {
public:
    virtual ~CULEdgeMapperI() = default;

    /// What covers a directed edge between two positions in percent. A position where two edges meet belongs
    /// to the earlier one when the stretch ends there, and to the later one when it only starts there.
    /// kXJUnexpected for an edge that is not mapped, or unless 0 <= from <= to <= 100.
    CULEdgesCollectionI MapEdge(uint32_t edge, double from, double to);

    virtual void ReleaseCaches() = 0;

protected:
    /// An edge of the level below, and which part of the upper edge it covers.
    struct SPiece {
        uint32_t lowerEdge;
        double from;
        double to;
    };
    static bool ReachesTo(const SPiece& piece, double position);

private:
    /// The pieces of an edge as they are driven. Those behind `to` may be missing.
    virtual std::vector<SPiece> GetPieces(uint32_t edge, double to) = 0;
};
