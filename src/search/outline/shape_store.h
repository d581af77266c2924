#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "framework/util/geo_extent.h"

/// A point of some lines.
struct SDTLinePoint {
    SGeoPoint place;
    bool isConnected;  ///< whether the line comes there from the point before
};

/// Keeps the lines of streets.
class CDTShapeStore {
public:
    /// Makes room for so many lines.
    void Reserve(size_t lines);
    /// Answers the number of the line.
    uint32_t AddLine(std::span<const SGeoPoint> points);
    /// Valid until the next line is added.
    std::span<const SGeoPoint> GetLine(uint32_t number) const {
        const size_t begin = number > 0 ? ends_[number - 1] : 0;
        return std::span(points_).subspan(begin, ends_[number] - begin);
    }

private:
    std::vector<SGeoPoint> points_;
    std::vector<uint32_t> ends_;  ///< of each line
};

/// Some lines of a store, such as those that an outline goes around.
struct SDTLines {
    std::shared_ptr<const CDTShapeStore> store;
    std::vector<uint32_t> numbers{};
};
