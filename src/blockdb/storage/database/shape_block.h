#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "blockdb/storage/database/column_pages.h"
#include "blockdb/storage/database/field_header.h"
#include "values/shapes/shape.h"

/// The points of one shape and, for each part, the position after its last one.
struct SShapeGeometry {
    std::span<const SPoint32> points;
    std::span<const uint32_t> partEnds;
};

/// The shapes of one column of a block.
class CBlockShape32I {
public:
    /// What the geometry of a shape lies in: room of its own, or a part of the column.
    struct Decoded {
        std::vector<SPoint32> points;
        std::vector<uint32_t> partEnds;
        std::shared_ptr<const void> page;
    };

    virtual ~CBlockShape32I() = default;

    // All of these may move the stream. A record that is null has neither extent nor geometry to ask for.
    virtual bool IsNull(uint32_t record) = 0;
    virtual SExtent32 GetExtent(uint32_t record) = 0;
    virtual SShapeGeometry GetGeometry(uint32_t record, Decoded& decoded) = 0;
};

/// Reads the column of a shape field. The stream, the cache and the coding must outlive the result, as shapes
/// are decoded when they are asked for.
std::unique_ptr<CBlockShape32I> ReadShapeBlock(const SColumnPlace& column, const SFieldFormatRec& coding,
                                               const SFieldDefRec& field);
