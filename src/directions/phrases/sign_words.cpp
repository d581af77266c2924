/*
 * Writes texts from tables that accompany the network: the fields of a signpost, and the label of
 * the nearest feature. A sign is found by an id that the network stores as an attribute of the
 * street, a feature by a search around the point where the item begins. Fields are registered with
 * the table when a token is made, and their positions serve for reading later. Without the table
 * these words write nothing, and a sign that cannot be read is told under the table's name without
 * ending the directions.
 */
#include <algorithm>
#include <cmath>

#include "directions/network/road_group.h"
#include "directions/phrases/measure_format.h"
#include "directions/phrases/token_lists.h"
#include "directions/settings/style_number.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"
#include "projections/line.h"
#include "values/records/record_reader.h"
#include "values/types/conversion.h"

namespace {

constexpr std::u16string_view kSigns = u"signposts";

/// Finds the sign that stands where an item begins.
class CSignReader {
public:
    // The parameter and the road groups are required, while the table and the attribute may be
    // missing. Then signs_ stays null, AddField and FindSign answer none, and Read is not reached.
    explicit CSignReader(const STokenCreateArgs& args) : network_(args.setup.network), roadGroups_(network_) {
        const std::u16string& attribute =
            args.Expect(args.GetConfigured().FindParameter(TokenParam::signIdAttribute),
                        u"the parameter \"SignIDAttribute\"");
        if (!roadGroups_.HasRoadGroups()) ThrowNotSupportedException();
        signId_ = args.factory.FindAttribute(attribute);
        // A table is opened only together with a known attribute, so a check of signs_ also covers
        // signId_ in FindSign.
        if (const CCustomDataSourceI* source = args.setup.sources.FindByName(kSigns); source && signId_)
            signs_ = std::make_shared<CRouteDSTable>(source->table);
    }

    /// The position of a field; none when signs do not have it.
    std::optional<uint32_t> AddField(const std::u16string& name) const {
        return signs_ ? signs_->AddField(name) : std::nullopt;
    }

    // Answers the id of the sign, or none where a negative number marks a street without one.
    std::optional<uint32_t> FindSign(const STokenRequest& request) const {
        const CRouteItemI& item = request.context.GetItem();
        // A sign belongs to the beginning of a street, so an item that begins partway along an
        // element has none.
        if (!signs_ || item.position.fraction != 0.0 || request.context.path.elements.empty())
            return std::nullopt;
        int32_t id = network_.GetLong(item.position.element, *signId_);
        const uint32_t end = item.data.GetUInt32(DataKey::sequenceEnd).value_or(0);
        // A roundabout's sign may stand on the street behind it. With a sequence end of 9, element
        // 8 must be part of the roundabout, and element 9 is asked only if the item's own element
        // has no sign.
        const bool isBehindRoundabout = end > 0 && end < request.context.path.elements.size() &&
                                        roadGroups_.GetGroup(end - 1) == RoadClass::roundabout;
        if (id < 0 && isBehindRoundabout) id = network_.GetLong(end, *signId_);
        return id < 0 ? std::nullopt : std::optional(static_cast<uint32_t>(id));
    }

    /// Empty for what is no text. Throws for a sign that the table lacks or that cannot be read.
    std::u16string Read(uint32_t sign, uint32_t field) const {
        const CRDataType* value = signs_->GetValue(sign, field);
        if (!value) signs_->Reset();  // the next route may find the file whole again
        RequireFound(value);
        const CMyString* text = value->Get<CMyString>();
        return text ? StrSqueeze(*text) : std::u16string();
    }

private:
    CDirectionsNetworkI& network_;
    CRoadGroupHlp roadGroups_;
    std::optional<uint32_t> signId_{};  ///< an attribute
    // Copies of the reader, such as those in the tokens, share one table, so fields added through
    // one are known to the others and a reset reaches them all.
    std::shared_ptr<CRouteDSTable> signs_{};
};

/// The texts of a sign in numbered fields, such as Toward0 and Toward1, for a phrase that joins them. They
/// begin with 0 or with 1, and end with the first that is missing. Directions lie in fields such as
/// Branch1Dir.
CLngTokenPtr MakeSignTexts(const STokenCreateArgs& args, const std::u16string& name, bool haveDirections) {
    struct SFields {
        uint32_t text;
        std::optional<uint32_t> direction;
    };
    const CSignReader signs(args);
    std::vector<SFields> fields;
    // A missing number 0 does not end the search. With Toward1 and Toward2, number 0 is passed
    // over, 1 and 2 are taken and 3 ends the loop. Without a table it ends at 1 and leaves no
    // fields.
    for (uint64_t number = 0;; ++number) {
        const std::u16string field = name + Int64ToText(number);
        const std::optional<uint32_t> text = signs.AddField(field);
        const std::optional<uint32_t> direction =
            haveDirections ? signs.AddField(field + u"Dir") : std::nullopt;
        // Where directions are wanted, a text field without its direction field counts as missing
        // and ends the list, too.
        if (text && direction.has_value() == haveDirections)
            fields.push_back({*text, direction});
        else if (number > 0)
            break;
    }
    return MakeToken(
        [signs, fields, phrase = CompileResource(args)](const STokenRequest& request, std::u16string& text) {
            const std::optional<uint32_t> sign = fields.empty() ? std::nullopt : signs.FindSign(request);
            CLngTokenStringReaderI texts;
            const auto read = [&] {
                for (const SFields& field : fields) {
                    // An empty field still takes its place in the list, so the phrase gets one
                    // text for each field. The reference holds because nothing is added to the
                    // list before it is last used.
                    std::u16string& whole = texts.emplace_back(signs.Read(*sign, field.text));
                    if (whole.empty() || !field.direction) continue;
                    const std::u16string direction = signs.Read(*sign, *field.direction);
                    // A text "A" with the direction "N" becomes "A N". Without a direction no
                    // blank is left behind.
                    if (!direction.empty()) whole.append(u" ").append(direction);
                }
            };
            // All fields are read before the phrase is evaluated, so a failure halfway leaves no
            // part of a sign in the text.
            if (sign && TryOrTell(kSigns, read)) phrase->Evaluate(request.With(texts), text);
        });
}

CLngTokenPtr MakeDestination(const STokenCreateArgs& args) {
    return MakeSignTexts(args, u"Toward", false);
}

CLngTokenPtr MakeBranch(const STokenCreateArgs& args) {
    return MakeSignTexts(args, u"Branch", true);
}

CLngTokenPtr MakeSignpostExit(const STokenCreateArgs& args) {
    const CSignReader signs(args);
    return MakeToken(
        [signs, field = signs.AddField(u"ExitName")](const STokenRequest& request, std::u16string& text) {
            const std::optional<uint32_t> sign = field ? signs.FindSign(request) : std::nullopt;
            // The field is read in full before it is appended, so the text stays unchanged when
            // reading fails.
            if (sign) TryOrTell(kSigns, [&] { text += signs.Read(*sign, *field); });
        });
}

/// The feature of a table that is nearest to where an item begins.
class CEnterPointToken final : public CLngTokenI {
public:
    explicit CEnterPointToken(const STokenCreateArgs& args) : network_(args.setup.network) {
        const std::u16string* name = args.GetConfigured().FindParameter(TokenParam::dataSource);
        const CCustomDataSourceI* source = name ? args.setup.sources.FindByName(*name) : nullptr;
        // A style without a usable table is no error: features_ stays null and Evaluate writes
        // nothing. The greatest distance is required only past this point.
        if (!source || !source->shapeField || !source->labelField) return;
        miles_ = ReadStyleNumber(args.Expect(args.configured->FindParameter(TokenParam::maxDistance),
                                             u"the parameter \"MaxDistance\""),
                                 args.name);
        features_ = std::make_shared<CRouteDSTable>(source->table);
        shapeField_ = *source->shapeField;
        shapePosition_ = features_->AddField(shapeField_);
        labelPosition_ = features_->AddField(*source->labelField);
        shape_ = args.factory.FindAttribute(u"SHAPE");
    }

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        if (!features_ || !shape_) return true;
        const SPathPosition start = request.context.GetItem().position;
        // The attribute is known here, so an element without a shape is an error, whereas a place
        // with no feature nearby just writes nothing.
        const CDirShapeI* line = network_.GetShape(start.element, *shape_);
        if (!line) ThrowNotSupportedException();
        const std::optional<uint32_t> nearest =
            FindNearestFeature(FindPlace(*line, start.fraction, network_.GetLineMeasure()).point);
        const CRDataType* label = nearest ? features_->GetValue(*nearest, labelPosition_) : nullptr;
        if (label) text += ValueToText(*label).value_or(std::u16string());
        return true;
    }

private:
    // Searches in two steps: rectangles around the point give the candidates, and the measured way
    // decides, since the corners of a rectangle lie farther away than the limit.
    std::optional<uint32_t> FindNearestFeature(SGeoPoint point) const {
        const CPrjDistance& distance = network_.GetDistance();
        std::optional<uint32_t> nearest;
        // The limit is the first distance to beat. With a limit of 1, features at 1, 0.8, 0.3 and
        // 0.3 miles give the third: the first is not nearer than the limit, and the last only
        // equals the best.
        double least = miles_;
        for (const SGeoExtent& rectangle : distance.Repeat(distance.Around(point, miles_))) {
            const CMyUnkPtr<CCommonRecordIDBrowserI> near =
                features_->GetTable().QueryRecords({.rectangle = rectangle, .shapeField = shapeField_});
            // A rectangle without a result set is passed over, and the best distance so far holds
            // for the next one.
            while (const std::optional<SRecordPlace> place = near ? near->Next() : std::nullopt) {
                const std::optional<uint32_t> record = features_->GetTable().MakeRecordID(*place);
                const std::optional<double> miles = record ? MeasureWay(point, *record) : std::nullopt;
                if (!miles || *miles >= least) continue;
                least = *miles;
                nearest = record;
            }
        }
        return nearest;
    }

    /// To a feature; none when it has no place.
    std::optional<double> MeasureWay(SGeoPoint point, uint32_t record) const {
        const CRDataType* value = features_->GetValue(record, shapePosition_);
        const auto* shape = value ? value->Get<CMyUnkPtr<CShapeF64I>>() : nullptr;
        SGeoPoint feature;
        // The value may be absent, be no shape, hold a null pointer or have no points, and is
        // checked in this order. Only the first point is read, so a longer shape is measured to
        // where it begins.
        if (!shape || !*shape || (*shape)->ReadPoints(0, {&feature, 1}) == 0) return std::nullopt;
        return network_.GetDistance().Between(point, feature);
    }

    CDirectionsNetworkI& network_;
    std::shared_ptr<CRouteDSTable> features_{};  ///< null without the table
    std::optional<uint32_t> shape_{};            ///< an attribute
    uint32_t shapeField_ = 0;
    uint32_t shapePosition_ = 0;
    uint32_t labelPosition_ = 0;
    double miles_ = 0.0;
};

constexpr STokenKeyword kWords[] = {
    {u"Destination", MakeDestination},
    {u"Branch", MakeBranch},
    {u"SignpostExit", MakeSignpostExit},
    {u"EnterPoint", MakeWord<CEnterPointToken>},
};

}  // namespace

TokenKeywords GetSignWords() {
    return kWords;
}
