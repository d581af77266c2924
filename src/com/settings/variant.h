#pragma once

#include <optional>

#include "platform/com.h"

namespace com {

/// Owns a value of a host with its text or object. Arrays and references are no values here.
class Variant {
public:
    Variant() = default;
    explicit Variant(float value) {
        value_.type = VARIANT::real4;
        value_.real4Value = value;
    }
    Variant(const Variant&) = delete;
    Variant& operator=(const Variant&) = delete;
    ~Variant() { Clear(); }

    /// Keeps a copy. When that fails, this holds the error instead, which is also answered.
    HRESULT Set(const VARIANT& value);
    const VARIANT& Get() const { return value_; }
    /// For methods that hand out a value.
    VARIANT* Put() {
        Clear();
        return &value_;
    }
    /// Gives the value away.
    VARIANT Detach() { return std::exchange(value_, VARIANT{}); }

    /// The value as a number, if it is one or a text that is wholly one.
    std::optional<float> ToFloat() const;

private:
    void Clear();

    VARIANT value_{};
};

}  // namespace com
