/*
 * Cuts a route into lines, one for each element, and finds the point features within a given
 * distance of them. BuildRoutePieces makes the lines. Find bounds them with a widened rectangle,
 * and FindIn reads the records that the table returns for it. Match then measures each point
 * against the lines and keeps its nearest foot. The constructor fixes the order of the fields, and
 * FindIn reads values by that order.
 */
#include "directions/landmarks/landmark_search.h"

#include <algorithm>

#include "framework/object/error.h"
#include "projections/line.h"
#include "values/records/record_reader.h"
#include "values/shapes/geometry.h"
#include "values/types/conversion.h"

namespace {

/// All that lies within some miles of a rectangle, and a little more.
SGeoExtent Widen(const SGeoExtent& extent, double miles, const CPrjDistance& distance) {
    // Two opposite corners are enough, since the box around each reaches out on all sides. The
    // result only narrows the query; Match applies the exact distance later.
    SGeoExtent wide = extent;
    for (const SGeoPoint corner : {SGeoPoint{extent.left, extent.top}, {extent.right, extent.bottom}}) {
        const SGeoExtent around = distance.Around(corner, miles);
        ExtendBounds(wide,
                     std::array{SGeoPoint{around.left, around.top}, SGeoPoint{around.right, around.bottom}});
    }
    return wide;
}

// For fields that a source must have. The level field is looked up without this, because it may be
// missing.
uint32_t GetField(const CCommonDatabaseI& features, std::u16string_view name) {
    const std::optional<uint32_t> field = features.FindField(name);
    if (!field) ThrowNotSupportedException();
    return *field;
}

}  // namespace

CLandmarkBrowser::CLandmarkBrowser(const CLandmarkSourceI& source, double miles,
                                   const CDirectionsNetworkI& network)
    : features_(source.features), miles_(miles), network_(network), shape_(network.GetAttribute(u"SHAPE")) {
    // FindIn relies on these positions: 0 is the shape, 1 the name and 2 the level, which is
    // present only when level_ is set.
    fields_ = {GetField(*features_, u"SHAPE"), GetField(*features_, source.nameField)};
    const std::optional<uint32_t> levelField = features_->FindField(source.levelField);
    // Levels count only when both the features and the network have them. Otherwise level_ stays
    // empty and Match accepts streets of any level.
    level_ = levelField ? network.FindAttribute(u"LEVEL") : std::nullopt;
    if (level_) fields_.push_back(*levelField);
}

std::vector<SRoutePiece> CLandmarkBrowser::BuildRoutePieces(SPathPosition start, SPathPosition end) const {
    end = SPathSpan{start, end}.GetEnd();
    std::vector<SRoutePiece> pieces;
    // From element 3 at 0.4 to element 5 at 0.25, the pieces cover 0.4 to 1, 0 to 1 and 0 to 0.25.
    // An element without a shape gives no piece, so an index into the result is no offset from the
    // first element.
    for (uint32_t element = start.element; element <= end.element; ++element) {
        const double from = element == start.element ? start.fraction : 0.0;
        const double to = element == end.element ? end.fraction : 1.0;
        if (const CDirShapeI* line = network_.GetShape(element, shape_))
            pieces.push_back({element, CutLine(*line, from, to, network_.GetLineMeasure()), from, to});
    }
    return pieces;
}

std::vector<SLandmarkMatch> CLandmarkBrowser::Find(std::span<const SRoutePiece> pieces) const {
    SGeoExtent extent;
    for (const SRoutePiece& piece : pieces)
        ExtendBounds(extent, piece.line);
    // Without any line there is nothing to search, and FindIn needs a first piece.
    if (extent.IsEmpty()) return {};
    const CPrjDistance& distance = network_.GetDistance();
    std::vector<SLandmarkMatch> matches;
    for (const SGeoExtent& rectangle : distance.Repeat(Widen(extent, miles_, distance)))
        FindIn(rectangle, pieces, matches);
    return matches;
}

void CLandmarkBrowser::FindIn(const SGeoExtent& rectangle, std::span<const SRoutePiece> pieces,
                              std::vector<SLandmarkMatch>& matches) const {
    const CMyUnkPtr<CCommonRecordIDBrowserI> near =
        features_->QueryRecords({.rectangle = rectangle, .shapeField = fields_[0]});
    RequireValid(near);
    CRouteDSTable records(features_, fields_);
    while (const std::optional<SRecordPlace> place = near->Next()) {
        const CMyUnkPtr<XJ::CSTRecordI> record = records.GetRecord(*place);
        RequireValid(record);
        const auto get = [&](uint32_t position) {
            const CRDataType* value = record->GetValue(position);
            RequireValid(value);
            return value;
        };
        const auto* shape = get(0)->Get<CMyUnkPtr<CShapeF64I>>();
        RequireValid(shape);
        SGeoPoint point;
        // Only the first point of a shape is used. A record without one is passed over and is no
        // error.
        if (!*shape || (*shape)->ReadPoints(0, {&point, 1}) == 0) continue;
        std::optional<int32_t> level;
        if (level_) {
            const auto* number = get(2)->Get<int32_t>();
            RequireValid(number);
            level = *number;
        }
        // The match keeps this adjusted point, so the side and corner computed from it later use
        // coordinates that lie beside the route.
        point = network_.GetDistance().Beside(point, pieces.front().line.front());
        // Measured before the name is converted, so that only features near enough need a readable
        // name.
        std::optional<SLandmarkMatch> match = Match(point, level, pieces);
        if (!match) continue;
        const std::optional<std::u16string> name = ValueToText(*get(1));
        RequireValid(name);
        match->name = *name;
        match->feature = features_->MakeRecordID(*place).value_or(0xFFFFFFFF);
        matches.push_back(*std::move(match));
    }
}

std::optional<SLandmarkMatch> CLandmarkBrowser::Match(SGeoPoint point, std::optional<int32_t> level,
                                                      std::span<const SRoutePiece> pieces) const {
    const double xScale = network_.GetDistance().GetXScale(point.y);
    std::optional<SLandmarkMatch> nearest;
    for (size_t piece = 0; piece < pieces.size(); ++piece) {
        // A feature on one level is not matched to a street that crosses above or below it.
        if (level && network_.GetLong(pieces[piece].element, *level_) != *level) continue;
        const CDirShapeI& line = pieces[piece].line;
        for (size_t segment = 0; segment + 1 < line.size(); ++segment) {
            const SGeoPoint foot = NearestPointOnSegment(line[segment], line[segment + 1], point, xScale);
            const std::optional<double> miles = network_.GetDistance().Between(point, foot);
            RequireValid(miles);
            // The limit itself still counts, and of equal distances the earlier segment wins: with
            // 0.08, 0.05 and 0.05 miles, the second is kept.
            if (*miles > miles_ || (nearest && *miles >= nearest->miles)) continue;
            // The record and the name are left blank here; FindIn fills them in.
            nearest = SLandmarkMatch{.feature = 0,
                                     .name = {},
                                     .point = point,
                                     .piece = piece,
                                     .segment = segment,
                                     .foot = foot,
                                     .miles = *miles};
        }
    }
    return nearest;
}
