#pragma once

#include <cstdint>
#include <vector>

#include "framework/object/counted.h"
#include "projections/projection_class.h"

class CPrjTransformI;

/// A parameter of a transform. Callers may hold it, and a change reaches the transform at once. When the
/// transform is gone, the parameter is a number on its own.
class CPrjParamI {
public:
    CPrjParamI(CPrjTransformI* transform, const SParamSpec& spec, double value)
        : transform_(transform), spec_(spec), value_(value) {}

    const SPrjAttr& GetAttr() const { return *GetPrjParamRow(spec_.code); }
    uint32_t GetCode() const { return spec_.code; }
    bool IsEditable() const { return spec_.range != ParamRange::zero; }
    double GetValue() const { return value_; }
    /// False, and nothing changes, when the parameter is read-only or the value outside its range.
    bool SetValue(double value);

private:
    friend class CPrjTransformI;

    CPrjTransformI* transform_;
    const SParamSpec& spec_;
    double value_;
};

/// The computing half of a coordinate system: its projection with parameters, unit and spheroid.
class CPrjTransformI {
public:
    /// Throws kXJUnexpected for values outside their ranges.
    CPrjTransformI(const CProjectionClass& projectionClass, const ParamValues& values, const SUnitInfo& unit,
                   const SSpheroidRow& spheroid);
    /// The copy has parameters of its own.
    CPrjTransformI(const CPrjTransformI& other);
    CPrjTransformI& operator=(const CPrjTransformI&) = delete;
    ~CPrjTransformI();

    const CProjectionClass& GetClass() const { return class_; }
    const SPrjAttr& GetAttr() const { return *GetProjectionKindRow(class_.kind); }
    ProjectionKind GetKindCode() const { return class_.kind; }
    /// True also for the unknown transform.
    bool IsProjected() const { return class_.kind != kGeographic; }

    const std::vector<CMyUnkPtr<CPrjParamI>>& GetParams() const { return parameters_; }
    /// Null when the transform has no such parameter.
    CMyUnkPtr<CPrjParamI> FindParam(uint32_t code) const;
    ParamValues GetValues() const;

    const SUnitInfo& GetUnit() const { return unit_; }
    /// Geographic systems take angular units, projected ones linear units and unknown ones none.
    bool SetUnitCode(uint32_t code);
    void SetSpheroid(const SSpheroidRow& spheroid);

    // Both are good until the transform changes.
    const TransformKernel& GetKernel() const { return kernel_; }
    const CPrjDistance& GetDistance() const { return distance_; }

    /// The same projection with the same parameters. Unit and spheroid do not count.
    friend bool operator==(const CPrjTransformI& a, const CPrjTransformI& b) {
        return a.GetKindCode() == b.GetKindCode() && a.GetValues() == b.GetValues();
    }

private:
    friend class CPrjParamI;

    /// Makes anew what depends on parameters, unit and spheroid.
    void OnChange();

    const CProjectionClass& class_;
    std::vector<CMyUnkPtr<CPrjParamI>> parameters_;
    SUnitInfo unit_;
    const SSpheroidRow* spheroid_;
    TransformKernel kernel_;
    CPrjDistance distance_;
};
