/*
 * Runs maneuver recognizers over a route through a drawn town and tells the results as one line of
 * text that tests can compare. Find drives the route and passes it to the network, then FindOnPath
 * computes the facts and lets the recognizers work on them. Describe writes each result as its
 * place, its kind and the values it holds, with streets and places told by junction letters. The
 * recognizer settings at the top are shared by the tests and name facts from kFacts.
 */
#include "directions/bench/recognizer_bench.h"

#include <cmath>
#include <sstream>

#include "directions/geometry/route_angles.h"

namespace bench {

using enum RecognizerParam;

const CDirConfigRecognizerI kTurn{u"Turn", RecognizerType::simple, {}, u"@NameChanged"};
const CDirConfigRecognizerI kCross{u"Cross", RecognizerType::event, {}, u"@Intersection"};
const CDirConfigRecognizerI kDouble{u"Double",
                                    RecognizerType::complex,
                                    {{distanceThreshold, u"2"}, {origin, u"Second"}},
                                    u"changed(NAME) And Not checkValue(ROADGROUP,keluRCRoundabout)"};
const CDirConfigRecognizerI kStop{u"Stop", RecognizerType::stop};
// Facts named in parameters, here OnRamp, must match a name in kFacts letter for letter.
const CDirConfigRecognizerI kDepart{
    u"Depart", RecognizerType::depart, {{factConnectionRoad, u"OnRamp"}, {departTowardThreshold, u"1"}}};
const CDirConfigRecognizerI kCircle{u"Circle",
                                    RecognizerType::sequence,
                                    {{factClassChange, u"ClassChanged"}, {classValue, u"keluRCRoundabout"}}};
const CDirConfigRecognizerI kFork{
    u"Fork", RecognizerType::fork, {{factIntersection, u"Intersection"}, {factClassChange, u"ClassChanged"}}};
const CDirConfigRecognizerI kUTurn{
    u"Back",
    RecognizerType::uTurn,
    {{factClassChange, u"ClassChanged"}, {connectionThreshold, u"2"}, {roundaboutThreshold, u"4"}}};
const CDirConfigRecognizerI kBan{u"Ban", RecognizerType::restrictionViolation};
const CDirConfigRecognizerI kLink{u"Link", RecognizerType::maneuver};
const CDirConfigRecognizerI kInner{u"Inner", RecognizerType::intersection};
// A drawn town has no BUILDING of its own; it exists there once a street has such a value or a
// test adds the attribute.
const CDirConfigRecognizerI kDoor{
    u"Door", RecognizerType::areaPassage, {{buildingNameAttribute, u"BUILDING"}}};
const CDirConfigRecognizerI kSteps{u"Steps", RecognizerType::elevation};
const CDirConfigRecognizerI kArc{u"Arc", RecognizerType::turningArc};
const CDirConfigRecognizerI kZone{u"Zone", RecognizerType::timeZone};

namespace {

/// How a value of a result is told.
struct ValueWords {
    DataKey key;
    const char* name;
    // The value is an element number and is told by the street's letters, such as "BC".
    bool isStreet = false;
    // Without words the value is printed as a number. With them each value that can occur needs an
    // entry, as at() throws for others.
    std::map<double, const char*> words{};
};

// The order here is the order in the text, so moving a line changes what tests must expect.
const ValueWords kValues[] = {
    {DataKey::stopInfo, "stop", false, {{1, "depart"}, {2, "arrive"}, {9, "start"}, {18, "end"}}},
    {DataKey::departKind, "depart", false, {{1, "start"}, {2, "continue"}}},
    {DataKey::relatedElement, "road", true},
    {DataKey::forkSide, "side", false, {{0, "center"}, {1, "left"}, {2, "right"}}},
    {DataKey::doorAction, "door", false, {{1, "enter"}, {2, "exit"}, {4, "pass"}}},
    {DataKey::isLastRoad, "onLastRoad"},
    {DataKey::roadClass, "class"},
    {DataKey::angle, "angle"},
    {DataKey::startBearing, "bearing"},
    {DataKey::sharpestTurn, "sharpest", true},
    {DataKey::maneuverEnd, "until", true},
    {DataKey::sequenceEnd, "until", true},
    {DataKey::destination, "to", true},
    {DataKey::restriction, "attribute"},
    {DataKey::timeZoneShift, "days"},
    {DataKey::isAtLegEnd, "atLegEnd"},
    {DataKey::closeDistance, "near"},  // unless it is the usual one
};
// Indexed by recognizerKind, with the empty text for results that have none. The leading space
// sets the kind off from the colon.
constexpr const char* kKinds[] = {"", " simple", " sequence", " uTurn", " double", " arc", " fork"};

const std::vector<CDirConfigFactI> kFacts{
    {u"NameChanged", u""},
    {u"Intersection", u""},
    {u"ClassChanged", u"changed(ROADGROUP)"},
    {u"RoadChanged",
     u"changed(ROADGROUP) And Not "
     u"(checkValue(ROADGROUP,keluRCRamp) Or checkPreValue(ROADGROUP,keluRCRamp))"},
    {u"CircleLeft", u"changedFrom(ROADGROUP,keluRCRoundabout)"},
    {u"OnRamp", u"checkValue(ROADGROUP,keluRCRamp)"}};

}  // namespace

// The network can be another object than the town, such as one that wraps it. Facts and
// recognizers read the network, while the town drives the routes and names the places.
RecognizerBench::RecognizerBench(DrawnNetwork& town, const std::vector<CDirConfigRecognizerI>& recognition,
                                 CDirectionsNetworkI& network)
    : town_(town),
      network_(network),
      facts_(network, kFacts),
      recognizers_(network, facts_, recognition, names_, origins_) {}

std::string RecognizerBench::Find(std::string_view route, double from, double to) {
    // Drive has set the path only on the town, so the network must be told of it too.
    network_.SetPath(town_.Drive(route, from, to));
    return FindOnPath();
}

// Works on the path as it stands, for tests that have changed it. Such a test calls SetPath
// itself, or the network goes on with the old elements. Without results the text is empty.
std::string RecognizerBench::FindOnPath(bool withEvents) {
    // The recognizers' conditions refer to facts, so these must be computed for this path first.
    facts_.Compute(town_.GetPath());
    CW32UICntxNull host;
    const auto found = recognizers_.Recognize(town_.GetPath(), host.GetBreaker(), withEvents);
    std::string text;
    for (const CRecognitionResult& result : found)
        text += (text.empty() ? "" : "; ") + Describe(result);
    return text;
}

// A result reads like "B: fork side=left then road=BC": place, kind, own values, then those of
// group 0. A second place follows after "-" when the end differs from the start.
std::string RecognizerBench::Describe(const CRecognitionResult& result) const {
    std::ostringstream text;
    text << DescribePlace(result.start);
    if (result.end != result.start) text << '-' << DescribePlace(result.end);
    text << ':' << kKinds[result.data.GetUInt32(DataKey::recognizerKind).value_or(0)];
    for (const uint32_t group : {CRecognitionData::kOwnGroup, 0u}) {
        // The exchange below uses " then " once, before the first value of group 0, and a plain
        // space afterwards. If that group has no values, the word does not appear.
        const char* separator = group == 0 ? " then " : " ";
        for (const auto& [key, name, isStreet, words] : kValues) {
            const std::optional<double> value = result.data.GetDouble(key, group);
            if (!value || (key == DataKey::closeDistance && *value == kCloseMiles)) continue;
            text << std::exchange(separator, " ") << name << '=';
            if (isStreet)
                text << DescribeStreet(static_cast<uint32_t>(*value));
            else if (words.empty())
                text << *value;
            else
                text << words.at(*value);
        }
    }
    return text.str();
}

// Turns a fraction of the driven part into one of the whole street. On AB driven from 0.3 to 1,
// the middle is 0.3 + 0.5 * 0.7 = 0.65, told as "AB.65". The ends of the street are told by their
// single letter.
std::string RecognizerBench::DescribePlace(SPathPosition place) const {
    const SDirNetElement street = town_.GetElement(place.element);
    const double fraction = street.from + place.fraction * (street.to - street.from);
    const std::string ends = DescribeStreet(place.element);
    if (fraction == 0.0) return ends.substr(0, 1);
    if (fraction == 1.0) return ends.substr(1);
    std::ostringstream text;
    text << ends << std::round(fraction * 1000) / 1000;
    // Removes the zero before the decimal point: "AB0.65" becomes "AB.65".
    return text.str().erase(ends.size(), 1);
}

// Gives the letters in the order of travel, so a street "AB" driven backwards is "BA".
// DescribePlace relies on this when it takes the first letter as the start.
std::string RecognizerBench::DescribeStreet(uint32_t element) const {
    const std::string& ends = town_.GetStreet(element).ends;
    return town_.GetElement(element).isAlong ? ends : std::string(ends.rbegin(), ends.rend());
}

}  // namespace bench
