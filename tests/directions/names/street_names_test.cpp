/*
 * Checks how street names are read from a table, ordered along a road and split into parts.
 * MakeRecord turns a compact text into a table row, and Road builds the table, the name generator
 * and a path that drives the rows in order. Names can be read only after Drive, which indexes the
 * path and binds the attributes to it; after StopBefore it has to run again. Add comes after Drive
 * and gives an index to a street that is not on the path.
 */
#include "directions/names/street_names.h"

#include <algorithm>
#include <sstream>
#include <string>

#include <gtest/gtest.h>

#include "platform/utf8.h"
#include "values/memory_table.h"

namespace {

constexpr size_t kNames = 4;

// An empty text gives no parts, and a separator at the end adds none. Two separators in a row give
// an empty part.
std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream, part, separator);)
        parts.push_back(part);
    return parts;
}

/// The fields of a street such as "I-95; N Main St; Oak Ave": a shield's type and number, then the prefix,
/// the name and the type of each name. "_" is a blank within a part, or a part that is missing, and "#0" is a
/// number.
std::vector<CRDataType> MakeRecord(const std::string& names) {
    std::vector<std::string> fields(2);
    for (const std::string& name : Split(names, ';')) {
        std::vector<std::string> parts = Split(name, name.find('-') == std::string::npos ? ' ' : '-');
        // Blanks after a semicolon leave empty parts, which go here. This must come before "_" is
        // emptied below, as those parts have to keep their place.
        std::erase(parts, "");
        for (std::string& part : parts)
            std::ranges::replace(part == "_" ? part.erase() : part, '_', ' ');
        if (name.find('-') != std::string::npos) {
            // The shield replaces all fields gathered so far, so it has to stand first in the
            // text.
            fields = parts;
            continue;
        }
        // Two parts are a name and a type, so "Main St" gets an empty prefix to keep the three
        // columns aligned.
        if (parts.size() == 2) parts.insert(parts.begin(), "");
        fields.insert(fields.end(), parts.begin(), parts.end());
    }
    // Rows need one value for each of the 14 columns, so names that are not given become empty
    // texts.
    fields.resize(2 + 3 * kNames);
    std::vector<CRDataType> record;
    for (const std::string& field : fields)
        if (field.starts_with('#'))
            record.emplace_back(std::stod(field.substr(1)));
        else
            record.emplace_back(CMyString(std::u16string(field.begin(), field.end())));
    return record;
}

/// Streets that a path drives one after the other.
class Road {
public:
    explicit Road(const std::vector<std::string>& streets, std::vector<CDirConfigPluginI> plugins = {}) {
        std::vector<CAttField> fields;
        // The order is that of the fields in MakeRecord.
        for (const char16_t* name :
             {u"shield", u"number", u"prefix0", u"name0", u"type0", u"prefix1", u"name1", u"type1",
              u"prefix2", u"name2", u"type2", u"prefix3", u"name3", u"type3"})
            fields.push_back({name, static_cast<uint32_t>(fields.size()), {}});
        MemoryTable::Rows rows;
        for (const std::string& street : streets) {
            // The row count before the push is the number of the row that this element drives.
            path_.elements.push_back({.street = {.number = static_cast<uint32_t>(rows.size())}});
            rows.push_back(MakeRecord(street));
        }
        const std::vector<CMyUnkPtr<CCommonDatabaseI>> tables{
            MakeCounted<MemoryTable>(fields, std::vector<MemoryTable::Rows>{rows})};
        // The field called "shield" holds the type and "number" the text on it, hence the crossed
        // names at the end.
        const CDirSetupI setup{.streets = {.names = {{u"prefix0", u"", u"name0", u"type0"},
                                                     {u"prefix1", u"NULL", u"name1", u"type1"},
                                                     {u"prefix2", u"", u"name2", u"type2"},
                                                     {u"prefix3", u"", u"name3", u"type3"}},
                                           .shield = u"number",
                                           .shieldType = u"shield"}};
        const CDirConfigNetworkI settings{
            .attributes = {{u"NAME"}, {u"ALT_NAME"}, {u"ALT_NAME2"}, {u"ALT_NAME3"}},
            .plugins = std::move(plugins)};
        names_ = std::make_shared<CDataNameGen>(settings,
                                                SAttributeSources{.setup = setup,
                                                                  .stored = {},
                                                                  .streets = tables,
                                                                  .elements = elements_,
                                                                  .distance = {},
                                                                  .lineMeasure = {}},
                                                std::make_shared<Miles>());
        CDataNameGen::AddAttributes(names_, attributes_);
    }

    // Moves the element and all behind it to the next leg. It changes the path only; Drive makes
    // it count.
    void StopBefore(size_t element) {
        for (size_t next = element; next < path_.elements.size(); ++next)
            ++path_.elements[next].leg;
    }
    void Drive() {
        elements_.Build(path_);
        attributes_.Bind(path_);
    }
    uint32_t Add(const SDirNetElement& element) { return elements_.GetIndex(element); }

    std::string GetText(uint32_t element, std::u16string_view attribute) {
        return platform::ToUtf8(attributes_.FindValues(attribute)->GetString(element));
    }
    /// "NAME; ALT_NAME; ALT_NAME2; ALT_NAME3" without those at the end that are empty.
    std::string GetNames(uint32_t element) {
        const std::string names = GetText(element, u"NAME") + "; " + GetText(element, u"ALT_NAME") + "; " +
                                  GetText(element, u"ALT_NAME2") + "; " + GetText(element, u"ALT_NAME3");
        // If all four are empty, find_last_not_of gives npos, and adding 1 wraps to 0, which
        // leaves an empty text.
        return names.substr(0, names.find_last_not_of("; ") + 1);
    }

private:
    // The length of each element, short enough for a single unnamed street to be filled.
    class Miles final : public CAttributeEvalI {
        double GetDouble(uint32_t) override { return 0.03; }
    };

    CPathI path_{};
    CNetworkIDConvertor elements_{};
    std::shared_ptr<CDataNameGen> names_{};
    CNetworkAttributeColl attributes_{};
};

TEST(StreetNames, StayInTheirPlaceAlongARoad) {
    struct Case {
        std::vector<std::string> streets;
        std::vector<std::string> names;
    };
    // A name shared with a neighbour moves to the front: "I-95; Main St" before "Main St" gives
    // "Main St; I 95". If the streets before and behind share different names, the one behind
    // wins, as with Elm St between Oak St and Elm St. A prefix that comes or goes keeps the
    // earlier wording, but a new type is a new name. Within one street, a later name with the same
    // base is dropped, even if its type differs.
    const Case cases[] = {
        {{"Main St", "N Main St", "MAIN ST"}, {"Main St", "Main St", "MAIN ST"}},
        {{"N Main St", "Main St", "Main Ave"}, {"N Main St", "N Main St", "Main Ave"}},
        {{"I-95; Main St"}, {"I 95; Main St"}},
        {{"I-95; Main St", "Main St"}, {"Main St; I 95", "Main St"}},
        {{"Oak St", "Elm St; Oak St"}, {"Oak St", "Oak St; Elm St"}},
        {{"Oak St", "Elm St; Oak St", "Elm St"}, {"Oak St", "Elm St; Oak St", "Elm St"}},
        {{"Oak St", "Elm St; Oak St", "Elm St; Oak St"}, {"Oak St", "Oak St; Elm St", "Oak St; Elm St"}},
        {{"Elm St; Oak St", "Oak St"}, {"Oak St; Elm St", "Oak St"}},
        {{"Oak St", "Elm St; Oak Ave"}, {"Oak St", "Elm St; Oak Ave"}},
        {{"Main St; N main st; Oak St"}, {"Main St; Oak St"}},
        {{"Main St; Main Ave; Oak St; Elm St"}, {"Main St; Oak St; Elm St"}},
        {{"Main St; Oak St; Main Ave; Oak Ave"}, {"Main St; Oak St"}},
        {{"", "Main St", ""}, {"", "Main St", ""}},
        // A part that only goes with a name is none. The type of a shield may be all of its label.
        {{"N _ _; Oak St"}, {"Oak St"}},
        {{"A3-; Birch St"}, {"A3; Birch St"}},
        // Only numbers can mean that there is none.
        {{"I-#95; 0 St; Oak St"}, {"I 95; 0 St; Oak St"}},
        {{"N #0 _; #12 Ave"}, {"12 Ave"}},
        // Tables cut names into parts in different ways.
        {{"I-95; _ I_95 _; Oak St"}, {"I 95; Oak St"}},
        {{"_ N_Main_St _; N Main St"}, {"N Main St"}},
        {{"Oak St", "Elm St; _ Oak_St _"}, {"Oak St", "Oak St; Elm St"}},
    };
    for (const auto& [streets, names] : cases) {
        Road road(streets);
        road.Drive();
        for (uint32_t element = 0; element < streets.size(); ++element)
            EXPECT_EQ(road.GetNames(element), names[element]) << streets[element];
    }
}

TEST(StreetNames, AreReadAloneOffThePath) {
    Road road({"Main St"});
    road.Drive();
    // The path drives this street the other way, so it is an element of its own, yet its names
    // come from the same row.
    const uint32_t street = road.Add({.isAlong = false, .number = 0});
    // The table has no row 7, so all names are empty.
    const uint32_t unknown = road.Add({.number = 7});
    EXPECT_EQ(road.GetNames(unknown), "");
    EXPECT_EQ(road.GetNames(street), "Main St");
}

TEST(StreetNames, HaveParts) {
    // The shield takes the first place and moves the street's name to ALT_NAME. The prefix N is
    // part of the full name but is expected in neither the base name nor the direction.
    Road road({"I-95;  N Main St"});
    road.Drive();
    std::vector<std::string> texts;
    for (const char16_t* attribute : {u"NAME", u"BASE_NAME", u"NAME_TYPE", u"NAME_DIRECTION", u"ALT_NAME",
                                      u"BASE_ALT_NAME", u"ALT_NAME_TYPE", u"ALT_NAME_DIRECTION"})
        texts.push_back(road.GetText(0, attribute));
    EXPECT_EQ(texts, (std::vector<std::string>{"I 95", "I 95", "I", "", "N Main St", "Main St", "St", ""}));
}

TEST(StreetNames, FillShortGapsWhereTheStyleWantsIt) {
    // The second plugin has another name and must not get in the way of the first.
    Road road({"Main St", "", "Main St"}, {{u"fixunnamed"}, {u"Another"}});
    road.Drive();
    EXPECT_EQ(road.GetNames(1), "Main St");
    // Only the full name is filled in; the parts still tell what the table has.
    EXPECT_EQ(road.GetText(1, u"BASE_NAME"), "");
    // Now the gap ends its leg, and the Main St behind it belongs to the next one, so it no longer
    // closes the gap.
    road.StopBefore(2);
    road.Drive();
    EXPECT_EQ(road.GetNames(1), "") << "the yard where the driver stops";
}

}  // namespace
