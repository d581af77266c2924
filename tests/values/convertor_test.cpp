/*
 * Checks two convertors that take values of a table field: one makes lengths of lines, numbers and
 * texts, the other makes shapes with double coordinates of shapes on an integer grid. Both report
 * through the result of Convert whether a value could be converted.
 */
#include <gtest/gtest.h>

#include "platform/exceptions.h"
#include "values/records/convertors.h"

namespace {

CMyUnkPtr<CShape32I> Line(std::vector<SPoint32> points) {
    const std::vector<uint32_t> sizes{static_cast<uint32_t>(points.size())};
    return MakeCounted<CShape32Im1>(ShapeKind::line, sizes, points);
}

/// The distance of the ends, which all lines here have on one parallel.
std::optional<double> Width(std::span<const SGeoPoint> line) {
    // Needs at least one point, since the ends of an empty span are undefined.
    return line.back().x - line.front().x;
}

}  // namespace

TEST(Convertors, MakeLengths) {
    // Grid units are scaled by 0.5 and moved by the origin, then the length is doubled: x from 0
    // to 6 becomes 10 to 13, which is 3 wide and gives 6.
    CLengthConvertor convertor(Width, {0.5, {10, 20}}, 2.0);
    const CRDataType noLine(CRDataType::Shape32);
    const CRDataType damagedLine =
        CMyUnkPtr<CShape32I>(MakeCounted<CShape32Im1>(ShapeKind::line, std::span<const uint32_t>(),
                                                      std::span<const SPoint32>()));  // has no parts
    struct Case {
        const char* what;
        CRDataType value;
        std::optional<double> length;
    };
    // A null shape has no length, but a null number and a blank text count as 0. Plain numbers
    // take the factor 2 without the grid.
    for (const Case& c : {
             Case{"a line", Line({{0, 0}, {6, 0}}), 6.0},
             Case{"a point", Line({{3, 0}}), 0.0},
             Case{"a text with a number", CMyString(u"1.5 "), 3.0},
             Case{"another text", CMyString(u"Main"), std::nullopt},
             Case{"a line without points", Line({}), 0.0},
             Case{"no line", noLine, std::nullopt},
             Case{"a line that cannot be read", damagedLine, std::nullopt},
             Case{"a number", 1.5, 3.0},
             Case{"a large number", uint32_t{4'294'967'295}, 8'589'934'590.0},
             Case{"a fixed-point number", SFixedPoint{15, 1}, 3.0},
             Case{"no number", CRDataType(CRDataType::INT32), 0.0},
             Case{"no number in a text", CMyString(u" "), 0.0},
         }) {
        CRDataType length;
        ASSERT_EQ(convertor.Convert(c.value, length), c.length.has_value()) << c.what;
        EXPECT_TRUE(!c.length || *length.Get<double>() == *c.length) << c.what;
    }
}

TEST(Convertors, MakeShapesOfDoubleCoordinates) {
    EXPECT_THROW(CShapeUnitsConvertor({.type = CDFieldType::Date}), CNotSupportedException);
    CShapeUnitsConvertor integers({.type = CDFieldType::Shape32I, .grid = {0.5, {1, 1}}});
    EXPECT_EQ(integers.GetFieldType(), CDFieldType{.type = CDFieldType::ShapeF64});

    // Reads the second point, the end of the two-point lines below.
    const auto lastX = [](const CRDataType& value) {
        SGeoPoint point;
        (*value.Get<CMyUnkPtr<CShapeF64I>>())->ReadPoints(1, {&point, 1});
        return point.x;
    };
    CRDataType first;
    CRDataType second;
    // With this grid x = 4 becomes 4 * 0.5 + 1 = 3, and 8 becomes 5.
    ASSERT_TRUE(integers.Convert(Line({{0, 0}, {4, 0}}), first));
    ASSERT_TRUE(integers.Convert(Line({{0, 0}, {8, 0}}), second));
    EXPECT_EQ(lastX(first), 3.0) << "while it is held, the next one must not change it";
    EXPECT_EQ(lastX(second), 5.0);

    // A null shape converts successfully, replacing the shape held before with a null of the new
    // type; a number is refused.
    ASSERT_TRUE(integers.Convert(CRDataType(CRDataType::Shape32), first));
    EXPECT_TRUE(first.IsNull());
    EXPECT_EQ(first.GetType(), CRDataType::ShapeF64);
    EXPECT_FALSE(integers.Convert(5.0, first));
}
