#include "values/types/field_type.h"

#include "framework/text/utf16.h"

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
        case Void: return CRDataType::Void;
        case Date: return CRDataType::Date;
        case Time: return CRDataType::Time;
    }
    return CRDataType::Void;
}

std::optional<uint32_t> CID2Pos::Find(uint32_t number) const {
    for (size_t tried = 0; tried < numbers_.size(); ++tried) {
        const size_t position = (cursor_ + tried) % numbers_.size();
        if (numbers_[position] != number) continue;
        cursor_ = position;
        return static_cast<uint32_t>(position);
    }
    return std::nullopt;
}

std::vector<CMyString> SplitFieldList(std::u16string_view text) {
    std::vector<CMyString> names;
    for (std::u16string_view name; NextToken(text, u", ", name);)
        names.emplace_back(name);
    return names;
}
