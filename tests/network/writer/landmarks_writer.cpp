/*
 * Turns rows of landmarks and road splits into tables, column by column, and hands these to
 * AddDirectionsTable, which writes the file and names it in the descriptor of the dataset.
 * AddStretch gives both tables the same four fields for a place on a street, told apart by a
 * prefix.
 */
#include "network/writer/landmarks_writer.h"

#include "network/writer/directions_tables.h"

namespace writer {

namespace {

constexpr uint32_t kRowsPerBlock = 2;

/// Adds the four fields of a stretch, whose names begin alike.
template <class Row, class GetStretch>
void AddStretch(Table& table, const std::string& name, const std::vector<Row>& rows, GetStretch getStretch) {
    constexpr uint32_t kDecimals = 3;
    std::vector<int32_t> levels, streets;
    std::vector<double> from, to;
    for (const Row& row : rows) {
        const Stretch stretch = getStretch(row);
        levels.push_back(static_cast<int32_t>(stretch.level));
        streets.push_back(static_cast<int32_t>(stretch.street));
        from.push_back(stretch.from);
        to.push_back(stretch.to);
    }
    table.AddIntegers(name + "FCID", levels);
    table.AddIntegers(name + "FID", streets);
    table.AddDecimals(name + "FrmPos", from, kDecimals);
    table.AddDecimals(name + "ToPos", to, kDecimals);
}

}  // namespace

void AddLandmarks(const std::filesystem::path& folder, const std::vector<Landmark>& landmarks) {
    std::vector<std::string> types, names, prepositions;
    std::vector<int32_t> associations, importances;
    for (const Landmark& landmark : landmarks) {
        // A row fills one of two text columns: the text of type RG goes to PrepositionCode, that
        // of other types to Name0. The other column gets an empty text, so that both keep one
        // entry per row and stay in line.
        const bool isPreposition = landmark.type == "RG";
        types.push_back(landmark.type);
        names.push_back(isPreposition ? "" : landmark.text);
        prepositions.push_back(isPreposition ? landmark.text : "");
        associations.push_back(landmark.association);
        importances.push_back(landmark.importance);
    }
    Table table;
    table.SetBlocks(landmarks.size(), kRowsPerBlock);
    table.AddTexts("LMType", types);
    table.AddIntegers("AssociationID", associations);
    table.AddIntegers("CalcImportance", importances);
    table.AddTexts("Name0", names);
    table.AddTexts("PrepositionCode", prepositions);
    AddStretch(table, "Edge", landmarks, [](const Landmark& landmark) { return landmark.stretch; });
    AddDirectionsTable(folder, "landmarks", table, {"guidancelandmarks", "passagelandmarks"});
}

void AddRoadSplits(const std::filesystem::path& folder, const std::vector<RoadSplit>& splits) {
    std::vector<int32_t> ids;
    for (const RoadSplit& split : splits)
        ids.push_back(split.id);
    Table table;
    table.SetBlocks(splits.size(), kRowsPerBlock);
    table.AddIntegers("OBJECTID", ids);
    AddStretch(table, "Edge", splits, [](const RoadSplit& split) { return split.road; });
    // Every row has fields for three branches. A split into two gets a stretch from 0 to 0 as
    // Branch2, which has no length; a default Stretch would run from 0 to 1 and read as the whole
    // of street 0.
    for (size_t branch = 0; branch < 3; ++branch)
        AddStretch(table, "Branch" + std::to_string(branch), splits, [branch](const RoadSplit& split) {
            return branch < split.branches.size() ? split.branches[branch] : Stretch{.to = 0};
        });
    AddDirectionsTable(folder, "splits", table, {"roadsplits"});
}

}  // namespace writer
