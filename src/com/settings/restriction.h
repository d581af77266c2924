#pragma once

#include "com/object.h"
#include "com/settings/variant.h"
#include "search/search_settings.h"

namespace com {

class Restriction final : public ComObject<ktclass::Restriction, S_FALSE, IKTRestriction> {
public:
    HRESULT get_Attribute(IKTNetAttribute** value) override { return Give(attribute_, value); }
    HRESULT put_Attribute(IKTNetAttribute* value) override { return Take(value, attribute_); }
    HRESULT get_Type(int32_t* value) override { return Give(type_, value); }
    HRESULT put_Type(int32_t value) override { return Take(value, type_); }
    HRESULT get_Value(VARIANT* value) override;
    HRESULT put_Value(VARIANT value) override { return value_.Set(value); }

private:
    ComPtr<IKTNetAttribute> attribute_{};
    int32_t type_ = ktProhibit;
    Variant value_{};
};

/// Reads a restriction of a host. Answers what went wrong.
HRESULT ReadRestriction(IKTRestriction& restriction, CRouterRestrictionI& read);
/// The restriction as hosts see it. The plain exception when none of the attributes has its name.
ComPtr<IKTRestriction> ShowRestriction(const CRouterRestrictionI& restriction,
                                       IKTNetAttributesCollection& attributes);

}  // namespace com
