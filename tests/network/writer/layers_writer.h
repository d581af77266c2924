#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <vector>

namespace writer {

/// When a layer is in force. Times are days since 30 December 1899.
struct TimeSlice {
    enum class Kind : uint32_t { always, once, periodic, unheardOf };

    Kind kind = Kind::always;
    double start = 0;
    double end = 0;
    double period = 0;
};

/// The stored numbers that elements have at certain times.
struct TimeLayer {
    TimeSlice slice;
    /// By element. The places of the last block that lie behind the last element may have some, too.
    std::map<uint32_t, uint32_t> numbers;
    /// An earlier layer, whose numbers hold where this one has none. It has every element of this one.
    std::optional<size_t> base{};
    bool usesGroups = false;  ///< numbers are coded in groups of bits, else by their length
};

struct LayeredLevel {
    uint32_t elements = 0;
    uint32_t elementsPerBlock = 8;
    bool isSequence = false;  ///< the layers follow each other, maybe again and again
    double scale = 1.0;
    uint32_t noValue = 0xFFFFFFFF;
    std::vector<TimeLayer> layers{};
};

/// A file (.rdt) with the values that the elements of each level have at certain times.
std::vector<std::byte> WriteLayeredFile(const std::vector<LayeredLevel>& levels, bool hasLocalTimes = true);

}  // namespace writer
