/*
 * Makes evaluators that give a number for a street, taken from its shape or from a field. An
 * evaluator reads nothing until it is called; then it finds the street's block and its place
 * there, has the whole block read unless it is held, and picks the number. Blocks are held in one
 * table for all ends and one for each field. Shapes come from the streets' own table, fields from
 * the described one.
 */
#include "costs/weights/street_reader.h"

#include <limits>

#include "framework/object/error.h"
#include "framework/util/error_report.h"
#include "values/shapes/geometry.h"

namespace {

// AddMeasured takes NaN for a gap, so a number that cannot be measured has to be NaN and not 0.
constexpr float kNoValue = std::numeric_limits<float>::quiet_NaN();
constexpr std::array<float, 6> kNoEnds{kNoValue, kNoValue, kNoValue, kNoValue, kNoValue, kNoValue};

/// The direction in which a line leaves its first point, which it may have twice.
template <class Iterator>
float MeasureAzimuth(Iterator point, Iterator end, const CPrjDistance& distance) {
    const SGeoPoint from = *point;
    // Repeated points give no direction and are passed over: where the first two points coincide,
    // the azimuth is that towards the third.
    while (++point != end)
        if (const SGeoPoint to = distance.Beside(*point, from); to != from)
            return static_cast<float>(Azimuth(from, to));
    return kNoValue;
}

/// Where a street begins and ends, and how it leaves there.
std::array<float, 6> MeasureEnds(std::span<const SGeoPoint> street, const CPrjDistance& distance) {
    if (street.size() < 2) return kNoEnds;
    const SGeoPoint first = street.front();
    const SGeoPoint last = street.back();
    // The second azimuth runs over the points backwards, so it points back into the street. A
    // straight street to the north has 0 at its start and 180 at its end.
    return {static_cast<float>(first.x),
            static_cast<float>(first.y),
            static_cast<float>(last.x),
            static_cast<float>(last.y),
            MeasureAzimuth(street.begin(), street.end(), distance),
            MeasureAzimuth(street.rbegin(), street.rend(), distance)};
}

}  // namespace

void CKTReader::AddEnds(CNetWeightsCollectionI& weights) {
    ends_ = std::make_unique<CBlockTable<std::vector<Ends>>>(cache_, streets_->GetBlockCount());
    // The place in Ends, so the names below must keep the order in which MeasureEnds returns its
    // numbers.
    uint32_t value = 0;
    for (const char16_t* name : {u"FromX", u"FromY", u"ToX", u"ToY", u"FromAzimuth", u"ToAzimuth"}) {
        weights.AddMeasured(name, [this, value](uint32_t street) {
            const SRecordPlace place = GetPlace(street);
            // All six weights share this table, so a block's lines are read once for all of them
            // while it is held.
            const std::vector<Ends>& ends = ends_->Hold(place.block, [&] { return ReadEnds(place.block); });
            if (ends.empty()) return double{kNoValue};  // a level may have no lines
            Require(place.index < ends.size(), kXJUnexpected);
            return double{ends[place.index][value]};
        });
        ++value;
    }
}

void CKTReader::AddFields(CNetWeightsCollectionI& weights, const std::vector<std::u16string>& fields,
                          const std::shared_ptr<CRoadGroupsInfoI>& roadGroups) {
    // The weights file may have what no field does.
    const auto find = [&](const std::u16string& name) {
        // A field goes before a weight of the same name. The result is empty when there is
        // neither, which callers test.
        if (const std::optional<uint32_t> field = described_->FindField(name))
            return MakeFieldEvaluator(*field);
        const std::optional<uint32_t> weight = weights.FindWeight(name);
        return weight ? weights.GetWeight(*weight).edge : CWeightsEvalI();
    };
    const auto addTime = [&](const char16_t* name, const char16_t* lengthName) {
        const CWeightsEvalI length = find(lengthName);
        const CWeightsEvalI group = find(u"RoadGroup");
        // Without a length, a road group or the table of speeds there is simply no such time; this
        // is no error.
        if (!length || !group || !roadGroups) return;
        weights.AddEdgeWeight(
            {.name = name, .edge = [=](uint32_t street) {
                 constexpr float kNever = 1e10F;
                 // A street with a speed of 0 or less stays finite but costs more than a usual
                 // route, and nothing is divided by 0.
                 const double number = group(street);
                 // NaN fails this test too. The cast below is defined only for numbers in this
                 // range.
                 RequireFound(number >= 0 && number < 0x1p32);
                 const std::optional<float> speed = roadGroups->GetSpeed(static_cast<uint32_t>(number));
                 Require(speed.has_value(), kXJMissing, {}, u"A street's road group has no speed");
                 if (*speed <= 0) return double{kNever};
                 // A length of 3 at a speed of 48 gives 3 / 48 * 60 = 3.75, so speeds per hour
                 // give minutes.
                 return double{static_cast<float>(length(street)) / *speed} * 60.0;
             }});
    };
    // Times go first because AddEdgeWeight keeps the edge evaluator of a known weight: a field
    // named Time then does not replace the computed one.
    addTime(weight_name::kTime, weight_name::kLength);
    addTime(u"Time2", u"Length2");
    for (const std::u16string& name : fields) {
        if (IsRule(name)) continue;
        if (CWeightsEvalI values = find(name))
            weights.AddEdgeWeight({.name = name, .edge = std::move(values)});
        else
            ReportError(name, u"A level has no field for this weight");
    }
}

CWeightsEvalI CKTReader::AddFormulaField(const SFieldDefinition& field) {
    const auto add = [&](FormulaKind kind) {
        return described_->AddFormulaField(field.name, kind, field.formula);
    };
    std::optional<uint32_t> number = add(field.kind);
    // Formulas take null for 0, but a street without a limit is open to the highest truck.
    if (number && IsLimit(field.usage)) number = add(FormulaKind::limit);
    if (!number) return {};
    // Remembered so that ReadNumbers can report words in a field that closes streets, where
    // counting them as 0 matters.
    if (field.usage == FieldUsage::restriction || IsLimit(field.usage)) restrictions_.insert(*number);
    return MakeFieldEvaluator(*number);
}

void CKTReader::ReleaseCaches() {
    // There is no table of ends before AddEnds. The emptied tables stay in place and fill again
    // when evaluators ask.
    if (ends_) ends_->Clear();
    for (auto& [field, blocks] : fields_)
        blocks.Clear();
}

CWeightsEvalI CKTReader::MakeFieldEvaluator(uint32_t field) {
    return [this, field](uint32_t street) { return double{GetNumber(street, field)}; };
}

SRecordPlace CKTReader::GetPlace(uint32_t street) const {
    const std::optional<SRecordPlace> place = streets_->FindRecord(street);
    Require(place.has_value(), kXJUnexpected);
    return *place;
}

float CKTReader::GetNumber(uint32_t street, uint32_t field) {
    const SRecordPlace place = GetPlace(street);
    // Makes the table when a field is first asked for and finds the same one afterwards.
    CBlockTable<std::vector<float>>& blocks =
        fields_.try_emplace(field, cache_, streets_->GetBlockCount()).first->second;
    const std::vector<float>& numbers =
        blocks.Hold(place.block, [&] { return ReadNumbers(place.block, field); });
    Require(place.index < numbers.size(), kXJUnexpected);
    return numbers[place.index];
}

std::vector<float> CKTReader::ReadNumbers(uint32_t block, uint32_t field) {
    const auto [numbers, word] = described_->ReadNumbers(block, field);
    Require(!numbers.empty(), kXJMissing, {}, u"Values of some streets cannot be read");
    // Erasing the field makes this report come once for each restriction, however many blocks have
    // words. Words in other fields go unreported.
    if (!word.empty() && restrictions_.erase(field) > 0)
        ReportError(described_->GetPath(), u"The restriction " +
                                               std::u16string(described_->GetFieldInfo(field)->name) +
                                               u" has words such as \"" + word + u"\", which count as 0");
    return {numbers.begin(), numbers.end()};
}

std::vector<CKTReader::Ends> CKTReader::ReadEnds(uint32_t block) {
    const std::optional<uint32_t> shapes = streets_->FindShapeField();
    // An empty block is how the evaluators of AddEnds learn that there are no lines; they then
    // give NaN.
    if (!shapes) return {};
    const SBlockLines streets = streets_->ReadLines(block, *shapes);
    std::vector<Ends> ends(streets.ends.size());
    for (uint32_t index = 0; index < ends.size(); ++index)
        ends[index] = MeasureEnds(streets.GetLine(index), distance_);
    return ends;
}
