/*
 * Makes the words that tell lengths, the number of an item and facts about a stop. The length
 * words share one template: its parameter names the source in the context, and the writer from
 * `MakeDistanceFormat` turns the miles into text. The stop words write nothing when the context
 * has no stop.
 */
#include <functional>

#include "directions/geometry/route_angles.h"
#include "directions/phrases/measure_format.h"
#include "directions/phrases/token_lists.h"
#include "framework/object/error.h"
#include "framework/text/number_text.h"

namespace {

/// Writes a distance of the context: a member or a function of it. One of up to a millimetre writes nothing,
/// unless it counts from the start of the route.
template <auto get, bool isFromStart = false>
CLngTokenPtr MakeDistance(const STokenCreateArgs& args) {
    // The format is compiled once with the phrase, while the miles are fetched anew at each
    // evaluation. `std::invoke` lets `get` be a member pointer or a function alike.
    return MakeToken([write = MakeDistanceFormat(args)](const STokenRequest& request, std::u16string& text) {
        const std::optional<double> miles = std::invoke(get, request.context);
        // With the limit of -1.0 a cumulative distance of 0.0 is still written, as at the start of
        // a route, while an item length of 0.0 is dropped.
        if (miles && *miles > (isFromStart ? -1.0 : kMillimetreMiles)) write(*miles, request, text);
    });
}

// An absent stop becomes an absent distance, which `MakeDistance` passes over.
std::optional<double> GetOfStop(const STextGenContext& context) {
    return context.stop ? std::optional(context.stop->miles) : std::nullopt;
}

CLngTokenPtr MakeItemNumber(const STokenCreateArgs&) {
    return MakeToken([](const STokenRequest& request, std::u16string& text) {
        // Items are counted from 0 in the context and from 1 in the text.
        text += Int64ToText(request.context.item + 1);
    });
}

CLngTokenPtr MakeStopName(const STokenCreateArgs&) {
    return MakeToken([](const STokenRequest& request, std::u16string& text) {
        if (request.context.stop) text += request.context.stop->name;
    });
}

CLngTokenPtr MakeStopSide(const STokenCreateArgs& args) {
    // Both sides are compiled in advance, since the stop is known only at evaluation. A stop on
    // neither side writes nothing.
    const CLngTokenPtr left = CompileResource(args, TokenResourceKey::sideLeft);
    const CLngTokenPtr right = CompileResource(args, TokenResourceKey::sideRight);
    return MakeToken([left, right](const STokenRequest& request, std::u16string& text) {
        const CDirStopI* stop = request.context.stop;
        if (stop && stop->side == CDirStopI::Side::left) left->Evaluate(request, text);
        if (stop && stop->side == CDirStopI::Side::right) right->Evaluate(request, text);
    });
}

constexpr STokenKeyword kWords[] = {
    {u"StopName", MakeStopName},
    {u"StopSide", MakeStopSide},
    {u"TotalLength", MakeDistance<&STextGenContext::totalMiles>},
    {u"ItemLength", MakeDistance<&STextGenContext::miles>},
    {u"StopLength", MakeDistance<GetOfStop>},
    {u"CumulativeDistance", MakeDistance<&STextGenContext::milesBefore, true>},
    {u"ItemNumber", MakeItemNumber},
};

}  // namespace

TokenKeywords GetDistanceWords() {
    return kWords;
}
