#include "values/formulas/shape_evaluators.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "framework/text/compare.h"
#include "values/shapes/shape_units.h"

namespace QFormulaParser {

namespace {

bool IsAzimuth(ShapeFunction function) {
    return function >= ShapeFunction::fromAzimuth;
}

/// Degrees clockwise from north, 90 when there is no direction.
double Azimuth(SGeoPoint from, SGeoPoint to) {
    const double angle = std::numbers::pi / 2 - std::atan2(to.y - from.y, to.x - from.x);
    return (angle < 0.0 ? angle + 2 * std::numbers::pi : angle) * (180.0 / std::numbers::pi);
}

class ShapeEvaluator final : public CFormulaEvaluatorI {
public:
    ShapeEvaluator(ShapeFunction function, uint32_t field, const CDFieldType& type, const LineLength& length)
        : function_(function), field_(field), length_(length) {
        // Directions are those of the stored coordinates, and lengths too unless the field has one kind of
        // shapes.
        const bool inPlace = function == ShapeFunction::length ? type.type == CDFieldType::Shape32ITyped
                                                               : !IsAzimuth(function);
        if (!inPlace) return;
        scale_ = type.scale.value_or(1.0);
        origin_ = type.origin;
    }

    const CRDataType* Evaluate(SFormulaInput input, CRDataType& room) override {
        const CRDataType* value = input.GetValue(field_);
        if (!value || !ReadFirstPart(*value)) return nullptr;
        const std::optional<double> result = Compute();
        if (!result) return nullptr;
        room.Fill<double>() = *result;
        return &room;
    }

private:
    bool ReadFirstPart(const CRDataType& value) {
        points_.clear();
        if (const auto* shape = value.Get<CMyUnkPtr<CShape32I>>()) {
            if (!*shape) return false;
            for (const SPoint32 point : (*shape)->GetPart(0))
                points_.push_back(Place(point.x, point.y));
            return true;
        }
        const auto* shape = value.Get<CMyUnkPtr<CShapeF64I>>();
        if (!shape || !*shape || IsAzimuth(function_)) return false;
        uint32_t size = 0;
        (*shape)->GetPartSize(0, size);
        points_.resize(size);
        if ((*shape)->ReadPoints(0, points_) != size) return false;
        for (SGeoPoint& point : points_)
            point = Place(point.x, point.y);
        return true;
    }
    SGeoPoint Place(double x, double y) const { return {x * scale_ + origin_.x, y * scale_ + origin_.y}; }

    std::optional<double> Compute() const {
        if (function_ == ShapeFunction::length) return points_.empty() ? 0.0 : length_(points_);
        if (points_.empty() || (IsAzimuth(function_) && points_.size() < 2)) return std::nullopt;
        const SGeoPoint first = points_.front();
        const SGeoPoint last = points_.back();
        const auto differsFrom = [](SGeoPoint end) { return [=](SGeoPoint point) { return point != end; }; };
        switch (function_) {
            case ShapeFunction::firstX: return first.x;
            case ShapeFunction::firstY: return first.y;
            case ShapeFunction::lastX: return last.x;
            case ShapeFunction::lastY: return last.y;
            case ShapeFunction::fromAzimuth: {
                const auto next = std::find_if(points_.begin(), points_.end(), differsFrom(first));
                return Azimuth(first, next == points_.end() ? first : *next);
            }
            case ShapeFunction::toAzimuth: {
                const auto before = std::find_if(points_.rbegin(), points_.rend(), differsFrom(last));
                return Azimuth(before == points_.rend() ? last : *before, last);
            }
            case ShapeFunction::length: break;
        }
        return std::nullopt;
    }

    ShapeFunction function_;
    uint32_t field_;
    LineLength length_;
    double scale_ = 1.0;
    SGeoPoint origin_{};
    std::vector<SGeoPoint> points_{};
};

class GeometryEvaluator final : public CFormulaEvaluatorI {
public:
    GeometryEvaluator(uint32_t field, const CShapeUnitsConvertor& convertor)
        : field_(field), convertor_(convertor) {}

    const CRDataType* Evaluate(SFormulaInput input, CRDataType& room) override {
        const CRDataType* value = input.GetValue(field_);
        return value && convertor_.Convert(*value, room) ? &room : nullptr;
    }

private:
    uint32_t field_;
    CShapeUnitsConvertor convertor_;
};

}  // namespace

std::optional<ShapeFunction> FindShapeFunction(std::u16string_view name) {
    static constexpr std::u16string_view kNames[] = {u"ShapeLen",   u"FirstPointX", u"FirstPointY",
                                                     u"LastPointX", u"LastPointY",  u"FromAzimuth",
                                                     u"ToAzimuth"};
    for (size_t i = 0; i < std::size(kNames); ++i)
        if (StrEqualNoCase(name, kNames[i])) return static_cast<ShapeFunction>(i);
    return std::nullopt;
}

std::unique_ptr<CFormulaEvaluatorI> MakeShapeEvaluator(ShapeFunction function, uint32_t field,
                                                       const CDFieldType& type, const LineLength& length) {
    return std::make_unique<ShapeEvaluator>(function, field, type, length);
}

std::unique_ptr<CFormulaEvaluatorI> MakeGeometryEvaluator(uint32_t field, CDFieldType& type) {
    const CShapeUnitsConvertor convertor(type);
    type = convertor.GetFieldType();
    return std::make_unique<GeometryEvaluator>(field, convertor);
}

}  // namespace QFormulaParser
