/*
 * Makes the empty payload for a type known only at run time, and tells and sets null without
 * changing the type.
 */
#include "values/types/value.h"

#include <array>

namespace {

template <size_t... Index>
CRDataType::Payload EmptyPayload(size_t type, std::index_sequence<Index...>) {
    using Make = CRDataType::Payload (*)();
    // One maker per alternative, in the variant's order, so `type` must be below their number.
    constexpr std::array<Make, sizeof...(Index)> kMakers{
        [] { return CRDataType::Payload(std::in_place_index<Index>); }...};
    return kMakers[type]();
}

}  // namespace

CRDataType::CRDataType(Type type)
    : payload_(EmptyPayload(type, std::make_index_sequence<std::variant_size_v<Payload>>())) {}

bool CRDataType::IsNull() const {
    return null_ || Visit([](const auto& payload) {
               // A counted pointer to nothing is null even when null_ is false.
               if constexpr (requires { payload.GetCounter(); })
                   return !payload;
               else
                   return false;
           });
}

void CRDataType::SetNull() {
    null_ = true;
    std::visit(Overloaded{[](CMyString& text) { text.Assign(u""); }, [](auto& payload) { payload = {}; }},
               payload_);
}
