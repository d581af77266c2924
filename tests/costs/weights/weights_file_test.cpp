/*
 * Writes weights files in three forms, two newer ones and an old one, and reads them back through
 * CWeightsDataI. Most tests make a file out of columns, open it with Weights and compare single
 * values by name and street. Some change the bytes between writing and opening, to get blocks that
 * share one place, a very large block, or counts that the file cannot hold. The last one runs the
 * reader over damaged files.
 */
#include "costs/weights/weights_file.h"

#include <cmath>
#include <cstring>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "network/writer/weights_writer.h"
#include "support/damage.h"

namespace {

using writer::WeightColumn;
using writer::WeightsForm;

/// An open weights file with its bytes.
class Weights {
public:
    explicit Weights(std::vector<std::byte> bytes)
        : bytes_(std::move(bytes)),
          data_(std::make_unique<CCompStream>(MakeMemorySource(bytes_, u"C:\\net0.wt2")), cache_) {}

    double Get(std::u16string_view name, uint32_t street) {
        return data_.GetValue(street, data_.FindWeight(name).value());
    }
    CWeightsDataI& Data() { return data_; }

private:
    // Has to stay before data_, which is built from these bytes and the cache: members are built
    // in the order of their declaration.
    std::vector<std::byte> bytes_;
    CBlockCache cache_{1 << 20};
    CWeightsDataI data_;
};

const writer::NumberedNetwork kNine = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);

TEST(WeightsFile, ReadsTheSameFromEveryForm) {
    const std::vector<WeightColumn> columns = writer::MeasureStreets(kNine.network);
    EXPECT_EQ(columns[0].numbers[0], 559022u);
    EXPECT_EQ(columns[1].numbers[8], 104362u);
    for (const auto& file : {WriteWeights(kNine, columns, WeightsForm::sequential),
                             WriteWeights(kNine, columns, WeightsForm::parts), WriteOldWeights(kNine)}) {
        Weights weights(file);
        ASSERT_EQ(weights.Data().GetElementCount(), 12u);
        // The old form is written without the columns, so it has no length or time to compare.
        const bool hasColumns = weights.Data().GetWeights().size() > 2;
        // Goes from the last street to the first, so a value must not depend on those before it
        // having been read.
        for (uint32_t street = 12; street-- > 0;) {
            EXPECT_EQ(weights.Get(u"BlockID", street), kNine.edges[street].block);
            EXPECT_EQ(weights.Get(u"direction", street), kNine.edges[street].code);
            if (!hasColumns) continue;
            // The stored numbers are multiplied by a factor: for street 8 the time 104362 becomes
            // 104.362.
            EXPECT_DOUBLE_EQ(weights.Get(u"Length", street),
                             columns[0].numbers[street] * 6.213765977145769e-07);
            EXPECT_DOUBLE_EQ(weights.Get(u"Time", street), columns[1].numbers[street] * 0.001);
        }
        EXPECT_THROW(weights.Data().GetValue(12, 0), CXJExceptionEx);
        EXPECT_THROW(weights.Data().GetValue(0, 6), CXJExceptionEx);
    }
}

TEST(WeightsFile, KnowsStreetsWithoutAValue) {
    WeightColumn speeds{.name = "Speed", .numbers = std::vector<uint32_t>(12, 50), .null = 7};
    speeds.numbers[3] = speeds.numbers[8] = 7;
    // Stored as 4294967292 and read back as -4, so the numbers of this column have a sign. The
    // streets 3 and 8 hold the null number 7 and read as NaN.
    speeds.numbers[5] = static_cast<uint32_t>(-4);
    Weights weights(WriteWeights(kNine, {speeds}, WeightsForm::parts));
    for (uint32_t street = 0; street < 12; ++street)
        EXPECT_EQ(std::isnan(weights.Get(u"Speed", street)), street == 3 || street == 8) << street;
    EXPECT_EQ(weights.Get(u"Speed", 5), -4);
}

TEST(WeightsFile, TakesClockPositionsForAzimuths) {
    // With 12 positions: 0 holds 0 and 6, and 13 holds 2 and 7.
    WeightColumn sectors{.name = "Sector", .numbers = std::vector<uint32_t>(12, 0), .pairModulus = 12};
    sectors.numbers[7] = 13;
    for (const WeightsForm form : {WeightsForm::sequential, WeightsForm::parts}) {
        Weights weights(WriteWeights(kNine, {sectors}, form));
        // These azimuths are 120 - 30 * position: 0 gives 120, 6 gives -60, 2 gives 60 and 7 gives
        // -90.
        EXPECT_EQ(weights.Get(u"FromAzimuth", 0), 120);
        EXPECT_EQ(weights.Get(u"ToAzimuth", 0), -60);
        EXPECT_EQ(weights.Get(u"FromAzimuth", 7), 60);
        EXPECT_EQ(weights.Get(u"ToAzimuth", 7), -90);
    }
    std::vector<writer::Sectors> positions(12);
    positions[2] = {3, 4};
    positions[11] = {11, 15};
    Weights weights(WriteOldWeights(kNine, positions));
    // In the old form it is 90 - 30 * position, brought into the range from 0 up to 360: 4 gives
    // -30 and so 330, 11 gives -240 and so 120, 15 gives -360 and so 0.
    EXPECT_EQ(weights.Get(u"FromAzimuth", 0), 90);
    EXPECT_EQ(weights.Get(u"FromAzimuth", 2), 0);
    EXPECT_EQ(weights.Get(u"ToAzimuth", 2), 330);
    EXPECT_EQ(weights.Get(u"FromAzimuth", 11), 120);
    EXPECT_EQ(weights.Get(u"ToAzimuth", 11), 0);
}

TEST(WeightsFile, DescribesItsWeights) {
    Weights weights(WriteWeights(kNine, {{.name = "Height",
                                          .numbers = std::vector<uint32_t>(12, 1),
                                          .type = weight_type::kRestriction,
                                          .isOnByDefault = true,
                                          .parameter = 3.5}}));
    // The block and the direction come first, so the first column written is weight 2.
    const SStoredWeight& height = weights.Data().GetWeights()[2];
    EXPECT_EQ(height.type, weight_type::kRestriction);
    EXPECT_TRUE(height.isOnByDefault);
    EXPECT_EQ(weights.Get(u"Height", 11), 1);
}

TEST(WeightsFile, ReadsPointsWithTheirOwnScale) {
    writer::PointColumn points{
        .points = std::vector<writer::Point>(12, {20, 7}), .offsetX = 100, .offsetY = 300, .scale = 2};
    points.points[5] = {30, -1};
    const std::vector<WeightColumn> columns{
        {.name = "P", .numbers = {}, .points = points},
        {.name = "Q", .numbers = {}, .unitCode = 1, .factor = 5.0, .points = points},
        {.name = "N", .numbers = std::vector<uint32_t>(12, 20), .unitCode = 1, .factor = 5.0}};
    for (const WeightsForm form : {WeightsForm::sequential, WeightsForm::parts}) {
        Weights weights(WriteWeights(kNine, columns, form));
        for (const std::u16string name : {u"P", u"Q"}) {
            // A coordinate is offset + scale * number: 100 + 2 * 20 = 140 and 300 + 2 * 7 = 314.
            // The factor of Q leaves its points alone, while that of N makes 20 * 5 = 100.
            EXPECT_EQ(weights.Get(name + u"X", 0), 140);
            EXPECT_EQ(weights.Get(name + u"Y", 0), 314);
            EXPECT_EQ(weights.Get(name + u"X", 5), 160);
            // Coordinates have no sign here, so -1 is read as 4294967295 before it is scaled.
            EXPECT_EQ(weights.Get(name + u"Y", 5), 300 + 2 * 4294967295.0);
        }
        EXPECT_EQ(weights.Get(u"N", 0), 100);
    }
}

// As where all turns cost the same. The last block has only the first half of the elements there.
TEST(WeightsFile, MayHaveAllBlocksInOnePlace) {
    constexpr uint32_t kBlocks = 12;
    writer::NumberedNetwork town{.network = {}, .layout = {.weightsPerBlock = 1000}, .edges = {}};
    town.edges.assign(11'500, {.code = 3, .block = 9});
    const WeightColumn cost{.name = "Cost", .numbers = std::vector<uint32_t>(town.edges.size(), 5)};
    for (std::vector<std::byte> file :
         {WriteWeights(town, {cost}, WeightsForm::sequential), WriteWeights(town, {cost}, WeightsForm::parts),
          WriteOldWeights(town)}) {
        const bool isOld = file[3] == std::byte{'G'};
        const auto numbers = reinterpret_cast<uint32_t*>(file.data());
        uint32_t* const offsets = numbers + (isOld ? 20 : numbers[4]) / sizeof(uint32_t);
        // Cuts the file off behind the first block, and the next line points all 12 offsets at
        // that block. The pointer to them stays valid, since making a vector smaller does not move
        // its elements.
        file.resize(offsets[1]);
        std::fill_n(offsets, kBlocks, offsets[0]);
        // The file has fewer bits than elements and must still open, because the blocks share
        // their bytes.
        EXPECT_LT(8 * file.size(), town.edges.size());
        Weights weights(file);
        // The first and the last element of the first block, the first of the second block and the
        // last one of the half block.
        for (const uint32_t element : {0u, 999u, 1'000u, 11'499u}) {
            EXPECT_EQ(weights.Get(u"BlockID", element), 9);
            EXPECT_EQ(weights.Get(u"Direction", element), 3);
            if (isOld) continue;
            EXPECT_EQ(weights.Get(u"Cost", element), 5);
        }
    }
}

// With so many elements in a block, not all weights are decoded together.
TEST(WeightsFile, ReadsRowsOfLargeBlocksInParts) {
    constexpr uint32_t kElements = 3'000'000;
    const writer::NumberedNetwork town = writer::NumberNetwork(writer::MakeNine());
    std::vector<WeightColumn> columns;
    for (const char* name : {"A", "B", "C", "D", "E", "F"})
        columns.push_back({.name = name, .numbers = std::vector<uint32_t>(12, 7)});
    // B and F alternate between 7 and 8 while the others stay at 7, so the test notices a value
    // taken from the wrong street or column.
    for (uint32_t street = 0; street < 12; ++street)
        columns[1].numbers[street] = columns[5].numbers[street] = 7 + street % 2;
    std::vector<std::byte> file = WriteWeights(town, columns, WeightsForm::sequential);
    file.resize(file.size() + kElements * 2);  // all but the first elements are whatever zeros mean
    // The number of elements and the elements per block are set alike, which puts all 3,000,000
    // into one block. The bytes added above leave room for 16 bits for each.
    for (const size_t count : {8, 12})
        std::memcpy(&file[count], &kElements, sizeof kElements);
    Weights weights(file);
    for (uint32_t street = 0; street < 12; ++street) {
        EXPECT_EQ(weights.Get(u"BlockID", street), town.edges[street].block);
        for (const WeightColumn& column : columns)
            EXPECT_EQ(weights.Get(std::u16string(column.name.begin(), column.name.end()), street),
                      column.numbers[street])
                << column.name << street;
    }
}

TEST(WeightsFile, HasNoMoreElementsThanBits) {
    for (std::vector<std::byte> file :
         {WriteWeights(kNine, {}, WeightsForm::sequential), WriteWeights(kNine, {}, WeightsForm::parts),
          WriteOldWeights(kNine)}) {
        const size_t elements = file[3] == std::byte{'2'} ? 8 : 4;
        const size_t elementsPerBlock = 12;
        for (const size_t byte : {2, 3}) {  // millions, then more than any such file could hold
            // Both numbers grow alike, so the number of blocks stays small. The first pass makes
            // them about 2 million; the second keeps that byte and makes them about 522 million.
            file[elements + byte] = file[elementsPerBlock + byte] = std::byte{0x1F};
            EXPECT_THROW(Weights{file}, CXJExceptionEx);
        }
    }
}

TEST(WeightsFile, SurvivesDamage) {
    WeightColumn sectors{.name = "Sector", .numbers = std::vector<uint32_t>(12, 5), .pairModulus = 12};
    std::vector<WeightColumn> columns = writer::MeasureStreets(kNine.network);
    columns.push_back(sectors);
    columns.push_back({.name = "P", .numbers = {}, .points = {{std::vector<writer::Point>(12, {3, 4})}}});
    const auto read = [](const std::vector<std::byte>& file) {
        Weights weights(file);
        // A damaged count may be huge. Up to 20 elements are read, which goes beyond the 12 that
        // were written.
        const uint32_t elements = std::min(weights.Data().GetElementCount(), 20u);
        for (uint32_t element = 0; element < elements; ++element)
            for (uint32_t weight = 0; weight < weights.Data().GetWeights().size(); ++weight)
                TryRun([&] { weights.Data().GetValue(element, weight); });
    };
    for (const auto& file : {WriteWeights(kNine, columns, WeightsForm::sequential),
                             WriteWeights(kNine, columns, WeightsForm::parts),
                             WriteOldWeights(kNine, std::vector<writer::Sectors>(12))})
        Sweep(file, read);
}

}  // namespace
