/*
 * Converts one value at a time: integer shapes become views with double coordinates, and shapes or
 * numbers become scaled lengths. Each convertor here keeps working storage, a view or a list of
 * points, for the next call.
 */
#include "values/records/convertors.h"

#include "framework/object/error.h"
#include "values/types/conversion.h"

CShapeUnitsConvertor::CShapeUnitsConvertor(const CDFieldType& source) : type_(source), grid_(source.grid) {
    if (!source.IsShape()) ThrowNotSupportedException();
    type_.type = CDFieldType::ShapeF64;
    type_.grid = {};
}

bool CShapeUnitsConvertor::Convert(const CRDataType& source, CRDataType& converted) {
    auto& result = converted.Fill<CMyUnkPtr<CShapeF64I>>();
    // Has to come before IsViewFree: a `converted` that is used again still holds the last view,
    // and that reference would force a new view for each shape.
    result.Release();
    const auto* shape = source.Get<CMyUnkPtr<CShape32I>>();
    if (!shape) return false;
    // A null shape is no failure: the result stays empty.
    if (*shape) {
        if (!IsViewFree()) view_ = MakeCounted<CShape32I2ShapeF64I>(grid_);
        view_->SetSource(*shape);
        result = view_;
    }
    return true;
}

void CShapeUnitsConvertor::ReleaseCaches() {
    if (IsViewFree()) view_->SetSource({});
}

bool CLengthConvertor::Convert(const CRDataType& source, CRDataType& converted) {
    std::optional<double> length;
    if (source.GetType() == CRDataType::Shape32) {
        if (!ReadFirstPart(source, grid_, points_)) return false;
        // A first part without points measures 0, while a shape without parts fails.
        length = points_.empty() ? 0.0 : length_(points_);
    } else {
        length = NumberUnlessWord(source);
    }
    if (!length) return false;
    converted.Fill<double>() = *length * factor_;
    return true;
}

bool ReadFirstPart(const CRDataType& value, const SShapeGrid& grid, std::vector<SGeoPoint>& points) {
    points.clear();
    const auto* shape = value.Get<CMyUnkPtr<CShape32I>>();
    if (!shape || !*shape || (*shape)->GetPartCount() == 0) return false;
    for (const SPoint32 point : (*shape)->GetPart(0))
        points.push_back(grid.Place(point.x, point.y));
    return true;
}
