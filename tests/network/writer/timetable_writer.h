#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

namespace writer {

/// A number that a street or a turn has at certain times, which two time domain codes tell.
struct TimetableRow {
    uint32_t element = 0;
    uint32_t start = 0;
    uint32_t stop = 0;
    std::optional<int32_t> number{};
    uint32_t level = 0;
};

/// Writes a table (.rdc) into a folder, and what finds the rows of an element. The numbers lie in `field`.
void WriteTimetable(const std::filesystem::path& folder, const std::string& name,
                    const std::vector<TimetableRow>& rows, const std::string& field = "Value",
                    uint32_t rowsPerBlock = 3);

}  // namespace writer
