#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

#include "blockdb/storage/writer/table_writer.h"

namespace writer {

/// Writes a table into a file.
void WriteTableFile(const std::filesystem::path& path, const Table& table);

/// Adds to a text file, behind the first place that reads like `after`.
void InsertText(const std::filesystem::path& path, std::string_view after, std::string_view added);

/// Puts a table into the folder of a dataset. Its XML descriptor names it for the given types of landmarks.
void AddDirectionsTable(const std::filesystem::path& folder, const std::string& name, const Table& table,
                        const std::vector<std::string>& types);

}  // namespace writer
