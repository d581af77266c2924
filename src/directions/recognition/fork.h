#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/settings/vocabulary.h"

/// Judges which branch a route takes where its road forks.
class CForkRecognize {
public:
    /// The network must outlive this.
    CForkRecognize(CDirectionsNetworkI& network, const std::vector<CNameFields>& names);
    ~CForkRecognize();

    /// None when the road does not fork between two elements of the network that follow each other.
    std::optional<ForkSide> Recognize(uint32_t before, uint32_t after);

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};
