/*
 * Checks that a town gives the same answers after its description has lost fields. Each case asks
 * one town twice, once as it is and once with some text of its files replaced, and compares both
 * sets of answers.
 */
#include "com/asked_town.h"

namespace {

// Descriptions only name what weights need. All else comes from the streets as they are stored.
TEST(DescribedTown, IsTheSameWithFewerFields) {
    constexpr writer::LonLat kCorner{10, 50};
    const std::string kAll = "FieldsList=SHAPE, Name, Length2, RoadGroup";
    // The section head is part of the text to find, which ties the edit to the list of the upper
    // level.
    const std::string kUpper = "[Level2]\r\n" + kAll;
    const std::string kShape = R"(<tgx:FieldDef name="SHAPE" type="Geometry" value="net.SHAPE"/>)";
    const std::string kName = R"(<tgx:FieldDef name="NAME" type="String" value="net.NAME"/>)";
    const std::string kClass = R"(<tgx:FieldDef name="CLASS" type="Float" value="net.CLASS"/>)";
    const struct {
        const char* what;
        const char* dataset;
        // The edits of a case belong together: once only Name is listed, the weights and Level1
        // have to stop using Length2 and RoadGroup.
        std::vector<SEdit> edits;
    } towns[] = {
        {"only those that are weights", "city.rni", {{"fields.ini", kAll, "FieldsList=Length2, RoadGroup"}}},
        {"the upper level only with them",
         "city.rni",
         {{"fields.ini", kUpper, "[Level2]\r\nFieldsList=Length2, RoadGroup"}}},
        {"under another name", "city.rni", {{"fields.ini", "Name=D NAME", "Name=D CLASS"}}},
        {"none, with weights that are stored",
         "city.rni",
         {{"fields.ini", kAll, "FieldsList=Name"},
          {"city.rni", "Weights=Length2, RoadGroup", "Weights=time, Length"},
          {"generator.ini", "Level1=RoadGroup", "Level1=CLASS"}}},
        {"no lines above", "city.rs", {{"city.rs", kShape, ""}}},
        {"no lines at all",
         "city.rs",
         {{"city.rs", kShape, ""},
          {"city.rs", R"(<tgx:FieldDef name="SHAPE" type="Geometry" value="streets.SHAPE"/>)", ""}}},
        {"only lines above", "city.rs", {{"city.rs", kName, ""}, {"city.rs", kClass, ""}}},
    };
    for (const auto& [what, dataset, edits] : towns) {
        SCOPED_TRACE(std::string(dataset) + ": " + what);
        // The unedited side uses the same dataset file, so city.rni is not measured against
        // city.rs.
        ExpectSameAnswers(AskInTown(kCorner, 2, dataset), AskInTown(kCorner, 2, dataset, edits));
    }
}

}  // namespace
