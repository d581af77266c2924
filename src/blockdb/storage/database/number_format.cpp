#include "blockdb/storage/database/number_format.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "blockdb/storage/streams/code_page_text.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "platform/number.h"

namespace {

/// The number that the first bytes hold. Missing bytes count as zeros.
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
    static constexpr size_t kWidth = 4;

    explicit IntegerFormat(std::optional<int32_t> nullValue) : nullValue_(nullValue) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        SetOrNull(value, bytes.size() == kWidth ? std::optional(Load<int32_t>(bytes)) : std::nullopt,
                  nullValue_);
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
        // Stored months and days count from 1. A stored 0 becomes a number that no date has.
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
    static constexpr size_t kWidth = 8;

    FloatFormat(std::optional<double> nullValue, uint32_t decimals)
        : nullValue_(nullValue), decimals_(decimals) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        const auto number = std::bit_cast<double>(Load<uint64_t>(bytes));
        const bool isNull = bytes.size() != kWidth || number == nullValue_;
        if (!isNull && decimals_ > SFixedPoint::kMaxDecimals) return false;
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

/// Numbers of the first file generation. They take as many bytes of a value as they need, and missing bytes
/// count as zeros.
template <class Format>
class FirstNumberFormat final : public CFieldFormat {
public:
    template <class... Arguments>
    explicit FirstNumberFormat(Arguments... arguments) : format_(arguments...) {}

    bool Convert(std::span<const std::byte> bytes, CRDataType& value) override {
        std::array<std::byte, Format::kWidth> number{};
        std::ranges::copy(bytes.first(std::min(bytes.size(), number.size())), number.begin());
        return format_.Convert(number, value);
    }

private:
    Format format_;
};

/// Numbers that are stored as text. Characters beyond the field's length do not count.
class TextNumberFormat : public CFieldFormat {
public:
    TextNumberFormat(uint32_t codePage, uint32_t length)
        : isKnown_(converter_.SetCodePage(codePage)), length_(length) {}

protected:
    /// False when the code page is unknown; the text is empty for a null.
    bool Read(std::span<const std::byte> bytes) {
        if (!isKnown_) return false;
        converter_.ToUtf16(bytes, buffer_);
        text_ = StrTrim(std::u16string_view(buffer_).substr(0, length_));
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
        const std::optional<SFixedPoint> number =
            isNullMark || text_.empty() ? std::nullopt : ParseFixedRounded(text_, decimals_);
        if (number && number->ToDouble() != nullValue_)
            value.Fill<SFixedPoint>() = *number;
        else
            value.SetNull();
        return true;
    }

private:
    std::optional<double> nullValue_;
    uint32_t decimals_;
};

template <class Format, class... Arguments>
std::unique_ptr<CFieldFormat> Make(Generation generation, Arguments... arguments) {
    if (generation == Generation::first) return std::make_unique<FirstNumberFormat<Format>>(arguments...);
    return std::make_unique<Format>(arguments...);
}

}  // namespace

std::unique_ptr<CFieldFormat> MakeNumberFormat(const SIntegerParameters& number, Generation generation) {
    return Make<IntegerFormat>(generation, number.nullValue);
}

std::unique_ptr<CFieldFormat> MakeNumberFormat(const SFloatParameters& number, Generation generation) {
    return Make<FloatFormat>(generation, number.nullValue,
                             generation == Generation::first ? number.decimals : number.GetDecimals());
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

void WidenIntegerFormat(SFieldFormatDesc& field) {
    const auto& integer = static_cast<const IntegerFormat&>(*field.format);
    field.format = std::make_unique<Integer64Format>(integer.GetNullValue());
    field.type = {.type = CDFieldType::FixedPt, .width = field.length};
}
