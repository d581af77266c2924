/*
 * Writes columns of shapes with the test writers and decodes them again, comparing the result as
 * text. Columns come in two forms: those read from front to back with Decode, and separated ones,
 * where DecodeAt reaches a shape by its record number. Either way Start has to read the head of
 * the column before a shape can be decoded. One test writes a head by hand to reach counts that no
 * proper column would hold.
 */
#include "blockdb/storage/codecs/shape_codecs.h"

#include <memory>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/codecs/decompressor.h"
#include "blockdb/storage/writer/shape_writer.h"
#include "framework/object/error.h"

namespace {

using writer::Shape;
using writer::ShapeRule;

constexpr writer::Generation kFirst = writer::Generation::first;

/// "minX,minY,endX,endY: 1,2 3,4 | 5,6", or "null".
std::string Show(const SShapeValue& shape) {
    if (shape.null) return "null";
    // The extent is worked out from the decoded points, and its ends lie one past the largest
    // coordinate: x from 5 to 7 shows as 5 and 8.
    const SExtent32 extent = ExtentOf(shape.points);
    std::string text = std::to_string(extent.minX) + ',' + std::to_string(extent.minY) + ',' +
                       std::to_string(extent.endX) + ',' + std::to_string(extent.endY) + ':';
    // Runs on through all parts, since the points lie in one list and partSizes only tells how
    // many belong to each part.
    size_t point = 0;
    for (const uint32_t size : shape.partSizes) {
        if (point > 0) text += " |";
        for (const size_t end = point + size; point < end; ++point)
            text += ' ' + std::to_string(shape.points[point].x) + ',' + std::to_string(shape.points[point].y);
    }
    return text;
}

// The third line runs from the largest x to the smallest, a difference that does not fit in 32
// bits. Its end of 2147483648 does not fit either.
const std::vector<Shape> kLines{
    {{{5, 5}, {7, 9}, {6, -3}}},
    {{{6, -3}, {6, -3}}},  // begins where the one before ended
    {{{2147483647, 0}, {-2147483648, 1}}},
};
const std::vector<std::string> kShownLines{
    "5,-3,8,10: 5,5 7,9 6,-3",
    "6,-3,7,-2: 6,-3 6,-3",
    "-2147483648,0,2147483648,2: 2147483647,0 -2147483648,1",
};
// An area of two parts, a shape without parts, which is written as null, and an area of one part.
const std::vector<Shape> kAreas{
    {{{0, 0}, {9, 0}, {9, 9}}, {{3, 1}, {4, 1}, {4, 2}, {3, 2}}}, {}, {{{1, 1}, {2, 1}, {2, 2}}}};
const std::vector<std::string> kShownAreas{"0,0,10,10: 0,0 9,0 9,9 | 3,1 4,1 4,2 3,2", "null",
                                           "1,1,3,3: 1,1 2,1 2,2"};

struct Case {
    const char* name;
    std::unique_ptr<CShapeDecompDispatcher> decoder;
    std::vector<Shape> shapes;
    ShapeRule rule;
    std::vector<std::string> expected;
};

TEST(ShapeCodecs, DecodeColumns) {
    // Filled one by one, because a Case owns its decoder and could not be copied out of an
    // initializer list.
    std::vector<Case> cases;
    const writer::Point start{5, 5};
    cases.push_back({"lines", CreateShapeDispatcher(rules::kPolylines), kLines, {}, kShownLines});
    // Chaining lets a shape begin where the last one ended, as the second line does. The third
    // begins elsewhere, so the column needs both ways, and the result must equal that of the
    // unchained one.
    cases.push_back({"chained lines",
                     CreateShapeDispatcher(rules::kPolylines),
                     kLines,
                     {.isChained = true, .start = start},
                     kShownLines});
    cases.push_back({"areas", CreateShapeDispatcher(rules::kPolylines), kAreas, {}, kShownAreas});
    cases.push_back({"all null", CreateShapeDispatcher(rules::kPolylines), {{}, {}}, {}, {"null", "null"}});
    cases.push_back({"first lines",
                     CreateShapeDispatcher(72),
                     kLines,
                     {.generation = kFirst, .isChained = true, .start = start},
                     kShownLines});
    cases.push_back({"first areas",
                     CreateShapeDispatcher(73),
                     kLines,
                     {.generation = kFirst, .isBoundary = true},
                     kShownLines});
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        writer::BitWriter bits;
        writer::ShapeWriter column(test.shapes, test.rule);
        WriteColumn(bits, column, test.shapes.size());
        CCompStream stream(MakeMemorySource(bits.GetBytes()));
        test.decoder->Start(stream);
        // A column of nulls only is settled by its head, so there is nothing to decode and the
        // test looks at the flag instead.
        if (test.decoder->GetColumn().isAllNull) {
            EXPECT_EQ(test.expected[0], "null");
            continue;
        }
        // Decode takes the shapes in the order they were written, each going on from where the
        // stream was left.
        for (const std::string& expected : test.expected)
            EXPECT_EQ(Show(test.decoder->Decode(stream)), expected);
    }
}

TEST(ShapeCodecs, DecodePoints) {
    for (const bool isChained : {false, true}) {
        writer::BitWriter bits;
        // The null between the points must not disturb the chain, and the start lies away from the
        // first point, so that a start that was ignored would show.
        writer::PointWriter column({{{5, -6}}, {}, {{7, 8}}}, {.isChained = isChained, .start = {100, 100}});
        WriteColumn(bits, column, 3);
        CCompStream stream(MakeMemorySource(bits.GetBytes()));
        const auto decoder = CreateShapeDispatcher(rules::kPoints);
        decoder->Start(stream);
        for (const char* expected : {"5,-6,6,-5: 5,-6", "null", "7,8,8,9: 7,8"})
            EXPECT_EQ(Show(decoder->Decode(stream)), expected);
    }
}

TEST(ShapeCodecs, DecodeSeparatedShapesInAnyOrder) {
    const auto check = [](CSepShapeDecompDispatcher& decoder, const ShapeRule& rule, bool hasExtents) {
        writer::BitWriter bits;
        // Four bytes in front of the column, so that positions wrongly counted from the start of
        // the stream would miss the shapes.
        bits.WriteU32(0);
        writer::ShapeWriter column(kLines, rule);
        WriteSeparated(bits, column, kLines.size(), rule.generation,
                       hasExtents ? std::span(kLines) : std::span<const Shape>());
        CCompStream stream(MakeMemorySource(bits.GetBytes()));
        stream.Seek(4);
        decoder.Start(stream);
        ASSERT_EQ(decoder.GetCount(), kLines.size());
        // Goes back, repeats and skips, since no shape may depend on the one decoded before it.
        for (const uint32_t record : {1, 0, 1, 2, 0})
            EXPECT_EQ(Show(decoder.DecodeAt(stream, record)), kShownLines[record]) << record;
        // Extents are stored only in some kinds of column. The others have to answer with nothing
        // rather than work one out.
        EXPECT_EQ(decoder.GetStoredExtent(0),
                  hasExtents ? std::optional(SExtent32{5, -3, 8, 10}) : std::nullopt);
        EXPECT_THROW(decoder.DecodeAt(stream, 3), CException);
        // Moves one bit past the start of the column, where Start refuses to begin. This comes
        // last, as the decoder is of no use to the checks above after a failed start.
        stream.Seek(4);
        stream.ReadBit();
        EXPECT_THROW(decoder.Start(stream), CNotSupportedException);
    };
    check(*CreateSeparatedShapeDispatcher(rules::kSeparatedPolygons), {}, false);
    check(*CreateSeparatedShapeDispatcher(rules::kSeparatedPolygonsWithExtents), {}, true);
    check(*CreateSeparatedShapeDispatcher(272), {.generation = kFirst}, false);
    check(*CreateSeparatedShapeDispatcher(373), {.generation = kFirst, .isBoundary = true}, true);
    EXPECT_EQ(CreateSeparatedShapeDispatcher(274), nullptr);
}

// What was decoded before must not show, even where shapes are chained.
TEST(ShapeCodecs, DecodeSeparatedChainsFromTheirStart) {
    writer::BitWriter bits;
    writer::ShapeWriter column({{{{10, 10}, {11, 11}}}, {{{20, 20}, {21, 21}}}}, {.isChained = true});
    WriteSeparated(bits, column, 2, writer::Generation::second);
    CCompStream stream(MakeMemorySource(bits.GetBytes()));
    const auto decoder = CreateSeparatedShapeDispatcher(rules::kSeparatedPolygons);
    decoder->Start(stream);
    // Record 1 is decoded first with nothing before it, then again right after record 0. If the
    // end of record 0 leaked into the chain, the two texts would differ.
    const std::string second = Show(decoder->DecodeAt(stream, 1));
    decoder->DecodeAt(stream, 0);
    EXPECT_EQ(Show(decoder->DecodeAt(stream, 1)), second);
}

TEST(ShapeCodecs, RefuseMorePointsThanTheColumnAllows) {
    // Writes only the head of a column. All three number columns in it are constants, which take
    // no bits per shape, so the decoder can be fed any count without the file growing.
    const auto decode = [](uint32_t maxPoints, uint32_t maxParts, uint32_t parts, uint32_t pointsOfPart) {
        writer::BitWriter bits;
        bits.WriteBits(0b0100, 4);  // no nulls, every shape from the start, several parts
        for (const uint32_t coordinate : {0, 0})
            bits.WriteU32(coordinate);
        for (const uint32_t number : {maxPoints, maxPoints, maxParts, maxParts})
            bits.WriteVarUInt(number, 5);
        // The constants are the step between coordinates, the parts of a shape and the points of a
        // part. From 0,0 each point moves on by 1,1, through both parts: 1,1 2,2 | 3,3 4,4.
        for (const uint32_t constant : {1u, parts, pointsOfPart})
            writer::NumberWriter({}, {.base = constant}).WriteHead(bits);
        CCompStream stream(MakeMemorySource(bits.GetBytes()));
        const auto decoder = CreateShapeDispatcher(rules::kPolylines);
        decoder->Start(stream);
        return Show(decoder->Decode(stream));
    };
    EXPECT_EQ(decode(4, 2, 2, 2), "1,1,5,5: 1,1 2,2 | 3,3 4,4");
    // Two parts of two points are four, one more than the three allowed. The next two break the
    // limit on parts and the rule that a part has points.
    EXPECT_THROW(decode(3, 2, 2, 2), CArchiveException);
    EXPECT_THROW(decode(4, 1, 2, 2), CArchiveException);
    EXPECT_THROW(decode(4, 2, 2, 0), CArchiveException);
    EXPECT_THROW(decode(4, 1u << 28, 1u << 28, 1), CArchiveException);  // at once
    // Twice 0x80000001 is 0x100000002, which would pass as 2 if the sum were kept in 32 bits.
    EXPECT_THROW(decode(4, 2, 2, 0x80000001), CArchiveException);       // 2 in 32 bits
    // One part with as many points as the column allows breaks neither limit, so the failure has
    // to come from somewhere else, and with another type.
    EXPECT_THROW(decode(0xFFFFFFFF, 2, 1, 0xFFFFFFFF), CXJExceptionEx);
}

}  // namespace
