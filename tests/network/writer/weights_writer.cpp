/*
 * Measures streets and writes their weights in blocks, in one of two forms of the newer file or as
 * the old one. All forms carry the same fixed columns for each street: the block of its lower
 * junction, its open directions and a bit for the direction in which it is drawn. The sequential
 * form puts all values of a street side by side, while the other gives each weight a part of its
 * own. Values are matched to streets by index alone, so a column needs them in the order of the
 * edges.
 */
#include "network/writer/weights_writer.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>

#include "blockdb/storage/writer/run_writer.h"
#include "network/writer/block_table.h"

namespace writer {

namespace {

constexpr NumberRule kNumbers{.generation = Generation::first};

double MilesBetween(LonLat a, LonLat b) {
    constexpr double kRadius = 6378137 / 1609.33;
    constexpr double kRadians = std::numbers::pi / 180;
    const double cosine =
        std::cos((a.lon - b.lon) * kRadians) * std::cos(a.lat * kRadians) * std::cos(b.lat * kRadians) +
        std::sin(a.lat * kRadians) * std::sin(b.lat * kRadians);
    // Rounding can lift the cosine of two equal points just above 1, where acos would give NaN;
    // the limit makes their distance 0.
    return std::acos(std::min(cosine, 1.0)) * kRadius;
}

/// Where a line leads, in whole degrees clockwise from north. Streets often bend right where they meet, so it
/// counts what lies some metres further on.
uint32_t MeasureAzimuth(const std::vector<LonLat>& line) {
    // What is left of the 15 metres, in miles like the lengths it is compared with.
    double miles = 15 / 1609.33;
    LonLat ahead = line.front();
    for (size_t i = 1; i < line.size() && miles > 0; ++i) {
        const double length = MilesBetween(line[i - 1], line[i]);
        // Segments of 10 and 20 metres give the shares 1 and 5 / 20 = 0.25, so the aim is a
        // quarter into the second. A shorter line is measured to its last point. A segment without
        // length takes the share 1 and divides nothing.
        const double share = length > miles ? miles / length : 1;
        ahead = {std::lerp(line[i - 1].lon, line[i].lon, share),
                 std::lerp(line[i - 1].lat, line[i].lat, share)};
        miles -= length;
    }
    // East comes before north in the arguments, which makes the angle run clockwise from north.
    const double radians = std::atan2(ahead.lon - line.front().lon, ahead.lat - line.front().lat);
    // atan2 answers -180 to 180 degrees; the sum and remainder bring that to 0 to 359, so -90
    // becomes 270.
    return static_cast<uint32_t>(std::lround(radians * 180 / std::numbers::pi) + 360) % 360;
}

/// The columns that every file begins with, for a run of streets.
class FixedColumns {
public:
    // Keeps a reference to the network, which has to outlive it. Call WriteHeads once, then
    // WriteNumbers and WriteDirectionBit once for each street.
    FixedColumns(const NumberedNetwork& town, size_t first, size_t count) : town_(town), next_(first) {
        std::vector<uint64_t> blocks;
        std::vector<std::string> openDirections;
        for (size_t street = first; street < first + count; ++street) {
            const Edge& edge = town.edges[street];
            blocks.push_back(edge.block);
            openDirections.emplace_back(1, static_cast<char>(edge.code & (Edge::open0 | Edge::open1)));
        }
        blocks_ = std::make_unique<RunWriter>(std::move(blocks), kNumbers);
        directions_ = std::make_unique<RunWriter>(
            RunWriter::Of<WordWriter>(std::move(openDirections), TextRule{.generation = Generation::first}));
    }

    void WriteHeads(BitWriter& bits) {
        blocks_->WriteHead(bits);
        directions_->WriteHead(bits);
    }
    void WriteNumbers(BitWriter& bits) {
        blocks_->WriteNext(bits);
        directions_->WriteNext(bits);
    }
    // Moves on to the next street by itself. It is apart from WriteNumbers because the old form
    // puts sectors between the two.
    void WriteDirectionBit(BitWriter& bits) { bits.WriteBit(town_.edges[next_++].code & Edge::drawn0); }

private:
    const NumberedNetwork& town_;
    size_t next_;
    std::unique_ptr<RunWriter> blocks_;
    std::unique_ptr<RunWriter> directions_;
};

// Cuts the streets of one block out of a column, which must reach at least to first + count.
// Points take precedence over numbers.
std::unique_ptr<ColumnWriter> MakeColumn(const WeightColumn& column, size_t first, size_t count) {
    const auto select = [&](const auto& values) { return std::span(values).subspan(first, count); };
    if (column.points) {
        const auto points = select(column.points->points);
        return std::make_unique<PointWriter>(std::vector<std::optional<Point>>(points.begin(), points.end()),
                                             ShapeRule{.generation = Generation::first});
    }
    const auto numbers = select(column.numbers);
    NumberRule rule = kNumbers;
    // Without a null of its own, the column keeps the default of the rule.
    if (column.null) rule.null = *column.null;
    return std::make_unique<NumberWriter>(std::vector<uint64_t>(numbers.begin(), numbers.end()), rule);
}

BitWriter WriteSequentialBlock(const NumberedNetwork& town, const std::vector<WeightColumn>& columns,
                               size_t first, size_t count) {
    FixedColumns fixed(town, first, count);
    std::vector<std::unique_ptr<ColumnWriter>> writers;
    for (const WeightColumn& column : columns)
        writers.push_back(MakeColumn(column, first, count));
    // All heads come before the first street, in the same order as the values of each street after
    // them.
    BitWriter bits;
    fixed.WriteHeads(bits);
    for (const auto& column : writers)
        column->WriteHead(bits);
    for (size_t i = 0; i < count; ++i) {
        fixed.WriteNumbers(bits);
        fixed.WriteDirectionBit(bits);
        for (const auto& column : writers)
            column->WriteNext(bits);
    }
    bits.PadToWord();
    return bits;
}

BitWriter WriteParts(const NumberedNetwork& town, const std::vector<WeightColumn>& columns, size_t first,
                     size_t count, uint32_t offset) {
    // Part 0 holds the fixed columns, and each weight column adds one more.
    std::vector<BitWriter> parts(1);
    FixedColumns fixed(town, first, count);
    fixed.WriteHeads(parts[0]);
    for (size_t i = 0; i < count; ++i) {
        fixed.WriteNumbers(parts[0]);
        fixed.WriteDirectionBit(parts[0]);
    }
    for (const WeightColumn& column : columns)
        WriteColumn(parts.emplace_back(), *MakeColumn(column, first, count), count);
    BitWriter bits;
    // The offsets stand before the parts: two weights make three parts, so a block at byte 200 has
    // its first part at 200 + 12 = 212.
    offset += static_cast<uint32_t>(parts.size() * sizeof(uint32_t));
    for (BitWriter& part : parts) {
        // Padding has to come before the size is read, or the offsets of the later parts would be
        // too small.
        part.PadToWord();
        bits.WriteU32(offset);
        offset += part.GetByteCount();
    }
    for (const BitWriter& part : parts)
        bits.Append(part);
    return bits;
}

void WriteDescription(BitWriter& bits, const WeightColumn& column) {
    // Built apart, because its length is written before it. That length and the one of the name
    // have eight bits each, so neither may exceed 255 bytes.
    BitWriter extension;
    if (const std::optional<PointColumn>& points = column.points)
        for (const double number : {points->offsetX, points->offsetY, points->scale})
            extension.WriteDouble(number);
    if (column.factor) extension.WriteDouble(*column.factor);
    // If one of the three is set, bits for all of them are written, and a number follows its bit
    // only if it is there. Within this group, a default that is off looks like one that is not
    // set.
    if (column.pairModulus || column.isOnByDefault || column.parameter) {
        extension.WriteBit(column.pairModulus.has_value());
        if (column.pairModulus) extension.WriteU32(*column.pairModulus);
        extension.WriteBit(column.isOnByDefault.value_or(false));
        extension.WriteBit(column.parameter.has_value());
        if (column.parameter) extension.WriteDouble(*column.parameter);
        extension.PadToByte();
    }

    bits.WriteBits(column.type, 8);
    bits.WriteBits(column.name.size(), 8);
    bits.WriteBytes(column.name);
    bits.WriteU32(column.points ? 71 : 1);  // else numbers by their length
    bits.WriteBits(column.unitCode, 8);
    bits.WriteBits(extension.GetByteCount(), 8);
    bits.Append(extension);
}

}  // namespace

// Gives one value for each street in all four columns, in the order of the network, so it has to
// be the network under its final numbers.
std::vector<WeightColumn> MeasureStreets(const Network& network) {
    constexpr double kMilesPerMillimetre = 6.213765977145769e-07;
    WeightColumn lengths{.name = "Length", .numbers = {}, .unitCode = kMillimetres};
    WeightColumn times{.name = "Time", .numbers = {}, .unitCode = kMilliseconds};
    WeightColumn fromAzimuths{.name = "FromAzimuth", .numbers = {}};
    WeightColumn toAzimuths{.name = "ToAzimuth", .numbers = {}};
    for (const Street& street : network.streets) {
        std::vector<LonLat> line{network.junctions[static_cast<size_t>(street.from)]};
        line.insert(line.end(), street.via.begin(), street.via.end());
        line.push_back(network.junctions[static_cast<size_t>(street.to)]);
        // A street over the 180th meridian goes on beyond it.
        for (LonLat& point : line)
            point.lon = line.front().lon + std::remainder(point.lon - line.front().lon, 360);
        double miles = 0;
        for (size_t i = 1; i < line.size(); ++i)
            miles += MilesBetween(line[i - 1], line[i]);
        // Rounded up: no street may be shorter than the straight way.
        const double millimetres = std::ceil(miles / kMilesPerMillimetre);
        lengths.numbers.push_back(static_cast<uint32_t>(millimetres));
        // Millimetres * 3.6 / (km/h) gives milliseconds: 100 metres at 36 km/h are 100000 * 3.6 /
        // 36 = 10000. The speed must not be 0.
        times.numbers.push_back(static_cast<uint32_t>(std::lround(millimetres * 3.6 / street.kmh)));
        fromAzimuths.numbers.push_back(MeasureAzimuth(line));
        // Turned round, the line is measured from its far end back: a straight street due north
        // has the azimuths 0 and 180.
        std::ranges::reverse(line);
        toAzimuths.numbers.push_back(MeasureAzimuth(line));
    }
    return {std::move(lengths), std::move(times), std::move(fromAzimuths), std::move(toAzimuths)};
}

std::vector<std::byte> WriteWeights(const NumberedNetwork& town, const std::vector<WeightColumn>& columns,
                                    WeightsForm form) {
    // The six words before the descriptions.
    constexpr uint32_t kHeaderBytes = 24;
    // Written ahead of the header, which has to tell where the blocks begin behind them.
    BitWriter descriptions;
    for (const WeightColumn& column : columns)
        WriteDescription(descriptions, column);
    descriptions.PadToWord();
    const uint32_t tableStart = kHeaderBytes + descriptions.GetByteCount();

    BitWriter file;
    file.WriteBytes("WEI2");
    file.WriteU32(form == WeightsForm::sequential ? 0x00010000 : 0x01000000);
    file.WriteU32(static_cast<uint32_t>(town.edges.size()));
    file.WriteU32(town.layout.weightsPerBlock);
    file.WriteU32(tableStart);
    file.WriteU32(static_cast<uint32_t>(columns.size()));
    file.Append(descriptions);
    const auto write = [&](size_t first, size_t count, uint32_t offset) {
        // The sequential form needs no offset, since it has no parts to point to.
        return form == WeightsForm::sequential ? WriteSequentialBlock(town, columns, first, count)
                                               : WriteParts(town, columns, first, count, offset);
    };
    AppendBlocks(file, town.edges.size(), town.layout.weightsPerBlock, write);
    return file.GetBytes();
}

// `sectors` is either empty or has an element for each street.
std::vector<std::byte> WriteOldWeights(const NumberedNetwork& town, const std::vector<Sectors>& sectors) {
    BitWriter file;
    file.WriteBytes("WEIG");
    file.WriteU32(static_cast<uint32_t>(town.edges.size()));
    file.WriteU32(static_cast<uint32_t>(town.edges.size()));
    file.WriteU32(town.layout.weightsPerBlock);
    file.WriteU32(!sectors.empty());
    const auto write = [&](size_t first, size_t count, uint32_t) {
        FixedColumns fixed(town, first, count);
        std::vector<uint64_t> ends;
        // Two numbers for each street, from before to, matching the two steps of the inner loop
        // below.
        for (size_t street = first; !sectors.empty() && street < first + count; ++street)
            ends.insert(ends.end(), {sectors[street].from, sectors[street].to});
        NumberWriter sectorColumn(ends, kNumbers);
        BitWriter bits;
        fixed.WriteHeads(bits);
        // Without sectors, head and numbers are both left out; the last word of the header tells
        // which case it is.
        if (!sectors.empty()) sectorColumn.WriteHead(bits);
        for (size_t i = 0; i < count; ++i) {
            fixed.WriteNumbers(bits);
            for (int end = 0; end < 2 && !sectors.empty(); ++end)
                sectorColumn.WriteNext(bits);
            // Comes after the sectors here, whereas the sequential form of the newer file has it
            // before the weights.
            fixed.WriteDirectionBit(bits);
        }
        bits.PadToWord();
        return bits;
    };
    AppendBlocks(file, town.edges.size(), town.layout.weightsPerBlock, write);
    return file.GetBytes();
}

}  // namespace writer
