#pragma once

#include "values/shapes/stored_shape.h"
#include "values/types/field_type.h"

/// Turns the shapes of a field, whatever their stored coordinates, into shapes of double coordinates that lie
/// where they belong.
class CShapeUnitsConvertor {
public:
    /// CNotSupportedException for a field without shapes.
    explicit CShapeUnitsConvertor(const CDFieldType& source);

    /// Of the converted values.
    const CDFieldType& GetFieldType() const { return type_; }

    /// False for a value of another type and a shape that cannot be read. Shapes of integer coordinates are
    /// not copied: the result holds them.
    bool Convert(const CRDataType& source, CRDataType& converted);

private:
    CDFieldType type_;
    double scale_;
    SGeoPoint origin_;
    CMyUnkPtr<CShape32I2ShapeF64I> view_{};  ///< of the last shape, used again unless somebody has kept it
};
