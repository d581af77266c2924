#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "projections/unit.h"

/// What counts of a projection text: a geographic system, and the projected one built on it, if any.
struct SPrjDescription {
    struct Unit {
        std::u16string name;
        double factor = 0.0;  ///< metres or radians
    };
    struct Projected {
        std::u16string projection;
        std::map<std::u16string, double> parameters;  ///< by names in lower case
        Unit unit;
    };

    std::u16string datum;
    std::u16string spheroid;
    double semiMajorAxis = 0.0;  ///< of the spheroid, in metres
    double primeMeridian = 0.0;  ///< degrees east of Greenwich
    Unit angularUnit;
    std::optional<Projected> projected;

    /// A projection parameter by its name in any letter case.
    std::optional<double> GetParameter(std::u16string_view parameter) const;
    /// The unit of the coordinates.
    SCSUnitInfo GetUnitInfo() const;
};

/// The text of a projection file. Throws CFileException for a file that cannot be read and CArchiveException
/// for one that is too long.
std::u16string ReadPrjFileText(std::u16string_view path);

/// Reads a projection file: one GEOGCS or PROJCS clause with its parts in their fixed order and nothing
/// between them; what follows is ignored. Throws kXJDataEnded for a text that ends too early, kXJUnexpected
/// for anything unexpected in it, and what ReadPrjFileText throws.
SPrjDescription ParsePrjText(std::u16string_view path);
