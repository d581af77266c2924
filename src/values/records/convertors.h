#pragma once

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "values/shapes/stored_shape.h"
#include "values/types/field_type.h"
#include "values/types/group_ranges.h"

/// Turns the stored values of a field into what the users of its table expect.
class CRDataTypeConvertorI {
public:
    virtual ~CRDataTypeConvertorI() = default;

    /// Of the converted values.
    virtual const CDFieldType& GetFieldType() const = 0;
    /// False for a value that cannot be converted.
    virtual bool Convert(const CRDataType& source, CRDataType& converted) = 0;
    /// Lets go of what the last value was made from, unless somebody has kept that value.
    virtual void ReleaseCaches() {}
};

/// Makes shapes of double coordinates, which lie where they belong, of integer ones.
class CShapeUnitsConvertor final : public CRDataTypeConvertorI {
public:
    /// CNotSupportedException for a field without shapes.
    explicit CShapeUnitsConvertor(const CDFieldType& source);

    const CDFieldType& GetFieldType() const override { return type_; }
    /// Shapes are not copied: the result holds them.
    bool Convert(const CRDataType& source, CRDataType& converted) override;
    void ReleaseCaches() override;

private:
    bool IsViewFree() const { return view_ && view_.GetCounter()->GetRefCount() == 1; }

    CDFieldType type_;
    SShapeGrid grid_;
    CMyUnkPtr<CShape32I2ShapeF64I> view_{};  ///< of the last shape, used again unless somebody has kept it
};

/// Measures a line in the unit that the dataset wants; none when it cannot.
using LineLength = std::function<std::optional<double>(std::span<const SGeoPoint>)>;

/// Makes lengths of shapes, of which the first part counts, and of numbers, also those in texts. All are
/// multiplied by a factor.
class CLengthConvertor final : public CRDataTypeConvertorI {
public:
    CLengthConvertor(LineLength length, const SShapeGrid& grid, double factor = 1.0)
        : length_(std::move(length)), grid_(grid), factor_(factor) {}

    const CDFieldType& GetFieldType() const override { return type_; }
    bool Convert(const CRDataType& source, CRDataType& converted) override;

private:
    CDFieldType type_{.type = CDFieldType::FLOAT64};
    LineLength length_;
    SShapeGrid grid_;
    double factor_;
    std::vector<SGeoPoint> points_{};
};

/// Makes numbers of groups; 0 also stands for no group.
class CGroupDataConvertor final : public CRDataTypeConvertorI {
public:
    explicit CGroupDataConvertor(CGroupRanges groups) : groups_(std::move(groups)) {}

    const CDFieldType& GetFieldType() const override { return type_; }
    bool Convert(const CRDataType& source, CRDataType& converted) override {
        converted.Fill<uint32_t>() = groups_.Find(source).value_or(0);
        return true;
    }

private:
    CDFieldType type_{.type = CDFieldType::UINT32};
    CGroupRanges groups_;
};

/// The points of a shape's first part, where they lie on the map. False for a value without a shape and for a
/// shape that cannot be read.
bool ReadFirstPart(const CRDataType& value, const SShapeGrid& grid, std::vector<SGeoPoint>& points);
