/*
 * Wraps integer shapes in a view that later calls can use again, copies shapes of doubles, and
 * answers an empty pointer with a null value.
 */
#include "values/shapes/shape_units.h"

#include "framework/object/error.h"

CShapeUnitsConvertor::CShapeUnitsConvertor(const CDFieldType& source)
    : type_(source), scale_(source.scale.value_or(1.0)), origin_(source.origin) {
    if (!source.IsShape()) ThrowNotSupportedException();
    type_.type = CDFieldType::ShapeF64;
    type_.scale.reset();
    type_.origin = {};
}

bool CShapeUnitsConvertor::Convert(const CRDataType& source, CRDataType& converted) {
    auto& result = converted.Fill<CMyUnkPtr<CShapeF64I>>();
    // Let go before the count of `view_` is read: a caller that passes the same `converted` again
    // must not count as somebody who has kept the view.
    result.Release();
    if (const auto* shape = source.Get<CMyUnkPtr<CShape32I>>()) {
        if (*shape) {
            if (!view_ || view_.GetCounter()->GetRefCount() > 1)
                view_ = MakeCounted<CShape32I2ShapeF64I>(scale_, origin_);
            view_->SetSource(*shape);
            result = view_;
        }
    } else if (const auto* doubles = source.Get<CMyUnkPtr<CShapeF64I>>()) {
        if (*doubles && !(result = CopyShape(**doubles, scale_))) return false;
    } else {
        return false;
    }
    if (!result) converted.SetNull();
    return true;
}
