#include "values/records/convertors.h"

#include "framework/object/error.h"
#include "values/types/conversion.h"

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
            if (!IsViewFree()) view_ = MakeCounted<CShape32I2ShapeF64I>(scale_, origin_);
            view_->SetSource(*shape);
            result = view_;
        }
    } else if (const auto* doubles = source.Get<CMyUnkPtr<CShapeF64I>>()) {
        if (*doubles && !(result = CopyShape(**doubles, scale_))) return false;
    } else {
        return false;
    }
    return true;
}

void CShapeUnitsConvertor::ReleaseCaches() {
    if (IsViewFree()) view_->SetSource({});
}

bool CLengthConvertor::Convert(const CRDataType& source, CRDataType& converted) {
    std::optional<double> length;
    if (source.GetType() == CRDataType::Shape32 || source.GetType() == CRDataType::ShapeF64) {
        if (!ReadFirstPart(source, scale_, origin_, points_)) return false;
        length = points_.empty() ? 0.0 : length_(points_);
    } else {
        length = NumberUnlessWord(source);
    }
    if (!length) return false;
    converted.Fill<double>() = *length * factor_;
    return true;
}

bool ReadFirstPart(const CRDataType& value, double scale, SGeoPoint origin, std::vector<SGeoPoint>& points) {
    points.clear();
    if (const auto* shape = value.Get<CMyUnkPtr<CShape32I>>()) {
        if (!*shape || (*shape)->GetPartCount() == 0) return false;
        for (const SPoint32 point : (*shape)->GetPart(0))
            points.push_back({static_cast<double>(point.x), static_cast<double>(point.y)});
    } else {
        const auto* doubles = value.Get<CMyUnkPtr<CShapeF64I>>();
        if (!doubles || !*doubles) return false;
        uint32_t size = 0;
        (*doubles)->GetPartSize(0, size);
        points.resize(size);
        if (size > 0 && (*doubles)->ReadPoints(0, points) != size) return false;
    }
    for (SGeoPoint& point : points)
        point = {point.x * scale + origin.x, point.y * scale + origin.y};
    return true;
}
