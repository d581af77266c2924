#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/text/my_string.h"
#include "values/types/field_type.h"

/// A field as a table lists it.
struct CAttField {
    CMyString name;
    uint32_t number = 0;
    CDFieldType type;
};

/// Where the fields of a table stand in a record.
class CID2Pos {
public:
    /// A position where no record has a field.
    static constexpr uint32_t kNowhere = 0xFFFFFFFF;

    CID2Pos() = default;
    explicit CID2Pos(std::vector<uint32_t> numbers) : numbers_(std::move(numbers)) {}

    std::optional<uint32_t> Find(uint32_t number) const;
    const std::vector<uint32_t>& GetNumbers() const { return numbers_; }

private:
    std::vector<uint32_t> numbers_;
};

/// The position of a number in a list, to which it is added unless it is there.
uint32_t AddOnce(std::vector<uint32_t>& numbers, uint32_t number);

/// The names of a list separated by commas and blanks.
std::vector<std::u16string> SplitFieldList(std::u16string_view text);
