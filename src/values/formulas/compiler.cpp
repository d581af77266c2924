#include <algorithm>
#include <utility>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/text/utf16.h"
#include "values/formulas/condition_evaluator.h"
#include "values/formulas/formula_field.h"
#include "values/formulas/shape_evaluators.h"
#include "values/formulas/table_evaluator.h"

namespace formulas {

namespace {

// Far above any real formula. They bound what attributes that use each other can cost.
constexpr size_t kMaxUnits = 200'000;         // of all texts that one formula needs
constexpr size_t kMaxUnitsOfAll = 1'000'000;  // that all formulas of a table need
constexpr size_t kMaxOpenAttributes = 100;

std::u16string_view TakeUnits(std::u16string_view& rest, size_t count) {
    const std::u16string_view taken = rest.substr(0, count);
    rest.remove_prefix(taken.size());
    return taken;
}

bool IsQuote(char16_t unit) {
    return unit == u'"' || unit == u'\'';
}

/// The units of the quoted constant that begins here.
size_t QuotedUnits(std::u16string_view text) {
    size_t end = 1;
    while (end < text.size() && text[end] != text[0])
        end += text[end] == u'\\' ? 2 : 1;
    return std::min(end + 1, text.size());
}

/// Whether a sign after this text belongs to its exponent, as in "1e-5".
bool EndsInExponent(std::u16string_view text) {
    return text.size() > 1 && (text.back() | 0x20) == u'e' &&
           text.substr(0, text.size() - 1).find_first_not_of(u"0123456789.,+-") == text.npos;
}

bool BeginsSignedNumber(std::u16string_view text) {
    return Precedence(text.front()) == 1 && text.size() > 1 &&
           std::u16string_view(u"0123456789.,").find(text[1]) != text.npos;
}

bool EndsInWhere(std::u16string_view text) {
    constexpr std::u16string_view kWhere = u" WHERE";
    return text.size() > kWhere.size() && StrEqualNoCase(text.substr(text.size() - kWhere.size()), kWhere);
}

/// Takes a number, or a name with all that belongs to it: blanks, constants and whole conditions. Only after
/// the name of a function does a parenthesis belong to the formula. Several blanks count as one.
std::u16string TakeOperand(std::u16string_view& rest) {
    std::u16string operand;
    if (BeginsSignedNumber(rest)) operand = TakeUnits(rest, 1);
    bool isCondition = false;  // only these have constants; elsewhere an apostrophe is part of a name
    for (size_t depth = 0; !rest.empty();) {
        const char16_t unit = rest.front();
        if (depth == 0 && (unit == u')' || (Precedence(unit) > 0 && !EndsInExponent(operand)))) break;
        if (depth == 0 && unit == u'(' && FindShapeFunction(StrTrim(operand))) break;
        if (unit == u'(') ++depth;
        if (unit == u')') --depth;
        isCondition |= (unit == u'(' || IsWhiteSpace(unit)) && EndsInWhere(operand);
        const std::u16string_view piece =
            TakeUnits(rest, isCondition && IsQuote(unit) ? QuotedUnits(rest) : 1);
        if (piece != u" " || !operand.ends_with(u' ')) operand += piece;
    }
    return std::u16string(StrTrim(operand));
}

/// A parenthesis may follow a word without a blank.
std::u16string_view TakeWord(std::u16string_view& rest) {
    rest = StrTrim(rest);
    const auto end =
        std::ranges::find_if(rest, [](char16_t unit) { return unit == u'(' || IsWhiteSpace(unit); });
    return TakeUnits(rest, static_cast<size_t>(end - rest.begin()));
}

struct SQualifiedName {
    std::u16string_view table;
    std::u16string_view field;
};
std::optional<SQualifiedName> SplitQualifiedName(std::u16string_view text) {
    const size_t dot = text.find(u'.');
    if (dot == text.npos) return std::nullopt;
    return SQualifiedName{text.substr(0, dot), text.substr(dot + 1)};
}

}  // namespace

/// Turns the text of a formula into steps. A formula with a fault throws.
class Compiler {
public:
    /// `fieldNumbers` receives the fields that the formula reads.
    Compiler(const CFormulaFieldFactory& names, std::vector<uint32_t>& fieldNumbers)
        : names_(names),
          fieldNumbers_(fieldNumbers),
          maxUnits_(std::min(kMaxUnits, kMaxUnitsOfAll - names.unitsRead)) {}

    size_t GetUnitsRead() const { return std::min(unitsRead_, maxUnits_); }

    CProgram Compile(FormulaKind kind, std::u16string_view formula) {
        if (kind == FormulaKind::geometry) {
            const CAttField* field = FindOwnField(StrTrim(formula));
            RequireValid(field);
            return CompileField(*field, std::make_unique<CShapeUnitsConvertor>(field->type));
        }
        CProgram program;
        AddExpression(program, formula);
        RequireValid(program.arithmetic_.GivesNothing() || program.arithmetic_.HasRoom());
        program.isLimit_ = kind == FormulaKind::limit;
        program.passesValue_ = program.arithmetic_.IsInput();
        if (kind == FormulaKind::text) program.type_ = {.type = CDFieldType::String};
        return program;
    }

    CProgram CompileField(const CAttField& field, std::unique_ptr<CRDataTypeConvertorI> convertor = {}) {
        CProgram program;
        program.type_ = convertor ? convertor->GetFieldType() : field.type;
        if (convertor)
            AddEvaluator(program, MakeFieldEvaluator(UseField(field), std::move(convertor)));
        else
            AddField(program, field);
        return program;
    }

private:
    /// A text whose operands and operators do not take turns is a formula too, though one that gives nothing.
    void AddExpression(CProgram& program, std::u16string_view text) {
        RequireValid((unitsRead_ += text.size()) <= maxUnits_);
        COperatorParser operators(program.arithmetic_);
        std::optional<ShapeFunction> function;  // that waits for its field
        for (std::u16string_view rest = StrTrim(text); !rest.empty(); rest = StrTrim(rest)) {
            const bool isNumber = operators.IsOperandDue() && BeginsSignedNumber(rest);
            if (!isNumber && operators.TakeOperator(rest.front())) {
                rest.remove_prefix(1);
                continue;
            }
            const std::u16string operand = TakeOperand(rest);
            if (!function && rest.starts_with(u'(')) {
                function = FindShapeFunction(operand);
                continue;
            }
            operators.TakeOperand();
            if (function)
                AddFunction(program, *std::exchange(function, std::nullopt), operand);
            else
                AddOperand(program, operand);
        }
        RequireValid(operators.End() && !function);
    }

    static void AddInput(CProgram& program, CProgram::SInput input) {
        program.arithmetic_.AddInput(static_cast<uint32_t>(program.inputs_.size()));
        program.inputs_.push_back(std::move(input));
    }
    void AddField(CProgram& program, const CAttField& field) {
        AddInput(program, {.field = UseField(field)});
    }
    static void AddEvaluator(CProgram& program, std::unique_ptr<CFormulaEvaluatorI> evaluator) {
        AddInput(program, {.evaluator = std::move(evaluator)});
    }

    void AddOperand(CProgram& program, std::u16string_view text) {
        double number = 0.0;
        if (TryParseDouble(text, number)) {
            program.arithmetic_.AddNumber(number);
        } else if (const CAttField* field = FindOwnField(text)) {
            AddField(program, *field);
        } else if (!AddSearch(program, text)) {
            if (const SNetAttribute* attribute = FindAttribute(text))
                AddAttribute(program, *attribute);
            else
                AddTruth(program, text);
        }
    }

    /// Only the coordinates need a field of shapes. The length of a number is the number, and other fields
    /// are without a length or a direction.
    void AddFunction(CProgram& program, ShapeFunction function, std::u16string_view fieldName) {
        const CAttField* field = FindOwnField(fieldName);
        RequireValid(field);
        const bool isCoordinate = function >= ShapeFunction::firstX && function <= ShapeFunction::lastY;
        RequireValid(field->type.IsShape() || !isCoordinate);
        RequireValid(function != ShapeFunction::length || names_.lineLength);
        AddEvaluator(program, MakeShapeEvaluator(function, UseField(*field), field->type, names_.lineLength));
    }

    /// Attributes that give numbers become part of the program.
    void AddAttribute(CProgram& program, const SNetAttribute& attribute) {
        if (attribute.kind == FormulaKind::text) {
            AddEvaluator(program, std::make_unique<CProgram>(CompileAttribute(attribute)));
            return;
        }
        Open(attribute);
        AddExpression(program, attribute.formula);
        openAttributes_.pop_back();
    }
    CProgram CompileAttribute(const SNetAttribute& attribute) {
        Open(attribute);
        CProgram program = Compile(attribute.kind, attribute.formula);
        openAttributes_.pop_back();
        return program;
    }
    void Open(const SNetAttribute& attribute) {
        RequireValid(openAttributes_.size() < kMaxOpenAttributes);
        openAttributes_.push_back(&attribute);
    }
    /// An attribute does not know itself. So one may have the name of something built in that it uses.
    const SNetAttribute* FindAttribute(std::u16string_view name) const {
        const auto found = std::ranges::find_if(names_.attributes, [&](const SNetAttribute& attribute) {
            return attribute.kind != FormulaKind::geometry && StrEqualNoCase(attribute.name, name);
        });
        if (found == names_.attributes.end()) return nullptr;
        const bool isOpen = std::ranges::find(openAttributes_, &*found) != openAttributes_.end();
        return isOpen ? nullptr : &*found;
    }

    /// "True" or "False", which a condition may follow.
    void AddTruth(CProgram& program, std::u16string_view text) {
        const std::u16string_view truth = TakeWord(text);
        const bool isTrue = StrEqualNoCase(truth, u"True");
        RequireValid(isTrue || StrEqualNoCase(truth, u"False"));
        if (text.empty()) {
            program.arithmetic_.AddNumber(isTrue ? 1.0 : 0.0);
            return;
        }
        RequireValid(StrEqualNoCase(TakeWord(text), u"WHERE"));
        SWords words = CompileWords(text);
        std::optional<CQueryOperI> condition = CompileComputedCondition(text, words.names);
        RequireValid(condition);
        AddEvaluator(program, std::make_unique<CBoolEvaluator>(isTrue, std::move(*condition),
                                                               std::move(words.programs)));
    }

    /// "Table.Field WHERE condition". False when the text has another form.
    bool AddSearch(CProgram& program, std::u16string_view text) {
        const std::u16string_view qualified = TakeWord(text);
        const std::optional<SQualifiedName> name = SplitQualifiedName(qualified);
        if (!name || !StrEqualNoCase(TakeWord(text), u"WHERE")) return false;
        for (const SNamedTable& named : names_.otherTables) {
            if (!StrEqualNoCase(named.name, name->table)) continue;
            std::vector<SQueryField> fields =
                GetQueryFields(*named.table, std::u16string(name->table) + u'.');
            for (uint32_t i = 0; i < fields.size(); ++i)
                fields[i].number = i;  // blocks are read by the positions of fields
            const auto wanted = std::ranges::find_if(
                fields, [&](const SQueryField& field) { return StrEqualNoCase(field.name, qualified); });
            if (wanted == fields.end()) continue;
            SWords words = CompileWords(text);
            std::optional<CQueryOperI> condition = CompileCondition(text, fields, words.names);
            if (condition)
                AddEvaluator(program, std::make_unique<CSecTableEvaluator>(named.table, wanted->number,
                                                                           std::move(*condition),
                                                                           std::move(words.programs)));
            else
                program.arithmetic_.GiveNothing();
            return true;
        }
        return false;
    }

    /// The words of a condition that stand for values of the formula's own record.
    struct SWords {
        std::vector<SQueryField> names;  ///< numbered by the programs
        std::vector<CProgram> programs;
    };
    SWords CompileWords(std::u16string_view condition) {
        RequireValid((unitsRead_ += condition.size()) <= maxUnits_);
        SWords words;
        while (!condition.empty()) {
            if (IsQuote(condition.front())) {
                condition.remove_prefix(QuotedUnits(condition));
                continue;
            }
            const size_t end = std::min(condition.find_first_of(u" \t\r\n()=<>,\"'"), condition.size());
            const std::u16string_view word = TakeUnits(condition, std::max<size_t>(end, 1));
            const auto isWord = [&](const SQueryField& name) { return StrEqualNoCase(name.name, word); };
            if (std::ranges::any_of(words.names, isWord)) continue;
            if (std::optional<CProgram> program = CompileWord(word)) {
                words.names.push_back({std::u16string(word), static_cast<uint32_t>(words.programs.size()),
                                       GetQueryKind(program->GetResultFieldType())});
                words.programs.push_back(std::move(*program));
            }
        }
        return words;
    }
    std::optional<CProgram> CompileWord(std::u16string_view word) {
        if (const CAttField* field = FindOwnField(word)) return CompileField(*field);
        const SNetAttribute* attribute = FindAttribute(word);
        if (!attribute) return std::nullopt;
        // An attribute that is no formula only leaves the word without a meaning.
        const size_t openAttributes = openAttributes_.size();
        std::optional<CProgram> program;
        if (!TryRun([&] { program = CompileAttribute(*attribute); })) openAttributes_.resize(openAttributes);
        if (program) program->passesValue_ &= attribute->kind == FormulaKind::text;  // else it is a number
        return program;
    }

    const CAttField* FindOwnField(std::u16string_view text) const {
        const std::optional<SQualifiedName> name = SplitQualifiedName(text);
        if (!name || !StrEqualNoCase(name->table, names_.tableName)) return nullptr;
        const auto found = std::ranges::find_if(
            names_.fields, [&](const CAttField& field) { return StrEqualNoCase(field.name, name->field); });
        return found == names_.fields.end() ? nullptr : &*found;
    }
    /// The formula's own number of a field.
    uint32_t UseField(const CAttField& field) { return AddOnce(fieldNumbers_, field.number); }

    const CFormulaFieldFactory& names_;
    std::vector<uint32_t>& fieldNumbers_;
    std::vector<const SNetAttribute*> openAttributes_;
    size_t maxUnits_;
    size_t unitsRead_ = 0;
};

}  // namespace formulas

std::optional<CFormulaFieldI> CFormulaFieldFactory::Compile(FormulaKind kind, std::u16string_view formula) {
    std::vector<uint32_t> used;
    formulas::Compiler compiler(*this, used);
    std::optional<CFormulaFieldI> field;
    TryRun([&] {
        formulas::CProgram program = compiler.Compile(kind, formula);
        field = CFormulaFieldI(std::move(program), std::move(used));
    });
    unitsRead += compiler.GetUnitsRead();
    return field;
}

CFormulaFieldI CFormulaFieldFactory::Convert(const CAttField& field,
                                             std::unique_ptr<CRDataTypeConvertorI> convertor) {
    std::vector<uint32_t> used;
    formulas::CProgram program = formulas::Compiler({}, used).CompileField(field, std::move(convertor));
    return {std::move(program), std::move(used)};
}
