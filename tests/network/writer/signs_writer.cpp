/*
 * Builds one table of sign texts and one of the streets that the signs point along, and adds both
 * to a dataset folder that already exists. A sign is known by its place in the vector, so both
 * tables have to come from the same vector in the same order. After the tables, the XML files of
 * the folder are edited so that directions can name the texts.
 */
#include "network/writer/signs_writer.h"

#include "network/writer/directions_tables.h"

namespace writer {

namespace {

constexpr uint32_t kRowsPerBlock = 1000;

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
    // Each sign gives two rows: sign 3 yields ID 3 with sequence 1 for its own street, then ID 3
    // with sequence 2 for the next.
    for (size_t id = 0; id < signs.size(); ++id)
        for (const Sign::Street* street : {&signs[id].street, &signs[id].next}) {
            ids.push_back(static_cast<int32_t>(id));
            // Compares addresses, not values, so the rows stay apart even if both streets are the
            // same record.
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
    AddDirectionsTable(folder, "signs", MakeSigns(signs), {"signposts"});
    WriteTableFile(folder / "signsq.tgx", MakeSignedStreets(signs));
    // copy_file throws where signs.prj exists already, so a folder takes signs once.
    std::filesystem::copy_file(folder / "streets.prj", folder / "signs.prj");
    InsertText(folder / "city.xml", "<Attributes>", R"(<Attribute name="SIGN_ID"/>)");
    for (const char* word : {"SignpostExit", "Destination", "Branch"})
        InsertText(folder / "city.xml", "<Tokens>",
                   "<Token id=\"" + std::string(word) +
                       R"(" type="eTTSystem"><Param name="SignIDAttribute" value="SIGN_ID"/>)"
                       R"(<Resource stringId="SignText"/></Token>)");
    // The names behind # have to match the tokens inserted above.
    InsertText(folder / "resources.xml", "({ onto } NAME)",
               " ({ at } #SignpostExit) ({ to } #Destination) ({ by } #Branch)");
    InsertText(folder / "resources.xml", "<Strings>", R"(<String id="SignText">#String(0)</String>)");
}

}  // namespace writer
