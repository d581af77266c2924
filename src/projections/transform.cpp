/*
 * Keeps the kernel and the distance of a transform in step with its parameters, unit and spheroid.
 * Setters store the new value and then call OnChange, which rebuilds both from the current state;
 * a parameter gets there through its back pointer. Callers may hold parameters longer than the
 * transform lives, so the destructor clears those pointers.
 */
#include "projections/transform.h"

#include "framework/object/error.h"

bool CPrjParamI::SetValue(double value) {
    if (!IsEditable() || !IsInRange(spec_.range, value)) return false;
    value_ = value;
    if (transform_) transform_->OnChange();
    return true;
}

CPrjTransformI::CPrjTransformI(const CProjectionClass& projectionClass, const ParamValues& values,
                               const SUnitInfo& unit, const SSpheroidRow& spheroid)
    : class_(projectionClass), unit_(unit), spheroid_(&spheroid) {
    Require(class_.AreInRange(values), kXJUnexpected);
    for (size_t i = 0; i < values.size(); ++i)
        parameters_.push_back(MakeCounted<CPrjParamI>(this, class_.parameters[i], values[i]));
    OnChange();
}

// Passes on the values rather than the parameter objects, so that the new parameters point back to
// the copy and not to `other`.
CPrjTransformI::CPrjTransformI(const CPrjTransformI& other)
    : CPrjTransformI(other.class_, other.GetValues(), other.unit_, *other.spheroid_) {}

CPrjTransformI::~CPrjTransformI() {
    for (const auto& parameter : parameters_)
        parameter->transform_ = nullptr;
}

CMyUnkPtr<CPrjParamI> CPrjTransformI::FindParam(uint32_t code) const {
    for (const auto& parameter : parameters_)
        if (parameter->GetCode() == code) return parameter;
    return {};
}

ParamValues CPrjTransformI::GetValues() const {
    ParamValues values;
    for (const auto& parameter : parameters_)
        values.push_back(parameter->GetValue());
    return values;
}

bool CPrjTransformI::SetUnitCode(uint32_t code) {
    // The last test wants both sides true or both false: kDegree is refused for a projected class,
    // and kMetre for a geographic one.
    const bool suitable = GetUnitRow(code) && class_.kind != kUnknownProjection &&
                          IsAngularUnit(code) == (class_.kind == kGeographic);
    if (!suitable) return false;
    unit_ = SUnitInfo(code);
    OnChange();
    return true;
}

void CPrjTransformI::SetSpheroid(const SSpheroidRow& spheroid) {
    spheroid_ = &spheroid;
    OnChange();
}

void CPrjTransformI::OnChange() {
    const ParamValues values = GetValues();
    kernel_ = class_.makeKernel(values, unit_, *spheroid_);
    distance_ = class_.makeDistance(values, unit_, *spheroid_);
}
