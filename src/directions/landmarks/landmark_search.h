#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "directions/landmarks/landmark_source.h"
#include "directions/network/directions_network.h"
#include "directions/path/path_position.h"

/// A part of a route beside which landmarks may lie.
struct SRoutePiece {
    uint32_t element;
    CDirShapeI line;
    double from;  ///< in fractions of the element
    double to;
};

struct SLandmarkMatch {
    uint32_t feature;  ///< its record
    std::u16string name;
    SGeoPoint point;
    size_t piece;    ///< the nearest one
    size_t segment;  ///< of its line
    SGeoPoint foot;  ///< the nearest point there
    double miles;    ///< between the landmark and its foot
};

/// Finds the features of a source that lie near a route.
class CLandmarkBrowser {
public:
    /// The network must outlive this. CNotSupportedException when the source or the network lacks what is
    /// needed.
    CLandmarkBrowser(const CLandmarkSourceI& source, double miles, const CDirectionsNetworkI& network);

    /// The pieces between two places.
    std::vector<SRoutePiece> BuildRoutePieces(SPathPosition start, SPathPosition end) const;
    /// kXJUnspecified for features that cannot be read.
    std::vector<SLandmarkMatch> Find(std::span<const SRoutePiece> pieces) const;

    const CDirectionsNetworkI& GetNetwork() const { return network_; }
    uint32_t GetShapeAttribute() const { return shape_; }
    double GetMiles() const { return miles_; }

private:
    void FindIn(const SGeoExtent& rectangle, std::span<const SRoutePiece> pieces,
                std::vector<SLandmarkMatch>& matches) const;
    std::optional<SLandmarkMatch> Match(SGeoPoint point, std::optional<int32_t> level,
                                        std::span<const SRoutePiece> pieces) const;

    CMyUnkPtr<CCommonDatabaseI> features_;
    double miles_;
    const CDirectionsNetworkI& network_;
    uint32_t shape_;
    std::optional<uint32_t> level_{};  ///< an attribute; only where features have levels too
    std::vector<uint32_t> fields_{};   ///< shape, name, and level where it counts
};
