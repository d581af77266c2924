#pragma once

#include <array>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "directions/network/computed_numbers.h"
#include "directions/network/dir_setup.h"
#include "directions/network/directions_network.h"
#include "routing/costs/road_groups.h"
#include "routing/directions/route_elements.h"

/// The street network of a dataset as directions see it.
class CRouteDSNetwork final : public CDirectionsNetworkI {
public:
    /// What is handed in must outlive this.
    CRouteDSNetwork(CStreetsNetDataSourceI& network, CNetworkRoadGroupCalcI& roadGroups,
                    CDirSetupLocaleIm setup);
    CRouteDSNetwork(const CRouteDSNetwork&) = delete;
    CRouteDSNetwork& operator=(const CRouteDSNetwork&) = delete;

    /// Sets the weight from which TIME is read after the next SetConfiguration, in place of the one that the
    /// dataset names. False when it was the same before.
    bool SetTimeWeight(std::u16string_view name) {
        return name != std::exchange(timeWeight_, std::u16string(name));
    }
    /// Streets that one of these weights closes are not open to drivers. Weights of turns do not matter.
    void SetRestrictions(const std::vector<std::u16string>& weights);
    /// Those for the locale of the last SetConfiguration.
    const CDataSourceCollection& GetDataSources() const { return setup_.sources; }

    void SetConfiguration(const CDirConfigNetworkI& settings, const CDirLocaleI& locale) override;
    void SetPath(const CPathI& path) override;
    void Reset() override;

    SDirNetElement GetElement(uint32_t element) const override {
        return elements_.GetNumbers().GetElement(element);
    }
    bool HasValues(uint32_t element) const override {
        const CNetworkIDConvertor& numbers = elements_.GetNumbers();
        return element < numbers.GetCount() &&
               numbers.GetElement(element).kind == SDirNetElement::Kind::street;
    }
    SEnds GetEdgeJunctions(uint32_t element) override;
    std::span<const SAdjacent> GetAdjacentElements(uint32_t element, bool atEnd, bool onlyOpen) override;
    const CPrjDistance& GetDistance() const override { return elements_.GetNetwork().GetDataset().distance; }
    const CPrjDistance& GetLineMeasure() const override {
        return elements_.GetNetwork().GetDataset().lineMeasure;
    }
    const CNetworkAttributeColl& GetAttributes() const override { return attributes_; }

private:
    using Edge = CRouteDSSourceConvertor::Edge;

    bool IsRestricted(const Edge& edge) const;
    std::vector<SAdjacent> ReadAdjacentElements(uint32_t element, bool atEnd, bool onlyOpen);
    void ForgetAdjacentElements();

    CRouteDSSourceConvertor elements_;
    CNetworkAttributeColl sourceAttributes_;
    CDirSetupLocaleIm setups_;
    CDirSetupI setup_{};  ///< for the present locale
    std::u16string timeWeight_{};
    std::vector<std::vector<uint32_t>> restrictions_{};  ///< weights of each level
    CNetworkAttributeColl attributes_{};
    /// Kept, as it is asked often which streets meet at a junction. By the end of the element, and by whether
    /// only open streets count.
    std::array<std::array<CCachedValues<std::vector<SAdjacent>>, 2>, 2> adjacent_{};
};
