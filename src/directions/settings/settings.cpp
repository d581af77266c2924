#include "directions/settings/settings.h"

#include <algorithm>

#include "framework/text/compare.h"
#include "framework/text/number_text.h"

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

std::vector<CNameFields> CDirConfigNetworkI::GetNamesSetup() const {
    std::vector<CNameFields> names;
    const auto add = [&](const std::u16string& name) {
        if (!FindFirst(attributes, [&](const CDirConfigAttributeI& attribute) {
                return StrEqualNoCase(attribute.name, name);
            }))
            return false;
        names.push_back({name, u"BASE_" + name, name + u"_TYPE", name + u"_DIRECTION"});
        return true;
    };
    if (!add(u"NAME") || !add(u"ALT_NAME")) return names;
    for (uint64_t number = 2; add(u"ALT_NAME" + Int64ToText(number, false));)
        ++number;
    return names;
}
