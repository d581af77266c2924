/*
 * Adds tables to a dataset by writing the table file and then patching the text of city.rs, so the
 * dataset has to be written first.
 */
#include "network/writer/directions_tables.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

namespace writer {

namespace {

void Write(const std::filesystem::path& path, std::string_view bytes) {
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    if (!file.flush()) throw std::runtime_error("cannot write " + path.string());
}

}  // namespace

void WriteTableFile(const std::filesystem::path& path, const Table& table) {
    const std::vector<std::byte> bytes = WriteTable(table);
    Write(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

void InsertText(const std::filesystem::path& path, std::string_view after, std::string_view added) {
    std::ifstream file(path, std::ios::binary);
    // A file that cannot be opened reads as empty text, so it too ends in the exception below when
    // there is something to look for.
    std::string text{std::istreambuf_iterator<char>(file), {}};
    const size_t place = text.find(after);
    if (place == text.npos) throw std::runtime_error(path.string() + " lacks " + std::string(after));
    Write(path, text.insert(place + after.size(), added));
}

void AddDirectionsTable(const std::filesystem::path& folder, const std::string& name, const Table& table,
                        const std::vector<std::string>& types) {
    const std::string file = name + ".tgx";
    WriteTableFile(folder / file, table);
    std::string entries =
        R"(<dd:Tables><tgx:TableDef id=")" + name + R"(" href=")" + file + R"("/></dd:Tables><dd:Landmarks>)";
    for (const std::string& type : types)
        entries += R"(<dd:Landmark type=")" + type + R"("><tgx:Param name="table" value=")" + name +
                   R"("/></dd:Landmark>)";
    // The entries go straight behind the opening tag, so a table added later stands before those
    // added earlier. The tag has to match city.rs to the letter, or InsertText throws when the
    // table file is already written.
    InsertText(folder / "city.rs", "<dd:DrivingDirections version=\"1.0\">", entries + "</dd:Landmarks>");
}

}  // namespace writer
