#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <type_traits>
#include <utility>
#include <variant>

#include "framework/object/counted.h"
#include "framework/text/my_string.h"
#include "values/shapes/shape.h"
#include "values/types/date.h"
#include "values/types/fixed_point.h"

/// One value of a record's field, of an expression or of a named variable. It always has a type, and while it
/// is null the payload of that type is empty: 0, no text, no shape. Without its shape a value is always null.
///
/// Readers of records keep one value per field and refill it:
///     value.Fill<CMyString>().Assign(text);
/// and users ask for the payload they want, or visit whatever there is:
///     if (const double* speed = value.Get<double>()) …
class CRDataType {
public:
    /// In the order of the payloads.
    enum Type : uint32_t { FLOAT64, INT32, String, Shape32, ShapeF64, UINT32, FixedPt, Date, Time };
    using Payload = std::variant<double, int32_t, CMyString, CMyUnkPtr<CShape32I>, CMyUnkPtr<CShapeF64I>,
                                 uint32_t, SFixedPoint, SDate, SDateTime>;

    /// A null value.
    explicit CRDataType(Type type = FLOAT64);
    template <class T>
    requires(!std::same_as<std::remove_cvref_t<T>, CRDataType> && !std::same_as<std::remove_cvref_t<T>, Type>)
        CRDataType(T&& payload)
        : payload_(std::forward<T>(payload)), null_(false) {}

    Type GetType() const { return static_cast<Type>(payload_.index()); }
    bool IsNull() const;
    void SetNull();

    /// The payload, null or not, when it is of this type.
    template <class T>
    const T* Get() const {
        return std::get_if<T>(&payload_);
    }
    /// The payload to be written; the value is no longer null. A text keeps its buffer.
    template <class T>
    T& Fill() {
        null_ = false;
        T* payload = std::get_if<T>(&payload_);
        return payload ? *payload : payload_.emplace<T>();
    }
    /// Calls `visitor` with the payload, null or not.
    template <class Visitor>
    decltype(auto) Visit(Visitor&& visitor) const {
        return std::visit(std::forward<Visitor>(visitor), payload_);
    }

    /// Of one type and with equal payloads; shapes only equal themselves.
    friend bool operator==(const CRDataType&, const CRDataType&) = default;

private:
    Payload payload_;
    bool null_ = true;
};

/// Several lambdas as one visitor.
template <class... Cases>
struct Overloaded : Cases... {
    using Cases::operator()...;
};
template <class... Cases>
Overloaded(Cases...) -> Overloaded<Cases...>;
