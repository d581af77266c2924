/*
 * Turns the stored bytes of number and date fields into a CRDataType. The Make functions choose a
 * format class by the field's parameters, and its Convert decodes one value, compares it with the
 * field's null value and ends in SetOrNull. Convert returns false only when the field itself
 * cannot be handled, for too many decimals or an unknown code page. A value that is unreadable,
 * out of range or equal to the null value becomes a null, and Convert still returns true. Doubles,
 * 64-bit integers and decimal texts all end as SFixedPoint.
 */
#include "blockdb/storage/database/number_format.h"

#include <cmath>

#include "blockdb/storage/codecs/codec.h"
#include "blockdb/storage/streams/code_page_text.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "platform/number.h"

namespace {

/// The number that a value holds. Only in files of the first generation it may have more or less bytes.
template <class Number>
std::optional<Number> Load(std::span<const std::byte> bytes, Generation generation) {
    if (bytes.size() == sizeof(Number)) return LoadNumber<Number>(bytes);  // fast, as the length is known
    // In the second generation a value of another length is no number, which the callers turn into
    // a null.
    return generation == Generation::first ? std::optional(LoadNumber<Number>(bytes)) : std::nullopt;
}

// `Content` selects what Fill puts into the value: int32_t, SFixedPoint or SDate here.
template <class Content>
void SetOrNull(CRDataType& value, const std::optional<Content>& content) {
    if (content)
        value.Fill<Content>() = *content;
    else
        value.SetNull();
}

/// A double as a decimal number; none when it does not fit.
std::optional<SFixedPoint> ToFixedPoint(double number, uint32_t decimals) {
    // This is 2^63, one more than the greatest int64_t, which a double cannot hold exactly.
    constexpr double kLimit = 9223372036854775808.0;
    // For example, 0.125 with 2 decimals is scaled to 12.5 and rounded to 13, which stands for
    // 0.13.
    const double scaled = RoundHalfAway(number * PowInt(static_cast<int32_t>(decimals), 10.0));
    // The negated comparison also catches NaN, which fails every comparison. It must come before
    // the cast, which is undefined for numbers out of range.
    if (!(std::fabs(scaled) < kLimit)) return std::nullopt;
    return SFixedPoint{static_cast<int64_t>(scaled), decimals};
}

class IntegerFormat final : public CFieldFormat {
public:
    IntegerFormat(std::optional<int32_t> nullValue, Generation generation)
        : nullValue_(nullValue), generation_(generation) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        const std::optional<int32_t> number = Load<int32_t>(bytes, generation_);
        // Two empty optionals are equal, so a missing number ends as a null whether or not the
        // field has a null value.
        SetOrNull(value, number == nullValue_ ? std::nullopt : number);
        return true;
    }

    std::optional<int32_t> GetNullValue() const { return nullValue_; }

private:
    std::optional<int32_t> nullValue_;
    Generation generation_;
};

class Integer64Format final : public CFieldFormat {
public:
    explicit Integer64Format(std::optional<int32_t> nullValue) : nullValue_(nullValue) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        // Four bytes are widened with their sign, so a stored -1 stays -1. What is loaded from any
        // length but 4 or 8 is dropped by the next line.
        const int64_t number = bytes.size() == 4 ? LoadNumber<int32_t>(bytes) : LoadNumber<int64_t>(bytes);
        const bool isNull = (bytes.size() != 4 && bytes.size() != 8) || nullValue_ == number;
        SetOrNull(value, isNull ? std::nullopt : std::optional(SFixedPoint{number, 0}));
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
        // For example, 1036399 is 2024 * 512 + 3 * 32 + 15, which gives the year 2024, month 2 and
        // day 14 counted from 0: 15 March 2024.
        const auto packed = LoadNumber<int32_t>(bytes);
        // Stored months and days count from 1. A stored 0 becomes a number that no date has.
        const SDate date{packed >> 9, (static_cast<uint32_t>(packed >> 5) & 15) - 1,
                         (static_cast<uint32_t>(packed) & 31) - 1};
        // The shift keeps the sign, so a negative number gives a negative year and is a null like
        // every year before 1900.
        const bool isNull = packed == nullValue_ || date.year < kFirstYear || !date.IsValid();
        SetOrNull(value, isNull ? std::nullopt : std::optional(date));
        return true;
    }

private:
    std::optional<int32_t> nullValue_;
};

class FloatFormat final : public CFieldFormat {
public:
    FloatFormat(std::optional<double> nullValue, uint32_t decimals, Generation generation)
        : nullValue_(nullValue), decimals_(decimals), generation_(generation) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        const std::optional<double> number = Load<double>(bytes, generation_);
        const bool isNull = !number || number == nullValue_;
        // Nulls are settled first, so they convert even in a field with too many decimals.
        if (!isNull && decimals_ > SFixedPoint::kMaxDecimals) return false;
        // A number that does not fit at this count of decimals becomes a null too.
        SetOrNull(value, isNull ? std::nullopt : ToFixedPoint(*number, decimals_));
        return true;
    }

private:
    std::optional<double> nullValue_;
    uint32_t decimals_;
    Generation generation_;
};

/// Numbers that are stored as text. Characters beyond the field's length do not count.
class TextNumberFormat : public CFieldFormat {
public:
    // SetCodePage runs while the members are being initialized, so `converter_` must stay declared
    // before `isKnown_`.
    TextNumberFormat(uint32_t codePage, uint32_t length)
        : isKnown_(converter_.SetCodePage(codePage)), length_(length) {}

protected:
    /// False when the code page is unknown; the text is empty for a null.
    bool Read(std::span<const std::byte> bytes) {
        if (!isKnown_) return false;
        converter_.ToUtf16(bytes, buffer_);
        // The cut comes before the trim, so leading blanks use up the length: with a length of 3,
        // "  12" becomes "1".
        text_ = StrTrim(std::u16string_view(buffer_).substr(0, length_));
        return true;
    }
    // A view and not a copy, so it holds only until the next Read changes the buffer.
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
        // The whole text must be a number: for "12a" parsing ends at 2 of 3 characters, which
        // makes a null.
        const bool isNull = text_.empty() || end != text_.size() || number == nullValue_;
        SetOrNull(value, isNull ? std::nullopt : std::optional(number));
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
        // A single byte of value 1 marks a null. It is looked for in the raw bytes, before the
        // code page plays a part.
        const bool isNullMark = bytes.size() == 1 && bytes[0] == std::byte{1};
        const std::optional<SFixedPoint> number =
            isNullMark || text_.empty() ? std::nullopt : ParseFixedRounded(text_, decimals_);
        // The null value is compared after rounding: with 1 decimal, "-9999.04" becomes -9999.0
        // and matches a null value of -9999.
        SetOrNull(value, number && number->ToDouble() == nullValue_ ? std::nullopt : number);
        return true;
    }

private:
    std::optional<double> nullValue_;
    uint32_t decimals_;
};

}  // namespace

std::unique_ptr<CFieldFormat> MakeNumberFormat(const SIntegerParameters& number, Generation generation) {
    return std::make_unique<IntegerFormat>(number.nullValue, generation);
}

std::unique_ptr<CFieldFormat> MakeNumberFormat(const SFloatParameters& number, Generation generation) {
    // The first generation uses the count of decimals as it is stored, the second what GetDecimals
    // makes of it.
    const uint32_t decimals = generation == Generation::first ? number.decimals : number.GetDecimals();
    return std::make_unique<FloatFormat>(number.nullValue, decimals, generation);
}

std::unique_ptr<CFieldFormat> MakeDateFormat(const SIntegerParameters& date) {
    return std::make_unique<DateFormat>(date.nullValue);
}

std::unique_ptr<CFieldFormat> MakeTextNumberFormat(const SIntegerParameters& number, uint32_t codePage) {
    return std::make_unique<TextIntegerFormat>(codePage, number.length, number.nullValue);
}

std::unique_ptr<CFieldFormat> MakeTextNumberFormat(const SFloatParameters& number, uint32_t codePage) {
    return std::make_unique<TextFloatFormat>(codePage, number.length, number.nullValue, number.GetDecimals());
}

// The cast is unchecked, so the field must still hold the format that MakeNumberFormat made for
// integers. A second call on the same field would break this.
void WidenIntegerFormat(SFieldFormatDesc& field) {
    const auto& integer = static_cast<const IntegerFormat&>(*field.format);
    // The null value is copied into the new format before the assignment destroys the old one, to
    // which `integer` refers.
    field.format = std::make_unique<Integer64Format>(integer.GetNullValue());
    field.type = {.type = CDFieldType::FixedPt};
}
