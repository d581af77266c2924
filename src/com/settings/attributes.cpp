/*
 * Tells hosts which attributes the router's costs have and what one of them says of a single
 * street. ListAttributes turns the costs into a fixed list of name and type pairs. AttributeValue
 * runs its lookup inside the router's Use: it picks an open direction of the street, finds the
 * weight by name and reads the edge's value. Each failed check names the attribute in its
 * complaint.
 */
#include "com/settings/attributes.h"

#include <cmath>

#include "framework/object/error.h"

namespace com {

namespace {

KTAttributeType GetType(FieldUsage usage) {
    switch (usage) {
        case FieldUsage::restriction: return ktRestriction;
        case FieldUsage::descriptor: return ktDescriptor;
        case FieldUsage::restrictionMinAllowed: return ktMinAllowed;
        case FieldUsage::restrictionMaxAllowed: return ktMaxAllowed;
        case FieldUsage::cost:
        case FieldUsage::hierarchy:  // hosts see no weights of this one, nor of the next
        case FieldUsage::none: break;
    }
    // Cost is also the answer for hierarchy and for none.
    return ktCost;
}

}  // namespace

ComPtr<IKTNetAttributesCollection> ListAttributes(const CRouterCosts& costs) {
    std::vector<ComPtr<IKTNetAttribute>> attributes;
    for (const SRouterAttribute& attribute : costs.GetAttributes())
        attributes.emplace_back(Make<NetAttribute>(attribute.name, GetType(attribute.usage)));
    return Make<NetAttributesCollection>(std::move(attributes));
}

HRESULT NetAttributesAccess::AttributeValue(const char16_t* name, int32_t edgeID, VARIANT* value) {
    if (!value || !name) return E_POINTER;
    *value = {};
    // The type is set before the lookup, so a lookup that fails leaves a zero of type real8.
    value->type = VARIANT::real8;
    return router_->Use(*this, [&](CRouterI& router) {
        const auto require = [name](bool condition, std::u16string_view complaint) {
            Require(condition, kXJUnspecified, name, complaint);
        };
        CNetworkLevelI& level = router.GetNetwork().GetLevel(0);
        uint32_t edge = level.GetRecordEdge(static_cast<uint32_t>(edgeID), true);
        // The two directions of a street are edges that differ in the lowest bit, such as 6 and 7,
        // so this turns to the opposite one.
        if (!level.IsOpen(edge)) edge ^= 1;
        require(level.IsOpen(edge), u"The street is closed in both directions");
        const std::optional<uint32_t> weight = level.GetWeights().FindWeight(name);
        require(weight.has_value(), u"There is no such attribute");
        require(level.GetWeights().GetWeight(*weight).edge != nullptr, u"Streets do not have this attribute");
        const double found = level.GetEdgeValue(edge, *weight);
        // NaN reaches the host as 0. Other values are rounded to float precision first, so 0.1
        // arrives as about 0.100000001.
        value->real8Value = std::isnan(found) ? 0.0 : static_cast<float>(found);
        return S_OK;
    });
}

}  // namespace com
