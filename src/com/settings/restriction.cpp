/*
 * Translates restrictions between the objects of hosts and the router's own records.
 * ReadRestriction goes from host to router and checks as it goes. ShowRestriction goes back and
 * needs the attribute list, because a record holds just the attribute's name while hosts expect
 * the object.
 */
#include "com/settings/restriction.h"

#include "framework/object/error.h"
#include "framework/text/compare.h"

namespace com {

// Hands out a copy, which the caller then owns with its text or object. If copying fails, the
// caller gets the error value that Set left in the copy.
HRESULT Restriction::get_Value(VARIANT* value) {
    if (!value) return E_POINTER;
    Variant copy;
    const HRESULT result = copy.Set(value_.Get());
    *value = copy.Detach();
    return result;
}

HRESULT ReadRestriction(IKTRestriction& restriction, CRouterRestrictionI& read) {
    ComPtr<IKTNetAttribute> attribute;
    int32_t type = 0;
    if (const HRESULT result = restriction.get_Attribute(attribute.Put()); result < 0) return result;
    if (const HRESULT result = restriction.get_Type(&type); result < 0) return result;
    if (type != ktProhibit && type != ktAvoid) return E_FAIL;
    if (!attribute) return E_POINTER;
    Bstr name;
    if (const HRESULT result = attribute->get_Name(name.Put()); result < 0) return result;
    Variant value;
    restriction.get_Value(value.Put());
    // The record is written only after the checks have passed, so a failure leaves the caller's
    // old one as it was. A value that is no number gives a record without a parameter.
    read = {.weight = std::u16string(name.View()),
            .kind = type == ktAvoid ? CRouterRestrictionI::Kind::avoid : CRouterRestrictionI::Kind::prohibit,
            .parameter = value.ToFloat()};
    return S_OK;
}

ComPtr<IKTRestriction> ShowRestriction(const CRouterRestrictionI& restriction,
                                       IKTNetAttributesCollection& attributes) {
    int32_t count = 0;
    attributes.get_Count(&count);
    for (int32_t i = 0; i < count; ++i) {
        ComPtr<IKTNetAttribute> attribute;
        attributes.get_Item(i, attribute.Put());
        Bstr name;
        attribute->get_Name(name.Put());
        // Names match regardless of case, and the first match wins.
        if (!StrEqualNoCase(name.View(), restriction.weight)) continue;
        const ComPtr<Restriction> shown = Make<Restriction>();
        shown->put_Attribute(attribute.Get());
        switch (restriction.kind) {
            case CRouterRestrictionI::Kind::prohibit: shown->put_Type(ktProhibit); break;
            case CRouterRestrictionI::Kind::avoid: shown->put_Type(ktAvoid); break;
        }
        // Without a parameter the shown value stays empty, which ReadRestriction reads back as no
        // parameter.
        if (restriction.parameter) shown->put_Value(Variant(*restriction.parameter).Get());
        return shown;
    }
    ThrowPlainException();
}

}  // namespace com
