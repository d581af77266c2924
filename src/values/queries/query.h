#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "values/queries/query_fields.h"
#include "values/records/field_list.h"

namespace XJ {
class CSTRecordI;
}

// Conditions on the fields of a record, such as the filters of road groups:
//
//     CLASS = "2" AND SPEED > "50" OR NAME IN ("Main Street", "High*")
//
// Comparisons stand between a field and a value in double quotes or between two fields: = <> < <= > >=, LIKE,
// BEGIN, CONTAIN, CONTAIN_WORD, NOT_CONTAIN, ISEMPTY, NOTEMPTY, BETWEEN, NOT_BETWEEN and IN. They are joined
// by NOT, then AND and NOT_AND ("and not"), then OR and NOT_OR; equal ones group from the right. Texts
// compare without regard to letter case. In "=" and IN a value's "*" and "?" are wildcards, as are those of
// the second of two fields. A value of IN can list several, as in "2|9".

/// A compiled condition. It belongs to one thread at a time: it keeps what it reads of a record.
class CQueryOperI {
public:
    /// The numbers of the fields that the condition reads, each once, in order of appearance. A record has
    /// them at these positions, unless Bind says otherwise.
    const std::vector<uint32_t>& GetFields() const { return fieldNumbers_; }
    /// Tells where the records have the fields. False when one is missing that the condition reads.
    bool Bind(const CID2Pos& positions);

    /// Gives a parameter its value for the following tests. Whatever the value holds, it is compared as it
    /// is. False when it cannot be compared with the field, as a name with a number.
    bool SetParameter(uint32_t parameter, const CRDataType& value);

    /// Parameters with equal keys make equal conditions.
    void GetParameterKey(std::u16string& key) const;

    /// Whether a record can only meet the condition when it equals all parameters. Then it does so exactly
    /// when its key is that of the parameters, and a table can be searched once for all of them.
    bool IsLookup() const;
    /// False for a record that meets the condition with no parameters.
    bool GetLookupKey(XJ::CSTRecordI& record, std::u16string& key);

    bool Test(XJ::CSTRecordI& record);

private:
    friend class QueryCompiler;

    /// How comparisons see a field. Dates become numbers in their order.
    enum class Reading : uint8_t {
        number,
        roundedNumber,  ///< for parameters: a computed one is seldom exact, and 50 * 1.1 has to be 55
        date,
        text,     ///< also of a column of numbers that is defined as one of texts
        anyText,  ///< a field of any type, as it is written
    };
    static bool IsNumeric(Reading reading) { return reading <= Reading::date; }
    /// A field as it was last read, which happens once per record.
    struct SField {
        uint32_t index = 0;     ///< among the numbers of the fields
        uint32_t position = 0;  ///< in the records
        Reading reading{};
        uint64_t lastTest = 0;
        bool known = false;
        double value = 0.0;
        std::u16string_view text{};  ///< in capitals, without white space at its ends
        std::u16string capitals{};   ///< holds the text where the record has it in small letters
    };

    enum class Check : uint8_t { equal, less, greater, begins, contains, containsWord, empty };
    /// A comparison and where to go on after it, which is never back. All that joins comparisons, NOT
    /// included, lies in the targets.
    struct SComparison {
        Check check{};
        uint32_t field = 0;
        std::optional<uint32_t> otherField{};  ///< instead of the value
        std::optional<uint32_t> parameter{};   ///< that gives the value
        double value = 0.0;
        std::u16string text{};
        std::u16string pattern{};  ///< of a text with wildcards
        uint32_t ifTrue = 0;
        uint32_t ifFalse = 0;
        uint32_t ifUnread = 0;  ///< where a field cannot be read
    };
    static constexpr uint32_t kAccept = 0xFFFFFFFE;
    static constexpr uint32_t kReject = 0xFFFFFFFF;

    /// Prepares a value written in the query. False when it is none that the field can have.
    bool SetValue(SComparison& comparison, std::u16string_view text) const;
    /// Goes from comparison to comparison. `compare` tells whether one holds, and none when a field cannot be
    /// read.
    template <class Compare>
    bool Follow(Compare compare);
    std::optional<bool> Holds(const SComparison& comparison, XJ::CSTRecordI& record);
    /// Null when the record does not give the field as it should be read.
    const SField* Read(uint32_t field, XJ::CSTRecordI& record);
    static bool ReadValue(const CRDataType& value, SField& field);
    static void AppendKey(Reading reading, double value, std::u16string_view text, std::u16string& key);

    std::vector<uint32_t> fieldNumbers_;
    std::vector<SField> fields_;
    SField parameter_;                      ///< the value set last, as a field has it
    std::vector<SComparison> comparisons_;  ///< in the order of the text
    uint64_t test_ = 0;
};

/// None when the text cannot be read or asks for a comparison that a field's kind does not offer. A field
/// that cannot be read meets no comparison, and so every negated one: "<>", ">=" and "<=" too.
std::optional<CQueryOperI> CompileQuery(std::u16string_view text, std::span<const SQueryField> fields);

/// Compiles a condition inside a formula. Its values may stand in single quotes as well, and parameters,
/// which are named like fields, may stand in the place of values.
std::optional<CQueryOperI> CompileCondition(std::u16string_view text, std::span<const SQueryField> fields,
                                            std::span<const SQueryField> parameters);
/// The same for a condition whose fields are computed. One that cannot be meets neither "=" nor "<>".
std::optional<CQueryOperI> CompileComputedCondition(std::u16string_view text,
                                                    std::span<const SQueryField> fields);
