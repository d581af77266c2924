#pragma once

#include <string_view>

#include "framework/object/counted.h"

/// An object that a value can hold without knowing what it is.
class CVoidInt {
public:
    virtual std::u16string_view GetTypeName() const = 0;
    /// Empty when the object cannot be copied.
    virtual CMyUnkPtr<CVoidInt> Clone() const = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CVoidInt() = default;
};
