#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "network/source/data_source.h"
#include "routing/router/router_settings.h"
#include "tables/descriptors/network_descriptor.h"

/// A weight that hosts may name.
struct SRouterAttribute {
    std::u16string name;
    FieldUsage usage;  ///< a cost, a restriction, a limit or a descriptor
};

/// Sets what names weights of a router's network or depends on them.
class CRouterCosts {
public:
    /// Begins with what the dataset sets by default. Both must outlive this.
    CRouterCosts(CStreetsNetDataSourceI& network, SRouterSettings& settings);

    const std::vector<SRouterAttribute>& GetAttributes() const { return attributes_; }

    /// Length, Time or StaticTime. False when the network has no such cost.
    bool SetImpedance(std::u16string_view name);
    /// The travel times from which arrival times follow: those that are to be least, and for routes by length
    /// the ones that directions tell. Empty on a network without times.
    std::u16string_view GetTimeWeight() const;
    /// The travel times that directions tell: those at the speeds in force. Empty on a network without times.
    std::u16string_view GetToldTimeAttribute() const;

    /// False when the network has no such restriction, or when it needs a parameter and has none.
    bool AddRestriction(CRouterRestrictionI restriction);
    /// The weights that close edges to all drivers, whatever they drive.
    std::vector<std::u16string> GetClosingWeights() const;

    /// Sets the speed of a road group. False when there is no such group.
    bool SetSpeed(uint32_t group, float speed);
    /// Whether all speeds are those of the dataset.
    bool HasUsualSpeeds() const;

private:
    bool HasCost(std::u16string_view name) const;
    bool IsStaticTimeRight() const;

    CStreetsNetDataSourceI& network_;
    SRouterSettings& settings_;
    std::vector<SRouterAttribute> attributes_{};
};
