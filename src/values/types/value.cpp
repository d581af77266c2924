#include "values/types/value.h"

#include <array>

#include "values/shapes/stored_shape.h"

namespace {

template <size_t... Index>
CRDataType::Payload EmptyPayload(size_t type, std::index_sequence<Index...>) {
    using Make = CRDataType::Payload (*)();
    constexpr std::array<Make, sizeof...(Index)> kMakers{
        [] { return CRDataType::Payload(std::in_place_index<Index>); }...};
    return kMakers[type]();
}

}  // namespace

CRDataType::CRDataType(Type type)
    : payload_(EmptyPayload(type, std::make_index_sequence<std::variant_size_v<Payload>>())) {}

bool CRDataType::IsNull() const {
    return null_ || Visit([](const auto& payload) {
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

std::optional<CRDataType> CopyValue(const CRDataType& value) {
    using Copy = std::optional<CRDataType>;
    const bool isNull = value.IsNull();
    return value.Visit(Overloaded{
        [&](const CMyUnkPtr<CShape32I>& shape) -> Copy {
            if (isNull) return value;
            return CMyUnkPtr<CShape32I>(MakeCounted<CShape32Im1>(*shape));
        },
        [&](const CMyUnkPtr<CShapeF64I>& shape) -> Copy {
            if (isNull) return value;
            const CMyUnkPtr<CStShpF64Im> copy = CopyShape(*shape);
            return copy ? Copy(CMyUnkPtr<CShapeF64I>(copy)) : std::nullopt;
        },
        [&](const CMyUnkPtr<CVoidInt>& object) -> Copy {
            if (isNull) return value;
            const CMyUnkPtr<CVoidInt> clone = object->Clone();
            return clone ? Copy(clone) : std::nullopt;
        },
        [](double number) -> Copy { return number; },
        [](int32_t number) -> Copy { return number; },
        [](uint32_t number) -> Copy { return number; },
        [&](const auto&) -> Copy { return value; },
    });
}
