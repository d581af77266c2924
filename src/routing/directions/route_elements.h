#pragma once

#include <cstdint>

#include "directions/network/element_numbers.h"
#include "network/source/data_source.h"

/// Leads from the numbered elements of directions to the edges of a street network, and back.
class CRouteDSSourceConvertor {
public:
    /// The network must outlive this.
    explicit CRouteDSSourceConvertor(CStreetsNetDataSourceI& network) : network_(network) {}

    CStreetsNetDataSourceI& GetNetwork() const { return network_; }
    CNetworkIDConvertor& GetNumbers() { return numbers_; }
    const CNetworkIDConvertor& GetNumbers() const { return numbers_; }

    struct Edge {
        CNetworkLevelI& level;
        uint32_t number;
    };
    /// The whole edge on which a street runs.
    Edge GetEdge(uint32_t street) const;

    /// The part of a street of the next higher level that a whole street lies along.
    std::optional<SDirNetElement> FindUpperStreet(const SDirNetElement& street) const;

    uint32_t FindStreet(const Edge& edge);
    uint32_t FindJunction(const CNetworkLevelI& level, uint32_t junction);

private:
    CStreetsNetDataSourceI& network_;
    CNetworkIDConvertor numbers_{};
};
