/*
 * Finds units of measure in one fixed table by code, by name or by size. Linear units come first,
 * with factors in metres; from code 32000 on they are angular, with factors in radians. Searches
 * by name and by size take only the code from the row they find and leave the rest to the
 * constructor of SUnitInfo, which copies code and factor.
 */
#include "projections/unit.h"

#include <cmath>

#include "projections/find_row.h"

namespace {

// The codes of metre, US survey mile, radian and degree must agree with the constants in the
// header, and linear units must stay below kRadian, because IsAngularUnit looks at nothing but the
// code. Row order counts where factors are equal: Grad and Gon have the same one, so FindByFactor
// answers Grad for both.
constexpr SUnitRow kUnits[] = {
    {0, u"Meter", u"metre", 1.0},
    {1, u"Foot", u"foot", 0.3048},
    {2, u"Foot_US", u"US survey foot", 0.304800609601219},
    {3, u"Foot_Clarke", u"Clarke's foot", 0.304797265},
    {4, u"Fathom", u"fathom", 1.8288},
    {5, u"Nautical_Mile", u"nautical mile", 1852.0},
    {6, u"Meter_German", u"German legal metre", 1.0000135965},
    {7, u"Chain_US", u"US survey chain", 20.1168402336805},
    {8, u"Link_US", u"US survey link", 0.201168402336805},
    {9, u"Mile_US", u"US survey mile", 1609.34721869444},
    {10, u"Kilometer", u"kilometre", 1000.0},
    {11, u"Yard_Clarke", u"Clarke's yard", 0.914391795},
    {12, u"Chain_Clarke", u"Clarke's chain", 20.11661949},
    {13, u"Link_Clarke", u"Clarke's link", 0.2011661949},
    {14, u"Yard_Sears", u"British yard (Sears 1922)", 0.914398414616029},
    {15, u"Foot_Sears", u"British foot (Sears 1922)", 0.304799471538676},
    {16, u"Chain_Sears", u"British chain (Sears 1922)", 20.1167651215526},
    {17, u"Link_Sears", u"British link (Sears 1922)", 0.201167651215526},
    {18, u"Yard_Benoit_1895_A", u"British yard (Benoit 1895 A)", 0.9143992},
    {19, u"Foot_Benoit_1895_A", u"British foot (Benoit 1895 A)", 0.304799733333333},
    {20, u"Chain_Benoit_1895_A", u"British chain (Benoit 1895 A)", 20.1167824},
    {21, u"Link_Benoit_1895_A", u"British link (Benoit 1895 A)", 0.201167824},
    {22, u"Yard_Benoit_1895_B", u"British yard (Benoit 1895 B)", 0.914399204289812},
    {23, u"Foot_Benoit_1895_B", u"British foot (Benoit 1895 B)", 0.304799734763271},
    {24, u"Chain_Benoit_1895_B", u"British chain (Benoit 1895 B)", 20.1167824943759},
    {25, u"Link_Benoit_1895_B", u"British link (Benoit 1895 B)", 0.201167824943759},
    {26, u"Foot_1865", u"British foot (1865)", 0.304800833333333},
    {27, u"Foot_Indian", u"Indian foot", 0.304799510248147},
    {28, u"Foot_Indian_1937", u"Indian foot (1937)", 0.30479841},
    {29, u"Foot_Indian_1962", u"Indian foot (1962)", 0.3047996},
    {30, u"Foot_Indian_1975", u"Indian foot (1975)", 0.3047995},
    {31, u"Yard_Indian", u"Indian yard", 0.914398530744441},
    {32, u"Yard_Indian_1937", u"Indian yard (1937)", 0.91439523},
    {33, u"Yard_Indian_1962", u"Indian yard (1962)", 0.9143988},
    {34, u"Yard_Indian_1975", u"Indian yard (1975)", 0.9143985},
    {35, u"", u"Statute mile", 1609.344},
    {36, u"", u"Gold Coast foot", 0.304799710181509},
    {37, u"", u"Bin width 330 US survey feet", 100.584201168402},
    {38, u"", u"Bin width 165 US survey feet", 50.2921005842012},
    {39, u"", u"Bin width 82.5 US survey feet", 25.1460502921006},
    {40, u"", u"Bin width 37.5 metres", 37.5},
    {41, u"", u"Bin width 25 metres", 25.0},
    {42, u"", u"Bin width 12.5 metres", 12.5},
    {43, u"", u"Bin width 6.25 metres", 6.25},
    {44, u"", u"Bin width 3.125 metres", 3.125},
    {32000, u"Radian", u"radian", 1.0},
    {32001, u"Degree", u"degree", 0.0174532925199433},
    {32002, u"Minute", u"arc-minute", 0.000290888208665721},
    {32003, u"Second", u"arc-second", 4.84813681109535e-06},
    {32004, u"Grad", u"grad", 0.0157079632679489},
    {32005, u"Gon", u"gon", 0.0157079632679489},
    {32006, u"Microradian", u"microradian", 1e-06},
    {32007, u"Minute_Centesimal", u"centesimal minute", 0.000157079632679489},
    {32008, u"Second_Centesimal", u"centesimal second", 1.57079632679489e-06},
    {32009, u"Mil_6400", u"mil_6400", 0.000981747704246809},
};

}  // namespace

const SUnitRow* GetUnitRow(uint32_t code) {
    return FindByCode<SUnitRow>(kUnits, code);
}

// Without a row the members keep their defaults: code 45 gives code 0 and factor 1.0. Callers that
// must tell an unknown code from the metre ask GetUnitRow first, as CPrjTransformI::SetUnitCode
// does.
SUnitInfo::SUnitInfo(uint32_t unitCode) {
    if (const SUnitRow* row = GetUnitRow(unitCode)) {
        code = row->code;
        factor = row->factor;
    }
}

std::optional<SUnitInfo> SUnitInfo::FindByName(std::u16string_view name) {
    // The leading :: is needed, since the member of the same name would otherwise hide the free
    // function.
    const SUnitRow* row = ::FindByName<SUnitRow>(kUnits, name);
    return row ? std::optional(SUnitInfo(row->code)) : std::nullopt;
}

std::optional<SUnitInfo> SUnitInfo::FindByFactor(double factor, bool angular) {
    // Projection texts give factors rounded, and still far closer than two different units are.
    constexpr double kTolerance = 1e-11;
    // The caller has to say which sort of unit is meant, because metre and radian both have the
    // factor 1.0. The tolerance is absolute: 0.3048006096 is about 1.2e-12 from Foot_US and
    // matches, while the two Benoit links, among the closest pairs, are about 9.4e-10 apart and
    // stay distinct. A NaN factor matches nothing.
    for (const SUnitRow& row : kUnits)
        if (IsAngularUnit(row.code) == angular && std::abs(row.factor - factor) <= kTolerance)
            return SUnitInfo(row.code);
    return std::nullopt;
}
