/*
 * Computes values from a record's shape or through a convertor. FindShapeFunction turns a name
 * into a function, and MakeShapeEvaluator picks the evaluator for it: EndEvaluator takes
 * coordinates or directions from the points of the first part, while the length goes to
 * FieldEvaluator, which runs a convertor over the field. Both answer in the caller's room, or with
 * null when there is no value to work on or the computation fails. They keep points or a convertor
 * from record to record, so one evaluator cannot serve two threads at once.
 */
#include "values/formulas/shape_evaluators.h"

#include <algorithm>

#include "framework/text/compare.h"
#include "values/shapes/geometry.h"

namespace formulas {

namespace {

/// Lines without length count as leading east.
double GetDirection(SGeoPoint from, SGeoPoint to) {
    return from == to ? 90.0 : Azimuth(from, to);
}

/// The first point that differs from the one where the range begins, or that one.
template <class Iterator>
SGeoPoint NextPoint(Iterator begin, Iterator end) {
    // The range must hold at least one point. Points A, A, B give B, so a doubled end point does
    // not hide the line's direction.
    const auto next = std::find_if(begin, end, [&](SGeoPoint point) { return point != *begin; });
    return next == end ? *begin : *next;
}

/// Computes the coordinates of a line's ends and its directions there.
class EndEvaluator final : public CFormulaEvaluatorI {
public:
    // The comparison relies on fromAzimuth and toAzimuth standing last in ShapeFunction.
    EndEvaluator(ShapeFunction function, uint32_t field, const CDFieldType& type)
        : function_(function), field_(field), isDirection_(function >= ShapeFunction::fromAzimuth) {
        // Directions are those of the stored coordinates, which are exact.
        if (!isDirection_) grid_ = type.grid;
    }

    const CRDataType* Evaluate(SFormulaInput input, CRDataType& room) override {
        const CRDataType* value = input.GetValue(field_);
        const std::optional<double> result = value ? Compute(*value) : std::nullopt;
        if (!result) return nullptr;
        room.Fill<double>() = *result;
        return &room;
    }

private:
    std::optional<double> Compute(const CRDataType& value) {
        if (!ReadFirstPart(value, grid_, points_)) return std::nullopt;
        // Keeps front and back from being called on an empty list. A direction also needs a second
        // point, though two equal ones pass and give 90.
        if (points_.size() < (isDirection_ ? 2 : 1)) return std::nullopt;
        const SGeoPoint first = points_.front();
        const SGeoPoint last = points_.back();
        switch (function_) {
            case ShapeFunction::firstX: return first.x;
            case ShapeFunction::firstY: return first.y;
            case ShapeFunction::lastX: return last.x;
            case ShapeFunction::lastY: return last.y;
            case ShapeFunction::fromAzimuth:
                return GetDirection(first, NextPoint(points_.begin(), points_.end()));
            case ShapeFunction::toAzimuth:
                // Walks back from the end: for A, B, C, C it finds B and gives the direction from
                // B to C.
                return GetDirection(NextPoint(points_.rbegin(), points_.rend()), last);
            default: return std::nullopt;
        }
    }

    ShapeFunction function_;
    uint32_t field_;
    bool isDirection_;
    SShapeGrid grid_{};
    std::vector<SGeoPoint> points_{};
};

class FieldEvaluator final : public CFormulaEvaluatorI {
public:
    FieldEvaluator(uint32_t field, std::unique_ptr<CRDataTypeConvertorI> convertor)
        : field_(field), convertor_(std::move(convertor)) {}

    const CRDataType* Evaluate(SFormulaInput input, CRDataType& room) override {
        // A record fills its last shape again when nobody holds it.
        room.SetNull();
        // Has to come before GetValue, so that the convertor does not keep hold of the last shape
        // either.
        convertor_->ReleaseCaches();
        const CRDataType* value = input.GetValue(field_);
        return value && convertor_->Convert(*value, room) ? &room : nullptr;
    }
    void Reset() override { convertor_->ReleaseCaches(); }

private:
    uint32_t field_;
    std::unique_ptr<CRDataTypeConvertorI> convertor_;
};

}  // namespace

std::optional<ShapeFunction> FindShapeFunction(std::u16string_view name) {
    static constexpr std::u16string_view kNames[] = {u"ShapeLen",   u"FirstPointX", u"FirstPointY",
                                                     u"LastPointX", u"LastPointY",  u"FromAzimuth",
                                                     u"ToAzimuth"};
    // The index becomes the enum value, so kNames must keep the order of ShapeFunction:
    // "lastpointy" matches index 4, which is lastY.
    for (size_t i = 0; i < std::size(kNames); ++i)
        if (StrEqualNoCase(name, kNames[i])) return static_cast<ShapeFunction>(i);
    return std::nullopt;
}

std::unique_ptr<CFormulaEvaluatorI> MakeShapeEvaluator(ShapeFunction function, uint32_t field,
                                                       const CDFieldType& type, const LineLength& length) {
    if (function != ShapeFunction::length) return std::make_unique<EndEvaluator>(function, field, type);
    // Only where all shapes are of one kind does the length take their scale into account.
    const bool isScaled = type.type == CDFieldType::Shape32ITyped;
    return MakeFieldEvaluator(
        field, std::make_unique<CLengthConvertor>(length, isScaled ? type.grid : SShapeGrid()));
}

std::unique_ptr<CFormulaEvaluatorI> MakeFieldEvaluator(uint32_t field,
                                                       std::unique_ptr<CRDataTypeConvertorI> convertor) {
    return std::make_unique<FieldEvaluator>(field, std::move(convertor));
}

}  // namespace formulas
