/*
 * Splits a query text into comparisons and logical keywords in one pass from left to right,
 * without checking that they form a sensible condition. ParseQueryText creates one reader per text
 * and asks it for items until nothing is left. The reader's only changing state is the rest of the
 * text, which is shortened from the front. Fields, values and keywords are tried in a fixed order,
 * and an attempt that finds nothing consumes at most white space, so the next can start at the
 * same place. The first thing that does not fit ends the whole reading with an exception.
 */
#include "values/queries/query_text.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/utf16.h"

namespace {

// Far above any real query; it bounds the time and memory that a damaged or hostile text can take.
constexpr size_t kMaxTextUnits = 1'000'000;

// Of the values of one comparison, with their separators; less where a text is compared with them as a whole.
constexpr size_t kMaxValueUnits = 260;
constexpr size_t kMaxWholeTextUnits = 255;

struct SKeyword {
    std::u16string_view text;
    QueryOp op;
};

// The order is free, because ReadKeyword takes the longest match. LIKE gives the same operation as
// the equals sign.
constexpr SKeyword kKeywords[] = {
    {u"=", QueryOp::equal},
    {u">", QueryOp::greater},
    {u">=", QueryOp::greaterOrEqual},
    {u"<", QueryOp::less},
    {u"<=", QueryOp::lessOrEqual},
    {u"<>", QueryOp::notEqual},
    {u"BEGIN", QueryOp::begins},
    {u"ISEMPTY", QueryOp::empty},
    {u"NOTEMPTY", QueryOp::notEmpty},
    {u"CONTAIN", QueryOp::contains},
    {u"NOT_CONTAIN", QueryOp::containsNot},
    {u"CONTAIN_WORD", QueryOp::containsWord},
    {u"IN", QueryOp::oneOf},
    {u"LIKE", QueryOp::equal},
    {u"BETWEEN", QueryOp::inRange},
    {u"NOT_BETWEEN", QueryOp::outOfRange},
    {u"NOT", QueryOp::logicalNot},
    {u"AND", QueryOp::logicalAnd},
    {u"NOT_AND", QueryOp::andNot},
    {u"OR", QueryOp::logicalOr},
    {u"NOT_OR", QueryOp::orNot},
    {u"(", QueryOp::openParenthesis},
    {u")", QueryOp::closeParenthesis},
};

constexpr std::u16string_view kRangeSeparator = u"..";

bool IsRange(QueryOp op) {
    return op == QueryOp::inRange || op == QueryOp::outOfRange;
}

/// The comparison as it reads from its other side.
QueryOp Mirrored(QueryOp op) {
    // Needed where the value comes first: "5" < Width is stored as Width greater than 5.
    // Operations without a direction stay as they are.
    switch (op) {
        case QueryOp::less: return QueryOp::greater;
        case QueryOp::lessOrEqual: return QueryOp::greaterOrEqual;
        case QueryOp::greater: return QueryOp::less;
        case QueryOp::greaterOrEqual: return QueryOp::lessOrEqual;
        default: return op;
    }
}

class QueryReader {
public:
    // Trimming the end matters as well: trailing white space would keep AtEnd false after the last
    // item, and the next ReadItem would fail.
    QueryReader(std::u16string_view text, const SQueryNames& names) : rest_(StrTrim(text)), names_(names) {}

    bool AtEnd() const { return rest_.empty(); }

    SQueryItem ReadItem() {
        SQueryItem item = ReadParts();
        RequireValid(ValueUnits(item) <= MostUnits(item));
        return item;
    }

private:
    /// A field is tried before a value, and a value before a keyword.
    SQueryItem ReadParts() {
        SQueryItem item;
        // When the longest name here is a parameter, ReadField consumes nothing, and ReadValue
        // below finds the same name again.
        if ((item.field = ReadField())) {
            item.op = ReadComparison();
            if (IsRange(item.op))
                item.values = ReadRange();
            else if (item.op == QueryOp::oneOf)
                item.values = ReadList();
            else if (std::optional<SQueryValue> value = ReadValue())
                item.values.push_back(std::move(*value));
            else
                RequireValid((item.otherField = ReadField()));
        } else if (std::optional<SQueryValue> value = ReadValue()) {
            item.op = Mirrored(ReadComparison());
            RequireValid((item.field = ReadField()));
            item.values = SplitValue(item.op, std::move(*value));
        } else {
            const std::optional<QueryOp> op = ReadKeyword();
            // Relies on the order of QueryOp, where everything from logicalAnd on is no
            // comparison. A comparison keyword without an operand before it is rejected here.
            RequireValid(op && *op >= QueryOp::logicalAnd);
            item.op = *op;
        }
        return item;
    }

    static size_t ValueUnits(const SQueryItem& item) {
        // Counts the values as if joined in one text: the range 10 to 20 takes 2 + 2 + 2 = 6
        // units, the list a, b, c takes 3 + 2 = 5. A parameter has no text of its own to count.
        const size_t separator = IsRange(item.op) ? kRangeSeparator.size() : 1;
        size_t units = 0;
        for (const SQueryValue& value : item.values)
            units += (units > 0 ? separator : 0) + value.text.size();
        return units;
    }
    static size_t MostUnits(const SQueryItem& item) {
        const bool whole = item.op == QueryOp::equal || item.op == QueryOp::notEqual ||
                           item.op == QueryOp::oneOf || IsRange(item.op);
        // The field is set for every comparison, and logical keywords, which have none, stop at
        // the test of whole before it is dereferenced.
        return whole && item.field->kind == QueryKind::text ? kMaxWholeTextUnits : kMaxValueUnits;
    }

    bool Take(std::u16string_view text) {
        rest_ = StrTrimLeft(rest_);
        if (!rest_.starts_with(text)) return false;
        rest_.remove_prefix(text.size());
        return true;
    }

    struct Name {
        const SQueryField* field = nullptr;
        std::optional<uint32_t> parameter{};
        size_t units = 0;
    };

    /// The longest name that stands here; of equal ones the first, fields before parameters.
    Name FindName() {
        rest_ = StrTrimLeft(rest_);
        Name found;
        // The strict comparison keeps the first of equally long names and rules out empty ones.
        // With fields Name and NameId, the text NameId finds the second whatever their order. In a
        // formula the name must also end there, so Len is not found in Length.
        const auto isBetter = [&](std::u16string_view name) {
            return name.size() > found.units && StrBeginsNoCase(rest_, name) &&
                   (!names_.inFormula || EndsWord(name.size()));
        };
        for (const SQueryField& field : names_.fields)
            if (isBetter(field.name)) found = {.field = &field, .units = field.name.size()};
        for (const SQueryField& parameter : names_.parameters)
            if (isBetter(parameter.name))
                found = {.parameter = parameter.number, .units = parameter.name.size()};
        return found;
    }

    bool EndsWord(size_t units) const {
        return units >= rest_.size() || IsWhiteSpace(rest_[units]) ||
               std::u16string_view(u"()=<>,\"'").find(rest_[units]) != std::u16string_view::npos;
    }

    const SQueryField* ReadField() {
        const Name name = FindName();
        if (name.field) rest_.remove_prefix(name.units);
        return name.field;
    }

    std::optional<QueryOp> ReadKeyword() {
        rest_ = StrTrimLeft(rest_);
        // The longest match keeps >= from being read as > with a stray = behind it, and
        // NOT_CONTAIN from being read as NOT.
        const SKeyword* longest = nullptr;
        for (const SKeyword& keyword : kKeywords)
            if (StrBeginsNoCase(rest_, keyword.text) &&
                (!longest || keyword.text.size() > longest->text.size()))
                longest = &keyword;
        if (!longest) return std::nullopt;
        rest_.remove_prefix(longest->text.size());
        return longest->op;
    }

    QueryOp ReadComparison() {
        const std::optional<QueryOp> op = ReadKeyword();
        // Also relies on the order of QueryOp: a new comparison has to be declared before
        // logicalAnd, or it is refused here and accepted as a logical keyword.
        RequireValid(op && *op < QueryOp::logicalAnd);
        return *op;
    }

    std::optional<SQueryValue> ReadValue() {
        const Name name = FindName();
        if (name.parameter) {
            rest_.remove_prefix(name.units);
            return SQueryValue{.parameter = name.parameter};
        }
        // Values must be quoted; a bare number is no value.
        if (rest_.empty() || !IsQuote(rest_.front())) return std::nullopt;
        return SQueryValue{.text = ReadQuoted()};
    }

    bool IsQuote(char16_t unit) const { return unit == u'"' || (names_.inFormula && unit == u'\''); }

    std::u16string ReadQuoted() {
        // The caller has made sure that a quote stands here. Only the same kind closes the value,
        // so in a formula the other kind may appear inside unescaped.
        const char16_t quote = rest_.front();
        std::u16string value;
        size_t i = 1;
        for (; i < rest_.size() && rest_[i] != quote; ++i) {
            if (rest_[i] == u'\\') {
                // Steps onto the escaped unit, which is then appended without being compared with
                // the closing quote. A backslash may precede only a quote or another backslash;
                // anything else, or the end of the text, is rejected.
                ++i;
                RequireValid(i < rest_.size() && (IsQuote(rest_[i]) || rest_[i] == u'\\'));
            }
            value += rest_[i];
        }
        // The loop also stops at the end of the text, which means that the closing quote is
        // missing.
        RequireValid(i < rest_.size());
        rest_.remove_prefix(i + 1);
        return value;
    }

    SQueryValue RequireValue() {
        std::optional<SQueryValue> value = ReadValue();
        RequireValid(value);
        return std::move(*value);
    }

    std::vector<SQueryValue> ReadRange() {
        std::vector<SQueryValue> bounds;
        bounds.push_back(RequireValue());
        RequireValid(Take(u"AND"));
        bounds.push_back(RequireValue());
        return bounds;
    }

    std::vector<SQueryValue> ReadList() {
        std::vector<SQueryValue> elements;
        // At least one value is required, and one after every comma. Each may hold several
        // elements: ("1|2", "3") gives 1, 2 and 3.
        RequireValid(Take(u"("));
        do
            std::ranges::move(SplitValue(QueryOp::oneOf, RequireValue()), std::back_inserter(elements));
        while (Take(u","));
        RequireValid(Take(u")"));
        return elements;
    }

    /// A value can hold several elements of a list and, before a field, both bounds of a range.
    static std::vector<SQueryValue> SplitValue(QueryOp op, SQueryValue value) {
        std::vector<SQueryValue> parts;
        if (IsRange(op)) {
            const std::u16string_view text = value.text;
            const size_t separator = text.find(kRangeSeparator);
            // Exactly one separator is allowed: 10..20 gives 10 and 20, while 1..2..3 is rejected.
            // So is a parameter, whose text is empty here.
            RequireValid(separator != text.npos);
            const std::u16string_view high = text.substr(separator + kRangeSeparator.size());
            RequireValid(high.find(kRangeSeparator) == high.npos);
            parts.push_back({.text = std::u16string(text.substr(0, separator))});
            parts.push_back({.text = std::u16string(high)});
        } else if (op == QueryOp::oneOf && !value.parameter) {
            // The elements are views into the value, which ends with this call, so each is copied.
            // A parameter is not split but passed on whole below.
            for (std::u16string_view rest = value.text, element; NextToken(rest, u"|", element);)
                parts.push_back({.text = std::u16string(element)});
        } else {
            parts.push_back(std::move(value));
        }
        return parts;
    }

    std::u16string_view rest_;
    const SQueryNames& names_;
};

}  // namespace

std::vector<SQueryItem> ParseQueryText(std::u16string_view text, const SQueryNames& names) {
    // Checked before any reading, in UTF-16 units and with surrounding white space included.
    RequireValid(text.size() <= kMaxTextUnits);
    QueryReader reader(text, names);
    std::vector<SQueryItem> items;
    // Reads at least one item, so an empty text is rejected rather than giving an empty list. The
    // items point into the fields of names, which must outlive them.
    do
        items.push_back(reader.ReadItem());
    while (!reader.AtEnd());
    return items;
}
