/*
 * Declares what hosts get to see of attributes: objects with a name and a type, a fixed list of
 * them, and a reader for their values on streets. The name and type are copied in when the list is
 * made and have no setters. The reader instead keeps a share of the router and asks it at each
 * call.
 */
#pragma once

#include <memory>

#include "com/places/object_list.h"
#include "com/router/shared_router.h"

namespace com {

class NetAttribute final : public ComObject<ktclass::NetAttribute, E_FAIL, IKTNetAttribute2> {
public:
    NetAttribute(std::u16string name, KTAttributeType type) : name_(std::move(name)), type_(type) {}

    HRESULT get_Name(BSTR* name) override { return GiveText(name_, name); }
    // The category is the same for every attribute, whatever its type.
    HRESULT get_Category(int32_t* category) override { return Give(2, category); }
    HRESULT get_AttributeType(int32_t* type) override { return Give(type_, type); }

private:
    std::u16string name_;
    KTAttributeType type_;
};

using NetAttributesCollection =
    FixedList<ktclass::NetAttributesCollection, E_FAIL, IKTNetAttributesCollection, IKTNetAttribute>;
ComPtr<IKTNetAttributesCollection> ListAttributes(const CRouterCosts& costs);

/// Reads what attributes say of single streets.
class NetAttributesAccess final
    : public ComObject<ktclass::NetAttributesAccess, S_FALSE, IKTNetAttributesAccess> {
public:
    explicit NetAttributesAccess(std::shared_ptr<SharedRouter> router) : router_(std::move(router)) {}

    /// The value along the street, or against it where only that way is open.
    HRESULT AttributeValue(const char16_t* name, int32_t edgeID, VARIANT* value) override;

private:
    std::shared_ptr<SharedRouter> router_;
};

}  // namespace com
