#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "directions/path/path_position.h"
#include "framework/util/geo_extent.h"

// A solved route as directions see it.

/// What a route meets in the network: a street or a part of one, driven in one direction, or a junction.
struct SDirNetElement {
    enum class Kind : uint8_t { street, junction };

    Kind kind = Kind::street;
    bool isAlong = true;  ///< driven as the street's record stores it
    uint32_t level = 0;
    uint32_t number = 0;  ///< the street's record in the table of its level, or the junction
    double from = 0.0;    ///< in fractions of the street's length, as it is driven
    double to = 1.0;

    friend bool operator==(const SDirNetElement&, const SDirNetElement&) = default;

    bool IsSameStreet(const SDirNetElement& other) const {
        return kind == other.kind && level == other.level && number == other.number;
    }
};

/// A part of a street that the route drives.
struct CPathElementI {
    // In fractions of the street's length as its record stores it: `from` is greater when the street is
    // driven the other way.
    double GetFromPosition() const { return street.isAlong ? street.from : 1.0 - street.from; }
    double GetToPosition() const { return street.isAlong ? street.to : 1.0 - street.to; }

    SDirNetElement street;
    uint32_t leg = 0;                  ///< 0 from the first stop to the second
    std::optional<double> time{};      ///< when the driver comes there: local, in days of CMyDateTime
    std::optional<double> utcShift{};  ///< the local time less UTC, in days
    std::optional<double> seconds{};   ///< for driving it, if other than the usual ones
};

/// Where a route stops.
struct CDirStopI {
    /// The side of the street on which it lies, seen by the driver who comes there.
    enum class Side : uint32_t { none = 0, right = 1, left = 2 };
    struct TimeWindow {
        double from;  ///< in days of CMyDateTime, as all times
        double to;
    };

    /// How long the driver is there.
    double GetFullSeconds() const { return staySeconds + waitSeconds; }

    std::u16string name{};
    double staySeconds = 0.0;
    double waitSeconds = 0.0;
    double violationSeconds = 0.0;  ///< how much too late the driver is
    std::optional<TimeWindow> window{};
    std::optional<double> fixedTime{};  ///< when the route starts there, local
    double miles = 0.0;                 ///< that the stop adds to the route
    std::optional<SGeoPoint> location{};
    Side side = Side::none;
    std::optional<double> utcShift = 0.0;  ///< the local time less UTC, in days
};

struct CUndividedPath;

struct CPathI {
    uint32_t GetElementCount() const { return static_cast<uint32_t>(elements.size()); }

    std::vector<CPathElementI> elements{};
    std::vector<CDirStopI> stops{};  ///< one more than there are legs
    /// Null unless streets of upper levels were taken apart into the elements.
    std::shared_ptr<const CUndividedPath> undivided{};
};

/// A path before its streets of upper levels were divided into those of the lowest one. Tables may name
/// streets of upper levels.
struct CUndividedPath {
    /// Which part of an element of this path an element of the divided one covers, in fractions of what is
    /// driven.
    struct Part {
        uint32_t element;
        double from;
        double to;
    };

    /// A place of this path on the divided one.
    SPathPosition FindDivided(const SPathPosition& place) const;
    /// The element of this path that ends with an element of the divided one; none if it goes on there.
    std::optional<uint32_t> FindEnding(uint32_t dividedElement) const;

    CPathI path;
    std::vector<Part> parts;  ///< of all elements of the divided path
};
