#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "blockdb/storage/writer/tree_writer.h"

namespace writer {

enum class CodeTable { none, numbers, bytes };

struct NumberRule {
    Generation generation = Generation::second;
    bool is64Bit = false;
    bool repeats = false;  ///< a bit says that a value is the one before
    std::optional<uint64_t> null{};
    std::optional<uint64_t> base = 0;  ///< none: each value counts from the one before
    std::optional<uint64_t> scale{};   ///< must divide all values
    CodeTable codeTable = CodeTable::none;
    TreeShape tree = TreeShape::shortest;
};

/// Numbers as differences with a coded length.
class NumberWriter final : public ColumnWriter {
public:
    explicit NumberWriter(const std::vector<uint64_t>& values, NumberRule rule = {});

    void WriteHead(BitWriter& bits) override;
    void WriteNext(BitWriter& bits) override;

private:
    struct Value {
        bool repeats = false;
        uint32_t code = 0;
        uint64_t raw = 0;
    };

    uint32_t SymbolOf(uint32_t code) const;

    NumberRule rule_;
    std::vector<Value> values_;
    std::vector<uint32_t> codes_;  ///< those in use
    TreeWriter tree_;
    size_t next_ = 0;
};

}  // namespace writer
