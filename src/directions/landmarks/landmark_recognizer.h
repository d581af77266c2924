#pragma once

#include <memory>
#include <vector>

#include "directions/items/route_item.h"
#include "directions/landmarks/landmark_search.h"
#include "directions/phrases/token.h"

/// A route with the items for which landmarks are looked for.
struct SLandmarkRoute {
    const CPathI& path;
    const std::vector<CRouteItemI>& items;
    const std::vector<SPathPosition>& ends;  ///< of the items
    std::vector<std::u16string>& names;      ///< receives the names of landmarks from tables
};

/// Finds landmarks of one kind. They become attached items.
class CLandmarksRecognizerI {
public:
    virtual ~CLandmarksRecognizerI() = default;

    /// Adds the landmarks of an item, which must not be an attached one.
    virtual void Recognize(const SLandmarkRoute& route, size_t item, std::vector<CRouteItemI>& landmarks) = 0;
};

/// A source with the phrase that tells its landmarks.
struct SLandmarkTable {
    uint32_t number;  ///< of the first source with its features
    CLandmarkBrowser browser;
    CLngTokenPtr phrase;  ///< null without one
};

/// The landmark nearest to where a maneuver begins.
class CGuidanceLandmarksRecognizer final : public CLandmarksRecognizerI {
public:
    explicit CGuidanceLandmarksRecognizer(std::vector<SLandmarkTable> tables) : tables_(std::move(tables)) {}
    void Recognize(const SLandmarkRoute& route, size_t item, std::vector<CRouteItemI>& landmarks) override;

private:
    std::vector<SLandmarkTable> tables_;
};

/// The landmarks beside the road to the next item.
class CPassageLandmarksRecognizer final : public CLandmarksRecognizerI {
public:
    explicit CPassageLandmarksRecognizer(std::vector<SLandmarkTable> tables) : tables_(std::move(tables)) {}
    void Recognize(const SLandmarkRoute& route, size_t item, std::vector<CRouteItemI>& landmarks) override;

private:
    std::vector<SLandmarkTable> tables_;
};

/// The landmark that the network names for the road into a maneuver.
class CIndexGuidanceLandmarksRecognizer final : public CLandmarksRecognizerI {
public:
    /// kXJUnspecified for a network without landmarks.
    CIndexGuidanceLandmarksRecognizer(const CDirectionsNetworkI& network, CLngTokenPtr phrase);
    void Recognize(const SLandmarkRoute& route, size_t item, std::vector<CRouteItemI>& landmarks) override;

private:
    std::optional<uint32_t> FindElement(const SLandmarkRoute& route, size_t item) const;

    const CDirectionsNetworkI& network_;
    CLngTokenPtr phrase_;
    uint32_t name_;
    uint32_t prepositionIndex_;
};

/// The landmarks that the network names along the road to the next item.
class CIndexPassageLandmarksRecognizer final : public CLandmarksRecognizerI {
public:
    /// kXJUnspecified for a network without landmarks.
    CIndexPassageLandmarksRecognizer(const CDirectionsNetworkI& network, CLngTokenPtr phrase);
    void Recognize(const SLandmarkRoute& route, size_t item, std::vector<CRouteItemI>& landmarks) override;

private:
    const CDirectionsNetworkI& network_;
    CLngTokenPtr phrase_;
    uint32_t names_;
    uint32_t positions_;
};

/// Whether an item is a maneuver that landmarks can explain.
bool IsExplainedByLandmarks(const CRouteItemI& item);
CRouteItemI MakeLandmark(const SLandmarkRoute& route, ManeuverCode kind, SPathPosition position,
                         const CLngTokenPtr& phrase);
