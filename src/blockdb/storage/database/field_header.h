#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <variant>
#include <vector>

#include "blockdb/storage/database/field_format.h"
#include "framework/text/my_string.h"

/// How the values of a column are compressed. Each block holds one run of values for each coding.
struct SFieldFormatRec {
    GUID id = kNoGuid;
    std::variant<uint32_t, GUID> rule;  ///< a number in the first file generation, an id in the second
    uint32_t width = 0;                 ///< bytes of a value, the most of a variable one
    bool isVariable = false;
    uint32_t useCount = 0;  ///< fields that take their values from the column
};

/// A field of a database.
struct SFieldDefRec {
    static constexpr uint32_t kNoCoding = 0xFFFFFFFF;

    GUID id = kNoGuid;
    CMyString name;
    uint32_t coding = kNoCoding;
    uint32_t valueWidth = 0;  ///< bytes of one value
    SFieldFormatDesc format;

    bool IsShape() const {
        return format.type.type == CDFieldType::Shape32I || format.type.type == CDFieldType::Shape32ITyped;
    }
};

/// The columns and fields of an open database. The field of object ids is virtual: it stands after the stored
/// fields under a name that the caller gives, and has no column.
class CCfHeaderI {
public:
    CCfHeaderI() = default;
    /// The code page is that of the file's texts; 0 when it has none for all.
    CCfHeaderI(std::vector<SFieldFormatRec> codings, std::vector<SFieldDefRec> fields, uint32_t codePage);
    /// Nothing happens when a field has that name.
    void AddObjectIdField(std::u16string_view name);

    const std::vector<SFieldFormatRec>& GetCodings() const { return codings_; }
    const std::vector<SFieldDefRec>& GetFields() const { return fields_; }
    uint32_t GetFieldCount() const { return static_cast<uint32_t>(fields_.size()); }
    /// The position of a field by its id.
    std::optional<uint32_t> FindField(const GUID& id) const;
    /// The position of the first field of this name, in any letter case.
    std::optional<uint32_t> FindField(std::u16string_view name) const;
    std::optional<uint32_t> GetObjectIdField() const { return objectIdField_; }

    uint32_t GetCodePage() const { return codePage_; }
    bool HasShapeField() const;
    /// False past the last field, too.
    bool IsShapeField(uint32_t field) const { return field < fields_.size() && fields_[field].IsShape(); }
    /// Whether a text field has its column to itself.
    bool IsCodingExclusive(uint32_t field) const;

private:
    std::vector<SFieldFormatRec> codings_;
    std::vector<SFieldDefRec> fields_;
    std::optional<uint32_t> objectIdField_;
    uint32_t codePage_ = 0;
};
