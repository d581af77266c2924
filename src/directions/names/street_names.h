#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "directions/names/road_name.h"
#include "directions/network/network_attributes.h"
#include "directions/settings/settings.h"

/// The names of streets along a route, in slots. A road that goes on keeps its name in the same slot,
/// whatever the order of the names in its records.
class CDataNameGen {
public:
    /// `lengths` may be null. CNotSupportedException when the style asks for fewer than two names, or for
    /// unnamed stretches to be fixed without knowing their lengths.
    CDataNameGen(const CDirConfigNetworkI& settings, const SAttributeSources& sources,
                 std::shared_ptr<CAttributeEvalI> lengths);

    /// Adds the attributes that give the names.
    static void AddAttributes(const std::shared_ptr<CDataNameGen>& names, CNetworkAttributeColl& attributes);

    std::u16string_view GetValue(uint32_t element, size_t attribute);
    void Bind(const CPathI& path);
    void Reset();

private:
    class Attribute;
    /// The names of an element, one for each slot.
    using Slots = std::vector<std::optional<CRoadNameI>>;

    Slots ReadNames(uint32_t element);
    void ComputePath();
    void FixLeg(uint32_t first, uint32_t end);
    void AlignForward(std::vector<Slots>& elements) const;
    void AlignBackward(std::vector<Slots>& elements) const;
    void Write(uint32_t element, Slots names);

    size_t slots_ = 0;                        ///< names that a street can have
    std::vector<double> fixSensitivities_{};  ///< of the style's plug-ins that fix unnamed stretches
    CNamesCache texts_{};
    std::vector<CNamesListReader> readers_{};  ///< by level
    const CNetworkIDConvertor& elements_;
    std::shared_ptr<CAttributeEvalI> lengths_;  ///< of elements, in miles

    std::span<const CPathElementI> path_{};
    std::vector<std::u16string_view> values_{};  ///< by element and attribute
    std::vector<bool> areKnown_{};               ///< by element
};
