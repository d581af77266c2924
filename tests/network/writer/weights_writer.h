#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "blockdb/storage/writer/shape_writer.h"
#include "network/writer/numbering.h"

namespace writer {

/// A point for every street, which is read as two weights with X and Y behind their name.
struct PointColumn {
    std::vector<Point> points;
    double offsetX = 0;
    double offsetY = 0;
    double scale = 1;
};

/// The stored numbers of one weight, one for every street.
struct WeightColumn {
    std::string name;
    std::vector<uint32_t> numbers;
    uint8_t type = 0;
    uint8_t unitCode = 0;
    std::optional<uint32_t> null{};         ///< the number of streets without a value, in parts only
    std::optional<uint32_t> pairModulus{};  ///< each number holds one value of each end
    std::optional<bool> isOnByDefault{};
    std::optional<double> parameter{};
    std::optional<double> factor{};       ///< of the unit 1
    std::optional<PointColumn> points{};  ///< instead of numbers
};

inline constexpr uint8_t kMillimetres = 11;   ///< read as miles
inline constexpr uint8_t kMilliseconds = 20;  ///< read as seconds

/// The weights Length and Time, and in FromAzimuth and ToAzimuth the directions in which streets leave their
/// ends.
std::vector<WeightColumn> MeasureStreets(const Network& network);

enum class WeightsForm {
    sequential,  ///< the values of a street side by side
    parts,       ///< each weight on its own
};
/// The weights file (.wt2) of a level, which also holds the topology block and the directions of each street.
std::vector<std::byte> WriteWeights(const NumberedNetwork& town, const std::vector<WeightColumn>& columns,
                                    WeightsForm form = WeightsForm::sequential);

/// The older form (.wtc), which has no weights of its own but the clock positions of the streets' ends.
struct Sectors {
    uint8_t from = 0;
    uint8_t to = 0;
};
std::vector<std::byte> WriteOldWeights(const NumberedNetwork& town, const std::vector<Sectors>& sectors = {});

}  // namespace writer
