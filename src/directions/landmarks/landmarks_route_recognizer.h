#pragma once

#include <memory>
#include <string>
#include <vector>

#include "directions/landmarks/landmark_recognizer.h"
#include "directions/phrases/token_factory.h"
#include "directions/settings/settings.h"

/// Finds the landmarks that a style asks for.
class CLandmarksRouteRecognizerI {
public:
    /// Finds none when the style or the network has no landmarks. The network must outlive this.
    /// kXJNotSupported for a source or a style that lacks what is needed.
    CLandmarksRouteRecognizerI(const std::vector<CDirConfigLandmarkRecognizerI>& configured,
                               const CDirectionsNetworkI& network, CLngTokenFactoryIm& phrases);

    /// Answers attached items for the items of a route, which are in its order. `names` receives the names
    /// that they refer to.
    std::vector<CRouteItemI> Recognize(const CPathI& path, const std::vector<CRouteItemI>& items,
                                       std::vector<std::u16string>& names) const;

private:
    std::vector<std::unique_ptr<CLandmarksRecognizerI>> recognizers_{};
};
