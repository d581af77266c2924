/*
 * Turns the stored parameters of a field into a description with its value type and, except for
 * shapes, a converter for its bytes. Both file generations end in ReadFormat: the first names the
 * kind of field by number, the second by a GUID that is mapped to the same kinds. The parameters
 * are then read in the layout of that generation, and a Describe overload builds the result.
 */
#include "blockdb/storage/database/field_format.h"

#include <algorithm>
#include <utility>

#include "blockdb/storage/database/number_format.h"
#include "blockdb/storage/database/text_format.h"
#include "blockdb/storage/streams/code_page_text.h"
#include "framework/object/error.h"

namespace {

/// What a field holds; files of the first generation name it by these numbers.
enum class FieldKind : uint32_t {
    text = 0,
    integer = 1,
    decimal = 2,
    textInteger = 3,
    textDecimal = 4,
    shape = 7,
    date = 8,
};

std::optional<ShapeKind> ShapeKindOf(uint32_t code) {
    switch (code) {
        case 50: return ShapeKind::line;
        case 51: return ShapeKind::area;
        case 52: return ShapeKind::point;
        case 53: return ShapeKind::points;
        default: return std::nullopt;
    }
}

SFieldFormatDesc Describe(const SShapeParameters& shape) {
    // This copies just the part that all parameters share: column, offset and length. Whatever
    // else a reader of shapes needs from the description has to be carried over below.
    SFieldFormatDesc field{shape};
    // An unknown code leaves the kind empty, and the field becomes an untyped shape field rather
    // than an error.
    if (shape.kindCode) field.type.shapeKind = ShapeKindOf(*shape.kindCode);
    field.type.type = field.type.shapeKind ? CDFieldType::Shape32ITyped : CDFieldType::Shape32I;
    field.type.grid = {shape.scale, shape.origin};
    const auto& [minX, minY, maxX, maxY] = shape.extent;
    // The upper sides move one past the greatest coordinates, so a greatest x of 99 becomes 100.
    // Widening before the addition avoids an overflow at the greatest int32_t.
    field.shapeExtent = {minX, minY, int64_t{maxX} + 1, int64_t{maxY} + 1};
    return field;
}

SFieldFormatDesc Describe(const STextParameters& text, uint32_t databaseCodePage) {
    SFieldFormatDesc field{text, {.type = CDFieldType::String}};
    // A number-coded text is written out from a stored integer, so other fields may use its
    // column, too.
    field.isExclusiveText = !text.isNumberCoded;
    // A code page in the field's own parameters goes before that of the database.
    field.format = MakeTextFormat(text, text.codePage.value_or(databaseCodePage));
    return field;
}

SFieldFormatDesc Describe(const SIntegerParameters& number, std::unique_ptr<CFieldFormat> format) {
    SFieldFormatDesc field{number, {.type = CDFieldType::INT32}};
    field.format = std::move(format);
    return field;
}

SFieldFormatDesc Describe(const SFloatParameters& number, std::unique_ptr<CFieldFormat> format) {
    SFieldFormatDesc field{number, {.type = CDFieldType::FixedPt, .decimals = number.GetDecimals()}};
    field.format = std::move(format);
    return field;
}

/// Numbers that are spelled as text have a `codePage`.
template <class Parameters, Generation kGeneration>
SFieldFormatDesc ReadNumberFormat(CCompStream& stream, std::optional<uint32_t> codePage = {}) {
    const auto number = ReadParameters<Parameters, kGeneration>(stream);
    // The parameters are the same for both spellings; just the converter differs. Text numbers
    // leave leastWidth at 0, as their digits have no fixed size.
    if (codePage) return Describe(number, MakeTextNumberFormat(number, *codePage));
    SFieldFormatDesc field = Describe(number, MakeNumberFormat(number, kGeneration));
    // sizeof does not evaluate its operand, so an empty nullValue does no harm. The width is 4 for
    // int32_t and 8 for double.
    field.leastWidth = sizeof *number.nullValue;
    return field;
}

template <Generation kGeneration>
SFieldFormatDesc ReadFormat(CCompStream& stream, FieldKind kind, uint32_t codePage) {
    switch (kind) {
        case FieldKind::text: return Describe(ReadParameters<STextParameters, kGeneration>(stream), codePage);
        case FieldKind::integer: return ReadNumberFormat<SIntegerParameters, kGeneration>(stream);
        case FieldKind::decimal: return ReadNumberFormat<SFloatParameters, kGeneration>(stream);
        case FieldKind::textInteger:
            return ReadNumberFormat<SIntegerParameters, kGeneration>(stream, codePage);
        case FieldKind::textDecimal: return ReadNumberFormat<SFloatParameters, kGeneration>(stream, codePage);
        case FieldKind::shape: return Describe(ReadParameters<SShapeParameters, kGeneration>(stream));
        case FieldKind::date: {
            const auto date = ReadParameters<SIntegerParameters, kGeneration>(stream);
            SFieldFormatDesc field = Describe(date, MakeDateFormat(date));
            // Dates are stored with integer parameters, so Describe has called the field INT32;
            // this replaces that type.
            field.type = {.type = CDFieldType::Date};
            return field;
        }
    }
    // Reached by numbers without an enumerator, such as 5 or 6, which the cast in ReadFieldFormat
    // lets through.
    ThrowStreamOverrun();
}

FieldKind KindOf(const GUID& fieldType) {
    using namespace field_types;
    constexpr std::pair<GUID, FieldKind> kKinds[]{
        {kText, FieldKind::text},
        {kInteger, FieldKind::integer},
        {kFloat, FieldKind::decimal},
        {kTextInteger, FieldKind::textInteger},
        {kTextFloat, FieldKind::textDecimal},
        {kShape, FieldKind::shape},
        {kDate, FieldKind::date},
    };
    const auto kind = std::ranges::find(kKinds, fieldType, &std::pair<GUID, FieldKind>::first);
    if (kind == std::end(kKinds)) ThrowStreamOverrun();
    return kind->second;
}

}  // namespace

SFieldFormatDesc ReadFieldFormat(CCompStream& stream, uint32_t fieldType) {
    const auto kind = static_cast<FieldKind>(fieldType);
    if (kind == FieldKind::date) ThrowStreamOverrun();  // only the second generation has dates
    // Text parameters of this generation never carry a code page, so this one applies to all its
    // texts.
    return ReadFormat<Generation::first>(stream, kind, CCodePageConv::Windows(1252));
}

SFieldFormatDesc ReadFieldFormat(CCompStream& stream, const GUID& fieldType, uint32_t databaseCodePage) {
    return ReadFormat<Generation::second>(stream, KindOf(fieldType), databaseCodePage);
}
