#include "values/shapes/shape_units.h"

#include <vector>

#include "framework/object/error.h"

namespace {

/// Empty when the shape cannot be read.
CMyUnkPtr<CShapeF64I> ScaledCopy(const CShapeF64I& shape, double scale) {
    CMyUnkPtr<CStShpF64Im> copy = MakeCounted<CStShpF64Im>();
    copy->SetKind(shape.GetKind());
    std::vector<SGeoPoint> points;
    uint32_t start = 0;
    for (uint32_t part = 0; part < shape.GetPartCount(); ++part) {
        uint32_t size = 0;
        if (!shape.GetPartSize(part, size)) return {};
        points.resize(size);
        if (shape.ReadPoints(start, points) != size) return {};
        for (SGeoPoint& point : points)
            point = {point.x * scale, point.y * scale};
        copy->AddPart(points);
        start += size;
    }
    return copy;
}

}  // namespace

CShapeUnitsConvertor::CShapeUnitsConvertor(const CDFieldType& source)
    : type_(source), scale_(source.scale.value_or(1.0)), origin_(source.origin) {
    if (!source.IsShape()) ThrowNotSupportedException();
    type_.type = CDFieldType::ShapeF64;
    type_.scale.reset();
    type_.origin = {};
}

bool CShapeUnitsConvertor::Convert(const CRDataType& source, CRDataType& converted) {
    auto& result = converted.Fill<CMyUnkPtr<CShapeF64I>>();
    result.Release();
    if (const auto* shape = source.Get<CMyUnkPtr<CShape32I>>()) {
        if (*shape) {
            if (!view_ || view_.GetCounter()->GetRefCount() > 1)
                view_ = MakeCounted<CShape32I2ShapeF64I>(scale_, origin_);
            view_->SetSource(*shape);
            result = view_;
        }
    } else if (const auto* doubles = source.Get<CMyUnkPtr<CShapeF64I>>()) {
        if (*doubles && !(result = ScaledCopy(**doubles, scale_))) return false;
    } else {
        return false;
    }
    if (!result) converted.SetNull();
    return true;
}
