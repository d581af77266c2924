/*
 * Reads the texts of groups into one flat list of ranges and looks values up in it from the front.
 * The list keeps the order of the groups, so where ranges overlap the earlier group wins. Numbers
 * are compared as doubles, texts trimmed and without regard to case.
 */
#include "values/types/group_ranges.h"

#include <algorithm>

#include "framework/text/compare.h"
#include "framework/text/utf16.h"
#include "platform/number.h"
#include "values/types/conversion.h"

namespace {

double ReadNumber(std::u16string_view text, CRDataType::Type type) {
    switch (type) {
        case CRDataType::INT32: return platform::ParseInt32(text);
        case CRDataType::UINT32: return platform::ParseUInt32(text);
        default: return ParseDoubleAnySeparator(text);
    }
}

}  // namespace

CGroupRanges::CGroupRanges(std::span<const std::u16string> groups, CRDataType::Type type) : type_(type) {
    for (uint32_t group = 0; group < groups.size(); ++group) {
        std::u16string_view rest = groups[group];
        // A "*" in an earlier group is read as an ordinary piece. The loop ends here, so this
        // group adds no range.
        if (group + 1 == groups.size() && rest == u"*") {
            otherwise_ = group;
            break;
        }
        for (std::u16string_view piece; NextToken(rest, u",", piece);) {
            constexpr std::u16string_view kTo = u"..";
            const size_t to = piece.find(kTo);
            // A piece without ".." is its own low and high: "15" gives 15 and 15, "1..10" gives 1
            // and 10.
            const std::u16string_view high = to == piece.npos ? piece : piece.substr(to + kTo.size());
            ranges_.push_back(ReadRange(StrTrim(piece.substr(0, to)), StrTrim(high)));
            ranges_.back().group = group;
        }
    }
}

CGroupRanges::Range CGroupRanges::ReadRange(std::u16string_view low, std::u16string_view high) const {
    if (type_ == CRDataType::String)
        return {.lowText = std::u16string(low), .highText = std::u16string(high)};
    return {.low = ReadNumber(low, type_), .high = ReadNumber(high, type_)};
}

std::optional<uint32_t> CGroupRanges::Find(const CRDataType& value) const {
    const auto groupOf = [this](auto isIn) {
        const auto range = std::ranges::find_if(ranges_, isIn);
        return range == ranges_.end() ? otherwise_ : std::optional(range->group);
    };
    // Not even "*" takes a value of another type.
    if (value.GetType() != type_) return std::nullopt;
    if (const std::optional<double> number = ValueToDouble(value))
        return groupOf([&](const Range& range) { return range.low <= *number && *number <= range.high; });
    const CMyString* string = value.Get<CMyString>();
    if (!string || value.IsNull()) return std::nullopt;
    const std::u16string_view text = StrTrim(*string);
    return groupOf([&](const Range& range) {
        const int32_t fromLow = StrCmpNoCase(text, range.lowText);
        // A text equal to the low bound lies in the range whatever the high one is: "C..A" holds
        // "c" alone.
        return fromLow == 0 || (fromLow > 0 && StrCmpNoCase(text, range.highText) <= 0);
    });
}
