/*
 * Turns the bytes of a projection file into an SPrjDescription. ReadPrjFileText limits the size
 * and converts to Unicode, then PrjTextReader walks the tokens once from front to back, with a
 * method for each kind of clause. Whatever does not fit is thrown, so a caller gets a complete
 * description or none. Parameter names are put in lower case both when they are stored and when
 * they are looked up, and the two must stay alike.
 */
#include "projections/projection_text.h"

#include <cmath>

#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/text/code_page.h"
#include "framework/text/letter_case.h"
#include "framework/text/number_text.h"
#include "framework/text/token_set.h"
#include "platform/file.h"

namespace {

// Holds the token stream and the latest token, which error messages quote. Reading uses the stream
// up, so Read can be called once per object.
class PrjTextReader {
public:
    explicit PrjTextReader(std::u16string_view text) : tokens_(text) {}

    SPrjDescription Read() {
        SPrjDescription description;
        // For a text that begins with PROJCS, Accept puts that token back and ReadProjected reads
        // it again through OpenClause.
        if (Accept(u"GEOGCS"))
            ReadGeographic(description);
        else
            ReadProjected(description);
        return description;
    }

private:
    void ReadProjected(SPrjDescription& description) {
        SPrjDescription::Projected projected;
        OpenClause(u"PROJCS");
        Expect(u",");
        if (!Accept(u"GEOGCS")) ThrowUnexpected();
        ReadGeographic(description);
        Expect(u",");
        projected.projection = OpenClause(u"PROJECTION");
        CloseClause();
        Expect(u",");
        // The loop ends at the first other token, which Accept returns to the stream for ReadUnit.
        // A comma is due behind each parameter because at least the unit still follows.
        while (Accept(u"PARAMETER")) {
            const std::u16string name = OpenNamed();
            // A parameter that is given twice keeps its last value.
            projected.parameters[LowerInvariant(name)] = ReadNumber();
            CloseClause();
            Expect(u",");
        }
        projected.unit = ReadUnit();
        CloseClause();
        // Moved in last, because GetUnitInfo and GetParameter take a filled member as the sign of
        // a projected system.
        description.projected = std::move(projected);
    }

    /// From behind the keyword.
    void ReadGeographic(SPrjDescription& description) {
        OpenNamed();
        Expect(u",");
        description.datum = OpenClause(u"DATUM");
        Expect(u",");
        description.spheroid = OpenClause(u"SPHEROID");
        description.semiMajorAxis = ReadPositive();
        // Checked and passed over; the description does not keep it.
        ReadPositive();  // the inverse of its flattening
        CloseClause();
        CloseClause();
        Expect(u",");
        OpenClause(u"PRIMEM");
        description.primeMeridian = ReadNumber();
        // The limits themselves, -180 and 180, are accepted.
        if (std::abs(description.primeMeridian) > 180.0) ThrowUnexpected();
        CloseClause();
        Expect(u",");
        description.angularUnit = ReadUnit();
        CloseClause();
    }

    SPrjDescription::Unit ReadUnit() {
        SPrjDescription::Unit unit;
        unit.name = OpenClause(u"UNIT");
        unit.factor = ReadPositive();
        CloseClause();
        // A unit has to be named, whereas OpenNamed lets an empty name pass for the other clauses.
        if (unit.name.empty()) ThrowUnexpected();
        return unit;
    }

    // Leaves the reader behind the closing quote of the name. The caller reads the rest of the
    // clause and ends it with CloseClause.
    std::u16string OpenClause(std::u16string_view keyword) {
        Expect(keyword);
        return OpenNamed();
    }

    /// The opening bracket and the quoted name behind it. Brackets and quotes need not match in kind.
    std::u16string OpenNamed() {
        ExpectOneOf(u"[(");
        ExpectOneOf(u"'\"");
        // The name is copied, since Next returns a view of token_ and the following ExpectOneOf
        // overwrites it. Spaces are kept because they belong to the name.
        std::u16string name(Next(true));
        // With "" the token behind the opening quote is already the closing one, so no further
        // quote may be expected.
        if (name == u"'" || name == u"\"") return {};
        ExpectOneOf(u"'\"");
        return name;
    }
    void CloseClause() { ExpectOneOf(u"])"); }

    /// A number with the comma in front of it.
    double ReadNumber() {
        Expect(u",");
        double value = 0.0;
        if (!TryParseDouble(Next(), value) || !std::isfinite(value)) ThrowUnexpected();
        return value;
    }
    double ReadPositive() {
        const double value = ReadNumber();
        if (!(value > 0.0)) ThrowUnexpected();
        return value;
    }

    // Looks one token ahead, and letter case counts. At the end of the text it throws through Next
    // instead of answering false.
    bool Accept(std::u16string_view expected) {
        if (Next() == expected) return true;
        tokens_.UngetToken();
        return false;
    }
    void Expect(std::u16string_view expected) {
        if (Next() != expected) ThrowUnexpected();
    }
    void ExpectOneOf(std::u16string_view units) {
        const std::u16string_view token = Next();
        if (token.size() != 1 || units.find(token[0]) == units.npos) ThrowUnexpected();
    }
    // The view is valid until the next call, which reuses token_.
    std::u16string_view Next(bool keepSpaces = false) {
        if (!tokens_.NextToken(token_, keepSpaces))
            ThrowXJException(kXJDataEnded, {}, u"The text of the coordinate system ends too early");
        return token_;
    }
    [[noreturn]] void ThrowUnexpected() const {
        std::u16string message(u"The coordinate system cannot be read from \"");
        // The place is left empty here, as the reader does not know its path; ParsePrjText runs it
        // inside AtPlace.
        ThrowXJException(kXJUnexpected, {}, message.append(token_.View()).append(u"\" on"));
    }

    QTknParser::CTokensSetIm tokens_;
    CMyString token_;
};

}  // namespace

std::optional<double> SPrjDescription::GetParameter(std::u16string_view parameter) const {
    if (!projected) return {};
    const auto found = projected->parameters.find(LowerInvariant(parameter));
    return found != projected->parameters.end() ? std::optional(found->second) : std::nullopt;
}

SCSUnitInfo SPrjDescription::GetUnitInfo() const {
    if (projected) return {SCSUnitInfo::linear, projected->unit.factor};
    return {SCSUnitInfo::angular, angularUnit.factor};
}

std::u16string ReadPrjFileText(std::u16string_view path) {
    constexpr size_t kLongestFile = 11263;  // real projection texts have a few hundred bytes
    CFile file(path, CFile::readOnly | CFile::denyWrite);
    // One byte more than allowed is asked for, so that a file of 11264 bytes or more can be told
    // from one of exactly 11263.
    std::string bytes(kLongestFile + 1, '\0');
    bytes.resize(file.Read(bytes.data(), bytes.size()));
    if (bytes.size() > kLongestFile) ThrowStreamOverrun();
    for (char& byte : bytes)
        if (byte == '\0') byte = ' ';
    return CStlocConv().ToUnicode(bytes);
}

SPrjDescription ParsePrjText(std::u16string_view path) {
    return AtPlace(path, [&] { return PrjTextReader(ReadPrjFileText(path)).Read(); });
}
