/*
 * Computes a street network from letters on a map, without any stored data. Drive turns street
 * names into a path, and SetPath numbers its elements from 0 in path order. Junctions and
 * neighbouring streets get the numbers after those when a query first meets them, and all numbers
 * hold until the next Reset. Attribute values are worked out on demand from the element, its
 * street and the junction points, unless the street brings a value of its own.
 */
#include "directions/bench/drawn_network.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <map>
#include <numbers>
#include <set>
#include <sstream>
#include <stdexcept>

namespace bench {

namespace {

// Turns the counterclockwise angle from east into a clockwise one from north. East is 450 - 0 =
// 450, so 90; south is 450 + 90 = 540, so 180. Starting from 450 keeps the value positive for
// fmod.
double GetAzimuth(SGeoPoint from, SGeoPoint to) {
    return std::fmod(450.0 - std::atan2(to.y - from.y, to.x - from.x) * 180.0 / std::numbers::pi, 360.0);
}

// The difference of two azimuths can be negative, and fmod would keep the sign: -90 becomes 630
// and then 270.
double Normalize(double angle) {
    return std::fmod(angle + 720.0, 360.0);
}

}  // namespace

Junctions ReadMap(std::string_view map) {
    Junctions junctions;
    SGeoPoint place;
    for (const char sign : map) {
        // The cast is needed because isalpha is undefined for negative values of char. A letter
        // drawn twice keeps its last place.
        if (std::isalpha(static_cast<unsigned char>(sign))) junctions[sign] = place;
        // The place moves on after the letter is stored. In "A---B", A lies at x = 0 and B, four
        // columns on, at x = 1. Lines go down in y, so north is at the top.
        place = sign == '\n' ? SGeoPoint{0.0, place.y - 0.5} : SGeoPoint{place.x + 0.25, place.y};
    }
    return junctions;
}

/// Computes the values of one attribute when they are asked for.
class DrawnNetwork::Attribute final : public CAttributeEvalI {
public:
    Attribute(DrawnNetwork& town, std::u16string_view name) : town_(town), name_(name) {}

    // Throws for texts, and so for every junction, whose values are always texts.
    double GetDouble(uint32_t element) override {
        const Value value = Compute(element);
        if (const int* integer = std::get_if<int>(&value)) return *integer;
        if (const double* number = std::get_if<double>(&value)) return *number;
        throw std::logic_error("an attribute of texts was asked for a number");
    }
    // Rounds to the nearest integer, so 2.6 gives 3 and not 2.
    int32_t GetLong(uint32_t element) override {
        return static_cast<int32_t>(std::lround(GetDouble(element)));
    }
    // Returns a view, so the text must live on in texts_. Entries of a std::map stay in place when
    // others are added, which keeps earlier views valid until Reset. A value that is a number
    // gives an empty text.
    std::u16string_view GetString(uint32_t element) override {
        auto [text, isNew] = texts_.try_emplace(element);
        if (isNew)
            if (const Value value = Compute(element); std::holds_alternative<std::u16string>(value))
                text->second = std::get<std::u16string>(value);
        return text->second;
    }
    // The shape is computed anew at each call, but its map entry keeps the pointer valid until
    // Reset. It is the straight line over the driven part, in the direction of travel.
    const CDirShapeI* GetShape(uint32_t element) override {
        return &(shapes_[element] = {GetPoint(element, false), GetPoint(element, true)});
    }
    void Reset() override {
        texts_.clear();
        shapes_.clear();
    }

private:
    // Fractions count from the end where travel begins, not from the first letter of the drawing.
    // On BA of a street "AB", 0.7 lies 0.3 from A.
    SGeoPoint GetPoint(uint32_t element, bool atEnd) const {
        const SDirNetElement& street = town_.elements_[element];
        const SGeoPoint from = town_.junctions_.at(town_.GetEnd(street, false));
        const SGeoPoint to = town_.junctions_.at(town_.GetEnd(street, true));
        const double share = atEnd ? street.to : street.from;
        return {from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share};
    }

    Value Compute(uint32_t element) const {
        const SDirNetElement& street = town_.elements_.at(element);
        // Only junctions in junctionNames have a NAME; at() throws for others, so callers ask
        // HasValues first.
        if (street.kind == SDirNetElement::Kind::junction)
            return name_ == u"NAME" ? town_.junctionNames.at(static_cast<char>(street.number))
                                    : std::u16string();
        const Street& drawn = town_.streets_[street.number];
        // Values given with the street come before the computed ones, so a test can replace even
        // LENGTH or TURNANGLE.
        if (const auto given = drawn.values.find(name_); given != drawn.values.end()) return given->second;
        const SGeoPoint from = GetPoint(element, false);
        const SGeoPoint to = GetPoint(element, true);
        if (name_ == u"NAME" || name_ == u"BASE_NAME") return drawn.name;
        if (name_ == u"LENGTH") return std::hypot(to.x - from.x, to.y - from.y);
        if (name_ == u"TIME") return 60.0 * std::hypot(to.x - from.x, to.y - from.y);
        if (name_ == u"ROADGROUP") return 3;
        if (name_ == u"FROMAZIMUTH") return GetAzimuth(from, to);
        // Looks back from the end of the street: one that runs east has FROMAZIMUTH 90 and
        // TOAZIMUTH 270.
        if (name_ == u"TOAZIMUTH") return GetAzimuth(to, from);
        if (name_ == u"CURVE_ANGLE") return 0.0;
        if (name_ == u"TURNANGLE") {
            // Only consecutive path elements have a turn between them. The first has nothing
            // before it, and numbers from pathLength_ on belong to elements found by queries.
            if (element == 0 || element >= town_.pathLength_) return 0;
            const SGeoPoint before = GetPoint(element - 1, false);
            const SGeoPoint at = GetPoint(element - 1, true);
            // Counts clockwise: from east (90) to north (0) gives -90 and so 270, a left turn. The
            // remainder is taken after rounding, since 359.6 would otherwise become 360.
            return static_cast<int>(std::lround(Normalize(GetAzimuth(from, to) - GetAzimuth(before, at)))) %
                   360;
        }
        const bool atEnd = name_ == u"TOVALENCY";
        if (atEnd || name_ == u"FROMVALENCY") {
            // An end partway along a street touches no junction, so it counts as 1.
            if ((atEnd ? street.to : street.from) != (atEnd ? 1.0 : 0.0)) return 1;
            // This call can add to elements_ and move them, so street must not be used after it. A
            // dead end has no others and still gives 1.
            const size_t others = town_.GetAdjacentElements(element, atEnd, false).size();
            return static_cast<int>(std::max<size_t>(others, 1));
        }
        return 0;
    }

    // The network holds its attributes and they refer back to it, so it must stay at its address
    // once built.
    DrawnNetwork& town_;
    std::u16string name_;
    std::map<uint32_t, std::u16string> texts_{};
    std::map<uint32_t, CDirShapeI> shapes_{};
};

DrawnNetwork::DrawnNetwork(const Junctions& junctions, std::vector<Street> streets)
    : junctions_(junctions), streets_(std::move(streets)) {
    for (const char16_t* name : {u"NAME", u"BASE_NAME"})
        AddAttribute(name, AttributeType::text);
    AddAttribute(u"SHAPE", AttributeType::shape);
    for (const char16_t* name : {u"LENGTH", u"TIME", u"FROMAZIMUTH", u"TOAZIMUTH", u"CURVE_ANGLE"})
        AddAttribute(name, AttributeType::number);
    for (const char16_t* name : {u"ROADGROUP", u"TURNANGLE", u"FROMVALENCY", u"TOVALENCY"})
        AddAttribute(name, AttributeType::integer);
    // A further attribute takes its type from the first street that has it. Built-in names are
    // added before this loop and keep their types.
    for (const Street& street : streets_)
        for (const auto& [name, value] : street.values)
            if (!attributes_.Find(name))
                AddAttribute(name, value.index() == 0   ? AttributeType::integer
                                   : value.index() == 1 ? AttributeType::number
                                                        : AttributeType::text);
}

void DrawnNetwork::AddAttribute(std::u16string_view name, AttributeType type) {
    attributes_.Add(name, type, std::make_shared<Attribute>(*this, name));
}

// For a street "AB" driven as BA, isAlong is false: the start is ends[1], B, and the end is
// ends[0], A.
char DrawnNetwork::GetEnd(const SDirNetElement& street, bool atEnd) const {
    return streets_[street.number].ends[street.isAlong == atEnd ? 1 : 0];
}

// The first street that fits in either direction wins; "BA" finds "AB" with isAlong false.
SDirNetElement DrawnNetwork::FindStreet(const std::string& ends) const {
    const std::string back(ends.rbegin(), ends.rend());
    const auto found = std::ranges::find_if(
        streets_, [&](const Street& street) { return street.ends == ends || street.ends == back; });
    if (found == streets_.end()) throw std::logic_error("there is no street " + ends);
    return {.isAlong = found->ends == ends, .number = static_cast<uint32_t>(found - streets_.begin())};
}

const CPathI& DrawnNetwork::Drive(std::string_view streets, double from, double to) {
    path_ = {};
    uint32_t leg = 0;
    std::optional<double> stop;
    std::istringstream words{std::string(streets)};
    for (std::string word; words >> word;) {
        if (word.front() == '/') {
            ++leg;
            // The fraction cuts the street before it, so a street must already be there. A plain
            // "/" only begins a new leg.
            if (word.size() > 1) path_.elements.back().street.to = *(stop = std::stod(word.substr(1)));
            continue;
        }
        SDirNetElement street = FindStreet(word);
        // The stop was measured along the street before. In "AB /0.3 BA" the way back begins at 1
        // - 0.3 = 0.7 of BA, which is the same point.
        if (stop) street.from = street.isAlong == path_.elements.back().street.isAlong ? *stop : 1.0 - *stop;
        stop.reset();
        path_.elements.push_back({.street = street, .leg = leg});
    }
    path_.elements.front().street.from = from;
    path_.elements.back().street.to = to;
    // Legs count from 0 and there is one more stop than legs, so a route without "/" has two.
    path_.stops.resize(leg + 2);
    SetPath(path_);
    return path_;
}

// Path element i becomes network element i. The streets are copied, so a path changed afterwards
// must be set again.
void DrawnNetwork::SetPath(const CPathI& path) {
    Reset();
    for (const CPathElementI& element : path.elements)
        elements_.push_back(element.street);
    pathLength_ = elements_.size();
    attributes_.Bind(path);
}

void DrawnNetwork::Reset() {
    elements_.clear();
    // These lists hold element numbers and would point at wrong elements once elements_ is filled
    // anew. Spans from GetAdjacentElements end here.
    adjacent_.clear();
    pathLength_ = 0;
    attributes_.Reset();
}

uint32_t DrawnNetwork::FindElement(const SDirNetElement& element) {
    const auto found = std::ranges::find(elements_, element);
    // Taken before push_back, which can invalidate the iterator. For a new element it is the old
    // size, the index it is about to get.
    const auto number = static_cast<uint32_t>(found - elements_.begin());
    if (found == elements_.end()) elements_.push_back(element);
    return number;
}

bool DrawnNetwork::HasValues(uint32_t element) const {
    if (element >= elements_.size()) return false;
    const SDirNetElement& found = elements_[element];
    return found.kind == SDirNetElement::Kind::street ||
           junctionNames.contains(static_cast<char>(found.number));
}

// A junction's element number stands for its letter in the field number, which Compute and
// HasValues cast back to char.
CDirectionsNetworkI::SEnds DrawnNetwork::GetEdgeJunctions(uint32_t element) {
    const auto find = [&](bool atEnd) {
        return FindElement({.kind = SDirNetElement::Kind::junction,
                            .isAlong = false,
                            .number = static_cast<uint32_t>(GetEnd(elements_[element], atEnd))});
    };
    const uint32_t from = find(false);
    return {from, find(true)};
}

// At the end of a street this gives the streets that leave the junction, at its start those that
// lead into it, each with the junction at its far side. Results are kept for each element, end and
// onlyOpen.
std::span<const CDirectionsNetworkI::SAdjacent> DrawnNetwork::GetAdjacentElements(uint32_t element,
                                                                                  bool atEnd, bool onlyOpen) {
    const auto [known, isNew] = adjacent_.try_emplace({element, atEnd, onlyOpen});
    std::vector<SAdjacent>& adjacent = known->second;
    if (!isNew) return adjacent;
    // A copy, because FindElement below may grow elements_ and leave a reference dangling.
    const SDirNetElement street = elements_[element];
    const char junction = GetEnd(street, atEnd);
    for (uint32_t number = 0; number < streets_.size(); ++number) {
        for (const bool isAlong : {true, false}) {
            const SDirNetElement other{.isAlong = isAlong, .level = street.level, .number = number};
            // The street itself is left out in both directions, so turning back is not among the
            // results.
            if (number == street.number || GetEnd(other, !atEnd) != junction) continue;
            if (onlyOpen && streets_[number].isOneWay && !isAlong) continue;
            const uint32_t far = FindElement({.kind = SDirNetElement::Kind::junction,
                                              .isAlong = false,
                                              .number = static_cast<uint32_t>(GetEnd(other, atEnd))});
            adjacent.push_back({FindElement(other), far});
        }
    }
    return adjacent;
}

}  // namespace bench
