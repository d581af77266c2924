/*
 * Builds the derived fields of a street table from the keys of a dataset. FieldsList gives the
 * names and their order, and the text under each name tells what to do with which field of the
 * database: show it, sort its values into groups, or measure it with a factor. A missing key or an
 * unknown kind or field throws, so the caller gets the whole list or none of it.
 */
#include "tables/field_description.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "framework/object/error.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "framework/text/utf16.h"
#include "platform/number.h"

namespace {

// Made for a single call, as it keeps references to the keys and lengths of its caller, which must
// outlive it.
class FieldDescriptionReader {
public:
    FieldDescriptionReader(CKeyDecoderI& keys, const CKTLLDatabaseXI& database, const SFieldLengths& lengths)
        : keys_(keys), fields_(database.GetFields()), lengths_(lengths) {}

    std::vector<SDerivedField> Read() {
        std::vector<SDerivedField> fields;
        for (const std::u16string& name : SplitFieldList(Get(u"FieldsList")))
            fields.push_back({name, ReadField(name)});
        return fields;
    }

private:
    // Decode has to end the text with a zero within the 1024 units, since the string is built up
    // to the first zero.
    std::u16string Get(const std::u16string& key) {
        constexpr size_t kMaxUnits = 1024;
        std::array<char16_t, kMaxUnits> text;
        if (!keys_.Decode(key, text)) ThrowXJException(kXJUnspecified, {}, u"There is no " + key);
        return text.data();
    }

    // Gives messages such as: Length: "0" is no positive number. The name is the key whose text is
    // wrong, the word is the part of it that does not fit.
    [[noreturn]] static void ThrowMalformed(const std::u16string& name, std::u16string_view word,
                                            std::u16string_view complaint) {
        ThrowXJException(kXJMalformed, {}, (name + u": \"").append(word).append(u"\" is ").append(complaint));
    }

    const CAttField& FindField(std::u16string_view stored, const std::u16string& name) const {
        const auto found = std::ranges::find_if(
            fields_, [&](const CAttField& field) { return StrEqualNoCase(field.name, stored); });
        if (found == fields_.end()) ThrowMalformed(name, stored, u"no field of the streets");
        return *found;
    }

    CFormulaFieldI ReadField(const std::u16string& name) {
        constexpr std::u16string_view kSeparators = u", ";
        const std::u16string text = Get(name);
        std::u16string_view rest = text, kind, fieldName, factorText;
        NextToken(rest, kSeparators, kind);
        NextToken(rest, kSeparators, fieldName);
        // The factor ends only at a blank, as a comma may belong to it: "L SHAPE 0,5" gives "L",
        // "SHAPE" and "0,5". So the separators before it are skipped here. With nothing left, the
        // search gives npos, which min turns into the length of the rest.
        rest.remove_prefix(std::min(rest.find_first_not_of(kSeparators), rest.size()));
        NextToken(rest, u" ", factorText);

        const CAttField& field = FindField(fieldName, name);
        if (StrEqualNoCase(kind, u"D")) return ShowField(field);
        if (StrEqualNoCase(kind, u"G")) return SortIntoGroups(field, name);
        // D and G have returned by now, so they ignore whatever stands behind the field, and a
        // Length of these kinds needs no factor.
        const double factor = ReadFactor(factorText);
        // Other fields may have any numbers.
        if (StrEqualNoCase(name, u"Length") && !(factor > 0 && std::isfinite(factor)))
            ThrowMalformed(name, factorText, u"no positive number");
        if (StrEqualNoCase(kind, u"L")) return Measure(field, lengths_.usual, factor);
        if (StrEqualNoCase(kind, u"EL")) return Measure(field, lengths_.exact, factor);
        ThrowMalformed(name, kind, u"none of D, G, L and EL");
    }

    /// A comma may be the decimal one or end the factor, as in "0,5, miles".
    static double ReadFactor(std::u16string_view text) {
        // A missing factor counts as 1, and one that cannot be read as 0, which Length refuses.
        // Each failed attempt cuts the text at its last comma, so "2,miles" is read as "2", and
        // the loop ends when no comma is left.
        double factor = text.empty() ? 1.0 : 0.0;
        while (!TryParseDouble(text, factor) && text.find(u',') != text.npos)
            text = text.substr(0, text.rfind(u','));
        return factor;
    }

    static CFormulaFieldI Measure(const CAttField& field, const LineLength& length, double factor) {
        return CFormulaFieldFactory::Convert(
            field, std::make_unique<CLengthConvertor>(length, field.type.grid, factor));
    }

    // The keys count from 1, the groups from 0. With RoadGroupGroupsNum=2, the texts of
    // RoadGroupGroup1 and RoadGroupGroup2 become groups 0 and 1. A count above the number of keys
    // throws at the first one that is missing.
    CFormulaFieldI SortIntoGroups(const CAttField& field, const std::u16string& name) {
        const uint32_t count = platform::ParseUInt32(Get(name + u"GroupsNum"));
        std::vector<std::u16string> groups;
        for (uint32_t group = 1; group <= count; ++group)
            groups.push_back(Get(name + u"Group" + Int64ToText(group)));
        return CFormulaFieldFactory::Convert(
            field, std::make_unique<CGroupDataConvertor>(CGroupRanges(groups, field.type.GetValueType())));
    }

    CKeyDecoderI& keys_;
    std::vector<CAttField> fields_;
    const SFieldLengths& lengths_;
};

}  // namespace

std::vector<SDerivedField> ReadFieldDescription(CKeyDecoderI& keys, const CKTLLDatabaseXI& database,
                                                const SFieldLengths& lengths) {
    return FieldDescriptionReader(keys, database, lengths).Read();
}
