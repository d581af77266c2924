#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "directions/network/directions_network.h"
#include "directions/phrases/token.h"

/// "NAME": what the network tells of a street or a junction under a name. Empty when it does not know the
/// name.
class CLngTokenAttribute final : public CLngTokenI {
public:
    CLngTokenAttribute(std::u16string_view name, CDirectionsNetworkI& network)
        : network_(network), attribute_(network.FindAttribute(name)) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override;

private:
    CDirectionsNetworkI& network_;
    std::optional<uint32_t> attribute_;
};
