#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "network/source/data_source.h"
#include "search/search_settings.h"

/// A weight that hosts may name.
struct SRouterAttribute {
    std::u16string name;
    uint32_t usage;  ///< a number of FieldUsage
};

/// The weights of a network by which a router finds routes.
class CRouterCosts {
public:
    /// The network must outlive this.
    explicit CRouterCosts(CStreetsNetDataSourceI& network);

    const std::vector<SRouterAttribute>& GetAttributes() const { return attributes_; }

    /// What is to be least: Length, Time or StaticTime. Empty on a network without them.
    const std::u16string& GetImpedance() const { return impedance_; }
    /// False when the network has no such cost.
    bool SetImpedance(std::u16string_view name);
    /// The travel times from which arrival times follow: at the usual speeds, or at those that the host has
    /// set. Empty on a network without times.
    const std::u16string& GetTimeAttribute() const { return timeAttribute_; }
    /// The travel times that directions tell; empty for those that the dataset names.
    std::u16string_view GetToldTimeAttribute() const;

    const std::vector<CRouterRestrictionI>& GetRestrictions() const { return restrictions_; }
    /// False when the network has no such restriction, or when it needs a parameter and has none.
    bool AddRestriction(CRouterRestrictionI restriction);
    /// False when there is no restriction of this index.
    bool RemoveRestriction(size_t index);
    void RemoveAllRestrictions() { restrictions_.clear(); }
    /// Goes back to the restrictions that are on by default.
    void ResetRestrictions();

    /// The weights that close edges to all drivers, whatever they drive.
    std::vector<std::u16string> GetClosingWeights() const;

    /// Sets the speed of a road group. False when there is no such group.
    bool SetSpeed(uint32_t group, float speed);
    /// How often a speed has changed.
    uint32_t GetSpeedChanges() const { return speedChanges_; }

private:
    bool HasCost(std::u16string_view name) const;
    bool HasUsualSpeeds() const;
    void ChooseTimeAttribute();

    CStreetsNetDataSourceI& network_;
    std::vector<SRouterAttribute> attributes_{};
    std::u16string impedance_{};
    std::u16string timeAttribute_{};
    std::vector<CRouterRestrictionI> restrictions_{};
    uint32_t speedChanges_ = 0;
};
