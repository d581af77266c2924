#pragma once

#include <cstdint>
#include <optional>

#include "values/types/value.h"

/// The type of a table's field, with all that its values alone do not tell.
struct CDFieldType {
    enum Type : uint32_t {
        FLOAT64 = 0,
        FixedPt = 1,
        INT32 = 2,
        UINT32 = 3,
        String = 4,
        Shape32I = 5,       ///< of any kind
        Shape32ITyped = 6,  ///< all of one kind
        ShapeF64 = 7,
        Date = 9,
        Time = 10,
    };

    Type type = FLOAT64;
    uint32_t decimals = 0;
    std::optional<ShapeKind> shapeKind{};
    SShapeGrid grid{};  ///< of shapes with integer coordinates

    /// The type of the field's values.
    CRDataType::Type GetValueType() const;
    bool IsNumber() const { return type <= UINT32; }
    bool IsShape() const { return type >= Shape32I && type <= ShapeF64; }

    friend bool operator==(const CDFieldType&, const CDFieldType&) = default;
};
