#include "network/writer/signs_writer.h"

#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string_view>

#include "blockdb/storage/writer/table_writer.h"

namespace writer {

namespace {

constexpr uint32_t kRowsPerBlock = 1000;

void Write(const std::filesystem::path& path, std::string_view bytes) {
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    if (!file.flush()) throw std::runtime_error("cannot write " + path.string());
}
void Write(const std::filesystem::path& path, const Table& table) {
    const std::vector<std::byte> bytes = WriteTable(table);
    Write(path, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

/// Adds to a text file, behind the first place that reads like `before`.
void Insert(const std::filesystem::path& path, std::string_view before, std::string_view added) {
    std::ifstream file(path, std::ios::binary);
    std::string text{std::istreambuf_iterator<char>(file), {}};
    const size_t place = text.find(before);
    if (place == text.npos) throw std::runtime_error(path.string() + " lacks " + std::string(before));
    Write(path, text.insert(place + before.size(), added));
}

/// What is written on the signs.
Table MakeSigns(const std::vector<Sign>& signs) {
    Table table;
    table.SetBlocks(signs.size(), kRowsPerBlock);
    for (const auto& [field, text] : {std::pair("ExitName", &Sign::exit),
                                      {"Toward1", &Sign::town},
                                      {"Branch1", &Sign::road},
                                      {"Branch1Dir", &Sign::direction}}) {
        std::vector<std::string> texts;
        for (const Sign& sign : signs)
            texts.push_back(sign.*text);
        table.AddTexts(field, texts);
    }
    return table;
}

/// The streets that they point along.
Table MakeSignedStreets(const std::vector<Sign>& signs) {
    std::vector<int32_t> ids, sequences, streets;
    std::vector<double> from, to;
    for (size_t id = 0; id < signs.size(); ++id)
        for (const Sign::Street* street : {&signs[id].street, &signs[id].next}) {
            ids.push_back(static_cast<int32_t>(id));
            sequences.push_back(street == &signs[id].street ? 1 : 2);
            streets.push_back(static_cast<int32_t>(street->record));
            from.push_back(street->isReversed ? 1 : 0);
            to.push_back(street->isReversed ? 0 : 1);
        }
    Table table;
    table.SetBlocks(ids.size(), kRowsPerBlock);
    table.AddIntegers("SignPostID", ids);
    table.AddIntegers("Sequence", sequences);
    table.AddIntegers("EdgeFCID", std::vector<int32_t>(ids.size(), 0));  // the level
    table.AddIntegers("EdgeFID", streets);
    table.AddDecimals("KTFrmPos", from, 0);
    table.AddDecimals("KTToPos", to, 0);
    return table;
}

}  // namespace

void AddSigns(const std::filesystem::path& folder, const std::vector<Sign>& signs) {
    Write(folder / "signs.tgx", MakeSigns(signs));
    Write(folder / "signsq.tgx", MakeSignedStreets(signs));
    std::filesystem::copy_file(folder / "streets.prj", folder / "signs.prj");
    Insert(
        folder / "city.rs", "<dd:DrivingDirections version=\"1.0\">",
        R"(<dd:Tables><tgx:TableDef id="signs" href="signs.tgx"/></dd:Tables><dd:Landmarks>)"
        R"(<dd:Landmark type="signposts"><tgx:Param name="table" value="signs"/></dd:Landmark></dd:Landmarks>)");
    Insert(folder / "city.xml", "<Attributes>", R"(<Attribute name="SIGN_ID"/>)");
    for (const char* word : {"SignpostExit", "Destination", "Branch"})
        Insert(folder / "city.xml", "<Tokens>",
               "<Token id=\"" + std::string(word) +
                   R"(" type="eTTSystem"><Param name="SignIDAttribute" value="SIGN_ID"/>)"
                   R"(<Resource stringId="SignText"/></Token>)");
    Insert(folder / "resources.xml", "#TurnWord ({ onto } NAME)",
           " ({ at } #SignpostExit) ({ to } #Destination) ({ by } #Branch)");
    Insert(folder / "resources.xml", "<Strings>", R"(<String id="SignText">#String(0)</String>)");
}

}  // namespace writer
