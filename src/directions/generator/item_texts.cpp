/*
 * Writes the text lines of direction items, sub-items and the route summary from the formats of a
 * style. The constructor picks the format groups and the summary phrase once; the writing methods
 * then only read them. WriteItem takes one of two ways: an item with a stop gets the lines of that
 * stop, another one gets drive lines and, if wanted, street names. The amounts of an item and the
 * values of its stop decide which lines appear.
 */
#include "directions/generator/item_texts.h"

#include "directions/generator/item_times.h"
#include "framework/object/error.h"

namespace {

// Pairs each format of the style with the tag its line carries. The drive phrase is tagged as an
// instruction.
constexpr STextFormat kManeuverFormats[] = {
    {ResourceKey::cumulativeLength, TextTag::cumulativeLength},
    {ResourceKey::eta, TextTag::eta},
    {ResourceKey::length, TextTag::length},
    {ResourceKey::time, TextTag::time},
    {ResourceKey::drive, TextTag::instruction},
    {ResourceKey::street, TextTag::street},
    {ResourceKey::otherNames, TextTag::otherNames},
    {ResourceKey::crossStreet, TextTag::crossStreet},
    {ResourceKey::exit, TextTag::exit},
    {ResourceKey::branch, TextTag::branch},
    {ResourceKey::toward, TextTag::toward},
};
// The keys differ in meaning from those for maneuvers: here `fullTime` gives the duration, while
// `time` gives the time window of the stop.
constexpr STextFormat kStopFormats[] = {
    {ResourceKey::fullTime, TextTag::time},       {ResourceKey::stayTime, TextTag::stayTime},
    {ResourceKey::waitTime, TextTag::waitTime},   {ResourceKey::violationTime, TextTag::violationTime},
    {ResourceKey::time, TextTag::timeWindow},     {ResourceKey::length, TextTag::length},
    {ResourceKey::general, TextTag::instruction},
};
constexpr STextFormat kSummaryFormats[] = {
    {ResourceKey::length, TextTag::length},
    {ResourceKey::time, TextTag::time},
    {ResourceKey::eta, TextTag::eta},
    {ResourceKey::cumulativeLength, TextTag::cumulativeLength},
};

const std::map<ResourceKey, std::u16string>& GetGroup(const CDirConfigStyleI& style, ItemGroup group) {
    const auto found = style.formatting.groups.find(group);
    if (found != style.formatting.groups.end()) return found->second;
    // The group for stops may be missing, as their items have phrases of their own.
    Require(group == ItemGroup::stop, kXJNotSupported, style.name,
            u"The style lacks the group \"Maneuver\" or \"Summary\"");
    // Never deleted, so the returned reference stays valid until the program ends.
    static const auto& kNoFormats = *new std::map<ResourceKey, std::u16string>;
    return kNoFormats;
}

}  // namespace

CItemTexts::CItemTexts(const STextSetup& setup, CLngTokenFactoryIm& phrases)
    : maneuver_(GetGroup(setup.style, ItemGroup::maneuver), kManeuverFormats, phrases),
      stop_(GetGroup(setup.style, ItemGroup::stop), kStopFormats, phrases),
      summary_(GetGroup(setup.style, ItemGroup::summary), kSummaryFormats, phrases) {
    const std::map<ResourceKey, std::u16string>& group = GetGroup(setup.style, ItemGroup::summary);
    // A planned trip may have a summary of its own, which others must not need.
    const bool isPlanned = setup.isTripPlanned && setup.network.FindAttribute(u"TIME");
    // A planned trip takes `general` and does not fall back to `drive`. Other routes take `drive`
    // if the group has it, else `general`.
    const auto id = group.find(isPlanned || !group.contains(ResourceKey::drive) ? ResourceKey::general
                                                                                : ResourceKey::drive);
    // If the format or its string is missing, summaryText_ stays empty and WriteSummary answers
    // none, rather than the constructor failing.
    if (id != group.end() && phrases.HasString(id->second))
        summaryText_.emplace(*setup.language.GetString(id->second), phrases);
}

CLngTextI CItemTexts::WriteItem(const STextGenContext& context, const SItemAmounts& amounts,
                                bool withStreetNames) const {
    const CRouteItemI& item = context.GetItem();
    CLngTextI text;
    // The item's own phrase comes first, so lines about the stop or the drive follow it.
    if (item.phrase) text.lines.push_back({GenerateString(*item.phrase, context, text.maneuver), item.tag});
    if (context.stop) AddStopLines(context, amounts, text);
    maneuver_.Add(ResourceKey::cumulativeLength, context, text);
    maneuver_.Add(ResourceKey::eta, context, text);
    // The length and time of a stop item were written by AddStopLines; going on would tell them
    // twice.
    if (context.stop) return text;
    AddDriveLines(context, amounts, text);
    if (withStreetNames)
        for (const ResourceKey key : {ResourceKey::street, ResourceKey::otherNames, ResourceKey::crossStreet,
                                      ResourceKey::exit, ResourceKey::branch, ResourceKey::toward})
            maneuver_.Add(key, context, text);
    return text;
}

// Needs a context with a stop, which is read without a check.
void CItemTexts::AddStopLines(const STextGenContext& context, const SItemAmounts& amounts,
                              CLngTextI& text) const {
    if (amounts.HasTime()) stop_.Add(ResourceKey::fullTime, context, text);
    if (amounts.HasLength()) stop_.Add(ResourceKey::length, context, text);
    if (amounts.HasTime() || amounts.HasLength()) stop_.Add(ResourceKey::general, context, text);
    // Passes only arrivals and the first departure. A departure from a later stop ends here, since
    // the arrival there has already told its window, wait and stay.
    if (!IncludesStop(context.GetItem())) return;
    const CDirStopI& stop = *context.stop;
    if (stop.window) stop_.Add(ResourceKey::time, context, text);
    // Zero seconds write no line: a wait of 300, a violation of 0 and a stay of 600 give lines for
    // the wait and the stay only.
    if (stop.waitSeconds > 0) stop_.Add(ResourceKey::waitTime, context, text);
    if (stop.violationSeconds > 0) stop_.Add(ResourceKey::violationTime, context, text);
    if (stop.staySeconds > 0) stop_.Add(ResourceKey::stayTime, context, text);
}

void CItemTexts::AddDriveLines(const STextGenContext& context, const SItemAmounts& amounts,
                               CLngTextI& text) const {
    // An item that takes neither time nor length, such as one at a mere point, gets no drive
    // phrase either.
    if (!amounts.HasTime() && !amounts.HasLength()) return;
    // The item's bypass phrase replaces the drive phrase of the style; length and time follow in
    // both cases.
    if (const auto& bypass = context.GetItem().bypassPhrase)
        AddLine(*bypass, TextTag::instruction, context, text);
    else
        maneuver_.Add(ResourceKey::drive, context, text);
    if (amounts.HasLength()) maneuver_.Add(ResourceKey::length, context, text);
    if (amounts.HasTime()) maneuver_.Add(ResourceKey::time, context, text);
}

// Writes no length or duration, only the phrase and the time of arrival.
CLngTextI CItemTexts::WriteSubItem(const STextGenContext& context) const {
    CLngTextI text;
    const CRouteItemI& item = context.GetItem();
    if (item.phrase) AddLine(*item.phrase, item.tag, context, text);
    maneuver_.Add(ResourceKey::eta, context, text);
    return text;
}

std::optional<CLngTextI> CItemTexts::WriteSummary(const STextGenContext& context) const {
    if (!summaryText_) return std::nullopt;
    CLngTextI text = summaryText_->Generate(context);
    // The order of kSummaryFormats is the order in which the lines are added after the summary
    // phrase.
    for (const STextFormat& format : kSummaryFormats)
        summary_.Add(format.key, context, text);
    return text;
}
