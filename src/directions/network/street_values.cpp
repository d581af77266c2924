/*
 * Gets the lines and texts of a path's elements from the records of their streets. Both evaluators
 * hold one reader for each level, in the order of the source tables, and choose it by the
 * element's level. What they work out is kept by element until Reset, which Bind calls for a new
 * path. The direction of driving decides how a line is cut and turned, and which of two fields
 * gives the text.
 */
#include "directions/network/street_values.h"

#include <algorithm>
#include <limits>

#include "directions/network/street_text.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "projections/line.h"
#include "values/shapes/stored_shape.h"

namespace {

constexpr uint32_t kNoField = std::numeric_limits<uint32_t>::max();  ///< records have no value there

/// Cuts the one part in which a stretch lies. Empty for a stretch across a gap.
CDirShapeI CutParts(const std::vector<std::span<const SGeoPoint>>& parts, double from, double to,
                    const CPrjDistance& lineMeasure) {
    // Fractions turned around can miss the border of a part by a hair: 1.0 - 0.9 is slightly less
    // than 0.1. Without this margin such a stretch would count as crossing a gap.
    constexpr double kRounding = 1e-12;
    std::vector<double> ends;
    double length = 0.0;
    for (const std::span<const SGeoPoint> part : parts) {
        const std::optional<double> partLength = lineMeasure.Along(part);
        RequireFound(partLength);
        // Parts of 30, 50 and 20 have their ends at 30, 80 and 100, so they cover 0 to 0.3, 0.3 to
        // 0.8 and 0.8 to 1.
        ends.push_back(length += *partLength);
    }
    // The fractions below divide by the length. Written this way, the test also stops a length
    // that is not a number.
    if (!(length > 0.0)) ThrowNotSupportedException();
    for (size_t i = 0; i < parts.size(); ++i) {
        const double start = i > 0 ? ends[i - 1] / length : 0.0;
        const double end = ends[i] / length;
        // A part counts only if it holds the whole stretch: 0.2 to 0.5 lies in none of the parts
        // above.
        if (from < start - kRounding || to > end + kRounding) continue;
        // A part without length cannot be divided by its length, so it is taken whole.
        if (end <= start) return {parts[i].begin(), parts[i].end()};
        // From fractions of the street to those of the part: 0.4 to 0.7 within 0.3 to 0.8 becomes
        // 0.2 to 0.8. The limits take off what the rounding margin let through.
        return CutLine(parts[i], std::max((from - start) / (end - start), 0.0),
                       std::min((to - start) / (end - start), 1.0), lineMeasure);
    }
    return {};
}

/// The part of a street's shape that an element covers, as it is driven. kXJMissing for one across a gap.
CDirShapeI CutStreet(const SShapePoints& shape, const SDirNetElement& street,
                     const CPrjDistance& lineMeasure) {
    // The element counts as driven, the shape as stored. The first quarter driven against the
    // record is 0.75 to 1 of the shape, so the ends also change places.
    const double from = street.isAlong ? street.from : 1.0 - street.to;
    const double to = street.isAlong ? street.to : 1.0 - street.from;
    const std::vector<std::span<const SGeoPoint>> parts = shape.GetParts();
    CDirShapeI line = parts.size() == 1 ? CutLine(parts.front(), from, to, lineMeasure)
                                        : CutParts(parts, from, to, lineMeasure);
    if (line.empty() && parts.size() > 1)
        ThrowXJException(kXJMissing, u"Street " + Int64ToText(street.number),
                         u"It has a gap, and there are no directions for routes across it");
    // The cut follows the record, so its points have to be turned into the order of driving.
    if (!street.isAlong) std::ranges::reverse(line);
    return line;
}

}  // namespace

CShapeAttrEvaluator::CShapeAttrEvaluator(const SAttributeSources& sources)
    : elements_(sources.elements), lineMeasure_(sources.lineMeasure) {
    for (const CMyUnkPtr<CCommonDatabaseI>& table : sources.streets) {
        // Added even if the shape field then fails, so that places in levels_ remain the numbers
        // of the levels.
        levels_.emplace_back(table);
        // Without shapes, the streets of a level have no lines.
        TryRun([&] { levels_.back().AddField(table->GetShapeField()); });
    }
}

const CDirShapeI* CShapeAttrEvaluator::GetShape(uint32_t element) {
    const CDirShapeI& line = lines_.Get(element, [this](uint32_t number) { return ReadLine(number); });
    // The pointer leads into lines_ and must not be used after Bind or Reset. An empty line means
    // that the street has no shape to show.
    return line.empty() ? nullptr : &line;
}

CDirShapeI CShapeAttrEvaluator::ReadLine(uint32_t element) {
    const SDirNetElement& street = elements_.GetElement(element);
    CRouteDSTable& records = levels_[street.level];
    Require(records.Open(street.number), kXJDirectionsLookup);
    const CRDataType* value = records.GetValue(street.number, 0);
    const auto* shape = value ? value->Get<CMyUnkPtr<CShapeF64I>>() : nullptr;
    std::optional<SShapePoints> read = shape && *shape ? ReadShape(**shape) : std::nullopt;
    if (!read) return {};
    // Points are moved before the cut, so that lengths are not measured across the seam of the
    // map. Without a first stop, the line's own first point is the centre.
    for (SGeoPoint& point : read->points)
        point = lineMeasure_.Beside(point, start_.value_or(read->points.front()));
    return CutStreet(*read, street, lineMeasure_);
}

void CShapeAttrEvaluator::Bind(const CPathI& path) {
    // Lines kept from the former path lie around its first stop, so they cannot be used again.
    Reset();
    start_ = path.stops.empty() ? std::nullopt : path.stops.front().location;
}

void CShapeAttrEvaluator::Reset() {
    lines_.Clear();
    for (CRouteDSTable& records : levels_)
        records.Reset();
}

CFieldValueAttrEvaluator::CFieldValueAttrEvaluator(const SAttributeSources& sources,
                                                   std::u16string_view along, std::u16string_view against,
                                                   const Replacements& replacements)
    : elements_(sources.elements), replacements_(replacements) {
    // The keys as given are already there, and emplace does not overwrite them: an exact key wins
    // over one that becomes equal to it when squeezed.
    for (const auto& [text, replacement] : replacements)
        replacements_.emplace(StrSqueeze(text), replacement);  // as texts are read
    for (const CMyUnkPtr<CCommonDatabaseI>& table : sources.streets) {
        CRouteDSTable records(table);
        const auto add = [&](std::u16string_view name) {
            const std::optional<uint32_t> field = records.AddField(name);
            // A level is added only after both its fields, so this holds for both fields of the
            // first table and for no later one.
            const bool isLowest = levels_.empty();
            Require(field || !isLowest, kXJNotSupported, {},
                    u"The streets have no field " + std::u16string(name));
            return field.value_or(kNoField);
        };
        const uint32_t alongField = add(along);
        const uint32_t againstField = add(against);
        levels_.push_back({std::move(records), alongField, againstField});
    }
}

std::u16string_view CFieldValueAttrEvaluator::GetString(uint32_t element) {
    // The view is into texts_, so it ends with the next Bind or Reset.
    return texts_.Get(element, [this](uint32_t number) { return ReadText(number); });
}

std::u16string CFieldValueAttrEvaluator::ReadText(uint32_t element) {
    const SDirNetElement& street = elements_.GetElement(element);
    auto& [records, along, against] = levels_[street.level];
    if (!records.Open(street.number)) ThrowNotSupportedException();
    const CRDataType* value = records.GetValue(street.number, street.isAlong ? along : against);
    // This comes before the replacements: one for the empty text applies to a value that reads as
    // empty, but not to a missing one.
    if (!value) return {};
    const std::u16string text = ReadStreetText(*value);
    const auto replacement = replacements_.find(text);
    return replacement == replacements_.end() ? text : replacement->second;
}

void CFieldValueAttrEvaluator::Reset() {
    texts_.Clear();
    for (Level& level : levels_)
        level.records.Reset();
}
