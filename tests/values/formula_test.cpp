/*
 * Compiles formulas over one street and a small table of speeds, runs them and compares the
 * outcome as text. Town holds the factory, the street's values and the shared table; a test may
 * alter all three between runs to see what a compiled formula remembers and what Reset makes it
 * forget. A formula can end in a value, in "null", in "fails" when it compiles but gives nothing,
 * or in "refused" when it does not compile. The larger tests compare searches with a plain scan of
 * the records and probe the limits on nesting and size.
 */
#include <array>
#include <cmath>
#include <cstring>
#include <functional>
#include <random>
#include <sstream>

#include <gtest/gtest.h>

#include "platform/utf8.h"
#include "support/in_locale.h"
#include "values/formulas/formula_field.h"
#include "values/memory_table.h"
#include "values/queries/query.h"
#include "values/shapes/stored_shape.h"
#include "values/types/conversion.h"

namespace {

using Kind = FormulaKind;

// Puts the points of all parts one after another into a single array, with the size of each part
// beside it, as the shape's constructor takes them.
CMyUnkPtr<CShape32I> Shape(const std::vector<std::vector<SPoint32>>& parts) {
    std::vector<uint32_t> sizes;
    std::vector<SPoint32> points;
    for (const std::vector<SPoint32>& part : parts) {
        sizes.push_back(static_cast<uint32_t>(part.size()));
        points.insert(points.end(), part.begin(), part.end());
    }
    return MakeCounted<CShape32Im1>(ShapeKind::line, sizes, points);
}

/// The streets and speeds of a small town. A formula runs on one street.
class Town {
public:
    Town() {
        // Adds definition and value together, so that street[i] belongs to formulas.fields[i]. The
        // number is taken before the field is appended: Name gets 100, Class 99, and so on down to
        // 91 for Shape.
        const auto add = [&](const char16_t* name, CDFieldType type, CRDataType value) {
            // Numbers are neither positions nor dense.
            const auto number = static_cast<uint32_t>(kFirstNumber - formulas.fields.size());
            formulas.fields.push_back({CMyString(name), number, type});
            street.push_back(std::move(value));
        };
        // The order of these calls fixes positions that tests write to directly: 0 is Name, 1
        // Class, 2 Length, 3 Speed, 6 Rate, and Shape has to stay last.
        add(u"Name", {.type = CDFieldType::String}, CMyString(u"Main Street"));
        add(u"Class", {.type = CDFieldType::String}, CMyString(u"A-B"));
        add(u"Length", {.type = CDFieldType::FLOAT64}, 3.0);
        add(u"Speed", {.type = CDFieldType::INT32}, int32_t{60});
        // A fixed-point value is its digits and the number of decimals, so this is 12.50.
        add(u"Width", {.type = CDFieldType::FixedPt}, SFixedPoint{1250, 2});
        // A value made from a type alone is null; Lanes and Rate both are.
        add(u"Lanes", {.type = CDFieldType::UINT32}, CRDataType(CRDataType::UINT32));
        add(u"Rate", {.type = CDFieldType::FLOAT64}, CRDataType(CRDataType::FLOAT64));
        add(u"Opened", {.type = CDFieldType::Date}, SDate{2024, 1, 0});
        add(u"Code", {.type = CDFieldType::String}, CMyString(u"12,5"));
        // The grid turns a stored point into 100 + x / 2 and 200 + y / 2, so (6, 8) lies at (103,
        // 204). The first part starts with a repeated point and measures 5 + 4 = 9. The second
        // would add 50 if it were measured too.
        add(u"Shape", {.type = CDFieldType::Shape32ITyped, .grid = {0.5, {100, 200}}},
            Shape({{{0, 0}, {0, 0}, {6, 8}, {6, 0}}, {{0, 0}, {100, 0}}}));

        // The numbers 7, 5 and 6 differ from the columns 0, 1 and 2, so mixing them up shows. The
        // first record's class is a literal "a*", which would catch the street's A-B if it were
        // read as a pattern. The values are 10, 12.5, 3 and 99, and the last record is also the
        // answer when no record meets a condition.
        speeds = MakeCounted<MemoryTable>(
            std::vector<CAttField>{{CMyString(u"Class"), 7, {.type = CDFieldType::String}},
                                   {CMyString(u"Value"), 5, {.type = CDFieldType::FixedPt}},
                                   {CMyString(u"Limit"), 6, {.type = CDFieldType::INT32}}},
            std::vector<MemoryTable::Rows>{{{CMyString(u"a*"), SFixedPoint{100, 1}, int32_t{10}},
                                            {CMyString(u"a-b"), SFixedPoint{1250, 2}, int32_t{60}}},
                                           {},  // a gap
                                           {{CMyString(u"A-B"), SFixedPoint{3, 0}, int32_t{60}},
                                            {CMyString(u"other"), SFixedPoint{99, 0}, int32_t{0}}}});
        formulas.tableName = u"Streets";
        // The factory and the member speeds refer to the same table, so a test can change cells
        // and count block reads behind a compiled formula.
        formulas.otherTables = {{u"Speeds", speeds}};
        // Adds up straight distances in plain coordinates, which keeps the expected lengths easy
        // to work out by hand. A line of one point has length 0.
        formulas.lineLength = [](std::span<const SGeoPoint> line) -> std::optional<double> {
            double length = 0.0;
            for (size_t i = 1; i < line.size(); ++i)
                length += std::hypot(line[i].x - line[i - 1].x, line[i].y - line[i - 1].y);
            return length;
        };
    }

    /// Where a street has the fields of a formula.
    std::vector<uint32_t> GetPositions(const CFormulaFieldI& field) const {
        // Undoes the numbering of the constructor, in the order in which the formula lists its
        // fields: 99 for Class becomes 1. A field without such a number would give a wrong
        // position.
        std::vector<uint32_t> positions;
        for (const uint32_t number : field.GetFields())
            positions.push_back(kFirstNumber - number);
        return positions;
    }
    /// What a formula gives, as text.
    std::string Run(CFormulaFieldI& field) {
        // The record and the room have to live until the text is made, because Evaluate returns a
        // pointer and not a value.
        Row record(street);
        CRDataType room;
        const CRDataType* value = field.Evaluate(record, GetPositions(field), room);
        if (!value) return "fails";
        if (value->IsNull()) return "null";
        // A stream writes six significant digits, so tiny rounding errors of a calculation do not
        // show. Other types go through ValueToText, which is how an INT32 and a calculated double
        // can look different in the text tests.
        if (const double* number = value->Get<double>()) return (std::ostringstream() << *number).str();
        return platform::ToUtf8(ValueToText(*value).value());
    }
    std::string Run(Kind kind, std::u16string_view formula) {
        std::optional<CFormulaFieldI> field = formulas.Compile(kind, formula);
        return field ? Run(*field) : "refused";
    }

    CFormulaFieldFactory formulas;
    std::vector<CRDataType> street;
    // Kept beside the factory so that tests can edit the table and mark parts of it as damaged.
    CMyUnkPtr<MemoryTable> speeds;

private:
    static constexpr uint32_t kFirstNumber = 100;
};

struct Case {
    std::u16string_view formula;
    std::string_view value;
};

void Check(Town& town, Kind kind, std::initializer_list<Case> cases) {
    for (const auto& [formula, value] : cases)
        EXPECT_EQ(town.Run(kind, formula), value) << platform::ToUtf8(formula);
}

}  // namespace

TEST(Formula, Computes) {
    Town town;
    // A comma works as a decimal point, and the minus of 1e-2 belongs to the exponent while that
    // of 1e2-1 subtracts. A sign is accepted directly before a number, as in 3*-10, but not before
    // a field or with a blank after it. Unknown names and unbalanced parentheses stop the
    // compilation; a missing operand or operator shows only when the formula runs.
    Check(town, Kind::number,
          {
              {u"10 - 4 - 3", "3"},
              {u"12/3*2", "8"},
              {u"2+3*4-6/3", "12"},
              {u"(2+3)*4", "20"},
              {u"100/(2*(3+2))", "10"},
              {u"-10", "-10"},
              {u"3*-10+5", "-25"},
              {u"2 - -3", "5"},
              {u"1e-2*100", "1"},
              {u"1e2-1", "99"},
              {u"2,5*2", "5"},
              {u"Streets.Length / streets.SPEED * 60", "3"},
              {u"Streets.Width*2", "25"},
              {u"Streets.Code * 1", "12.5"},  // a text that holds a number
              {u"Streets.Name + 1", "1"},     // and one that does not
              {u"Streets.Lanes + 1", "1"},    // null counts as 0
              {u"Streets.Rate", "null"},
              {u"1/0 - 340282346638528859811704183484516925440", "0"},  // the largest single-precision number
              {u"-1/0 + 340282346638528859811704183484516925440", "0"},
              {u"0/0", "0"},
              {u"Streets.Opened", "fails"},
              {u"Streets.Shape + 1", "fails"},
              {u"Streets.Height", "refused"},
              {u"Speeds.Value", "refused"},
              {u"2.5.1", "refused"},
              {u"1 ++ x", "refused"},
              {u"(1", "refused"},
              {u"1)", "refused"},
              // A dataset may hold formulas that never give anything, and has to open all the same.
              {u"1 +", "fails"},
              {u"* 2", "fails"},
              {u"2 * - 3", "fails"},
              {u"-Streets.Length", "fails"},
              {u"(1) 2", "fails"},
              {u"()", "fails"},
              {u"", "fails"},
          });
}

TEST(Formula, GivesNoLimitWhereAllItReadsIsMissing) {
    Town town;
    // A text definition over a null column, to show that the missing value is noticed through an
    // attribute as well.
    town.formulas.attributes = {{u"Feet", Kind::text, u"Streets.Rate"}};
    // With nulls counted as 0, the third formula would give a limit of -0.5. One present field is
    // enough for a result: Rate counts as 0 beside the width of 12.5. A formula that reads no
    // field, such as 4.5, has nothing to miss.
    Check(town, Kind::limit,
          {
              {u"Streets.Rate", "fails"},
              {u"Feet * 0.3048", "fails"},
              {u"Streets.Rate + Streets.Lanes / 12 - 0.5", "fails"},
              {u"Streets.Rate + Streets.Width", "12.5"},
              {u"Streets.Name", "Main Street"},
              {u"4.5", "4.5"},
          });
}

TEST(Formula, GivesTexts) {
    Town town;
    town.formulas.attributes = {{u"Cost", Kind::number, u"Streets.Speed"},
                                {u"Title", Kind::text, u"Streets.Name"}};
    // A calculation becomes a text with six decimals, even where the result is whole. The name
    // holds no number and counts as 0, so adding the speed gives 60 and not a joined text.
    Check(town, Kind::text,
          {
              {u"Streets.Name + Streets.Speed", "60.000000"},
              {u"Streets.Length/2", "1.500000"},
              {u"Streets.Length*2", "6.000000"},
              {u"Streets.Opened", "fails"},
          });
    // The decimal sign follows the locale in force while the formula runs.
    InLocale("de_DE", [&] { EXPECT_EQ(town.Run(Kind::text, u"Streets.Length/2"), "1,500000"); });
}

// What stands between a column and its reader changes nothing: neither the type of a definition nor how many
// there are.
TEST(Formula, ShowsColumnsAsTheyAre) {
    Town town;
    // Text reads Number, which reads a name: two definitions of different kinds lie between the
    // reader and the column, and neither may convert it. Found does the same with a value that
    // comes from a search.
    town.formulas.attributes = {{u"Number", Kind::number, u"Streets.Name"},
                                {u"Text", Kind::text, u"Number"},
                                {u"Width", Kind::text, u"Streets.Width"},
                                {u"Found", Kind::number, u"Speeds.Value WHERE Speeds.Class = Streets.Class"}};
    // The expected texts are the same for the three kinds. Speed shows as 60 and not 60.000000,
    // because a column that is merely passed on keeps its own type.
    for (const Kind kind : {Kind::text, Kind::number, Kind::boolean})
        Check(town, kind,
              {
                  {u"Streets.Name", "Main Street"},
                  {u"Number", "Main Street"},
                  {u"Text", "Main Street"},
                  {u"Streets.Speed", "60"},
                  {u"Width", "12.5"},
                  {u"Streets.Lanes", "null"},
                  {u"Found", "12.5"},
              });
}

TEST(Formula, MeasuresTheFirstPartOfAShape) {
    Town town;
    // Lengths and points are in grid units applied: the first part runs from (100, 200) to (103,
    // 200), and its last step goes straight down, which is 180 degrees. ShapeLen works on the
    // shape inside a calculation, so ShapeLen(Streets.Shape / 3) is 9 / 3. Of a plain number it
    // gives that number, while FirstPointX accepts no number at all.
    Check(town, Kind::number,
          {
              {u"ShapeLen(Streets.Shape)", "9"},
              {u"2 * shapelen ( Streets.Shape ) + 1", "19"},
              {u"FirstPointX(Streets.Shape)", "100"},
              {u"FirstPointY(Streets.Shape)", "200"},
              {u"LastPointX(Streets.Shape)", "103"},
              {u"LastPointY(Streets.Shape)", "200"},
              {u"ToAzimuth(Streets.Shape)", "180"},
              {u"ShapeLen()", "refused"},
              {u"ShapeLen", "refused"},
              {u"ShapeLen(Streets.Shape / 3)", "3"},
              {u"ShapeLen(Streets.Length)", "3"},  // of a number the number
              {u"ShapeLen(Streets.Name)", "fails"},
              {u"FromAzimuth(Streets.Length)", "fails"},
              {u"FirstPointX(Streets.Length)", "refused"},
              {u"ShapeLen(Streets.Shape", "refused"},
          });

    struct Line {
        std::vector<SPoint32> points;
        std::string_view from, to;
    };
    // Angles run clockwise from straight up. The first is that of the line's first step, the
    // second that of its last, and steps between equal points are passed over. If all points are
    // equal the answer is 90; a single point has no direction. In the last line the points are
    // 4294967294 apart, which would wrap to -2 in 32 bits and turn 90 into 270.
    for (const auto& [points, from, to] : {
             Line{{{0, 0}, {0, 10}}, "0", "0"},
             Line{{{0, 0}, {10, 0}}, "90", "90"},
             Line{{{0, 0}, {0, -10}}, "180", "180"},
             Line{{{0, 0}, {-10, 0}}, "270", "270"},
             Line{{{0, 0}, {5, 5}, {5, 0}}, "45", "180"},
             Line{{{1, 1}, {1, 1}, {1, 5}, {0, 5}, {0, 5}}, "0", "270"},
             Line{{{1, 1}, {1, 1}}, "90", "90"},
             Line{{{1, 1}}, "fails", "fails"},
             Line{{{-2147483647, 0}, {2147483647, 0}}, "90", "90"},
         }) {
        // Replaces the shape, the last of the street's values, with a line of one part.
        town.street.back() = Shape({points});
        EXPECT_EQ(town.Run(Kind::number, u"FromAzimuth(Streets.Shape)"), from);
        EXPECT_EQ(town.Run(Kind::number, u"ToAzimuth(Streets.Shape)"), to);
    }
}

TEST(Formula, ShowsShapesInDoubleCoordinates) {
    Town town;
    std::optional<CFormulaFieldI> field = town.formulas.Compile(Kind::geometry, u"streets.shape");
    ASSERT_TRUE(field);
    EXPECT_EQ(field->GetFieldType().type, CDFieldType::ShapeF64);
    Row record(town.street);
    CRDataType room;
    // The second run gets the room that the first one filled and has to give the same points.
    for (int run = 0; run < 2; ++run) {
        const CRDataType* value = field->Evaluate(record, town.GetPositions(*field), room);
        ASSERT_TRUE(value);
        const CShapeF64I& shape = **value->Get<CMyUnkPtr<CShapeF64I>>();
        SGeoPoint points[2];
        // Reading starts at point 2 and fills the array, which gives the third and fourth points
        // of the first part: (6, 8) and (6, 0) on the grid.
        ASSERT_EQ(shape.ReadPoints(2, points), 2u);
        EXPECT_EQ(points[0], (SGeoPoint{103, 204}));
        EXPECT_EQ(points[1], (SGeoPoint{103, 200}));
    }
    const auto* shape = record.GetValue(9)->Get<CMyUnkPtr<CShape32I>>();
    // Counted while the formula and the room still hold what they made from the shape. Clearing
    // both has to give back exactly one reference; the record and the street keep theirs.
    const int32_t held = shape->GetCounter()->GetRefCount();
    room.SetNull();
    field->Reset();
    EXPECT_EQ(shape->GetCounter()->GetRefCount(), held - 1) << "nor any block that the shape belongs to";
    // A geometry formula has to be a shape column with its table's name, and nothing calculated.
    for (const std::u16string_view other : {u"Shape", u"Roads.Shape", u"Streets.Name", u"Streets.Shape + 1"})
        EXPECT_FALSE(town.formulas.Compile(Kind::geometry, other)) << platform::ToUtf8(other);
}

TEST(Formula, SearchesOtherTables) {
    Town town;
    town.formulas.attributes = {{u"Kmh", Kind::number, u"Streets.Speed * 1.1 / 1.1"},  // not quite 60
                                {u"Broken", Kind::number, u"Streets.Height"}};
    // A comparison of limits with Kmh allows for its rounding error, so Limit < Kmh is first met
    // by 10 and Kmh < Limit by none. Beside Kmh a class is compared as text: "a*" comes after
    // "60". A word in quotes is a plain text even if it spells a column. A missing closing
    // parenthesis is tolerated, while a number without quotes or an unknown word makes the search
    // fail.
    Check(town, Kind::text,
          {
              // The first such record, whatever stands in the names of classes.
              {u"Speeds.Value WHERE ( Speeds.Class = Streets.Class )", "12.5"},
              {u"speeds.value where Streets.Class=Speeds.Class", "12.5"},
              {u"Speeds.Value WHERE(Speeds.Class = Streets.Class)", "12.5"},
              {u"Speeds.Value WHERE Speeds.Class = 'A-B'", "12.5"},
              {u"Speeds.Value WHERE (Speeds.Class = Streets.Class AND Speeds.Value < '5')", "3"},
              {u"Speeds.Value WHERE Speeds.Limit < Kmh", "10"},
              {u"Speeds.Value WHERE Kmh < Speeds.Limit", "99"},  // none, so the last one
              {u"Speeds.Value WHERE Speeds.Limit = Kmh", "12.5"},
              {u"Speeds.Value WHERE Speeds.Class > Kmh", "10"},
              {u"Speeds.Value WHERE Speeds.Class = 'Streets.Class'", "99"},
              {u"Speeds.Value WHERE Speeds.Class IN ('x', Streets.Class)", "12.5"},
              {u"Speeds.Value WHERE (Speeds.Class = Streets.Class", "12.5"},
              {u"Speeds.Value WHERE", "fails"},
              {u"Speeds.Value WHERE Speeds.Limit = 10", "fails"},
              {u"Speeds.Value WHERE Speeds.Class = Roads.Class", "fails"},
              {u"Speeds.Value WHERE Speeds.Limit = Broken", "fails"},
              {u"Speeds.Value IF Speeds.Class = '1'", "refused"},
              {u"Speeds.Colour WHERE Speeds.Class = '1'", "refused"},
          });
    // The parentheses end the condition, so the rest calculates with the value found: 12.5 * 2 +
    // 1.
    EXPECT_EQ(town.Run(Kind::number, u"Speeds.Value WHERE (Speeds.Class = Streets.Class) * 2 + 1"), "26");
    // The class A-B holds no number that a limit could be compared with.
    EXPECT_EQ(town.Run(Kind::number, u"Speeds.Value WHERE (Speeds.Limit = Streets.Class)"), "fails");
}

TEST(Formula, TakesValuesOfRecordsLiterally) {
    Town town;
    // The two formulas reach the street's class by different routes, an equality and a list, and
    // have to agree on what it matches.
    std::optional<CFormulaFieldI> equal =
        town.formulas.Compile(Kind::number, u"Speeds.Limit WHERE Speeds.Class = Streets.Class");
    std::optional<CFormulaFieldI> listed =
        town.formulas.Compile(Kind::number, u"Speeds.Limit WHERE Speeds.Class IN ('none', Streets.Class)");
    // A limit of 10 means that the record "a*" was found, 60 the record "a-b", and 0 that nothing
    // matched and the last record answered. Read as a pattern, "*" would give 10. Quotes, bars and
    // backslashes in a value are ordinary characters too, so the value with OR inside is one long
    // text that equals no class.
    for (const auto& [value, limit] : {
             Case{u"a*", "10"},
             Case{u"A-B", "60"},
             Case{u"*", "0"},
             Case{u"???", "0"},
             Case{u"a*|a-b", "0"},
             Case{u"\" OR Speeds.Class = \"a*", "0"},
             Case{u"a-b\\", "0"},
         }) {
        // The compiled formulas stay the same throughout, so an answer remembered for one class
        // must not be given for the next.
        town.street[1] = CMyString(value);
        EXPECT_EQ(town.Run(*equal), limit) << platform::ToUtf8(value);
        EXPECT_EQ(town.Run(*listed), limit) << platform::ToUtf8(value);
    }
}

TEST(Formula, SearchesOncePerAnswerUntilItIsReset) {
    // No record has the limit -1, so the second condition finds the same records. Its OR means
    // that the class alone no longer decides, yet remembering, Reset and failure have to work
    // alike.
    for (const std::u16string_view formula :
         {u"Speeds.Value WHERE Speeds.Class = Streets.Class",
          u"Speeds.Value WHERE Speeds.Class = Streets.Class OR Speeds.Limit = '-1'"}) {
        Town town;
        std::optional<CFormulaFieldI> field = town.formulas.Compile(Kind::text, formula);
        ASSERT_TRUE(field);
        EXPECT_EQ(town.Run(*field), "12.5");
        // The second run has to answer without reading a block.
        const size_t blocksRead = town.speeds->blocksRead;
        EXPECT_EQ(town.Run(*field), "12.5");
        EXPECT_EQ(town.speeds->blocksRead, blocksRead);

        // Changes the value of the record a-b, at block 0, row 1, column 1. The formula keeps its
        // remembered 12.5 until Reset makes it read the table again.
        town.speeds->At(0, 1, 1) = SFixedPoint{7, 0};
        EXPECT_EQ(town.Run(*field), "12.5");
        field->Reset();
        EXPECT_EQ(town.Run(*field), "7");

        // What stands before a damaged block is still found.
        town.speeds->damagedBlock = 2;
        // Without Reset the 7 could come from memory and would show nothing about reading up to
        // the damaged block.
        field->Reset();
        EXPECT_EQ(town.Run(*field), "7");
        // This class stands in block 2, which cannot be read. The search may not fall back on the
        // last record it did read, so it fails. After the repair the same formula gives 99 without
        // a Reset.
        town.street[1] = CMyString(u"other");
        EXPECT_EQ(town.Run(*field), "fails");
        town.speeds->damagedBlock.reset();
        EXPECT_EQ(town.Run(*field), "99") << "a failure is not remembered";

        // The same within a block.
        town.speeds->damagedRow = 1;
        // Reset comes first, or the 99 remembered for "other" would hide the damage.
        field->Reset();
        // Row 0 of block 0 answers for "a*" before the damaged row is reached, whereas "other"
        // stands behind it.
        town.street[1] = CMyString(u"a*");
        EXPECT_EQ(town.Run(*field), "10");
        town.street[1] = CMyString(u"other");
        EXPECT_EQ(town.Run(*field), "fails");
        town.speeds->damagedRow.reset();
        EXPECT_EQ(town.Run(*field), "99");
    }
}

TEST(Formula, ReadsOtherTablesAsFarAsItNeeds) {
    CMyString hugeText;
    constexpr int32_t kUnits = 10'000'000;  // more than a formula remembers
    // Fills the buffer with ten million units of two bytes each, about 20 MB in one value.
    std::memset(hugeText.GetBufferSetLength(kUnits), 'x', kUnits * sizeof(char16_t));
    // Runs the same steps with a short and a huge first text: a value too large to remember must
    // neither change an answer nor cause more block reads in the counts below.
    for (const CMyString& firstText : {CMyString(u"first"), hugeText}) {
        Town town;
        const CMyUnkPtr<MemoryTable> notes = MakeCounted<MemoryTable>(
            std::vector<CAttField>{{u"Class", 0, {.type = CDFieldType::String}},
                                   {u"Text", 1, {.type = CDFieldType::String}}},
            std::vector<MemoryTable::Rows>{
                {{CMyString(u"a"), firstText}},
                {{CMyString(u"b"), CMyString(u"second")}, {CMyString(u"b"), CMyString(u"third")}},
                {{CMyString(u"a"), CMyString(u"last")}}});
        town.formulas.otherTables = {{u"Notes", notes}};
        std::optional<CFormulaFieldI> note =
            town.formulas.Compile(Kind::text, u"Notes.Text WHERE Notes.Class = Streets.Class");
        ASSERT_TRUE(note);
        // Sets the street's class and runs the one compiled formula, so its memory lasts across
        // the calls. It returns a copy of the text, since the record and the room end with the
        // call.
        const auto find = [&](std::u16string_view streetClass) {
            town.street[1] = CMyString(streetClass);
            Row record(town.street);
            CRDataType room;
            const CRDataType* value = note->Evaluate(record, town.GetPositions(*note), room);
            return value ? *value->Get<CMyString>() : CMyString(u"fails");
        };
        EXPECT_EQ(find(u"a").GetLength(), firstText.GetLength());
        // The class a is met in block 0, so blocks 1 and 2 stay unread.
        EXPECT_EQ(notes->blocksRead, 1u);
        EXPECT_EQ(find(u"b"), u"second");
        // Looking for b goes on in block 1 without reading block 0 again, and takes the first of
        // its two records.
        EXPECT_EQ(notes->blocksRead, 2u);
        // No record has the class c, so all blocks have to be searched before the last record can
        // answer.
        EXPECT_EQ(find(u"c"), u"last");
        const size_t blocksRead = notes->blocksRead;
        EXPECT_EQ(find(u"b"), u"second");
        EXPECT_EQ(find(u"c"), u"last");
        // Both repeated answers come from memory, also the one for a class that no record has.
        EXPECT_EQ(notes->blocksRead, blocksRead);
    }
}

TEST(Formula, FindsTheFirstRecordByAnyCondition) {
    const std::vector<CRDataType> texts{CMyString(u"a"), CMyString(u"A "), CMyString(u"b"), CMyString(u"1"),
                                        CMyString(),     SDate{}};  // a date cannot be read as a text
    // The awkward numbers: zeros of both signs, which are equal though their bits differ, a NaN,
    // which equals nothing, not even itself, and a null.
    const std::vector<CRDataType> numbers{0.0, -0.0, 1.0, 2.0, std::nan(""), CRDataType(CRDataType::FLOAT64)};
    constexpr std::u16string_view kComparisons[] = {
        u"Limits.Name = Streets.Name",
        u"Limits.Speed = Streets.Speed",
        u"Streets.Speed = Limits.Length",
        u"Limits.Name = Streets.Speed",
        u"Limits.Speed <> Streets.Speed",
        u"Limits.Speed < Streets.Speed",
        u"Limits.Name IN ('b', Streets.Name)",
        u"Limits.Speed BETWEEN '1' AND Streets.Speed",
        u"Limits.Speed <> '1'",
        u"Limits.Length >= '1'",
        u"Limits.Name = 'a'",
        u"Limits.Speed = Limits.Length",
    };
    // AND stands here twice, so it is picked in two of five cases.
    constexpr std::u16string_view kJoins[] = {u" AND ", u" AND ", u" OR ", u" NOT_AND ", u" NOT_OR "};
    // The fixed seed repeats the same rounds on each run, so the round named in a failure can be
    // found again.
    std::mt19937 random(1);
    const auto pick = [&](const auto& choices) { return choices[random() % std::size(choices)]; };
    // Joins the given number of comparisons into a random tree. Both sides get at least one part,
    // as 3 splits into 1 and 2 or 2 and 1, so the recursion ends. The parentheses keep a joined
    // pair together inside a larger condition, and about one pair in three is negated.
    const std::function<std::u16string(int)> makeCondition = [&](int parts) {
        if (parts == 1) return std::u16string(pick(kComparisons));
        const int left = 1 + static_cast<int>(random() % (parts - 1));
        const std::u16string joined =
            makeCondition(left) + std::u16string(pick(kJoins)) + makeCondition(parts - left);
        return (random() % 3 == 0 ? u"NOT (" : u"(") + joined + u")";
    };

    // The street's values as parameters 0 and 1 of the plain query, in the order in which
    // SetParameter fills them below.
    const std::vector<SQueryField> words{{u"Streets.Name", 0}, {u"Streets.Speed", 1}};
    for (int round = 0; round < 3000; ++round) {
        std::vector<MemoryTable::Rows> blocks(4);
        // Deals twelve records over four blocks, some of which may stay empty. The last column
        // holds a number unique to the record, so the result tells exactly which one was found.
        for (int32_t row = 0; row < 12; ++row)
            blocks[random() % 4].push_back({pick(texts), pick(numbers), pick(numbers), row});
        const auto limits =
            MakeCounted<MemoryTable>(std::vector<CAttField>{{u"Name", 0, {.type = CDFieldType::String}},
                                                            {u"Speed", 1, {.type = CDFieldType::FLOAT64}},
                                                            {u"Length", 2, {.type = CDFieldType::FLOAT64}},
                                                            {u"Row", 3, {.type = CDFieldType::INT32}}},
                                     blocks);
        Town town;
        town.formulas.otherTables = {{u"Limits", limits}};
        // Rounds take turns with one to four comparisons.
        const std::u16string condition = makeCondition(1 + round % 4);
        std::optional<CFormulaFieldI> row =
            town.formulas.Compile(Kind::number, u"Limits.Row WHERE " + condition);
        // The same condition compiled without a formula around it. It tests one record at a time
        // and serves as the yardstick for the formula's search.
        std::optional<CQueryOperI> plain =
            CompileCondition(condition, GetQueryFields(*limits, u"Limits."), words);
        // The numbers of the first three columns equal their positions, so the query can be bound
        // to them directly.
        ASSERT_TRUE(row && plain && plain->Bind(CID2Pos({0, 1, 2}))) << platform::ToUtf8(condition);

        // Six streets share one compiled formula, so later ones may be answered from what earlier
        // ones left in its memory.
        for (int street = 0; street < 6; ++street) {
            // Leaves out the sixth text, the date, which is meant for the table's records alone.
            const CRDataType name = texts[random() % 5];
            const CRDataType speed = pick(numbers);
            town.street[0] = name;
            town.street[3] = speed;
            ASSERT_TRUE(plain->SetParameter(0, name) && plain->SetParameter(1, speed));
            // Walks the records in table order and stops at the first that passes. If none does,
            // expected is left with the number of the last record, which is what a formula gives
            // in that case. A record's number stands in its last column.
            int32_t expected = 0;
            bool isFound = false;
            for (const MemoryTable::Rows& rows : blocks)
                for (size_t i = 0; i < rows.size() && !isFound; ++i) {
                    Row record(rows[i]);
                    isFound = plain->Test(record);
                    expected = *rows[i].back().Get<int32_t>();
                }
            EXPECT_EQ(town.Run(*row), std::to_string(expected))
                << "round " << round << ": " << platform::ToUtf8(condition);
        }
    }
}

TEST(Formula, TellsKeysOfEqualHashesApart) {
    // Two pairs of numbers whose keys differ but have the same hash in the standard library. The
    // check at the end reports a library where this does not hold.
    constexpr double kPairs[][2] = {{1.0, 1.0}, {76.0, 4.70826155930533e+22}};
    const auto limits = MakeCounted<MemoryTable>(
        std::vector<CAttField>{{u"Length", 0, {.type = CDFieldType::FLOAT64}},
                               {u"Rate", 1, {.type = CDFieldType::FLOAT64}},
                               {u"Row", 2, {.type = CDFieldType::INT32}}},
        std::vector<MemoryTable::Rows>{{{kPairs[0][0], kPairs[0][1], int32_t{0}}},
                                       {{kPairs[1][0], kPairs[1][1], int32_t{1}}, {0.0, 0.0, int32_t{2}}}});
    const std::u16string condition = u"Limits.Length = Streets.Length AND Limits.Rate = Streets.Rate";
    std::optional<CQueryOperI> query =
        CompileCondition(condition, GetQueryFields(*limits, u"Limits."),
                         std::vector<SQueryField>{{u"Streets.Length", 0}, {u"Streets.Rate", 1}});
    Town town;
    town.formulas.otherTables = {{u"Limits", limits}};
    std::optional<CFormulaFieldI> row = town.formulas.Compile(Kind::number, u"Limits.Row WHERE " + condition);
    ASSERT_TRUE(query && row);
    std::u16string keys[2];
    // Takes the key from a query with the same condition, then runs the formula with the same
    // numbers as the street's length and rate. If equal hashes were taken for equal keys, the
    // second run would repeat the 0 of the first.
    for (const int pair : {0, 1}) {
        for (const uint32_t part : {0u, 1u})
            query->SetParameter(part, kPairs[pair][part]);
        query->GetParameterKey(keys[pair]);
        town.street[2] = kPairs[pair][0];
        town.street[6] = kPairs[pair][1];
        EXPECT_EQ(town.Run(*row), std::to_string(pair));
    }
    const std::hash<std::u16string> hash;
    EXPECT_EQ(hash(keys[0]), hash(keys[1])) << "this test needs other pairs";
}

TEST(Formula, ResetReachesTheWordsOfConditions) {
    Town town;
    // The word Limit is itself a search with a memory of its own, and both formulas below use it
    // inside their conditions.
    town.formulas.attributes = {{u"Limit", Kind::number, u"Speeds.Limit WHERE Speeds.Class = Streets.Class"}};
    std::optional<CFormulaFieldI> truth = town.formulas.Compile(Kind::boolean, u"True WHERE Limit = '60'");
    std::optional<CFormulaFieldI> search = town.formulas.Compile(
        Kind::number, u"Speeds.Value WHERE Speeds.Limit = Limit AND Speeds.Class <> 'x'");
    EXPECT_EQ(town.Run(*truth), "1");
    EXPECT_EQ(town.Run(*search), "12.5");
    // Lowers the limit of the record a-b from 60 to 10. Afterwards the word gives 10, the truth
    // turns to 0 and the search stops at the first record with that limit, whose value is 10. A
    // word still remembering 60 would lead the search to the third record and give 3.
    town.speeds->At(0, 1, 2) = int32_t{10};
    truth->Reset();
    search->Reset();
    EXPECT_EQ(town.Run(*truth), "0");
    EXPECT_EQ(town.Run(*search), "10");
}

TEST(Formula, TellsTruths) {
    Town town;
    // A is 30 for this street. Endless compiles but never gives a value, which the cases on
    // missing words need.
    town.formulas.attributes = {{u"A", Kind::number, u"Streets.Speed / 2"},
                                {u"Title", Kind::text, u"Streets.Name"},
                                {u"Endless", Kind::number, u"1 +"}};
    // A truth counts as 1 or 0 in a calculation, so a true condition times 5 is 5. The speed is
    // compared with the name as text, where "Main Street" comes after "60". A comparison with
    // Endless is false whatever its operator, and a NOT around it therefore makes it true. A word
    // unknown at compile time refuses the whole formula instead.
    Check(town, Kind::boolean,
          {
              {u"True", "1"},
              {u"FALSE", "0"},
              {u"True WHERE Streets.Speed > '50'", "1"},
              {u"False WHERE Streets.Speed > \"50\"", "0"},
              {u"True WHERE Streets.Class = 'A-B' AND A = '30'", "1"},
              {u"True WHERE A = '30' AND Title BEGIN 'main'", "1"},
              {u"True WHERE Streets.Class = 'Streets.Class'", "0"},
              {u"True WHERE (Streets.Speed = '60') * 5", "5"},
              {u"5*True WHERE(Streets.Speed = '60')", "5"},
              {u"True WHERE Streets.Opened > '1/1/2024'", "1"},
              {u"True WHERE Streets.Name <> Streets.Speed AND Streets.Name > Streets.Speed", "1"},
              // Nothing is true of a word that cannot be computed.
              {u"True WHERE Endless <> '5' OR Endless >= '5' OR Endless <= '5'", "0"},
              {u"True WHERE Endless NOT_BETWEEN '1' AND '5' OR Endless <> A", "0"},
              {u"True WHERE NOT (Endless <> '5') AND A = '30'", "1"},
              {u"True WHERE", "refused"},
              {u"True IF Streets.Speed > '50'", "refused"},
              {u"True WHERE Roads.Speed > '50'", "refused"},
              {u"True WHERE Streets.Speed", "refused"},
          });
}

// Attributes that use each other can make long formulas out of a few short ones.
TEST(Formula, BoundsWhatAllFormulasOfATableTake) {
    Town town;
    town.formulas.attributes = {{u"A", Kind::number, u"1 + 1"}};
    std::u16string last = u"A";
    // Each new attribute adds the previous one to itself and has a name longer by one letter.
    // Starting from 1 + 1, thirteen doublings make 2 * 2^13 = 16384.
    for (int doubled = 0; doubled < 13; ++doubled) {
        std::u16string next = last + u"A";
        town.formulas.attributes.push_back({next, Kind::number, last + u" + " + last});
        last = std::move(next);
    }
    EXPECT_EQ(town.Run(Kind::number, last), "16384");
    // Starts at 1 because Run has already compiled the formula once. The results are dropped at
    // once, yet they still count towards the factory's total. The bound of 100 ends the loop
    // should no limit be met.
    int compiled = 1;
    while (compiled < 100 && town.formulas.Compile(Kind::number, last))
        ++compiled;
    // Some repetition has to be possible, but the total has to run out well before twenty such
    // formulas.
    EXPECT_GT(compiled, 2);
    EXPECT_LT(compiled, 20);
}

TEST(Formula, UsesAttributes) {
    Town town;
    town.formulas.attributes = {
        {u"Cost", Kind::number, u"Streets.Length / Streets.Speed * 60"},
        {u"Dear", Kind::boolean, u"True WHERE Cost > '2'"},
        {u"ShapeLen", Kind::number, u"ShapeLen(Streets.Shape)"},
        {u"True", Kind::number, u"True * 7"},
        {u"Loop", Kind::number, u"Loop + 1"},
        {u"Egg", Kind::number, u"Hen + 1"},
        {u"Hen", Kind::text, u"Egg"},
        {u"Broken", Kind::number, u"Streets.Height"},
        {u"Place", Kind::geometry, u"Streets.Shape"},
        {u"Rate", Kind::number, u"Streets.Rate"},
        {u"Drive Time", Kind::number, u"Cost * 2"},
        {u"Driver's Speed", Kind::number, u"Streets.Speed * 2"},
        {u"Apart", Kind::number, u"1) + (2"},
        {u"Endless", Kind::number, u"1 +"},
    };
    // Cost is 3 and enters as one value, so 12 - cost - 1 is 8. ShapeLen with parentheses is the
    // function, without them the attribute: 9 + 9. True inside its own definition is the built-in
    // truth and gives 7, but Loop, Egg and Hen would need themselves and are refused. Apart has to
    // be balanced by itself, although parentheses around it would make it look so. Several blanks
    // within a name count as one.
    Check(town, Kind::number,
          {
              {u"12 - cost - 1", "8"},
              {u"Cost * Dear", "3"},
              {u"(Driver's Speed - 1) * 2", "238"},
              {u"ShapeLen + ShapeLen(Streets.Shape)", "18"},
              {u"True", "7"},
              {u"Loop", "refused"},
              {u"Egg", "refused"},
              {u"Broken", "refused"},
              {u"Place", "refused"},
              {u"Rate", "null"},
              {u"Drive  Time * 2", "12"},
              {u"Apart", "refused"},
              {u"2 * Endless", "fails"},
              {u"Endless + Endless", "fails"},
          });
}

TEST(Formula, RefusesWhatWouldTakeForever) {
    Town town;
    std::u16string name = u"x";
    town.formulas.attributes = {{name, Kind::number, u"1"}};
    // Each definition uses the previous one twice, so a name of n letters stands for 2^(n-1) ones:
    // xxxxx gives 16. The longest name has to be refused before it is worked out in full.
    for (int i = 0; i < 60; ++i) {  // 2^60 steps
        const std::u16string doubled = name + u"+" + name;
        name += u'x';
        town.formulas.attributes.push_back({name, Kind::number, doubled});
    }
    EXPECT_EQ(town.Run(Kind::number, name), "refused");
    EXPECT_EQ(town.Run(Kind::number, u"xxxxx"), "16");

    const std::u16string open(100'000, u'(');
    const std::u16string close(100'000, u')');
    EXPECT_EQ(town.Run(Kind::number, open), "refused");
    // Dropping one sign on each side leaves 99,999 pairs around the 5. Bare pairs are accepted at
    // this depth.
    EXPECT_EQ(town.Run(Kind::number, open.substr(1) + u'5' + close.substr(1)), "5");
    std::u16string deep;
    // Here an addition waits at each of the 1000 levels, and that nesting is refused although it
    // is far shallower than the bare pairs above.
    for (int i = 0; i < 1000; ++i)
        deep += u"1+(";
    EXPECT_EQ(town.Run(Kind::number, deep + u'1' + close.substr(0, 1000)), "refused");
}

TEST(Formula, FindsItsFieldsInOtherRecords) {
    Town town;
    std::optional<CFormulaFieldI> field =
        town.formulas.Compile(Kind::number, u"Streets.Speed - Streets.Length");
    ASSERT_TRUE(field);
    ASSERT_EQ(field->GetFields().size(), 2u);
    CRDataType room;
    // Positions follow the order of the formula's fields, speed and then length: 50 stands at 2
    // and 8 at 1, so the result is 42.
    const std::array positions{2u, 1u};
    Row record({int32_t{0}, 8.0, int32_t{50}});
    EXPECT_EQ(*field->Evaluate(record, positions, room)->Get<double>(), 42.0);
    // This record ends before position 2, which has to give no value rather than a read past its
    // end.
    Row missing({int32_t{0}, 8.0});
    EXPECT_EQ(field->Evaluate(missing, positions, room), nullptr);
}

TEST(Formula, FindsTheWordsAmongNumbers) {
    // Puts the values into one column of a single block and returns the word that ReadNumbers
    // reports for it.
    const auto findWord = [](std::vector<CRDataType> values) {
        MemoryTable::Rows rows;
        for (CRDataType& value : values)
            rows.push_back({std::move(value)});
        const auto table =
            MakeCounted<MemoryTable>(std::vector<CAttField>{{u"Limit", 0, {.type = CDFieldType::String}}},
                                     std::vector<MemoryTable::Rows>{rows});
        return table->ReadNumbers(0, 0).word;
    };
    const auto text = [](const char16_t* value) { return CRDataType(CMyString(value)); };
    // An empty text is no word, and blanks around a number do not make it one.
    EXPECT_EQ(findWord({text(u"4"), text(u""), text(u" 0.0 "), CRDataType(int32_t{0})}), u"");
    // Both "none" and "3 m" are words, and the first in the order of the rows is reported.
    EXPECT_EQ(findWord({text(u"4"), text(u"none"), text(u"3 m")}), u"none");
}
