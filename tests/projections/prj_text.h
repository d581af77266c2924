/*
 * Builds the text of a projection file from plain structs whose defaults form a complete
 * geographic system. PrjText nests the clauses from the inside out: PrjNumber formats the values,
 * PrjClause wraps them, and a projected system embeds the text of its base.
 */
#pragma once

#include <charconv>
#include <string>
#include <utility>
#include <vector>

// Writes projection texts for test datasets, clause by clause as dataset files have them.

struct PrjUnit {
    std::string name;
    double size;  ///< radians or metres
};

struct GeographicPrj {
    std::string name = "WGS84";
    std::string datum = "WGS84";
    std::string spheroid = "WGS84";
    double semiMajorAxis = 6378137.0;
    double inverseFlattening = 298.257223563;
    double primeMeridian = 0.0;
    PrjUnit unit = {"Degree", 0.0174532925199433};
};

struct ProjectedPrj {
    std::string name = "Map";
    GeographicPrj base;
    std::string projection;
    // A list and not a map, so that order and repeated names reach the text unchanged.
    std::vector<std::pair<std::string, double>> parameters;
    PrjUnit unit = {"Meter", 1.0};
};

// Gives the shortest digits that read back as the same double, and marks whole numbers as
// decimals: 6378137 becomes 6378137.0, while 100000 is written as 1e+05 and stays so.
inline std::string PrjNumber(double value) {
    char buffer[32];
    std::string text(buffer, std::to_chars(buffer, buffer + sizeof buffer, value).ptr);
    if (text.find_first_of(".e") == text.npos) text += ".0";
    return text;
}

// Without a rest there is no comma either, as in PROJECTION["Albers"]. Names are not escaped.
inline std::string PrjClause(const std::string& keyword, const std::string& name,
                             const std::string& rest = {}) {
    return keyword + "[\"" + name + "\"" + (rest.empty() ? "" : "," + rest) + "]";
}

inline std::string PrjText(const GeographicPrj& system) {
    const std::string spheroid =
        PrjClause("SPHEROID", system.spheroid,
                  PrjNumber(system.semiMajorAxis) + "," + PrjNumber(system.inverseFlattening));
    return PrjClause("GEOGCS", system.name,
                     PrjClause("DATUM", system.datum, spheroid) + "," +
                         PrjClause("PRIMEM", "Greenwich", PrjNumber(system.primeMeridian)) + "," +
                         PrjClause("UNIT", system.unit.name, PrjNumber(system.unit.size)));
}

inline std::string PrjText(const ProjectedPrj& system) {
    std::string parts = PrjText(system.base) + "," + PrjClause("PROJECTION", system.projection) + ",";
    for (const auto& [name, value] : system.parameters)
        parts += PrjClause("PARAMETER", name, PrjNumber(value)) + ",";
    return PrjClause("PROJCS", system.name,
                     parts + PrjClause("UNIT", system.unit.name, PrjNumber(system.unit.size)));
}
