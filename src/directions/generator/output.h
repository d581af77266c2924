#pragma once

#include <optional>
#include <string>
#include <vector>

#include "directions/generator/directions.h"
#include "directions/generator/item_texts.h"
#include "directions/network/road_group.h"
#include "framework/object/ui_context.h"

/// A route with all that is to be told of it.
struct SRouteContent {
    const CPathI& path;
    const STripPlanSettings& tripSettings;
    CTripPlan plan;
    std::vector<CRouteItemI> items{};  ///< in the order of the route
    std::vector<std::u16string> landmarkNames{};
};

/// Makes directions for hosts from the items of a route.
class CDirOutput {
public:
    /// What is handed in must outlive this. kXJNotSupported for a network without lengths or street names,
    /// and for a style without formats.
    CDirOutput(const STextSetup& setup, CLngTokenFactoryIm& phrases);

    CDirectionsI FillDirections(const SRouteContent& route, OutputMode mode, CGenericBrkI& breaker) const;

private:
    class Fill;

    const CDirectionsNetworkI& network_;
    DistanceUnit unit_;
    CItemTexts texts_;
    CRoadGroupHlp roads_;
    uint32_t length_;
    uint32_t name_;
    std::optional<uint32_t> time_;
    std::optional<uint32_t> shape_;
};
