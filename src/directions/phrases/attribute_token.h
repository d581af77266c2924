#pragma once

#include <cstdint>
#include <optional>

#include "directions/network/directions_network.h"
#include "directions/phrases/token.h"

/// "NAME": the value that a street or a junction has for an attribute. Empty when the network lacks the
/// attribute.
class CLngTokenAttribute final : public CLngTokenI {
public:
    CLngTokenAttribute(CDirectionsNetworkI& network, std::optional<uint32_t> attribute)
        : network_(network), attribute_(attribute) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override;

private:
    CDirectionsNetworkI& network_;
    std::optional<uint32_t> attribute_;
};
