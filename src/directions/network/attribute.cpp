/*
 * Supplies the default behaviour of attribute values and the lookup of attributes by name. Each
 * getter and SetDouble throw unless a derived class overrides them, so a class implements just the
 * kinds of value it has. The collection searches its list in order, and its other lookups build on
 * Find. Bind and Reset are passed on to each attribute in turn.
 */
#include "directions/network/attribute.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"

std::u16string GetNameAttribute(size_t number) {
    if (number == 0) return u"NAME";
    // The number itself is the suffix, so 2 gives ALT_NAME2 and there is no ALT_NAME1.
    return number == 1 ? u"ALT_NAME" : u"ALT_NAME" + Int64ToText(number);
}

double CAttributeEvalI::GetDouble(uint32_t) {
    ThrowNotSupportedException();
}
int32_t CAttributeEvalI::GetLong(uint32_t) {
    ThrowNotSupportedException();
}
std::u16string_view CAttributeEvalI::GetString(uint32_t) {
    ThrowNotSupportedException();
}
const CDirShapeI* CAttributeEvalI::GetShape(uint32_t) {
    ThrowNotSupportedException();
}
std::span<const double> CAttributeEvalI::GetDoubleArray(uint32_t) {
    ThrowNotSupportedException();
}
std::span<const std::u16string> CAttributeEvalI::GetStringArray(uint32_t) {
    ThrowNotSupportedException();
}
void CAttributeEvalI::SetDouble(uint32_t, double) {
    ThrowNotSupportedException();
}
std::optional<uint32_t> CNetworkAttributeColl::Find(std::u16string_view name) const {
    const auto found = std::ranges::find_if(attributes_, [name](const CNetworkAttributeI& attribute) {
        return StrEqualNoCase(attribute.name, name);
    });
    if (found == attributes_.end()) return std::nullopt;
    // Add only appends, so this index stays valid as the collection grows.
    return static_cast<uint32_t>(found - attributes_.begin());
}

std::shared_ptr<CAttributeEvalI> CNetworkAttributeColl::FindValues(std::u16string_view name) const {
    const std::optional<uint32_t> attribute = Find(name);
    return attribute ? attributes_[*attribute].values : nullptr;
}

std::vector<uint32_t> CNetworkAttributeColl::FindBaseNames() const {
    std::vector<uint32_t> baseNames;
    // A style may have attributes of its own that begin with BASE_.
    for (size_t number = 0; Find(GetNameAttribute(number)); ++number)
        if (const auto baseName = Find(u"BASE_" + GetNameAttribute(number))) baseNames.push_back(*baseName);
    return baseNames;
}

bool CNetworkAttributeColl::HaveAll(std::initializer_list<std::u16string_view> names,
                                    std::u16string_view owner) const {
    bool haveAll = true;
    for (const std::u16string_view name : names) {
        // The loop goes on after a failure so that one call reports all missing attributes.
        if (Find(name)) continue;
        haveAll = false;
        ReportError(owner, std::u16string(u"This needs the attribute ")
                               .append(name)
                               .append(u", which <Attributes> or the network lacks"));
    }
    return haveAll;
}

void CNetworkAttributeColl::Bind(const CPathI& path) const {
    // Values that several attributes share are bound once for each of them, so their Bind must
    // bear repetition.
    for (const CNetworkAttributeI& attribute : attributes_)
        attribute.values->Bind(path);
}

void CNetworkAttributeColl::Reset() const {
    for (const CNetworkAttributeI& attribute : attributes_)
        attribute.values->Reset();
}
