#pragma once

#include <optional>

#include "directions/network/directions_network.h"

/// Reads the directions in which elements of a network leave their ends, in degrees.
class CElementAzimuths {
public:
    /// The network must outlive this.
    explicit CElementAzimuths(const CDirectionsNetworkI& network);

    /// The turn from the end of an element into the start of another one, which need not follow it on the
    /// route. None without azimuths.
    std::optional<double> GetTurnBetween(uint32_t before, uint32_t after) const;
    /// The direction from its end back into an element.
    std::optional<double> GetToAzimuth(uint32_t element) const { return GetAzimuth(element, toAzimuth_); }
    std::optional<double> GetFromAzimuth(uint32_t element) const { return GetAzimuth(element, fromAzimuth_); }

private:
    std::optional<double> GetAzimuth(uint32_t element, std::optional<uint32_t> attribute) const;

    const CDirectionsNetworkI& network_;
    std::optional<uint32_t> fromAzimuth_;
    std::optional<uint32_t> toAzimuth_;
};

/// Reads all angles that elements of a route have as attributes, in degrees.
class CTurnAngleCalc : public CElementAzimuths {
public:
    /// CNotSupportedException for a network without turn angles or shapes, which must outlive this.
    explicit CTurnAngleCalc(const CDirectionsNetworkI& network);

    bool HasCurveAngles() const { return curve_.has_value(); }
    /// Adds to `turned` the turn into an element and how much the element itself bends, without fractions of
    /// degrees.
    int32_t AccumulateTurn(int32_t turned, uint32_t element) const;
    /// How much an element itself bends.
    double GetCurveAngle(uint32_t element) const;
    /// The direction of the route at the start of an element, measured over the next `miles`.
    std::optional<double> GetShapeAzimuth(uint32_t element, const CPathI& path, double miles) const;

private:
    const CDirectionsNetworkI& network_;
    uint32_t turn_;
    uint32_t shape_;
    std::optional<uint32_t> curve_;
};
