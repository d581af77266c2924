#include "blockdb/storage/database/field_format.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "blockdb/storage/database/text_format.h"
#include "blockdb/storage/streams/code_page_text.h"
#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "platform/number.h"

namespace {

enum Flag : uint32_t {
    hasOffset = 1 << 0,
    isNumberCoded = 1 << 1,
    hasNull = 1 << 2,
    hasCodePage = 1 << 3,
    hasShapeType = 1 << 4,
    hasUnitWidth = 1 << 5,
};

/// A number out of the first bytes; missing ones count as zero.
template <class Number>
Number Load(std::span<const std::byte> bytes) {
    Number number = 0;
    if (!bytes.empty()) std::memcpy(&number, bytes.data(), std::min(bytes.size(), sizeof number));
    return number;
}

void SetOrNull(CRDataType& value, std::optional<int32_t> number, std::optional<int32_t> nullValue) {
    if (!number || number == nullValue)
        value.SetNull();
    else
        value.Fill<int32_t>() = *number;
}

/// A double as a decimal number; none when it does not fit.
std::optional<SFixedPoint> ToFixedPoint(double number, uint32_t decimals) {
    constexpr double kLimit = 9223372036854775808.0;
    const double scaled = RoundHalfAway(number * PowInt(static_cast<int32_t>(decimals), 10.0));
    if (!(std::fabs(scaled) < kLimit)) return std::nullopt;
    return SFixedPoint{static_cast<int64_t>(scaled), decimals};
}

class IntegerFormat final : public CFieldFormat {
public:
    explicit IntegerFormat(std::optional<int32_t> nullValue) : nullValue_(nullValue) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        SetOrNull(value, bytes.size() == 4 ? std::optional(Load<int32_t>(bytes)) : std::nullopt, nullValue_);
        return true;
    }

    std::optional<int32_t> GetNullValue() const { return nullValue_; }

private:
    std::optional<int32_t> nullValue_;
};

class Integer64Format final : public CFieldFormat {
public:
    explicit Integer64Format(std::optional<int32_t> nullValue) : nullValue_(nullValue) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        const int64_t number = bytes.size() == 4 ? Load<int32_t>(bytes) : Load<int64_t>(bytes);
        if ((bytes.size() != 4 && bytes.size() != 8) || nullValue_ == number)
            value.SetNull();
        else
            value.Fill<SFixedPoint>() = {number, 0};
        return true;
    }

private:
    std::optional<int64_t> nullValue_;
};

/// Day, month and year in one number: 5, 4 and 23 bits, from the lowest.
class DateFormat final : public CFieldFormat {
public:
    explicit DateFormat(std::optional<int32_t> nullValue) : nullValue_(nullValue) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        constexpr int32_t kFirstYear = 1900;
        const auto packed = Load<int32_t>(bytes);
        // Months and days count from 1; 0 becomes a number that no date has.
        const SDate date{packed >> 9, (static_cast<uint32_t>(packed >> 5) & 15) - 1,
                         (static_cast<uint32_t>(packed) & 31) - 1};
        if (packed == nullValue_ || date.year < kFirstYear || !date.IsValid())
            value.SetNull();
        else
            value.Fill<SDate>() = date;
        return true;
    }

private:
    std::optional<int32_t> nullValue_;
};

class FloatFormat final : public CFieldFormat {
public:
    FloatFormat(std::optional<double> nullValue, uint32_t decimals)
        : nullValue_(nullValue), decimals_(decimals) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        const auto number = std::bit_cast<double>(Load<uint64_t>(bytes));
        const bool isNull = bytes.size() != 8 || number == nullValue_;
        if (!isNull && decimals_ > SFixedPoint::kMostDecimals) return false;
        const auto decimal = isNull ? std::nullopt : ToFixedPoint(number, decimals_);
        if (decimal)
            value.Fill<SFixedPoint>() = *decimal;
        else
            value.SetNull();
        return true;
    }

private:
    std::optional<double> nullValue_;
    uint32_t decimals_;
};

/// Numbers stored as text, of which only the field's length counts.
class TextNumberFormat : public CFieldFormat {
public:
    TextNumberFormat(uint32_t codePage, uint32_t length)
        : isKnown_(converter_.SetCodePage(codePage)), length_(length) {}

protected:
    /// False when the code page is unknown; the text is empty for a null.
    bool Read(std::span<const std::byte> bytes) {
        if (!isKnown_) return false;
        converter_.ToUtf16(bytes, buffer_);
        text_ = StrTrim(std::u16string_view(buffer_.c_str()).substr(0, length_));
        return true;
    }
    std::u16string_view text_;

private:
    CCodePageConv converter_;
    bool isKnown_;
    uint32_t length_;
    std::u16string buffer_;
};

class TextIntegerFormat final : public TextNumberFormat {
public:
    TextIntegerFormat(uint32_t codePage, uint32_t length, std::optional<int32_t> nullValue)
        : TextNumberFormat(codePage, length), nullValue_(nullValue) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        if (!Read(bytes)) return false;
        size_t end = 0;
        const int32_t number = platform::ParseInt32(text_, &end);
        SetOrNull(value, !text_.empty() && end == text_.size() ? std::optional(number) : std::nullopt,
                  nullValue_);
        return true;
    }

private:
    std::optional<int32_t> nullValue_;
};

class TextFloatFormat final : public TextNumberFormat {
public:
    TextFloatFormat(uint32_t codePage, uint32_t length, std::optional<double> nullValue, uint32_t decimals)
        : TextNumberFormat(codePage, length), nullValue_(nullValue), decimals_(decimals) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        if (!Read(bytes)) return false;
        const bool isNullMark = bytes.size() == 1 && bytes[0] == std::byte{1};
        constexpr SFixedSyntax kKeepAll{.keepFewer = true, .keepMore = true};
        std::optional<SFixedPoint> number =
            isNullMark || text_.empty() ? std::nullopt : ParseFixed(text_, decimals_, kKeepAll);
        if (number && SetFixedDecimals(*number, decimals_) && number->ToDouble() != nullValue_)
            value.Fill<SFixedPoint>() = *number;
        else
            value.SetNull();
        return true;
    }

private:
    std::optional<double> nullValue_;
    uint32_t decimals_;
};

uint32_t ReadNumber(CCompStream& stream) {
    return stream.ReadVarUInt(7);
}

std::optional<ShapeKind> ShapeKindOf(uint32_t code) {
    switch (code) {
        case 50: return ShapeKind::line;
        case 51: return ShapeKind::area;
        case 52: return ShapeKind::point;
        case 53: return ShapeKind::points;
        default: return std::nullopt;
    }
}

SFieldFormatDesc ReadShapeFormat(CCompStream& stream) {
    const uint32_t flags = ReadNumber(stream);
    SFieldFormatDesc field{.codingId = stream.ReadGuid()};
    field.type.shapeKind = flags & hasShapeType ? ShapeKindOf(ReadNumber(stream)) : std::nullopt;
    field.type.type = field.type.shapeKind ? CDFieldType::Shape32ITyped : CDFieldType::Shape32I;
    field.type.partLimit = ReadNumber(stream);
    field.type.secondLimit = ReadNumber(stream);
    stream.ReadDouble();  // says nothing to a reader
    field.type.scale = stream.ReadDouble();
    field.type.origin.x = stream.ReadDouble();
    field.type.origin.y = stream.ReadDouble();
    const auto coordinate = [&] { return int64_t{static_cast<int32_t>(stream.ReadU32())}; };
    SExtent32& extent = field.shapeExtent;
    extent.minX = coordinate();
    extent.minY = coordinate();
    extent.endX = coordinate() + 1;
    extent.endY = coordinate() + 1;
    return field;
}

SFieldFormatDesc ReadTextFormat(CCompStream& stream, uint32_t databaseCodePage) {
    const uint32_t flags = ReadNumber(stream);
    SFieldFormatDesc field{.codingId = stream.ReadGuid()};
    STextFormatParams text{.codePage = databaseCodePage};
    if (flags & hasOffset) field.offset = ReadNumber(stream);
    if (flags & hasCodePage) text.codePage = ReadNumber(stream);
    if (flags & hasUnitWidth) text.unitWidth = ReadNumber(stream);
    if (flags & hasNull) text.nullMarker = ReadNumber(stream);
    text.isNumberCoded = flags & isNumberCoded;
    text.letterCase = static_cast<STextFormatParams::Case>(flags & 0xF00);
    text.padding = static_cast<STextFormatParams::Padding>(flags & 0xF000);
    if (text.padding != STextFormatParams::Padding::none) {
        text.leftPad = ReadNumber(stream);
        text.rightPad = ReadNumber(stream);
    }
    field.length = text.length = ReadNumber(stream);
    field.type = {.type = CDFieldType::String, .width = field.length};
    field.isExclusiveText = !text.isNumberCoded;
    field.codePage = text.codePage;
    field.format = MakeTextFormat(text);
    return field;
}

}  // namespace

SFieldFormatDesc ReadFieldFormat2(CCompStream& stream, const GUID& fieldType, uint32_t databaseCodePage) {
    if (fieldType == field_types::kShape) return ReadShapeFormat(stream);
    if (fieldType == field_types::kText) return ReadTextFormat(stream, databaseCodePage);

    const bool isInteger = fieldType == field_types::kInteger || fieldType == field_types::kDate ||
                           fieldType == field_types::kTextInteger;
    const bool isFloat = fieldType == field_types::kFloat || fieldType == field_types::kTextFloat;
    if (!isInteger && !isFloat) ThrowStreamOverrun();

    const uint32_t flags = ReadNumber(stream);
    SFieldFormatDesc field{.codingId = stream.ReadGuid()};
    if (flags & hasOffset) field.offset = ReadNumber(stream);
    if (isInteger) {
        const auto null =
            flags & hasNull ? std::optional(static_cast<int32_t>(stream.ReadU32())) : std::nullopt;
        field.length = ReadNumber(stream);
        field.type = {.type = CDFieldType::INT32, .width = field.length};
        if (fieldType == field_types::kDate) {
            field.type = {.type = CDFieldType::Date};
            field.format = std::make_unique<DateFormat>(null);
        } else if (fieldType == field_types::kTextInteger) {
            field.format = std::make_unique<TextIntegerFormat>(databaseCodePage, field.length, null);
        } else {
            field.format = std::make_unique<IntegerFormat>(null);
        }
        return field;
    }

    const auto null = flags & hasNull ? std::optional(stream.ReadDouble()) : std::nullopt;
    field.length = ReadNumber(stream);
    const auto decimals = static_cast<int32_t>(ReadNumber(stream));
    field.decimals = static_cast<uint32_t>(std::max(decimals, 0));
    field.type = {.type = CDFieldType::FixedPt, .width = field.length, .decimals = field.decimals};
    if (fieldType == field_types::kFloat)
        field.format = std::make_unique<FloatFormat>(null, field.decimals);
    else
        field.format =
            std::make_unique<TextFloatFormat>(databaseCodePage, field.length, null, field.decimals);
    return field;
}

void WidenIntegerFormat(SFieldFormatDesc& field) {
    const auto& integer = static_cast<const IntegerFormat&>(*field.format);
    field.format = std::make_unique<Integer64Format>(integer.GetNullValue());
    field.type = {.type = CDFieldType::FixedPt, .width = field.length};
}
