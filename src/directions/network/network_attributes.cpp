/*
 * Builds the collection of attributes for a style, each a name and a type with an evaluator that
 * answers for single elements. One factory fills the collection step by step, and later steps look
 * up what earlier ones have put there: azimuths use the lines of SHAPE, turn and curve angles use
 * the azimuths, and the names use LENGTH. The order of the calls in Create is therefore part of
 * the result. Evaluators that depend on the route learn of it through Bind and forget it in Reset.
 */
#include "directions/network/network_attributes.h"

#include <algorithm>
#include <cmath>

#include "directions/geometry/angle_attributes.h"
#include "directions/names/street_names.h"
#include "directions/network/computed_numbers.h"
#include "directions/network/path_landmarks.h"
#include "directions/network/road_splits.h"
#include "directions/network/street_values.h"
#include "directions/signs/sign_attribute.h"
#include "framework/text/compare.h"
#include "framework/util/error_report.h"
#include "platform/number.h"

namespace {

using Values = std::shared_ptr<CAttributeEvalI>;

/// How far the local time on the path is ahead of UTC, in days.
class CUTCShiftAttrEvaluator final : public CAttributeEvalI {
public:
    double GetDouble(uint32_t element) override {
        // Elements may lie outside the path, and before Bind or after Reset there is no path at
        // all. These cases give 0, as does an element on the path without a known shift.
        const bool isOnPath = path_ && element < path_->GetElementCount();
        return isOnPath ? path_->elements[element].utcShift.value_or(0.0) : 0.0;
    }
    void Bind(const CPathI& path) override { path_ = &path; }
    void Reset() override { path_ = nullptr; }

private:
    // Not owned: the bound path must live until Reset or the next Bind.
    const CPathI* path_ = nullptr;
};

/// One text for all elements.
class DefaultText final : public CAttributeEvalI {
public:
    explicit DefaultText(std::u16string text) : text_(std::move(text)) {}
    // The view points into this object, so it is good only as long as the evaluator lives.
    std::u16string_view GetString(uint32_t) override { return text_; }

private:
    std::u16string text_;
};

// Compares ranges of enumerators, so the result depends on the order in which RoadClass declares
// them. A class that fits none of the tests gives unknown.
SourceType GetSourceType(RoadClass roadClass) {
    using enum RoadClass;
    if (roadClass >= ramp && roadClass <= majorRoad) return SourceType::street;
    if (roadClass == walkway || roadClass == turningArc) return SourceType::walkway;
    return roadClass >= stairs && roadClass <= pedestrianRamp ? SourceType::elevation : SourceType::unknown;
}

class AttributeFactory {
public:
    AttributeFactory(const CDirConfigNetworkI& settings, const SAttributeSources& sources)
        : settings_(settings), sources_(sources) {}

    /// Where several attributes have one name, the first one counts.
    CNetworkAttributeColl Create() {
        // These have the same name in the style and in the network, whereas LENGTH and TIME below
        // are stored under names that the setup tells.
        for (const char16_t* name :
             {u"ROADGROUP", u"FROMVALENCY", u"TOVALENCY", u"TOSTATICVALENCY", u"ONE_WAY", u"CURVE_ANGLE"})
            AddStored(name, name);
        AddStored(u"LENGTH", sources_.setup.lengthAttribute);
        AddStored(u"TIME", sources_.setup.timeAttribute);
        AddBorders();
        if (settings_.FindAttribute(u"SHAPE"))
            attributes_.Add(u"SHAPE", AttributeType::shape, std::make_shared<CShapeAttrEvaluator>(sources_));
        // Must follow SHAPE, whose lines are looked up in the collection, and precede both angles,
        // which look up the azimuths there.
        AddAzimuth(u"FROMAZIMUTH", ElementEnd::from);
        AddAzimuth(u"TOAZIMUTH", ElementEnd::to);
        AddTurnAngle();
        AddCurveAngle();
        AddSigns();
        attributes_.Add(u"UTC_SHIFT", AttributeType::number, std::make_shared<CUTCShiftAttrEvaluator>());
        AddSourceType();
        AddLandmarks();
        AddNames();
        AddSourceFields();
        // Moves the collection out of the member, so Create is good for one call per factory.
        return std::move(attributes_);
    }

private:
    /// Adds an attribute that the network has by itself, if the style asks for it.
    void AddStored(std::u16string_view name, std::u16string_view storedName) {
        const std::optional<uint32_t> stored = sources_.stored.Find(storedName);
        if (!stored || !settings_.FindAttribute(name)) return;
        const CNetworkAttributeI& attribute = sources_.stored[*stored];
        attributes_.Add(name, attribute.type, attribute.values);
    }

    void AddBorders() {
        if (!settings_.FindAttribute(u"CROSSADMINBORDER")) return;
        // The evaluator takes one field for each direction of travel, as with DIRECTION below. A
        // border does not depend on the direction, so the same field is given twice. Without a
        // field, every element gets an empty text.
        const std::u16string& field = sources_.setup.streets.crossAdminBorder;
        Values values = field.empty() ? Values(std::make_shared<DefaultText>(u""))
                                      : std::make_shared<CFieldValueAttrEvaluator>(sources_, field, field);
        attributes_.Add(u"CROSSADMINBORDER", AttributeType::text, std::move(values));
    }

    /// A network may store azimuths for the ends of whole streets. Where the path begins or ends within a
    /// street, the street's line tells them.
    void AddAzimuth(std::u16string_view name, ElementEnd end) {
        // Stored azimuths are taken from the network itself, whether or not the style asks for
        // them. Lines come from the collection, so they are there only if the style asks for
        // SHAPE.
        const Values stored = sources_.stored.FindValues(name);
        const Values lines = attributes_.FindValues(u"SHAPE");
        if (!stored && !lines) return;
        // Copies the struct of references, so that the evaluator does not depend on the factory,
        // which is gone by the time an element is asked for.
        AddNumbers(attributes_, name, AttributeType::number, [=, sources = sources_](uint32_t element) {
            const SDirNetElement& street = sources.elements.GetElement(element);
            // For an element driven from 0.0 to 0.4, FROMAZIMUTH may use the stored value, but
            // TOAZIMUTH must be measured on the line, as the stored one belongs to the far end of
            // the street.
            const bool reachesEnd = end == ElementEnd::from ? street.from == 0.0 : street.to == 1.0;
            if (stored && reachesEnd) return stored->GetDouble(element);
            const CDirShapeI* line = lines ? lines->GetShape(element) : nullptr;
            // -1 stands for an unknown azimuth, when there is no line to measure.
            return line ? MeasureAzimuth(*line, end, sources.distance) : -1.0;
        });
    }

    void AddTurnAngle() {
        const CDirConfigAttributeI* attribute = settings_.FindAttribute(u"TURNANGLE");
        if (!attribute) return;
        AddNumbers(attributes_, u"TURNANGLE", AttributeType::integer,
                   [from = attributes_.FindValues(u"FROMAZIMUTH"), to = attributes_.FindValues(u"TOAZIMUTH"),
                    none = GetDefault(*attribute), &elements = sources_.elements](uint32_t element) {
                       // A turn lies between an element and the one before it, so the first
                       // element has none, nor has one beyond the path, whose predecessor in
                       // number is not its predecessor on a route.
                       if (!from || !to || element == 0 || element >= elements.GetPathLength()) return none;
                       // Compares the direction at the end of the previous element with that at
                       // the start of this one. The attribute is an integer, so the fraction is
                       // cut off: 89.7 becomes 89, and -89.7 becomes -89.
                       return std::trunc(GetTurn(to->GetDouble(element - 1), from->GetDouble(element), none));
                   });
    }

    void AddCurveAngle() {
        const CDirConfigAttributeI* attribute = settings_.FindAttribute(u"CURVE_ANGLE");
        // A stored CURVE_ANGLE has been added at the start of Create and takes precedence over a
        // computed one.
        if (!attribute || attributes_.Find(u"CURVE_ANGLE")) return;
        AddNumbers(attributes_, u"CURVE_ANGLE", AttributeType::number,
                   [from = attributes_.FindValues(u"FROMAZIMUTH"), to = attributes_.FindValues(u"TOAZIMUTH"),
                    none = GetDefault(*attribute)](uint32_t element) {
                       // Unlike TURNANGLE, this compares both ends of the same element, so it also
                       // works for elements that are not on the path.
                       return from && to ? GetTurn(from->GetDouble(element), to->GetDouble(element), none)
                                         : none;
                   });
    }

    void AddSourceType() {
        const Values groups = sources_.stored.FindValues(u"ROADGROUP");
        if (!groups) return;
        AddNumbers(attributes_, u"SOURCE_TYPE", AttributeType::integer, [groups](uint32_t element) {
            return static_cast<double>(GetSourceType(static_cast<RoadClass>(groups->GetLong(element))));
        });
    }

    /// An attribute of ids. `create` makes its values when the network has a table for them.
    template <class Table, class Create>
    void AddIds(std::u16string_view name, const std::shared_ptr<Table>& table, Create create) {
        const CDirConfigAttributeI* attribute = settings_.FindAttribute(name);
        if (!attribute) return;
        // -1 unless the style has a default: 0 can be the id of a sign.
        const int32_t none = attribute->defaultValue ? platform::ParseInt32(*attribute->defaultValue) : -1;
        // `create` runs inside TryOrTell, before anything is added. If it throws, the error is
        // reported under the attribute's name and the constant below takes its place, as it does
        // without a table.
        if (table && TryOrTell(name, [&] { attributes_.Add(name, AttributeType::integer, create(none)); }))
            return;
        AddNumbers(attributes_, name, AttributeType::integer, [none](uint32_t) { return none; });
    }

    void AddSigns() {
        const CDirSetupI& setup = sources_.setup;
        // The lambda may dereference signPosts, since AddIds calls it only when the table is
        // there. It runs before AddIds returns, so capturing by reference is enough.
        AddIds(u"SIGN_ID", setup.signPosts, [&](int32_t none) {
            return std::make_shared<CManeuverAttrEvaluator>(
                *setup.signPosts, sources_.stored.FindValues(u"SignpostFlag"), none);
        });
        AddIds(u"ROAD_SPLIT_ID", setup.roadSplits, [&](int32_t none) {
            return std::make_shared<CRoadSplitAttrEvaluator>(setup.roadSplits, sources_.elements,
                                                             sources_.findUpper, none);
        });
    }

    void AddLandmarks() {
        const auto find = [this](LandmarkRecognizerType type) {
            return std::make_shared<CLandmarksCache>(sources_.setup.landmarks, type);
        };
        // One cache per type is shared by all attributes of that type, so the tables are searched
        // once for a path and the lists of names, prepositions and positions match each other.
        const auto guidance = find(LandmarkRecognizerType::guidance);
        const auto passage = find(LandmarkRecognizerType::passage);
        const auto add = [this](std::u16string_view name, AttributeType type, const auto& landmarks,
                                CLandmarksEvaluator::Texts texts) {
            attributes_.Add(name, type, std::make_shared<CLandmarksEvaluator>(landmarks, texts));
        };
        add(u"LANDMARK_GUIDANCE_NAME", AttributeType::text, guidance, &SLandmarkLists::names);
        add(u"LANDMARK_GUIDANCE_PREPOSITION", AttributeType::text, guidance, &SLandmarkLists::prepositions);
        // The function gets just an element and cannot pass on a path. It relies on the evaluators
        // added above, whose Bind and Reset reach the same cache. The result is also -1 when the
        // most important landmark has no preposition, even if a lesser one has.
        AddNumbers(attributes_, u"LANDMARK_GUIDANCE_PREPOSITION_INDEX", AttributeType::integer,
                   [guidance](uint32_t element) {
                       const std::vector<int32_t>& places = guidance->Find(element).prepositionElements;
                       return places.empty() ? -1 : places.front();
                   });
        AddNumbers(attributes_, u"LANDMARK_PASSAGE", AttributeType::integer,
                   [passage](uint32_t element) { return passage->Find(element).names.empty() ? 0 : 1; });
        add(u"LANDMARK_PASSAGE_NAME", AttributeType::text, passage, &SLandmarkLists::names);
        // Numbers are read from the positions; the list of names is given only because the
        // constructor needs one.
        add(u"LANDMARK_PASSAGE_POSITION", AttributeType::number, passage, &SLandmarkLists::names);
        add(u"LANDMARK_PASSAGE_PREPOSITION", AttributeType::text, passage, &SLandmarkLists::prepositions);
    }

    void AddNames() {
        // LENGTH is looked up in the collection, so AddStored must have run before.
        const auto names =
            std::make_shared<CDataNameGen>(settings_, sources_, attributes_.FindValues(u"LENGTH"));
        CDataNameGen::AddAttributes(names, attributes_);
    }

    /// Adds the attributes that a style takes from a data source. Datasets only have the direction of
    /// streets; other attributes get their defaults.
    void AddSourceFields() {
        std::vector<std::u16string_view> sources;
        for (const CDirConfigAttributeI& attribute : settings_.attributes) {
            if (!attribute.source) continue;
            const std::u16string_view source = *attribute.source;
            // Origins are compared without regard to case, so "Direction" and "DIRECTION" clash.
            // The check comes before push_back, or each attribute would clash with itself.
            const auto isSame = [source](std::u16string_view other) { return StrEqualNoCase(source, other); };
            Require(std::ranges::none_of(sources, isSame), kXJMalformed, attribute.name,
                    u"Another attribute has the same origin");
            sources.push_back(source);
            const CDirSourceSetupI& streets = sources_.setup.streets;
            Values values;
            if (isSame(u"DIRECTION") && !streets.directionAlong.empty())
                values = std::make_shared<CFieldValueAttrEvaluator>(
                    sources_, streets.directionAlong, streets.directionAgainst,
                    attribute.values.value_or(CFieldValueAttrEvaluator::Replacements()));
            else if (attribute.defaultValue)
                values = std::make_shared<DefaultText>(*attribute.defaultValue);
            // An origin without data here and without a default adds no attribute at all.
            if (values) attributes_.Add(attribute.name, AttributeType::text, std::move(values));
        }
    }

    static double GetDefault(const CDirConfigAttributeI& attribute) {
        return platform::ParseInt32(attribute.defaultValue.value_or(u""));
    }

    const CDirConfigNetworkI& settings_;
    const SAttributeSources& sources_;
    CNetworkAttributeColl attributes_{};
};

}  // namespace

// The factory is a temporary, so no evaluator may keep a pointer or reference to it; what
// `sources` refers to must stay alive instead.
CNetworkAttributeColl CreateNetworkAttributes(const CDirConfigNetworkI& settings,
                                              const SAttributeSources& sources) {
    return AttributeFactory(settings, sources).Create();
}
