#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "directions/network/attribute.h"

/// Values of elements by their numbers, computed when first asked for. References to them stay valid until
/// Clear.
template <class Value>
class CCachedValues {
public:
    template <class Compute>
    const Value& Get(uint32_t element, const Compute& compute) {
        std::optional<Value>& value = GetPlace(element);
        if (!value) value = compute(element);
        return *value;
    }
    void Set(uint32_t element, Value value) { GetPlace(element) = std::move(value); }
    void Clear() { values_.clear(); }

private:
    std::optional<Value>& GetPlace(uint32_t element) {
        if (element >= values_.size()) values_.resize(element + size_t{1});
        return values_[element];
    }

    std::deque<std::optional<Value>> values_{};  ///< a deque moves nothing when it grows
};

/// An attribute of numbers. Computing one may ask for others of the same attribute.
class CAttributeEvalFloat final : public CAttributeEvalI {
public:
    using Compute = std::function<double(uint32_t element)>;

    explicit CAttributeEvalFloat(Compute compute) : compute_(std::move(compute)) {}

    double GetDouble(uint32_t element) override { return values_.Get(element, compute_); }
    /// Rounds halves away from zero.
    int32_t GetLong(uint32_t element) override;
    /// The text of the rounded number.
    std::u16string_view GetString(uint32_t element) override;
    void SetDouble(uint32_t element, double value) override { values_.Set(element, value); }
    void Bind(const CPathI&) override { Reset(); }
    void Reset() override;

private:
    Compute compute_;
    CCachedValues<double> values_{};
    CCachedValues<std::u16string> texts_{};
};

inline void AddNumbers(CNetworkAttributeColl& attributes, std::u16string_view name, AttributeType type,
                       CAttributeEvalFloat::Compute compute) {
    attributes.Add(name, type, std::make_shared<CAttributeEvalFloat>(std::move(compute)));
}
