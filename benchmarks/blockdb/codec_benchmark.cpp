/*
 * Builds six columns from the streets of one network and times how fast each is decoded and
 * inflated. main fills the global network first, because the column builders and the benchmark
 * bodies read it. Each builder cuts the streets into blocks, and Column::AddBlock stores a block
 * twice: through a column writer into one shared coded stream, and through zlib into a buffer of
 * its own. Register then hands the finished column to a pair of benchmarks, each of which goes
 * through all blocks in one iteration.
 */
#include <cmath>
#include <cstring>
#include <fstream>
#include <iterator>
#include <random>
#include <stdexcept>
#include <string>
#include <vector>

#include <benchmark/benchmark.h>
#include <zlib.h>

#include "blockdb/storage/codecs/decompressor.h"
#include "blockdb/storage/codecs/shape_codecs.h"
#include "blockdb/storage/writer/network.h"
#include "blockdb/storage/writer/run_writer.h"
#include "blockdb/storage/writer/shape_writer.h"

// Decodes the columns of a street table, block after block. Each column stands beside zlib inflating the same
// values in their plain form: 32-bit numbers, texts behind each other, or coordinates.
//
// The streets are those of the network file given as an argument, or of the one in the current folder, or of
// a made-up town.

namespace {

constexpr size_t kRecordsPerBlock = 1000;

// Set once in main, before any column is built. The streets must stay where they are while columns
// are built, since the position of a street in the vector is used as its number.
writer::Network network;

/// A made-up town whose streets are not all alike.
writer::Network MakeTown() {
    // The seed is fixed, so every run gets the same town and results can be compared.
    writer::Network town = writer::MakeGrid(100, 100, 1);
    std::mt19937 random(1);
    // Adds 0 to 0.000999 to each coordinate, in steps of a millionth.
    const auto shift = [&](writer::LonLat& place) {
        place.lon += static_cast<double>(random() % 1000) * 1e-6;
        place.lat += static_cast<double>(random() % 1000) * 1e-6;
    };
    std::ranges::for_each(town.junctions, shift);
    // Streets name their ends by index into junctions, so those that met before the shift still
    // meet. Only the points between the ends belong to a single street.
    for (writer::Street& street : town.streets)
        std::ranges::for_each(street.via, shift);
    return town;
}

/// The blocks of one column, coded and deflated.
struct Column {
    writer::BitWriter coded{};
    std::vector<uint32_t> starts{};  ///< of each block in the coded file
    std::vector<std::vector<Bytef>> deflated{};
    // The last block may hold fewer than kRecordsPerBlock, so the decoders take the count from
    // here.
    std::vector<size_t> records{};
    // Sizes before deflating. Inflate takes the largest as the size of its buffer.
    std::vector<size_t> plainBytes{};

    void AddBlock(writer::ColumnWriter& writer, size_t count, const std::string& plain) {
        // Blocks begin at a word boundary, so that a start can be told in whole bytes. The offset
        // must be noted after the padding and before the block is written, or a decoder would seek
        // to the wrong place.
        coded.PadToWord();
        starts.push_back(coded.GetByteCount());
        WriteColumn(coded, writer, count);
        records.push_back(count);
        plainBytes.push_back(plain.size());
        // compressBound gives the most that compress can need. compress then sets size to the
        // bytes it really used, and the rest of the buffer is cut off.
        uLongf size = compressBound(plain.size());
        std::vector<Bytef> packed(size);
        compress(packed.data(), &size, reinterpret_cast<const Bytef*>(plain.data()), plain.size());
        packed.resize(size);
        deflated.push_back(std::move(packed));
    }
};

template <class Value, class Of>
std::vector<std::vector<Value>> SplitIntoBlocks(Of valueOf) {
    // A new block begins at streets 0, 1000, 2000 and so on: 2500 streets give blocks of 1000,
    // 1000 and 500. No block is ever empty, and a network without streets gives none.
    std::vector<std::vector<Value>> blocks;
    for (size_t i = 0; i < network.streets.size(); ++i) {
        if (i % kRecordsPerBlock == 0) blocks.emplace_back();
        blocks.back().push_back(valueOf(network.streets[i]));
    }
    return blocks;
}

// Copies the bytes as they lie in memory, so Value must be a plain type without pointers to data
// elsewhere.
template <class Value>
void AppendPlain(std::string& plain, const Value& value) {
    plain.append(reinterpret_cast<const char*>(&value), sizeof value);
}

template <class Numbers, class Of>
Column NumberColumn(Of numberOf, writer::NumberRule rule = {}) {
    Column column;
    for (const std::vector<uint64_t>& block : SplitIntoBlocks<uint64_t>(numberOf)) {
        std::string plain;
        // The writer gets 64-bit numbers, but the plain form keeps the low 32 bits, the same width
        // that DecodeNumbers asks for.
        for (const uint64_t number : block)
            AppendPlain(plain, static_cast<uint32_t>(number));
        Numbers numbers(block, rule);
        column.AddBlock(numbers, block.size(), plain);
    }
    return column;
}

template <class Texts, class Of>
Column TextColumn(Of textOf) {
    Column column;
    // The plain form has neither separators nor lengths. Inflating it yields only the characters,
    // while DecodeTexts also has to find where each text ends.
    for (const std::vector<std::string>& block : SplitIntoBlocks<std::string>(textOf)) {
        std::string plain;
        for (const std::string& text : block)
            plain += text;
        Texts texts(block);
        column.AddBlock(texts, block.size(), plain);
    }
    return column;
}

// The line of a street from its first junction through its via points to its last, in whole units
// of kStreetScale, rounded to the nearest. It has at least two points. A junction index out of
// range throws, also a negative one, which turns into a huge size_t.
std::vector<writer::Point> StoredPoints(const writer::Street& street) {
    std::vector<writer::Point> points;
    const auto add = [&](const writer::LonLat& place) {
        points.push_back({static_cast<int32_t>(std::lround(place.lon / writer::kStreetScale)),
                          static_cast<int32_t>(std::lround(place.lat / writer::kStreetScale))});
    };
    add(network.junctions.at(static_cast<size_t>(street.from)));
    std::ranges::for_each(street.via, add);
    add(network.junctions.at(static_cast<size_t>(street.to)));
    return points;
}

Column ShapeColumn() {
    Column column;
    const auto blocks = SplitIntoBlocks<writer::Shape>(
        [](const writer::Street& street) { return writer::Shape{StoredPoints(street)}; });
    for (const std::vector<writer::Shape>& block : blocks) {
        std::string plain;
        for (const writer::Shape& shape : block)
            for (const writer::Point& point : shape[0])
                AppendPlain(plain, point);
        // Each block starts from the first point of its own first shape, so it can be decoded
        // without the blocks before it. That point exists, as blocks are not empty and each shape
        // has one line of two or more points.
        writer::ShapeWriter shapes(block, {.start = block[0][0][0]});
        column.AddBlock(shapes, block.size(), plain);
    }
    return column;
}

void CountRecords(benchmark::State& state) {
    // One iteration covers the whole column, thus every street once.
    state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(network.streets.size()));
}

void Inflate(benchmark::State& state, const Column& column) {
    // One buffer, large enough for the largest block, serves all of them, so no allocation is
    // timed.
    std::vector<Bytef> plain(*std::ranges::max_element(column.plainBytes));
    for (auto _ : state)
        for (const std::vector<Bytef>& block : column.deflated) {
            // uncompress reads the room in the buffer from size and overwrites it with the length
            // of the result, so it must be set anew for each block.
            uLongf size = plain.size();
            if (uncompress(plain.data(), &size, block.data(), block.size()) != Z_OK)
                throw std::runtime_error("cannot inflate");
            benchmark::DoNotOptimize(plain.data());
        }
    CountRecords(state);
}

void DecodeNumbers(benchmark::State& state, const Column& column, const GUID& rule) {
    // Stream, decoder and buffer are made once, outside the timed loop.
    CCompStream stream(MakeMemorySource(column.coded.GetBytes()));
    const std::unique_ptr<CDecompDispatcher> decoder = CreateDecompDispatcher(rule);
    std::vector<std::byte> values(kRecordsPerBlock * sizeof(uint32_t));
    for (auto _ : state)
        for (size_t block = 0; block < column.starts.size(); ++block) {
            // The order matters: the stream must stand at the start of the block before Start, and
            // Start comes before the values are decoded.
            stream.Seek(column.starts[block]);
            decoder->Start(stream);
            // The span is cut to the records of this block: 500 records in the last one fill 2000
            // of the 4000 bytes.
            decoder->DecodeFixed(stream, sizeof(uint32_t),
                                 std::span(values).first(column.records[block] * sizeof(uint32_t)));
            benchmark::DoNotOptimize(values.data());
        }
    CountRecords(state);
}

void DecodeTexts(benchmark::State& state, const Column& column, const GUID& rule) {
    constexpr uint32_t kLongest = 256;
    CCompStream stream(MakeMemorySource(column.coded.GetBytes()));
    const std::unique_ptr<CDecompDispatcher> decoder = CreateDecompDispatcher(rule);
    std::vector<std::byte> values;
    std::vector<uint32_t> ends(kRecordsPerBlock);
    for (auto _ : state)
        for (size_t block = 0; block < column.starts.size(); ++block) {
            // Clearing keeps the capacity, so the vector stops growing once it has held the
            // largest block.
            values.clear();
            stream.Seek(column.starts[block]);
            decoder->Start(stream);
            decoder->DecodeVariable(stream, kLongest, values, std::span(ends).first(column.records[block]));
            benchmark::DoNotOptimize(values.data());
        }
    CountRecords(state);
}

void DecodeShapes(benchmark::State& state, const Column& column) {
    CCompStream stream(MakeMemorySource(column.coded.GetBytes()));
    const std::unique_ptr<CShapeDecompDispatcher> decoder = CreateShapeDispatcher(rules::kPolylines);
    std::vector<SPoint32> points;
    for (auto _ : state)
        for (size_t block = 0; block < column.starts.size(); ++block) {
            points.clear();
            stream.Seek(column.starts[block]);
            decoder->Start(stream);
            // Shapes come one at a time, and their points are gathered for the whole block, which
            // gives the same result as the plain form that zlib restores.
            for (size_t record = 0; record < column.records[block]; ++record) {
                const SShapeValue shape = decoder->Decode(stream);
                points.insert(points.end(), shape.points.begin(), shape.points.end());
            }
            benchmark::DoNotOptimize(points.data());
        }
    CountRecords(state);
}

/// The decoder beside zlib.
template <class Decode, class... Rule>
void Register(const std::string& name, Column column, Decode decode, Rule... rule) {
    // The library runs the benchmarks after this function has returned, so both lambdas share
    // ownership of the column instead of referring to a local one.
    const auto shared = std::make_shared<const Column>(std::move(column));
    benchmark::RegisterBenchmark((name + "/decode").c_str(),
                                 [=](benchmark::State& state) { decode(state, *shared, rule...); });
    benchmark::RegisterBenchmark((name + "/inflate").c_str(),
                                 [=](benchmark::State& state) { Inflate(state, *shared); });
}

void RegisterColumns() {
    // The sum of the distances between neighbouring stored points, with the fraction dropped at
    // the end: (0,0), (3,4), (3,10) give 5 + 6 = 11.
    const auto length = [](const writer::Street& street) {
        const std::vector<writer::Point> points = StoredPoints(street);
        double sum = 0;
        for (size_t i = 1; i < points.size(); ++i)
            sum += std::hypot(points[i].x - points[i - 1].x, points[i].y - points[i - 1].y);
        return static_cast<uint64_t>(sum);
    };
    const auto speed = [](const writer::Street& street) { return static_cast<uint64_t>(street.kmh); };
    const auto junction = [](const writer::Street& street) { return static_cast<uint64_t>(street.from); };
    const auto name = [](const writer::Street& street) { return street.name; };
    // Texts that are all different, which is what spelling them out is for.
    const auto address = [&](const writer::Street& street) {
        // The number of the street is the distance of its address from the start of the vector.
        // This works only because SplitIntoBlocks passes a reference to the element itself; a copy
        // would have an unrelated address.
        return street.name + ' ' + std::to_string(&street - network.streets.data());
    };
    // Writer and rule belong together: the rule selects the decoder that has to understand what
    // the writer wrote.
    Register("speeds", NumberColumn<writer::RunWriter>(speed), DecodeNumbers, rules::kNumberRuns);
    Register("junctions", NumberColumn<writer::NumberWriter>(junction, {.base = {}}), DecodeNumbers,
             rules::kNumbers);
    Register("lengths", NumberColumn<writer::NumberWriter>(length), DecodeNumbers, rules::kNumbers);
    Register("names", TextColumn<writer::WordWriter>(name), DecodeTexts, rules::kWords);
    Register("addresses", TextColumn<writer::SymbolWriter>(address), DecodeTexts, rules::kSymbols);
    Register("polylines", ShapeColumn(), DecodeShapes);
}

}  // namespace

int main(int argc, char** argv) {
    // Takes the library's own options out of argv, so what is left at argv[1] can be the network
    // file.
    benchmark::Initialize(&argc, argv);
    std::ifstream file(argc > 1 ? argv[1] : "liechtenstein.net");
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    // A file that cannot be opened reads as empty text, so it leads to the made-up town just as an
    // empty file does.
    network = text.empty() ? MakeTown() : writer::ReadNetwork(text);
    RegisterColumns();
    benchmark::RunSpecifiedBenchmarks();
}
