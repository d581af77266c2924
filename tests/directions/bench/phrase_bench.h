#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "directions/bench/drawn_network.h"
#include "directions/phrases/token_factory.h"
#include "directions/rules/rule.h"

namespace bench {

/// Turns phrases into texts, for the items of a route through a drawn town:
///
///     C==Mid Street==D     Items: 0 departs at A, 1 turns right at B, 2 turns right at C, 3 arrives at D.
///     I                    West Road is 0.8697 km long, the others half a mile.
///     B==Low Street==A
///
///     PhraseBench bench;
///     bench.language.strings[u"Road"] = u"NAME";
///     EXPECT_EQ(bench.Write(u"{Turn right} ({ onto } @Road)"), "Turn right onto West Road");
///
/// The style has the word "#TurnWord", and kilometers without a unit of its own. Tests change what they need
/// before they write the first phrase that uses it.
class PhraseBench {
public:
    PhraseBench();
    /// The same for another town. An item begins with each street of the route and where it stops.
    PhraseBench(const std::map<char, SGeoPoint>& junctions, std::vector<Street> streets,
                std::string_view route);

    // Throw std::logic_error for a phrase with a faulty syntax.
    std::string Write(std::u16string_view phrase, size_t item = 1);
    std::string Write(std::u16string_view phrase, const STextGenContext& context);
    /// What the phrases of an item may tell of, with its times. The bench must outlive it.
    STextGenContext MakeContext(size_t item);

    DrawnNetwork town;
    CDirConfigResourceI language{};
    CDirConfigStyleI style{
        .name = {},
        .facts = {
            {u"Intersection", {}}, {u"SideChanged", {}}, {u"LeftStreetSide", {}}, {u"RightStreetSide", {}}}};
    CIdentifiersCache origins{};
    CDataSourceCollection sources{};
    STripPlanSettings tripSettings{};
    CTripPlan plan{};
    std::vector<CRouteItemI> items{};
    std::vector<std::u16string> landmarkNames{};
    std::map<std::u16string, std::u16string> timeFormats{};  ///< that phrases have chosen
    std::optional<ManeuverType> maneuver{};                  ///< what the texts have said, see STokenRequest
    CFactsAccessI facts{town, style.facts};
    CLngTokenFactoryIm factory{{.language = language,
                                .style = style,
                                .distanceUnit = DistanceUnit::kilometer,
                                .network = town,
                                .facts = facts,
                                .origins = origins,
                                .sources = sources}};

private:
    std::vector<SPathPosition> itemEnds_{};
};

/// A word of a style that tells its parameters of another place.
CDirConfigTokenI MakePositionWord(const std::map<TokenParam, std::u16string>& parameters);

}  // namespace bench
