#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

#include "blockdb/storage/database/field_parameters.h"
#include "blockdb/storage/streams/comp_stream.h"
#include "platform/guid.h"
#include "values/types/field_type.h"
#include "values/types/value.h"

/// How the bytes of a column become the values of a field.
class CFieldFormat {
public:
    virtual ~CFieldFormat() = default;

    /// Fills a value from the bytes that a column holds for a record. False when they cannot be converted.
    virtual bool Convert(std::span<const std::byte> bytes, CRDataType& value) = 0;
};

/// What a stored field says of its format.
struct SFieldFormatDesc : SFieldParameters {
    CDFieldType type{};
    uint32_t leastWidth = 0;                 ///< bytes that a value takes, wherever the next field begins
    bool isExclusiveText = false;            ///< text that no other field may share its column with
    SExtent32 shapeExtent{};                 ///< of all shapes of a shape field
    std::unique_ptr<CFieldFormat> format{};  ///< none for shapes, which have readers of their own
};

/// Reads the format of a field of the first file generation, or the second. CArchiveException for an unknown
/// type.
SFieldFormatDesc ReadFieldFormat(CCompStream& stream, uint32_t fieldType);
SFieldFormatDesc ReadFieldFormat(CCompStream& stream, const GUID& fieldType, uint32_t databaseCodePage);

namespace field_types {
inline constexpr GUID kText = "311007F4-40B6-418C-8F8C-AB0C96795C94"_guid;
inline constexpr GUID kInteger = "83C74306-B871-433E-AFE0-9F904D44C555"_guid;
inline constexpr GUID kDate = "9E6499A2-AADE-4AED-B9C0-F83D7B743B86"_guid;
inline constexpr GUID kTextInteger = "452B340D-AFE1-4FA7-AB2E-38D0D9CADE05"_guid;
inline constexpr GUID kFloat = "850B72FE-5423-4BA1-8353-F36F7182AFA7"_guid;
inline constexpr GUID kTextFloat = "61C94F03-60A1-46A5-A04E-4D2646B45185"_guid;
inline constexpr GUID kShape = "846CDCA3-4144-4160-A6D3-E1C8D3C343CF"_guid;
}  // namespace field_types
