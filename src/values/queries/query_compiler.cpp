/*
 * Compiles query text into the comparisons and jumps that CQueryOperI follows. Take receives the
 * parsed items in order and keeps two stacks, one of operators that wait and one of operands,
 * which are numbers of tree nodes. Comparisons are added in the order of the text, and joins and
 * negations become nodes above them. When the items are used up, SetJumps walks the finished tree
 * from its root and writes the targets into the comparisons; the tree itself is not needed for
 * testing. A requirement that fails ends the compilation, and the caller gets no query.
 */
#include <algorithm>
#include <limits>
#include <utility>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "values/queries/query.h"
#include "values/queries/query_text.h"

namespace {

constexpr size_t kMaxDepth = 1000;  // of parentheses

uint32_t Precedence(QueryOp op) {
    switch (op) {
        case QueryOp::logicalNot: return 3;
        case QueryOp::logicalAnd:
        case QueryOp::andNot: return 2;
        case QueryOp::logicalOr:
        case QueryOp::orNot: return 1;
        // An open parenthesis ranks below each operator, so PopOperators with a least rank of 1
        // stops at it.
        default: return 0;
    }
}

}  // namespace

/// Joins the comparisons of a query text to a tree, and turns the tree into jumps from one comparison to the
/// next: testing a record then needs neither a stack nor a call per keyword.
class QueryCompiler {
public:
    explicit QueryCompiler(bool hasComputedFields) : hasComputedFields_(hasComputedFields) {}

    CQueryOperI Compile(const std::vector<SQueryItem>& items) {
        for (const SQueryItem& item : items)
            Take(item);
        // Rejects an empty text and one that ends in an operator, so that `operands_` has a node
        // to start from.
        RequireValid(!expectOperand_);
        // A parenthesis may stay open.
        while (!operators_.empty())
            PopOperator();
        SetJumps(operands_.back());
        return std::move(query_);
    }

private:
    enum class Join : uint8_t { none, both, either, opposite };
    // A leaf has no join and names its comparison in `first`; in a join, `first` is its leftmost
    // comparison, where testing of that part begins. A negation has the same node on both sides.
    struct SNode {
        Join join = Join::none;
        uint32_t first = 0;  ///< comparison in the order of the text
        uint32_t left = 0;
        uint32_t right = 0;
        bool isComparison = false;  ///< as it is written: "<>" is the opposite of "=", but one comparison
    };

    void Take(const SQueryItem& item) {
        switch (item.op) {
            case QueryOp::openParenthesis:
                RequireValid(expectOperand_ && ++depth_ <= kMaxDepth);
                operators_.push_back(item.op);
                break;
            case QueryOp::closeParenthesis:
                RequireValid(!expectOperand_);
                // Joins what stands since the matching parenthesis, or since the start of the
                // text: `A OR B) AND C` becomes `(A OR B) AND C`.
                PopOperators(1);
                // One that was never opened encloses all that stands before it.
                if (!operators_.empty()) {
                    operators_.pop_back();
                    --depth_;
                }
                break;
            case QueryOp::logicalNot:
                RequireValid(expectOperand_);
                // NOT stands before its operand, so nothing waiting can be joined yet, and an
                // operand is still expected.
                operators_.push_back(item.op);
                break;
            case QueryOp::logicalAnd:
            case QueryOp::andNot:
            case QueryOp::logicalOr:
            case QueryOp::orNot:
                RequireValid(!std::exchange(expectOperand_, true));
                // A waiting operator is joined only if it binds tighter. In `A AND B OR C`, OR
                // asks for 2 and AND is joined first; in `A AND B AND C` the second asks for 3 and
                // the first waits. So `A NOT_AND B AND C` negates `B AND C` as a whole.
                PopOperators(Precedence(item.op) + 1);  // equal ones group from the right
                operators_.push_back(item.op);
                break;
            default:
                RequireValid(std::exchange(expectOperand_, false));
                operands_.push_back(item.otherField ? AddFieldComparison(item) : AddComparison(item));
                // Marks the topmost node, which may be a negation or a range of several
                // comparisons; SetJumps needs to know where the written comparison starts.
                nodes_[operands_.back()].isComparison = true;
        }
    }

    void PopOperators(uint32_t leastPrecedence) {
        while (!operators_.empty() && Precedence(operators_.back()) >= leastPrecedence)
            PopOperator();
    }

    void PopOperator() {
        const QueryOp op = operators_.back();
        operators_.pop_back();
        // Reached only at the end of the text, for a parenthesis that was left open; what it
        // encloses is joined already.
        if (op == QueryOp::openParenthesis) return;
        const uint32_t right = operands_.back();
        if (op == QueryOp::logicalNot) {
            operands_.back() = AddNot(right);
            return;
        }
        operands_.pop_back();
        const bool negated = op == QueryOp::andNot || op == QueryOp::orNot;
        const Join join = op == QueryOp::logicalAnd || op == QueryOp::andNot ? Join::both : Join::either;
        operands_.back() = AddJoin(join, operands_.back(), negated ? AddNot(right) : right);
    }

    uint32_t AddJoin(Join join, uint32_t left, uint32_t right) {
        // The left side stands earlier in the text, so its first comparison is the first of the
        // whole.
        nodes_.push_back({.join = join, .first = nodes_[left].first, .left = left, .right = right});
        return static_cast<uint32_t>(nodes_.size() - 1);
    }
    uint32_t AddNot(uint32_t node) { return AddJoin(Join::opposite, node, node); }

    uint32_t Add(CQueryOperI::SComparison comparison) {
        nodes_.push_back({.first = static_cast<uint32_t>(query_.comparisons_.size())});
        query_.comparisons_.push_back(std::move(comparison));
        return static_cast<uint32_t>(nodes_.size() - 1);
    }

    using Check = CQueryOperI::Check;
    using Reading = CQueryOperI::Reading;

    uint32_t AddComparison(const SQueryItem& item) {
        const auto add = [&](Check check, size_t value = 0) { return AddCheck(item, check, value); };
        switch (item.op) {
            case QueryOp::equal: return add(Check::equal);
            case QueryOp::notEqual: return AddNot(add(Check::equal));
            case QueryOp::greater: return add(Check::greater);
            // No check exists for ">=": it is "<" negated. In a plain query a field that cannot be
            // read fails "<" and so meets ">="; in one with computed fields it meets neither.
            case QueryOp::greaterOrEqual: return AddNot(add(Check::less));
            case QueryOp::less: return add(Check::less);
            case QueryOp::lessOrEqual: return AddNot(add(Check::greater));
            case QueryOp::begins: return add(Check::begins);
            case QueryOp::contains: return add(Check::contains);
            case QueryOp::containsWord: return add(Check::containsWord);
            case QueryOp::containsNot: return AddNot(add(Check::contains));
            case QueryOp::empty: return add(Check::empty);
            case QueryOp::notEmpty: return AddNot(add(Check::empty));
            case QueryOp::inRange: return AddRange(item);
            case QueryOp::outOfRange: return AddNot(AddRange(item));
            case QueryOp::oneOf: return AddList(item);
            default: ThrowPlainException();
        }
    }

    uint32_t AddRange(const SQueryItem& item) {
        const uint32_t notBelow = AddNot(AddCheck(item, Check::less, 0));
        // Both ends belong to the range: BETWEEN 2 and 5 is not below 2 and not above 5.
        return AddJoin(Join::both, notBelow, AddNot(AddCheck(item, Check::greater, 1)));
    }

    uint32_t AddList(const SQueryItem& item) {
        const bool texts = item.field->kind == QueryKind::text;
        std::optional<uint32_t> list;
        for (size_t i = 0; i < item.values.size(); ++i) {
            const SQueryValue& value = item.values[i];
            if (value.text.empty() && !value.parameter) continue;
            RequireValid(texts || value.parameter || !StrTrim(value.text).empty());
            const uint32_t element = AddCheck(item, Check::equal, i);
            list = list ? AddJoin(Join::either, *list, element) : element;
        }
        if (list) return *list;
        // Nothing is greater than infinity, and no text contains an empty one.
        const Check never = texts ? Check::contains : Check::greater;
        return Add({.check = never,
                    .field = UseField(*item.field, ReadingFor(item, never)),
                    .value = std::numeric_limits<double>::infinity()});
    }

    uint32_t AddCheck(const SQueryItem& item, Check check, size_t index) {
        const SQueryValue& value = item.values[index];
        const Reading reading = ReadingFor(item, check, value.parameter.has_value());
        CQueryOperI::SComparison comparison{
            .check = check, .field = UseField(*item.field, reading), .parameter = value.parameter};
        if (!value.parameter) {
            // Bounds of a range and elements of a list lose white space at their ends here; a lone
            // value goes to SetValue as written.
            const bool alone = item.values.size() == 1 && item.op != QueryOp::oneOf;
            RequireValid(query_.SetValue(comparison, alone ? value.text : StrTrim(value.text)));
        }
        return Add(std::move(comparison));
    }

    static Reading ReadingFor(const SQueryItem& item, Check check, bool hasParameter = false) {
        const QueryKind kind = item.field->kind;
        if (kind == QueryKind::text) return Reading::text;
        if (item.op == QueryOp::contains) return Reading::anyText;
        // Numbers and dates only have an order.
        RequireValid(kind != QueryKind::other && check < Check::begins);
        if (kind == QueryKind::date) return Reading::date;
        // The field is rounded as its parameter is, else 55.00000000000001 on one side would miss
        // 55 on the other.
        return hasParameter ? Reading::roundedNumber : Reading::number;
    }

    /// The position among the fields that the query reads.
    uint32_t UseField(const SQueryField& field, Reading reading) {
        const uint32_t position = AddOnce(query_.fieldNumbers_, field.number);
        std::vector<CQueryOperI::SField>& fields = query_.fields_;
        // A field read in two ways gets two entries with one `index`, as each keeps its own value:
        // a number compared with both a constant and a parameter is rounded only for the latter.
        const auto known = std::find_if(fields.begin(), fields.end(), [&](const CQueryOperI::SField& each) {
            return each.index == position && each.reading == reading;
        });
        const auto index = static_cast<uint32_t>(known - fields.begin());
        if (known == fields.end())
            fields.push_back({.index = position, .position = position, .reading = reading});
        return index;
    }

    uint32_t AddFieldComparison(const SQueryItem& item) {
        // Fields of different kinds are compared as they are written.
        const auto readingFor = [&](const SQueryField& field) {
            if (field.kind == QueryKind::text) return Reading::text;
            if (item.field->kind != item.otherField->kind || field.kind == QueryKind::other)
                return Reading::anyText;
            return field.kind == QueryKind::number ? Reading::number : Reading::date;
        };
        const uint32_t field = UseField(*item.field, readingFor(*item.field));
        const uint32_t otherField = UseField(*item.otherField, readingFor(*item.otherField));
        const auto add = [&](Check check) {
            return Add({.check = check, .field = field, .otherField = otherField});
        };
        // Not the opposite of the other order: a field that cannot be read meets neither.
        const auto equalOr = [&](Check order) {
            const uint32_t equal = add(Check::equal);
            return AddJoin(Join::either, equal, add(order));
        };
        switch (item.op) {
            case QueryOp::equal: return add(Check::equal);
            case QueryOp::notEqual: return AddNot(add(Check::equal));
            case QueryOp::greater: return add(Check::greater);
            case QueryOp::less: return add(Check::less);
            case QueryOp::greaterOrEqual: return equalOr(Check::greater);
            case QueryOp::lessOrEqual: return equalOr(Check::less);
            default: ThrowPlainException();
        }
    }

    // Hands targets down from the root. In `A AND B OR C` the OR sends a failed left side to C, at
    // 2, and the AND sends a true A on to B, at 1. So A gets 1 and 2, B gets accept and 2, C gets
    // accept and reject. The stack is a vector, so long chains of operators need no recursion.
    void SetJumps(uint32_t root) {
        struct Open {
            uint32_t node, ifTrue, ifFalse, ifUnread;
        };
        std::vector<Open> open{{root, CQueryOperI::kAccept, CQueryOperI::kReject, CQueryOperI::kReject}};
        while (!open.empty()) {
            auto [index, ifTrue, ifFalse, ifUnread] = open.back();
            open.pop_back();
            const SNode& node = nodes_[index];
            // Inside a written comparison, unread counts as false for the whole of it: `A <> "5"`
            // rejects an unread field, while `NOT A = "5"` accepts it, as the mark then sits below
            // the negation. This matters with computed fields only.
            if (node.isComparison) ifUnread = ifFalse;
            // For a single comparison `right` is 0, a valid node, and the result goes unused.
            const uint32_t afterLeft = nodes_[node.right].first;
            switch (node.join) {
                case Join::none:
                    query_.comparisons_[node.first].ifTrue = ifTrue;
                    query_.comparisons_[node.first].ifFalse = ifFalse;
                    query_.comparisons_[node.first].ifUnread = hasComputedFields_ ? ifUnread : ifFalse;
                    continue;
                // A negation swaps the targets and leaves no step of its own in the finished
                // query; the unread target is not swapped.
                case Join::opposite: open.push_back({node.left, ifFalse, ifTrue, ifUnread}); continue;
                case Join::both: open.push_back({node.left, afterLeft, ifFalse, ifUnread}); break;
                case Join::either: open.push_back({node.left, ifTrue, afterLeft, ifUnread}); break;
            }
            open.push_back({node.right, ifTrue, ifFalse, ifUnread});
        }
    }

    bool hasComputedFields_;
    CQueryOperI query_;
    std::vector<SNode> nodes_;
    std::vector<uint32_t> operands_;  ///< nodes that wait for their operator
    std::vector<QueryOp> operators_;
    size_t depth_ = 0;
    bool expectOperand_ = true;
};

namespace {

std::optional<CQueryOperI> Compile(std::u16string_view text, const SQueryNames& names,
                                   bool hasComputedFields = false) {
    std::optional<CQueryOperI> query;
    // `query` is assigned only when compiling has come to its end, so a failure leaves it empty.
    TryRun([&] { query = QueryCompiler(hasComputedFields).Compile(ParseQueryText(text, names)); });
    return query;
}

}  // namespace

std::optional<CQueryOperI> CompileQuery(std::u16string_view text, std::span<const SQueryField> fields) {
    return Compile(text, {.fields = fields, .parameters = {}});
}

std::optional<CQueryOperI> CompileCondition(std::u16string_view text, std::span<const SQueryField> fields,
                                            std::span<const SQueryField> parameters) {
    return Compile(text, {.fields = fields, .parameters = parameters, .inFormula = true});
}

std::optional<CQueryOperI> CompileComputedCondition(std::u16string_view text,
                                                    std::span<const SQueryField> fields) {
    return Compile(text, {.fields = fields, .parameters = {}, .inFormula = true}, true);
}
