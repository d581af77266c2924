/*
 * Writes what a phrase says about roads: names, exit numbers, the side of the street and violated
 * restrictions. Attributes and facts are looked up when a token is made, and evaluation then reads
 * the network and the facts for the current item through references, so both must outlive the
 * tokens. Where an item has nothing to tell, most of these words leave the text as it is, while a
 * restriction without a valid attribute fails.
 */
#include <algorithm>
#include <cmath>

#include "directions/network/junction_roads.h"
#include "directions/network/road_group.h"
#include "directions/phrases/measure_format.h"
#include "directions/phrases/token_lists.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"

namespace {

/// The first text that the street behind the item has for the attributes in IndirectAttributes.
CLngTokenPtr MakeConnection(const STokenCreateArgs& args) {
    // Attributes are kept in the order in which the style lists them, which is their rank when the
    // text is chosen. Names that the network does not know are skipped without a report.
    std::vector<uint32_t> attributes;
    std::u16string_view names =
        args.Expect(args.GetConfigured().FindParameter(TokenParam::indirectAttributes),
                    u"the parameter \"IndirectAttributes\"");
    while (!names.empty()) {
        // Both comma and blank end a name. "A, B" gives A and leaves " B", whose blank at the
        // front makes an empty name that is skipped, and then B follows.
        const size_t end = std::min(names.find_first_of(u", "), names.size());
        if (const auto attribute = end > 0 ? args.factory.FindAttribute(names.substr(0, end)) : std::nullopt)
            attributes.push_back(*attribute);
        // The separator goes with its name. Behind the last name there is none, and removing more
        // than is left would be undefined.
        names.remove_prefix(std::min(end + 1, names.size()));
    }
    return MakeToken(
        [attributes, &network = args.setup.network](const STokenRequest& request, std::u16string& text) {
            // The street is that of the item's end, not of its beginning.
            const uint32_t element = request.context.GetItemEnd().element;
            for (const uint32_t attribute : attributes) {
                const std::u16string_view name = network.GetString(element, attribute);
                text += name;
                if (!name.empty()) break;
            }
        });
}

/// The names of the roads at a junction, for a phrase that joins them.
class CCrossNamesToken final : public CLngTokenI {
public:
    // Members are initialized in the order of their declaration, so network_ must stay declared
    // before name_, which is looked up through it.
    explicit CCrossNamesToken(const STokenCreateArgs& args)
        : network_(args.setup.network),
          phrase_(CompileResource(args)),
          name_(network_.GetAttribute(u"NAME")) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        const std::optional<SRoads> roads = FindRoads(request);
        if (!roads) return true;
        const CPathI& path = request.context.path;
        const auto& [from, to] = *roads;
        CLngTokenStringReaderI names;
        // The order here is the order in the phrase: first the road that the route takes, then the
        // one it comes from, then the others at the junction. A recorded end road of the maneuver
        // replaces the one it comes from.
        AddName(to, path, names);
        AddName(request.context.GetItem().maneuverEndRoad.value_or(from), path, names);
        // Unlike AddName, which checks its own element, the search for the other roads needs both
        // elements to lie on the path.
        if (from < path.elements.size() && to < path.elements.size())
            for (const auto& road : GetJunctionRoads(network_, from, to))
                AddText(network_.GetString(road.street, name_), names);
        // Without a name the phrase is left out altogether, so that its fixed text does not stand
        // alone.
        if (!names.empty()) phrase_->Evaluate(request.With(names), text);
        return true;
    }

private:
    /// Two elements of the path that meet at the junction. They may lie beyond its ends.
    struct SRoads {
        uint32_t from;
        uint32_t to;
    };

    // Chooses the junction by the origin of the request: the related element that the item
    // recorded, the junction where a later item begins, or the one where this item begins. None
    // means that the word writes nothing.
    static std::optional<SRoads> FindRoads(const STokenRequest& request) {
        const STextGenContext& context = request.context;
        const STokenOrigin::Place place = request.origin.place;
        if (place == STokenOrigin::Place::natural || place == STokenOrigin::Place::systemKey) {
            const auto road = context.GetItem().data.GetUInt32(DataKey::relatedElement);
            // For a related element 0 the subtraction wraps to the largest number, which is no
            // element of the path and is sorted out by the checks in Evaluate and AddName.
            return road ? std::optional(SRoads{*road - 1, *road}) : std::nullopt;
        }
        uint32_t element = context.GetItem().position.element;
        // Several items can begin on the same element, so the end is the first later item on a
        // greater one. With items on elements 4, 4 and 7, the first gives the roads 6 and 7. The
        // last item has no such end.
        if (place == STokenOrigin::Place::end) {
            const auto next = std::find_if(
                context.items.begin() + static_cast<ptrdiff_t>(context.item), context.items.end(),
                [&](const CRouteItemI& item) { return item.position.element > element; });
            if (next == context.items.end()) return std::nullopt;
            element = next->position.element;
        }
        // On the first element both roads are the same, and AddText then keeps the name once.
        return SRoads{element == 0 ? 0 : element - 1, element};
    }

    void AddName(uint32_t element, const CPathI& path, CLngTokenStringReaderI& names) const {
        if (element < path.elements.size()) AddText(network_.GetString(element, name_), names);
    }
    static void AddText(std::u16string_view name, CLngTokenStringReaderI& names) {
        // Compared without case, "Main St" and "MAIN ST" count as one name, and the spelling that
        // came first stays.
        const bool isKnown =
            std::ranges::any_of(names, [&](const auto& other) { return StrEqualNoCase(name, other); });
        if (!name.empty() && !isKnown) names.emplace_back(name);
    }

    CDirectionsNetworkI& network_;
    CLngTokenPtr phrase_;
    uint32_t name_;
};

/// The number of the exit by which the route leaves a roundabout.
class CExitNumberToken final : public CLngTokenI {
public:
    explicit CExitNumberToken(const STokenCreateArgs& args)
        : network_(args.setup.network),
          facts_(args.setup.facts),
          intersection_(facts_.FindFact(u"Intersection")),
          roadGroups_(network_) {
        // The missing fact is reported once, when the token is made. The token itself remains
        // usable and writes nothing.
        if (!intersection_) ReportError(args.name, u"There is no fact Intersection");
    }

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        const CRouteItemI& item = request.context.GetItem();
        const std::optional<uint32_t> end = item.data.GetUInt32(DataKey::sequenceEnd);
        if (!intersection_ || !end) return true;
        const uint32_t exits = CountRoundaboutExits(item.position.element, *end);
        if (exits > 0) text += Int64ToText(exits);
        return true;
    }

private:
    // Walks the intersections behind `start` up to `end` and counts those with a way out. With
    // start 4, end 9 and intersections at 6, 7 and 9, the first two are checked and the one at 9
    // adds the exit that is taken, which makes 3 if both count.
    uint32_t CountRoundaboutExits(uint32_t start, uint32_t end) const {
        const auto findNext = [&](uint32_t element) {
            return facts_.FindFirstOccurrence(element + 1, *intersection_);
        };
        uint32_t exits = 0;
        std::optional<uint32_t> junction = findNext(start);
        for (; junction && *junction < end; junction = findNext(*junction)) {
            // Looks from the element that leads to the junction. The subtraction cannot wrap,
            // since the search begins at element 1 or later. One of the roads there must belong to
            // the roundabout, and there must be another besides it.
            const auto roads = network_.GetAdjacentElements(*junction - 1, true, true);
            const bool goesOn = std::ranges::any_of(roads, [&](const auto& road) {
                return roadGroups_.GetGroup(road.street) == RoadClass::roundabout;
            });
            exits += goesOn && roads.size() > 1;
        }
        // When the next intersection lies beyond the end, or there is none, no exit is added for
        // the end itself.
        return junction == end ? exits + 1 : exits;
    }

    CDirectionsNetworkI& network_;
    CFactsAccessI& facts_;
    std::optional<uint32_t> intersection_;
    CRoadGroupHlp roadGroups_;
};

/// The side of the street on which the route runs where an item begins, as a number.
CLngTokenPtr MakeStreetSide(const STokenCreateArgs& args) {
    CFactsAccessI& facts = args.setup.facts;
    const std::optional<uint32_t> left = facts.FindFact(u"LeftStreetSide");
    const std::optional<uint32_t> right = facts.FindFact(u"RightStreetSide");
    // Both facts are needed, since the token below takes their values without another check.
    if (!left || !right) args.FailWithout(u"the facts \"LeftStreetSide\" and \"RightStreetSide\"");
    return MakeToken(
        [&facts, left = *left, right = *right](const STokenRequest& request, std::u16string& text) {
            using Side = CDirStopI::Side;
            for (const auto& [fact, side] : {std::pair(left, Side::left), {right, Side::right}})
                if (facts.HoldsAt(request.context.GetItem().position, fact))
                    text += Int64ToText(static_cast<uint32_t>(side));
        });
}

/// The name of the restriction that the route violates.
CLngTokenPtr MakeRestriction(const STokenCreateArgs& args) {
    return MakeToken([&network = args.setup.network](const STokenRequest& request, std::u16string& text) {
        const auto attribute = request.context.GetItem().data.GetUInt32(DataKey::restriction);
        // The value is an index into the attributes, so a missing one or one beyond their count
        // has to fail before it is used.
        if (!attribute || *attribute >= network.GetAttributes().GetCount()) FailUnfit(u"#Restriction");
        text += network.GetAttributes()[*attribute].name;
    });
}

constexpr STokenKeyword kWords[] = {
    {u"Connection", MakeConnection},
    {u"CrossNames", MakeWord<CCrossNamesToken>},
    {u"ExitNumber", MakeWord<CExitNumberToken>},
    {u"StreetSide", MakeStreetSide},
    {u"Restriction", MakeRestriction},
};

}  // namespace

TokenKeywords GetRoadWords() {
    return kWords;
}
