/*
 * Encodes columns of numbers, texts, ranges and points with the writer classes, decodes them again
 * and compares the result byte for byte. The builder functions pair a writer with the rule that
 * selects its decoder and with the bytes expected back, and AllColumns joins them. The round-trip
 * test and the damage test both run over that list, so a column added to a builder is covered by
 * both. Two further tests prepare their own streams, for appending to a growing buffer and for
 * separated texts. A decoder has to be started on a stream before it decodes, and again whenever
 * the stream is rewound.
 */
#include <cmath>
#include <cstring>
#include <ctime>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/codecs/decompressor.h"
#include "blockdb/storage/writer/run_writer.h"
#include "blockdb/storage/writer/shape_writer.h"
#include "blockdb/storage/writer/small_writers.h"
#include "framework/object/error.h"

namespace {

using writer::BitWriter;
using writer::CodeTable;
using writer::Generation;
using writer::TreeShape;

constexpr Generation kFirst = Generation::first;
constexpr Generation kSecond = Generation::second;

// Gives the object's bytes as they lie in memory, so expectations follow the byte order of the
// machine. Suitable only for trivially copyable values without padding, since padding bytes would
// make the comparison arbitrary.
template <class Value>
std::string BytesOf(const Value& value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// One case for the tests: what to write, which decoder reads it and what must come out. Copies of
// a column share their writer, because only the pointer is copied.
struct Column {
    const char* name;
    // Holds either a number or a GUID; DecoderOf picks the matching way to create the decoder.
    std::variant<uint32_t, GUID> rule;
    std::shared_ptr<writer::ColumnWriter> writer;
    std::vector<std::string> values;
    // Either empty, which means that no value is null, or exactly as long as the values, because
    // CheckColumn indexes both with the same counter.
    std::vector<bool> nulls{};
};

// Moves a writer to the heap behind its base type. The common return type is also what lets
// NumberColumn choose between two writer classes in one conditional expression.
template <class Writer>
std::shared_ptr<writer::ColumnWriter> Share(Writer writer) {
    return std::make_shared<Writer>(std::move(writer));
}

// Every length of difference, both signs, repetitions, and more distinct ones than a short code reaches.
std::vector<uint64_t> Numbers(bool is64Bit) {
    std::vector<uint64_t> numbers{0, 0, 7, 7, 7, 3};
    // The offset -2 wraps as an unsigned number, and the sum wraps back: bit 3 gives 8, 9, 9, 6.
    // For bit 0 the sum is 1 - 2, which leaves all bits set, cut to 0xFFFFFFFF for 32 bits. With
    // the six numbers in front this makes 134 numbers, or 262 for 64 bits.
    for (uint32_t bit = 0; bit < (is64Bit ? 64u : 32u); ++bit)
        for (const uint64_t offset : {0, 1, 1, -2}) {
            const uint64_t number = (uint64_t{1} << bit) + offset;
            numbers.push_back(is64Bit ? number : static_cast<uint32_t>(number));
        }
    return numbers;
}

// Builds the expectation from the same numbers and rule that the writer gets, so the two can't
// drift apart. With hasRuns the numbers go through the run writer, and the rule passed in has to
// name a decoder for runs.
Column NumberColumn(const char* name, std::variant<uint32_t, GUID> rule, writer::NumberRule how,
                    const std::vector<uint64_t>& numbers, bool hasRuns = false) {
    Column column{
        name,
        rule,
        hasRuns ? Share(writer::RunWriter(numbers, how)) : Share(writer::NumberWriter(numbers, how)),
        {}};
    for (const uint64_t number : numbers) {
        // Keeps the first 4 of 8 bytes for a 32-bit column, which are the low ones on a
        // little-endian machine. A null number still has its bytes expected: with 7 as null, a 7
        // must come back as 7 and be flagged as well.
        column.values.push_back(BytesOf(number).substr(0, how.is64Bit ? 8 : 4));
        column.nulls.push_back(number == how.null);
    }
    return column;
}

// Varies one or two settings of the number rule per column, so that a failure, traced by the
// column's name, points to the setting. The wide numbers go only to rules with is64Bit; elsewhere
// the expectation would keep just half of each.
std::vector<Column> NumberColumns() {
    const std::vector<uint64_t> numbers = Numbers(false);
    const std::vector<uint64_t> wide = Numbers(true);
    // Multiples of 10, to suit the scale of 10 in the scaled column. That column also takes 30 as
    // its null, so its first two values are expected to be null.
    const std::vector<uint64_t> tens{30, 30, 0, 120, 70, 70};
    return {
        NumberColumn("from a base", rules::kNumbers, {.base = 100}, numbers),
        NumberColumn("running sum", rules::kNumbers, {.base = {}}, numbers),
        NumberColumn("deep tree", rules::kNumbers, {.tree = TreeShape::comb}, numbers),
        NumberColumn("repeats", rules::kNumbers, {.repeats = true, .null = 7}, numbers),
        NumberColumn("repeated sum", rules::kNumbers, {.repeats = true, .base = {}}, numbers),
        NumberColumn("scaled", rules::kNumbers, {.null = 30, .scale = 10}, tens),
        NumberColumn("code table", rules::kNumbers, {.codeTable = CodeTable::numbers}, numbers),
        NumberColumn("constant", rules::kNumbers, {.base = 50}, std::vector<uint64_t>(100, 50)),
        NumberColumn("64 bits", rules::kNumbers64, {.is64Bit = true, .null = 1ull << 40, .base = 5ull << 40},
                     wide),
        NumberColumn("64 bits, sum", rules::kNumbers64, {.is64Bit = true, .base = {}}, wide),
        NumberColumn("first generation", 1u, {.generation = kFirst}, numbers),
        NumberColumn("first code table", 1u, {.generation = kFirst, .codeTable = CodeTable::numbers},
                     numbers),
        NumberColumn("first byte table", 1u, {.generation = kFirst, .codeTable = CodeTable::bytes}, numbers),
        NumberColumn("first table of an empty text", 1u,
                     {.generation = kFirst, .base = 50, .codeTable = CodeTable::bytes},
                     std::vector<uint64_t>(100, 50)),
        NumberColumn("runs", rules::kNumberRuns, {.null = 7}, numbers, true),
        NumberColumn("64-bit runs", rules::kNumberRuns64, {.is64Bit = true}, wide, true),
        NumberColumn("first runs", 11u, {.generation = kFirst}, numbers, true),
    };
}

// Makes the text columns. Apart from the single frequent words, the list given to the writer is
// also the list expected back, and no value is expected to be null.
std::vector<Column> TextColumns() {
    const std::vector<std::string> texts{"",           "Low Street",    "Low Street", "Low Street",
                                         "Mid Street", "Street",        "",           "",
                                         "A",          "Old Mill Lane", "Low Lane"};
    std::vector<std::string> wide = texts;
    // Puts a zero after each character to make two-byte text. The size is read anew in each round,
    // so the last character gets its zero too: "A" grows from one byte to two and the loop ends at
    // i = 3. Empty texts stay empty.
    for (std::string& text : wide)
        for (size_t i = 1; i <= text.size(); i += 2)
            text.insert(i, 1, '\0');
    std::vector<std::string> many;  // enough to be read through a table
    // Mixes repeated texts with endings of zero to two letters. For i = 5, 25 % 11 picks index 3
    // and the ending is two times 'f', giving "Low Streetff"; for i = 0 the text is empty.
    for (size_t i = 0; i < 300; ++i)
        many.push_back(texts[i * i % texts.size()] + std::string(i % 3, static_cast<char>('a' + i % 26)));
    const writer::TextRule first{.generation = kFirst};
    const writer::TextRule firstRepeating{.generation = kFirst, .repeats = true};
    const writer::TextRule repeating{.repeats = true};
    const writer::TextRule wideChars{.charWidth = 2, .tree = TreeShape::comb};
    const writer::TextRule wideRepeating{.repeats = true, .charWidth = 2};

    using Symbols = writer::SymbolWriter;
    using Words = writer::WordWriter;
    using Frequent = writer::FrequentWordWriter;
    using Runs = writer::RunWriter;
    // Where a value is one word, the empty one is delivered as the zero that ends it.
    std::vector<std::string> ended = texts;
    for (std::string& text : ended)
        if (text.empty()) text = std::string(1, '\0');
    // The "unnamed" column has nothing but empty values, so its greatest width is 0 and
    // CheckColumn leaves out the checks with too narrow a width.
    return {
        {"symbols", rules::kSymbols, Share(Symbols(texts)), texts},
        {"wide symbols", rules::kSymbols, Share(Symbols(wide, wideChars)), wide},
        {"repeated symbols", rules::kSymbols, Share(Symbols(texts, repeating)), texts},
        {"first symbols", 2u, Share(Symbols(texts, firstRepeating)), texts},
        {"literal symbols", 2u, Share(Symbols(texts, first, true)), texts},
        {"many symbols", rules::kSymbols, Share(Symbols(many)), many},
        {"many symbols, deep tree", rules::kSymbols, Share(Symbols(many, {.tree = TreeShape::comb})), many},
        {"many literal symbols", 2u, Share(Symbols(many, first, true)), many},
        {"symbol runs", rules::kSymbolRuns, Share(Runs::Of<Symbols>(texts)), texts},
        {"first symbol runs", 12u, Share(Runs::Of<Symbols>(texts, first)), texts},

        {"words", rules::kWords, Share(Words(texts)), texts},
        {"wide words", rules::kWords, Share(Words(wide, wideRepeating)), wide},
        {"first words", 3u, Share(Words(texts, firstRepeating)), texts},
        {"unnamed", rules::kWords, Share(Words({"", ""})), {"", ""}},
        {"word runs", rules::kWordRuns, Share(Runs::Of<Words>(texts)), texts},
        {"first word runs", 13u, Share(Runs::Of<Words>(texts, first)), texts},

        {"frequent words", rules::kFrequentWords, Share(Frequent(texts, repeating)), texts},
        {"wide frequent words", rules::kFrequentWords, Share(Frequent(wide, wideChars)), wide},
        {"single frequent words", rules::kFrequentWords, Share(Frequent(texts, {}, '\0')), ended},
        {"first frequent words", 5u, Share(Frequent(texts, first)), texts},
        {"frequent word runs", rules::kFrequentWordRuns, Share(Runs::Of<Frequent>(texts)), texts},
        {"first frequent word runs", 15u, Share(Runs::Of<Frequent>(texts, first)), texts},
    };
}

// Makes the columns of floats, two-stream numbers, ranges, pairs and points. Their values are
// structures or rounded numbers, so the expected bytes are put together here by hand.
std::vector<Column> SmallColumns() {
    std::vector<Column> columns;
    const std::vector<double> doubles{1.5, 1.3, 1.3, -20000.75, 0.0, 12.34};
    for (const auto& [name, rule, how] :
         {std::tuple{"floats", std::variant<uint32_t, GUID>(rules::kFloats),
                     writer::FloatRule{.decimals = 2, .null = 0.0, .base = 12.345}},
          std::tuple{"float sums", std::variant<uint32_t, GUID>(4u),
                     writer::FloatRule{.generation = kFirst, .decimals = 2, .base = {}}}}) {
        Column column{name, rule, Share(writer::FloatWriter(doubles, how)), {}};
        for (const double number : doubles) {
            // The comparison is bit for bit, so the expected number is computed as a whole number
            // of hundredths times 0.01: 12.34 becomes 1234 * 0.01. Using the original double
            // instead could differ in the last bit.
            column.values.push_back(BytesOf(std::round(number * 100) * 0.01));
            column.nulls.push_back(number == how.null);
        }
        columns.push_back(column);
    }
    // Writes the same numbers once without a base and once with base 5, which is also the first
    // number. The largest, 4'000'000'000, doesn't fit a signed 32-bit integer.
    for (const std::optional<uint32_t> base : {std::optional<uint32_t>(), std::optional<uint32_t>(5)}) {
        const std::vector<uint32_t> numbers{5, 6, 6, 1000, 4'000'000'000};
        Column column{"two-stream numbers", 6u, Share(writer::TwoStreamNumberWriter(numbers, 9, base)), {}};
        for (const uint32_t number : numbers)
            column.values.push_back(BytesOf(number));
        columns.push_back(column);
    }

    using writer::Range;
    // Covers records with both ranges, with only the first, with only the second and with neither.
    // The three empty records in a row give the variant with runs something to repeat.
    const std::vector<writer::Ranges> ranges{
        {Range{10, 20}, Range{11, 21}}, {}, {}, {}, {Range{22, 30}}, {{}, Range{23, 29}}, {}};
    // Makes four columns: the first generation with 0 for a missing range and the second with 77,
    // each with and without runs.
    for (const uint32_t empty : {0, 77})
        for (const bool hasRuns : {false, true}) {
            const bool isFirst = empty == 0;
            Column column{
                "string ranges",
                isFirst ? std::variant<uint32_t, GUID>(21u) : rules::kStringRanges,
                Share(writer::StringRangeWriter(ranges, isFirst ? kFirst : kSecond, empty, hasRuns)),
                {}};
            // A missing range is expected as one whose two ends are the empty number. With 77, the
            // sixth record comes back as 77, 77, 23, 29.
            for (const writer::Ranges& record : ranges)
                column.values.push_back(BytesOf(std::pair(record.first.value_or(Range{empty, empty}),
                                                          record.second.value_or(Range{empty, empty}))));
            columns.push_back(column);
        }

    const std::vector<std::pair<uint32_t, uint32_t>> pairs{{1, 1}, {1, 2}, {2, 2}, {9, 8}};
    const std::vector<std::optional<writer::Point>> points{{{5, -6}}, {}, {{7, 8}}};
    Column pairColumn{"pairs", rules::kNumberPairs, Share(writer::NumberPairWriter(pairs, kSecond)), {}};
    for (const auto& pair : pairs)
        pairColumn.values.push_back(BytesOf(pair));
    columns.push_back(pairColumn);
    // Both generations must deliver the same bytes, so the expectation is taken from pairColumn,
    // which is still intact because push_back copied it.
    columns.push_back(
        {"first pairs", 22u, Share(writer::NumberPairWriter(pairs, kFirst)), pairColumn.values});
    Column pointColumn{"points", rules::kPoints, Share(writer::PointWriter(points)), {}};
    // Each expected value starts with a 32-bit word that is 1 for a missing point and 0 for a
    // present one, followed by the point or a default one. Missing points are also expected to be
    // flagged as null.
    for (const auto& point : points) {
        pointColumn.nulls.push_back(!point);
        pointColumn.values.push_back(BytesOf(std::pair(uint32_t{!point}, point.value_or(writer::Point{}))));
    }
    columns.push_back(pointColumn);
    return columns;
}

// The visitor is generic, so overload resolution chooses the creating function by what the variant
// holds at the time.
std::unique_ptr<CDecompDispatcher> DecoderOf(const std::variant<uint32_t, GUID>& rule) {
    return std::visit([](const auto& id) { return CreateDecompDispatcher(id); }, rule);
}

// Takes the length from the span, so zero bytes inside wide texts are compared too and don't end
// the string.
std::string Text(std::span<const std::byte> bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Decodes one column value by value, then all at once with variable and with fixed widths, and
// finally with a width one byte too small. One decoder and one stream serve all passes, so this
// also checks that starting again clears what the pass before left behind. The column must have at
// least one value, as ends.back() is read.
void CheckColumn(const Column& column) {
    SCOPED_TRACE(column.name);
    BitWriter bits;
    // Three bits ahead of the column make it begin off a byte boundary, so a decoder that assumes
    // alignment fails. Each start has to read them first, or decoding would begin three bits
    // early.
    bits.WriteBits(5, 3);
    WriteColumn(bits, *column.writer, column.values.size());
    CCompStream stream(MakeMemorySource(bits.GetBytes()));
    const std::unique_ptr<CDecompDispatcher> decoder = DecoderOf(column.rule);
    const auto start = [&] {
        stream.Seek(0);
        EXPECT_EQ(stream.ReadBits(3), 5u);
        decoder->Start(stream);
    };

    start();
    for (size_t i = 0; i < column.values.size(); ++i) {
        const SDecodedValue value = decoder->Decode(stream);
        EXPECT_EQ(Text(value.bytes), column.values[i]) << "value " << i;
        EXPECT_EQ(value.null, !column.nulls.empty() && column.nulls[i]) << "null " << i;
    }

    size_t width = 0;
    std::string joined;
    for (const std::string& value : column.values) {
        width = std::max(width, value.size());
        joined += value;
    }
    const auto widthBytes = static_cast<uint32_t>(width);
    start();
    std::vector<std::byte> values;
    std::vector<uint32_t> ends(column.values.size());
    // The texts land one behind the other in values, so the last end must equal the total length.
    // The other ends aren't compared here.
    decoder->DecodeVariable(stream, widthBytes, values, ends);
    EXPECT_EQ(Text(values), joined);
    EXPECT_EQ(ends.back(), joined.size());

    start();
    std::vector<std::byte> fields(width * column.values.size());
    // Field i begins at i * width whatever the length of its value. Only the bytes of the value
    // itself are compared, so nothing is demanded here of the rest of a shorter field.
    decoder->DecodeFixed(stream, widthBytes, fields);
    for (size_t i = 0; i < column.values.size(); ++i)
        EXPECT_EQ(Text(std::span(fields).subspan(i * width, column.values[i].size())), column.values[i]);
    // With width 0 there is no narrower width to try: widthBytes - 1 would wrap to 4294967295,
    // which is wide enough for anything.
    if (width == 0) return;
    start();
    // At least one value is exactly width bytes long, so one byte less can't hold it and the
    // decoder must refuse. The start that follows also requires it to recover from that exception.
    EXPECT_THROW(decoder->DecodeFixed(stream, widthBytes - 1, fields), CArchiveException);
    start();
    EXPECT_THROW(decoder->DecodeVariable(stream, widthBytes - 1, values, ends), CArchiveException);
}

// Builds new columns and writers at each call, so tests don't share writer state.
std::vector<Column> AllColumns() {
    std::vector<Column> columns = NumberColumns();
    for (const auto& more : {TextColumns(), SmallColumns()})
        columns.insert(columns.end(), more.begin(), more.end());
    return columns;
}

TEST(Codecs, DecodeWhatWasWritten) {
    for (const Column& column : AllColumns())
        CheckColumn(column);
}

// Guards the cost of appending as well as the result. Going over the earlier texts at each call
// would touch about 2.2 GB in total, for an output of only 220,000 bytes.
TEST(Codecs, AppendTextsWithoutTouchingThoseBefore) {
    constexpr uint32_t kTexts = 20'000;
    const std::string text = "High Street";
    BitWriter bits;
    writer::WordWriter column({text});  // a single word takes no bits, however often it comes
    WriteColumn(bits, column, 1);
    CCompStream stream(MakeMemorySource(bits.GetBytes()));
    const std::unique_ptr<CDecompDispatcher> decoder = CreateDecompDispatcher(rules::kWords);
    decoder->Start(stream);

    std::vector<std::byte> values;
    uint32_t end = 0;
    const std::clock_t start = std::clock();
    // One text is decoded per call and its end overwrites the previous one. Ends count from the
    // start of the whole buffer, so the last is 20,000 * 11 = 220,000. The width of 20 leaves room
    // for the 11 letters.
    for (uint32_t i = 0; i < kTexts; ++i)
        decoder->DecodeVariable(stream, 20, values, {&end, 1});
    EXPECT_EQ(end, kTexts * text.size());
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
}

// Reads texts that WriteSeparated wrote, in both generations. Asking for a fourth text when three
// were written must throw instead of delivering something.
TEST(Codecs, DecodeSeparatedTexts) {
    const std::vector<std::string> texts{"Low Street", "", "Mid Street"};
    for (const Generation generation : {kFirst, kSecond}) {
        BitWriter bits;
        writer::SymbolWriter column(texts, {.generation = generation});
        WriteSeparated(bits, column, texts.size(), generation);
        CCompStream stream(MakeMemorySource(bits.GetBytes()));
        const auto decoder =
            DecoderOf(generation == kFirst ? std::variant<uint32_t, GUID>(202u) : rules::kSeparatedSymbols);
        decoder->Start(stream);
        for (const std::string& text : texts)
            EXPECT_EQ(Text(decoder->Decode(stream).bytes), text);
        EXPECT_THROW(decoder->Decode(stream), CException);
    }
}

// Whatever a byte is changed to, decoding ends in values or in an exception.
TEST(Codecs, SurviveDamage) {
    // Tries three replacements for each byte in turn and compares no values, since a changed byte
    // may well decode to something else. The decoder is reused throughout, so it must start
    // properly after any failure.
    for (const Column& column : AllColumns()) {
        BitWriter bits;
        WriteColumn(bits, *column.writer, column.values.size());
        std::vector<std::byte> bytes = bits.GetBytes();
        const std::unique_ptr<CDecompDispatcher> decoder = DecoderOf(column.rule);
        for (std::byte& byte : bytes) {
            const std::byte sound = byte;
            for (const int damage : {0x00, 0x7F, 0xFF}) {
                SCOPED_TRACE(std::string(column.name) + ", byte " + std::to_string(&byte - bytes.data()));
                byte = static_cast<std::byte>(damage);
                // Made after the change and anew for each replacement, so nothing buffered from an
                // earlier attempt can hide the damage.
                CCompStream stream(MakeMemorySource(bytes));
                TryRun([&] {
                    decoder->Start(stream);
                    for (size_t i = 0; i < column.values.size(); ++i)
                        decoder->Decode(stream);
                });
            }
            // Put back before moving on, so that no more than one byte is wrong at a time.
            byte = sound;
        }
    }
}

}  // namespace
