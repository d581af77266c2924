#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "network/maps/edge_mapper.h"
#include "network/maps/lower_level_maps.h"
#include "network/topology/topology.h"

/// For levels whose files map only junctions to the level below: finds what makes up an edge by walking there
/// from its one end to the other, along the edges that belong to it.
class CULEdgeMapperVrt final : public CULEdgeMapperI {
public:
    /// Answers the ends of an edge of the upper level.
    using EdgeJunctions = std::function<SEdgeJunctions(uint32_t edge)>;
    /// Answers to which edge of the upper level an edge of the lower one belongs.
    using MapToUpperLevel = std::function<std::optional<SEdgeStretch<double>>(uint32_t lowerEdge)>;

    /// The levels must outlive the mapper.
    CULEdgeMapperVrt(EdgeJunctions edgeJunctions, CJunctionMapManager& junctions, CTopoManager& lowerLevel,
                     MapToUpperLevel mapToUpperLevel)
        : edgeJunctions_(std::move(edgeJunctions)),
          junctions_(junctions),
          lowerLevel_(lowerLevel),
          mapToUpperLevel_(std::move(mapToUpperLevel)) {}

    void ReleaseCaches() override {}

private:
    /// Throws kXJNotSupported when the edges below do not lead from one end to the other.
    std::vector<SPiece> GetPieces(uint32_t edge, double to) override;
    /// The piece of an edge that leaves a junction, which then becomes the one at its other end.
    SPiece Follow(uint32_t edge, uint32_t& junction);

    EdgeJunctions edgeJunctions_;
    CJunctionMapManager& junctions_;
    CTopoManager& lowerLevel_;
    MapToUpperLevel mapToUpperLevel_;
};
