#pragma once

#include <cstdint>
#include <optional>

#include "directions/network/directions_network.h"
#include "directions/phrases/token.h"

/// "NAME": what the network tells of a street or a junction under a name. Empty without an attribute.
class CLngTokenAttribute final : public CLngTokenI {
public:
    CLngTokenAttribute(CDirectionsNetworkI& network, std::optional<uint32_t> attribute)
        : network_(network), attribute_(attribute) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override;

private:
    CDirectionsNetworkI& network_;
    std::optional<uint32_t> attribute_;
};
