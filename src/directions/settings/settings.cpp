/*
 * Lookups in the settings that the section readers have filled. They scan the vectors from the
 * front, so the first match wins and the order of the document matters, or search the maps by the
 * number of an enumerator. Each answers a pointer into the container, or null when nothing fits.
 * Such a pointer holds only as long as its owner lives and the element stays in place; adding to a
 * vector can invalidate it.
 */
#include "directions/settings/settings.h"

#include <algorithm>

#include "framework/text/compare.h"

namespace {

template <class Items, class Test>
auto FindFirst(const Items& items, Test test) {
    const auto found = std::ranges::find_if(items, test);
    return found == items.end() ? nullptr : &*found;
}

const std::u16string* FindText(const std::map<uint32_t, std::u16string>& texts, uint32_t key) {
    const auto found = texts.find(key);
    return found == texts.end() ? nullptr : &found->second;
}

}  // namespace

const CDirConfigSectorI* CDirConfigTokenI::FindSector(double value) const {
    // Ranges may touch. With sectors 0 to 45 and 45 to 90, the value 45 belongs to whichever is
    // listed first. Sectors of other spans are skipped, as their bounds are mere zeros.
    return FindFirst(sectors, [value](const CDirConfigSectorI& sector) {
        return sector.span == SectorSpan::range && sector.from <= value && value <= sector.to;
    });
}

const CDirConfigSectorI* CDirConfigTokenI::FindSector(SectorSpan span) const {
    return FindFirst(sectors, [span](const CDirConfigSectorI& sector) { return sector.span == span; });
}

const CDirConfigCaseI* CDirConfigTokenI::FindCase(int32_t value) const {
    return FindFirst(cases, [value](const CDirConfigCaseI& each) { return each.value == value; });
}

const std::u16string* CDirConfigTokenI::FindParameter(TokenParam parameter) const {
    return FindText(parameters, static_cast<uint32_t>(parameter));
}

const std::u16string* CDirConfigTokenI::FindPhrase(TokenResourceKey key) const {
    return FindText(phrases, static_cast<uint32_t>(key));
}

const CDirConfigAttributeI* CDirConfigNetworkI::FindAttribute(std::u16string_view name) const {
    return FindFirst(attributes, [name](const CDirConfigAttributeI& attribute) {
        return StrEqualNoCase(attribute.name, name);
    });
}
