/*
 * Maps field types to value types; both integer shape types share Shape32. Time leaves the switch
 * for the last return, as does a number without an enumerator, such as 8.
 */
#include "values/types/field_type.h"

CRDataType::Type CDFieldType::GetValueType() const {
    switch (type) {
        case FLOAT64: return CRDataType::FLOAT64;
        case FixedPt: return CRDataType::FixedPt;
        case INT32: return CRDataType::INT32;
        case UINT32: return CRDataType::UINT32;
        case String: return CRDataType::String;
        case Shape32I:
        case Shape32ITyped: return CRDataType::Shape32;
        case ShapeF64: return CRDataType::ShapeF64;
        case Date: return CRDataType::Date;
        case Time: break;
    }
    return CRDataType::Time;
}
