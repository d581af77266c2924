/*
 * Turns the front of an xBase file into a header that knows where each field lies in a record, and
 * the text of a field into a typed value. Read takes the fixed part first, because that tells how
 * many bytes precede the records, and then reads all of those to walk through the field
 * descriptions. GetFieldType derives a type from letter, length and decimals, and ReadFieldText
 * needs that type to interpret a text. A malformed structure throws, whereas an impossible date
 * becomes a null value.
 */
#include "tables/xbase/xbase_header.h"

#include <algorithm>
#include <optional>

#include "framework/object/error.h"
#include "framework/text/number_text.h"
#include "framework/util/little_endian.h"
#include "platform/number.h"

namespace {

constexpr uint32_t kFixedBytes = 32;  // before the fields
constexpr size_t kFieldBytes = 32;
constexpr size_t kNameBytes = 11;
constexpr std::byte kFieldsEnd{0x0D};

// Starts at the front of the file each time, so that a position in the result is also one in the
// file. A file with fewer bytes throws instead of giving a partly filled buffer.
std::vector<std::byte> ReadFront(CCoreFileI& file, uint32_t count) {
    std::vector<std::byte> bytes(count);
    file.Seek(0, SeekFrom::begin);
    if (file.Read(bytes.data(), count) != count) ThrowStreamOverrun();
    return bytes;
}

SxBaseFieldDesc ReadField(std::span<const std::byte> bytes, const CCodePageConv& codePage) {
    const std::span<const std::byte> name = bytes.first(kNameBytes);
    SxBaseFieldDesc field{.name = codePage.ToUtf16(name),
                          .letter = static_cast<char>(bytes[11]),
                          .length = std::to_integer<uint32_t>(bytes[16]),
                          .decimals = std::to_integer<uint32_t>(bytes[17])};
    // A length of zero must not get through: blocks divide by the bytes that their fields take per
    // record.
    const bool isNamed = std::ranges::find(name, std::byte{0}) != name.end();
    if (!isNamed || std::string_view("CNLMGDFP").find(field.letter) == std::string_view::npos ||
        field.length == 0)
        ThrowStreamOverrun();
    return field;
}

constexpr size_t kDateUnits = 8;   // YYYYMMDD
constexpr size_t kTimeUnits = 14;  // YYYYMMDDhhmmss

/// A part of a date, which must be decimal digits only.
std::optional<uint32_t> ReadPart(std::u16string_view text, size_t start, size_t count) {
    size_t end = 0;
    // The parser has to reach the end of the part: "1a" stops after one digit and gives none. "-1"
    // is read whole and fails on its sign.
    const int32_t number = platform::ParseInt32(text.substr(start, count), &end);
    return end == count && number >= 0 ? std::optional(static_cast<uint32_t>(number)) : std::nullopt;
}

/// None when there is no such day.
std::optional<SDate> ReadDate(std::u16string_view text) {
    if (text.size() != kDateUnits) return std::nullopt;
    const auto year = ReadPart(text, 0, 4);
    const auto month = ReadPart(text, 4, 2);
    const auto day = ReadPart(text, 6, 2);
    if (!year || !month || !day) return std::nullopt;
    // Months and days count from 0 here: 20240229 becomes 2024, 1, 28. A part of "00" wraps round
    // to 4294967295 and is left to IsValid.
    const SDate date{static_cast<int32_t>(*year), *month - 1, *day - 1};
    return date.IsValid() ? std::optional(date) : std::nullopt;
}

std::optional<SDateTime> ReadTime(std::u16string_view text) {
    if (text.size() != kTimeUnits) return std::nullopt;
    const std::optional<SDate> date = ReadDate(text.substr(0, kDateUnits));
    const auto hour = ReadPart(text, 8, 2);
    const auto minute = ReadPart(text, 10, 2);
    const auto second = ReadPart(text, 12, 2);
    if (!date || !hour || !minute || !second) return std::nullopt;
    // The last member holds the seconds as milliseconds: 59 becomes 59000.
    const SDateTime time{*date, *hour, *minute, *second * 1000};
    return time.IsValid() ? std::optional(time) : std::nullopt;
}

}  // namespace

SxBaseHeader SxBaseHeader::Read(CCoreFileI& file) {
    const std::vector<std::byte> start = ReadFront(file, kFixedBytes);
    // The record length starts at 1 for the deletion mark and serves as the offset of the next
    // field while it grows: fields of 10 and 5 bytes lie at 1 and 11 and make a record of 16
    // bytes.
    SxBaseHeader header{.recordCount = LoadLittle<uint32_t>(&start[4]),
                        .dataOffset = LoadLittle<uint16_t>(&start[8]),
                        .recordLength = 1,
                        .fields = {}};
    // The code page has to be ready before the loop, since ReadField converts the names with it.
    header.codePage.SetCodePage(CCodePageConv::Windows(1252));
    header.codePage.PreferUtf8();
    const std::vector<std::byte> bytes = ReadFront(file, header.dataOffset);
    // Only the end mark ends this loop normally. The mark is a single byte, so it is looked for
    // before 32 bytes are demanded. With a data offset of 32 or less, the first check throws at
    // once.
    for (size_t at = kFixedBytes;; at += kFieldBytes) {
        if (at >= bytes.size()) ThrowStreamOverrun();
        if (bytes[at] == kFieldsEnd) break;
        if (bytes.size() - at < kFieldBytes) ThrowStreamOverrun();
        SxBaseFieldDesc& field =
            header.fields.emplace_back(ReadField(std::span(bytes).subspan(at, kFieldBytes), header.codePage));
        field.offset = header.recordLength;
        header.recordLength += field.length;
    }
    // The sum itself cannot overflow: a 16-bit data offset leaves room for fewer than 2048 fields
    // of at most 255 bytes.
    constexpr uint32_t kMaxRecordBytes = 0xFFFF;
    if (header.fields.empty() || header.recordLength > kMaxRecordBytes) ThrowStreamOverrun();
    // Some programs write a byte more behind the last record.
    const uint64_t end = header.dataOffset + uint64_t{header.recordCount} * header.recordLength;
    if (file.Seek(0, SeekFrom::end) < end) ThrowStreamOverrun();
    return header;
}

CDFieldType SxBaseFieldDesc::GetFieldType() const {
    // This applies to every letter, as it stands before the switch: a field of 5 bytes with 5
    // decimals has no type.
    if (length <= decimals) ThrowNotSupportedException();
    switch (letter) {
        case 'N':
        case 'F': {
            constexpr uint32_t kMaxInt32Digits = 11;
            // The longest int32_t, -2147483648, takes 11 characters. Such a field can still hold
            // 99999999999, which ReadFieldText has to deal with.
            if (decimals == 0 && length <= kMaxInt32Digits) return {.type = CDFieldType::INT32};
            return {.type = CDFieldType::FixedPt, .decimals = decimals};
        }
        case 'D':
            if (length == kDateUnits) return {.type = CDFieldType::Date};
            if (length == kTimeUnits) return {.type = CDFieldType::Time};
            ThrowNotSupportedException();
        case 'L':
            if (length != 1) ThrowNotSupportedException();
            [[fallthrough]];
        default: return {.type = CDFieldType::String};
    }
}

CRDataType ReadFieldText(const CDFieldType& type, std::u16string_view text) {
    if (type.type == CDFieldType::String) return CRDataType(CMyString(text));
    const CRDataType null(type.GetValueType());
    const auto orNull = [&](const auto& value) { return value ? CRDataType(*value) : null; };
    if (type.type == CDFieldType::Date) return orNull(ReadDate(text));
    if (type.type == CDFieldType::Time) return orNull(ReadTime(text));
    // This also holds for an empty text, so a number left out and one filled with asterisks both
    // become null.
    if (text.find_first_not_of(u'*') == text.npos) return null;
    if (type.type == CDFieldType::INT32) {
        const int64_t number = StrToInt64(text);  // of 11 digits at most
        // A larger number is not cut off but goes on to the attempts below.
        if (std::in_range<int32_t>(number)) return CRDataType(static_cast<int32_t>(number));
    }
    // From here on the value may be of another kind than the field's type says, so callers have to
    // look at the value itself.
    if (const auto number = ParseFixedRounded(text, type.decimals, true)) return CRDataType(*number);
    // Programs that write doubles mostly do so with 15 decimals, which leave room for numbers up to 9,223.
    double number = 0.0;
    return TryParseDouble(text, number) ? CRDataType(number) : null;
}
