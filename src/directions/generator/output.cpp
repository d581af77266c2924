/*
 * Turns the items of a route into directions for a host, with texts, lengths, times, shapes and
 * maneuvers, and sums up the whole. A Fill object carries the state of one call, so it is made
 * anew for each route. Items must be added in the order of the route, because each builds on the
 * miles and the last place left by those before it, and an attached item joins the one added
 * before it. Finish then closes the totals and moves the result out, so it can be called once.
 */
#include "directions/generator/output.h"

#include "directions/generator/item_geometry.h"
#include "directions/generator/item_times.h"
#include "directions/generator/maneuver_type.h"
#include "directions/geometry/element_sums.h"
#include "framework/text/date_time.h"
#include "projections/unit.h"

namespace {

// A mile, or a unit that is not listed, leaves the value as it is. Metric and nautical units go
// over kMetresPerRoundMile, while feet and yards use whole counts: 0.5 miles are 2640 feet or 880
// yards.
double ConvertLength(double miles, DistanceUnit unit) {
    constexpr double kMetres = kMetresPerRoundMile;
    switch (unit) {
        case DistanceUnit::mile: break;
        case DistanceUnit::kilometer: return miles * (kMetres / 1000);
        case DistanceUnit::meter: return miles * kMetres;
        case DistanceUnit::foot: return miles * 5280;
        case DistanceUnit::yard: return miles * 1760;
        case DistanceUnit::nauticalMile: return miles * (kMetres / 1853);
    }
    return miles;
}

}  // namespace

/// Fills the directions for one route.
class CDirOutput::Fill {
public:
    // Members are set in the order of their declaration: ends_ and timeFormats_ must stand before
    // context_, which is built from them, and so must output_ and route_, since Sum reads both.
    Fill(const CDirOutput& output, const SRouteContent& route, OutputMode mode)
        : output_(output),
          route_(route),
          mode_(mode),
          ends_(FindItemEnds(route.items, route.path.GetElementCount())),
          context_{.path = route.path,
                   .plan = route.plan,
                   .tripSettings = route.tripSettings,
                   .items = route.items,
                   .itemEnds = ends_,
                   .landmarkNames = route.landmarkNames,
                   .timeFormats = timeFormats_,
                   .totalMiles = Sum(output.length_, SPathSpan::OfRoute(route.path.GetElementCount())),
                   .totalSeconds = Sum(output.time_, SPathSpan::OfRoute(route.path.GetElementCount()))} {
        const uint32_t elementCount = route.path.GetElementCount();
        if (output.shape_ && elementCount > 0)
            geometry_.emplace(output.network_, *output.shape_, elementCount);
        for (const CDirStopI& stop : route.path.stops) {
            // Miles of the stops themselves come on top of the sum over the elements; a path
            // without elements gets none of them.
            if (elementCount > 0) context_.totalMiles += stop.miles;
            if (stop.location) ExtendBounds(extent_, {&*stop.location, 1});
        }
    }

    void Add(size_t index) {
        context_.item = index;
        // An attached item with no item before it has nothing to hang on and becomes an item of
        // its own.
        if (route_.items[index].kind == ItemKind::attached && !directions_.items.empty())
            AddSubItem(index);
        else
            AddItem(index);
    }

    CDirectionsI Finish() {
        // The last item stands for the whole route: its number is that of all items, its day that of all
        // days.
        const STextGenContext context = route_.items.empty() ? context_ : MakeContext({});
        directions_.text = output_.texts_.WriteSummary(context);
        directions_.totalLength = ConvertLength(context_.totalMiles, output_.unit_);
        directions_.travelMinutes = context_.totalSeconds / 60;
        const CTripPlan::Summary trip = route_.plan.GetTripSummary();
        directions_.tripMinutes = trip.elapsed * kMinutesPerDay;
        if (route_.plan.hasStartTime) {
            directions_.start = trip.start;
            directions_.end = trip.end;
        }
        // A summary adds no items, so its extent would cover no more than the stops.
        if (HasShapes() && mode_ != OutputMode::summary) directions_.extent = extent_;
        return std::move(directions_);
    }

private:
    bool HasShapes() const { return mode_ != OutputMode::withoutShapes; }
    double Sum(std::optional<uint32_t> attribute, const SPathSpan& span) const {
        if (!attribute || route_.path.elements.empty()) return 0.0;
        return ForEachItemInSpan(output_.network_, *attribute, span);
    }

    /// The context for the phrases of the current item.
    STextGenContext MakeContext(const SItemTimes& times) const {
        // Works on a copy, so that the times and sums of one item do not show up in the next.
        STextGenContext context = context_;
        if (times.start) context.startTime = times.start->time;
        if (times.end) context.endTime = times.end->time;
        const SPathSpan span{context.GetItem().position, ends_[context.item]};
        context.miles = Sum(output_.length_, span);
        context.seconds = Sum(output_.time_, span);
        return context;
    }

    // The order of steps matters: milesBefore_ and lastPlace_ still describe the items before this
    // one while its angles, lengths and text are made, and move on only at the end.
    void AddItem(size_t index) {
        const CRouteItemI& item = route_.items[index];
        const SPathSpan span{item.position, ends_[index]};
        const SItemTimes times = GetItemTimes(item, span.to, route_.path, route_.plan);
        STextGenContext context = MakeContext(times);
        context.milesBefore = milesBefore_;
        context.stop = FindStop(item, route_.path);
        const SItemAmounts amounts = SumUp(context);

        // cumulativeLength is what lies before the item: after items of 2 and 3 miles the third
        // has 5. fullMinutes takes in the stop or break, travelMinutes does not: 600 seconds on
        // the road and 300 at a stop that counts give 15 and 10.
        CDirItemI result{.leg = FindLeg(item),
                         .kind = item.kind,
                         .length = ConvertLength(amounts.miles, output_.unit_),
                         .cumulativeLength = ConvertLength(milesBefore_, output_.unit_),
                         .fullMinutes = amounts.seconds / 60,
                         .travelMinutes = *context.seconds / 60};
        if (route_.plan.hasStartTime) {
            result.start = times.start;
            result.end = times.end;
        }
        // Has to run before the maneuver is chosen, which reads turnAngle from the same result.
        // Without geometry the second angle is 0, and two turns in a row are then of unknown type.
        const double secondAngle = geometry_ ? geometry_->MeasureAngles(item, span, lastPlace_, result) : 0.0;
        AddShape(span, context.stop, result);
        if (!route_.path.elements.empty()) {
            result.network = MakeNetworkInfo(span);
            result.endRoadName = GetEndRoadName(item, span.to);
        }
        result.text = output_.texts_.WriteItem(context, amounts, mode_ != OutputMode::brief);
        // A maneuver named by the phrase wins over the one told from angles and roads.
        result.maneuver = result.text.maneuver.value_or(
            GetManeuverType(item, result.turnAngle, secondAngle, route_.path, output_.roads_));
        directions_.items.push_back(std::move(result));

        // An item that covers no part of the route leaves the place as it was, so the next one is
        // still measured from the last stretch travelled.
        if (span.from != span.to) lastPlace_ = item.GetLastPlaceBefore(span.to);
        milesBefore_ += amounts.miles;
    }

    // Needs the miles and seconds that MakeContext sets. A rest break with both times known takes
    // its duration from them in place of the sum: from 0.5 to 0.75 of a day is 21600 seconds.
    static SItemAmounts SumUp(const STextGenContext& context) {
        const CRouteItemI& item = context.GetItem();
        SItemAmounts amounts{.miles = *context.miles, .seconds = *context.seconds};
        if (context.stop && IncludesStop(item)) {
            amounts.miles += context.stop->miles;
            amounts.seconds += context.stop->GetFullSeconds();
        }
        if (item.kind == ItemKind::restBreak && context.startTime && context.endTime)
            amounts.seconds = (*context.endTime - *context.startTime) * kSecondsPerDay;
        return amounts;
    }

    // Departures and arrivals carry their own leg; other items take that of the element they lie
    // on.
    uint32_t FindLeg(const CRouteItemI& item) const {
        if (item.kind == ItemKind::departure || item.kind == ItemKind::arrival) return item.leg;
        return route_.path.elements.empty() ? CDirItemI::kNoLeg
                                            : route_.path.elements[item.position.element].leg;
    }

    void AddShape(const SPathSpan& span, const CDirStopI* stop, CDirItemI& result) {
        if (!HasShapes()) return;
        if (geometry_) {
            geometry_->BuildShape(span, result);
        } else if (stop && stop->location) {
            result.point = stop->location;
            // The point is put in twice, so a stop without geometry still has a line of two
            // points.
            result.shape = CDirShapeI(2, *stop->location);
            ExtendBounds(result.extent, *result.shape);
        }
        if (result.shape) ExtendBounds(extent_, *result.shape);
    }

    std::u16string GetEndRoadName(const CRouteItemI& item, SPathPosition end) const {
        const auto getName = [&](uint32_t element) {
            return element < route_.path.elements.size()
                       ? std::u16string(output_.network_.GetString(element, output_.name_))
                       : std::u16string();
        };
        // The driver comes to a stop by the last street before it.
        const uint32_t road = item.kind == ItemKind::arrival
                                  ? SPathSpan{{}, item.position}.GetEnd().element
                                  : item.maneuverEndRoad.value_or(item.position.element);
        const std::u16string name = getName(road);
        // A road without a name is replaced by the one on which the item ends, unless that is the
        // same element.
        return name.empty() && end.element != item.position.element ? getName(end.element) : name;
    }

    void AddSubItem(size_t index) {
        const CRouteItemI& item = route_.items[index];
        const std::optional<STripTime> time = GetAttachedItemTime(item, route_.plan);
        CDirSubItemI& result = directions_.items.back().subItems.emplace_back();
        result.text = output_.texts_.WriteSubItem(MakeContext({time, {}}));
        if (geometry_ && HasShapes()) result.point = geometry_->GetPoint(item.position).value_or(SGeoPoint{});
        if (route_.plan.hasStartTime) result.time = time;
    }

    const CDirOutput& output_;
    const SRouteContent& route_;
    OutputMode mode_;
    std::vector<SPathPosition> ends_;  ///< of the items
    std::map<std::u16string, std::u16string> timeFormats_{};
    STextGenContext context_;  ///< without the values of the current item
    std::optional<CItemGeometry> geometry_{};
    CDirectionsI directions_{};
    SGeoExtent extent_{};
    SPathPosition lastPlace_{};  ///< of the last item that covers a part of the route
    double milesBefore_ = 0.0;
};

// Lengths and names are required, while a network may lack times and shapes: time sums are then 0
// and no geometry is made.
CDirOutput::CDirOutput(const STextSetup& setup, CLngTokenFactoryIm& phrases)
    : network_(setup.network),
      unit_(setup.distanceUnit),
      texts_(setup, phrases),
      roads_(setup.network),
      length_(setup.network.GetAttribute(u"LENGTH")),
      name_(setup.network.GetAttribute(u"NAME")),
      time_(setup.network.FindAttribute(u"TIME")),
      shape_(setup.network.FindAttribute(u"SHAPE")) {}

CDirectionsI CDirOutput::FillDirections(const SRouteContent& route, OutputMode mode,
                                        CGenericBrkI& breaker) const {
    Fill fill(*this, route, mode);
    // Asks for a stop before each item and once more before the summary is written; in summary
    // mode the loop does not run at all.
    for (size_t i = 0; mode != OutputMode::summary && i < route.items.size(); ++i) {
        breaker.ThrowIfStopped();
        fill.Add(i);
    }
    breaker.ThrowIfStopped();
    return fill.Finish();
}
