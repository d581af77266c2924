/*
 * Writes small maps into a temporary folder, changes their descriptors by replacing text, and
 * checks that routes and names come out as expected however the tables store or spell their
 * values. StoredTown keeps one grid and one expected set of answers while column storage, table
 * generation, field definitions and locale vary. CodedTown gives all streets one code and reports
 * a single short text, so that a case is just a code, some edits and what is told. The last test
 * lays streets end to end and compares the whole list of directions. Tables and edits must be on
 * disk before a map is opened, since the descriptors name the columns that the tables hold.
 */
#include <cmath>
#include <map>
#include <optional>

#include "blockdb/storage/writer/first_generation_writer.h"
#include "com/asked_town.h"
#include "com/com_route.h"
#include "network/writer/directions_tables.h"
#include "network/writer/weights_writer.h"
#include "support/in_locale.h"

namespace {

using Number = std::optional<int32_t>;
using Numbers = std::vector<Number>;

/// What a map maker knows of a road. Few have a number of each kind.
struct Road {
    std::string name;
    std::string kind = "street";
    std::string shield{};
    // An empty number is not the same as 0: Cedar Road has the border 0, while Birch Road has
    // none.
    Number route{};
    Number secondName{};
    Number prefix{};
    Number direction{};
    Number border{};
    // Must be one of the classes that Store gives a speed, 1 to 3. The default 3 finds the speed
    // 30.
    Number roadClass = 3;
    Number height{};
    Number toll{};
};

// RoadOf indexes kRoads without a check, so kRoads needs twice this many entries. It also reads a
// single digit of a name, so this can't exceed 10.
constexpr int kSize = 5;

/// The streets of a grid from the south, then its avenues from the west.
const std::vector<Road> kRoads = {
    {.name = "Birch Road", .shield = "A", .route = 95, .direction = 1, .roadClass = 2},
    {.name = "Cedar Road", .secondName = 512, .border = 0},
    {.name = "Elm Street", .prefix = 12},
    {.name = "Oak Street", .toll = 1},
    {.name = "Pine Street", .shield = "B", .route = 7, .roadClass = 2},
    {.name = "First Avenue", .secondName = 95, .direction = 2, .height = 5},
    {.name = "Second Avenue"},
    {.name = "Third Avenue",
     .kind = "highway",
     .route = 256,
     .border = 8,
     .roadClass = 1,
     .height = 3,
     .toll = 1},
    {.name = ""},
    {.name = "Fifth Avenue", .prefix = 256},
};

// The last digit of a name is its line in the grid, and avenues come after the kSize streets: a
// name that starts with "Avenue" and ends in 2 gives entry 5 + 2 = 7, Third Avenue.
const Road& RoadOf(const writer::Street& street) {
    const auto line = static_cast<size_t>(street.name.back() - '0');
    return kRoads[street.name.starts_with("Avenue") ? kSize + line : line];
}

// Store turns each entry into a column of the streets, reading the field through the member
// pointer. The names must match the columns that kDescriptions refers to. METRES is not listed
// because it comes from the network and not from a Road.
constexpr struct {
    const char* name;
    Number Road::*number;
    bool isName;  ///< or a part of one
} kColumns[] = {
    {"ROUTE", &Road::route, true},    {"SECOND", &Road::secondName, true}, {"PREFIX", &Road::prefix, true},
    {"WAY", &Road::direction, false}, {"BORDER", &Road::border, false},    {"CLASS", &Road::roadClass, false},
    {"HEIGHT", &Road::height, false}, {"TOLL", &Road::toll, false},
};

// Serves both as the value filled in for a missing number and as the null value told to the table,
// so no road may have it as a real number.
constexpr int32_t kNull = -99'999;

/// The numbers of streets before a table stores them.
struct Column {
    std::string name;
    Numbers numbers;

    // A missing number becomes the given value, which the caller must also name to the table as
    // null. With 9999, the numbers 95, none, 7 become 95, 9999, 7.
    template <class Value = int32_t>
    std::vector<Value> Fill(int32_t none = kNull) const {
        std::vector<Value> filled;
        for (const Number number : numbers)
            filled.push_back(number.value_or(none));
        return filled;
    }
    // Numbers are spelled without padding or decimals, and a missing one becomes the given text:
    // 95, none, 7 become "95", "", "7".
    std::vector<std::string> Spell(const char* none = "") const {
        std::vector<std::string> texts;
        for (const Number number : numbers)
            texts.push_back(number ? std::to_string(*number) : none);
        return texts;
    }
};

using writer::Table;
using Add = void (*)(Table&, const Column&);

// Also the default of Store for columns that are not names, and so part of the answers that the
// other storages are compared with.
void AddIntegers(Table& table, const Column& column) {
    table.AddIntegers(column.name, column.Fill(), kNull);
}
// Keeps a missing number apart from 0, as an empty text against "0".
void AddTexts(Table& table, const Column& column) {
    table.AddTexts(column.name, column.Spell());
}

// Wraps the ways a table can store a column in one signature. The lambdas capture nothing, which
// is what lets them convert to the function pointer Add.
constexpr struct {
    const char* what;
    Add add;
    // If false, Store replaces missing numbers in name columns by what FillAsMapsDo gives. If
    // true, they stay missing and the storage's own filler stands for them.
    bool hasTexts = false;
    // The test skips an entry for generations below this one. Here that concerns only the 64-bit
    // integers, which need the second.
    writer::Generation oldest = writer::Generation::first;  ///< of the files that can have it
} kStorages[] = {
    {"integers", AddIntegers},
    {"64-bit integers",
     [](Table& table, const Column& of) { table.AddWideIntegers(of.name, of.Fill(), kNull); }, false,
     writer::Generation::second},
    {"doubles",
     [](Table& table, const Column& of) { table.AddDecimals(of.name, of.Fill<double>(), 0, kNull); }},
    {"decimals",
     [](Table& table, const Column& of) { table.AddDecimals(of.name, of.Fill<double>(), 3, kNull); }},
    {"spelled integers",
     [](Table& table, const Column& of) { table.AddSpelledNumbers(of.name, of.Spell()); }},
    {"spelled decimals",
     [](Table& table, const Column& of) { table.AddSpelledNumbers(of.name, of.Spell(), 2); }},
    {"texts", AddTexts, true},
    {"texts that may be blank",
     [](Table& table, const Column& of) { table.AddTexts(of.name, of.Spell(" ")); }, true},
    {"padded texts", [](Table& table, const Column& of) { table.AddTexts(of.name, of.Spell(), 8); }, true},
    {"texts stored as integers",
     [](Table& table, const Column& of) { table.AddNumberedTexts(of.name, of.Fill(9999), 9999); }, true},
};

/// Where a road has no number as a name, columns of numbers have nothing, 0 or a negative one.
Numbers FillAsMapsDo(Numbers numbers) {
    // The values are dealt out in turn to the missing numbers only: 95, none, none, 7, none become
    // 95, none, 0, 7, -1. All of them must read as "no name", or the answers would differ from the
    // usual ones.
    constexpr Number kNone[] = {{}, 0, -1, -999};
    size_t next = 0;
    for (Number& number : numbers)
        if (!number) number = kNone[next++ % std::size(kNone)];
    return numbers;
}

// What the descriptors say of the columns. ANY is the type of definitions that only show a column of numbers,
// and @ stands before the names of columns in formulas.
const std::vector<SEdit> kDescriptions = {
    {"city.rs", "<net:Hierarchy>",
     R"(<net:Tables><tgx:TableDef id="Speeds" href="speeds.tgx"/></net:Tables><net:Hierarchy>)"},
    {"city.rs", R"(value="streets.NAME")", R"(value="streets.STREET")"},
    {"city.rs", R"(<tgx:FieldDef name="CLASS" type="Float" value="streets.CLASS"/>)",
     R"(<tgx:FieldDef name="KIND" type="String" value="streets.KIND"/>
        <tgx:FieldDef name="SHIELD" type="String" value="streets.SHIELD"/>
        <tgx:FieldDef name="ROUTE" type="ANY" value="streets.ROUTE"/>
        <tgx:FieldDef name="SECOND" type="ANY" value="streets.SECOND"/>
        <tgx:FieldDef name="PREFIX" type="ANY" value="streets.PREFIX"/>
        <tgx:FieldDef name="WAY" type="ANY" value="streets.WAY"/>
        <tgx:FieldDef name="BORDER" type="ANY" value="streets.BORDER"/>
        <tgx:FieldDef name="CLASS" type="ANY" value="streets.CLASS"/>
        <tgx:FieldDef name="METRES" type="ANY" value="streets.METRES"/>
        <tgx:FieldDef name="HEIGHT" type="ANY" value="streets.HEIGHT" usagetype="restrictionmaxallowed"/>
        <tgx:FieldDef name="TOLL" type="ANY" value="streets.TOLL" usagetype="restriction"/>
        <tgx:FieldDef name="Fast" type="Boolean" value="True WHERE @CLASS = '1'" usagetype="restriction"/>
        <tgx:FieldDef name="Highway" type="Boolean" value="True WHERE @KIND = 'HIGHWAY'"
                      usagetype="restriction"/>
        <tgx:FieldDef name="Kmh" type="Float" value="Speeds.speed WHERE Speeds.name = @CLASS"/>
        <tgx:FieldDef name="Length" type="Float" value="@METRES / 1609.33"/>
        <tgx:FieldDef name="Time" type="Float" value="Length / Kmh * 5793.588"/>)"},
    {"city.rs", R"(<tgx:Param name="name" value="NAME"/>)",
     R"(<tgx:Param name="name" value="NAME"/><tgx:Param name="prefix" value="PREFIX"/>
        <tgx:Param name="name1" value="SECOND"/>
        <tgx:Param name="shield" value="SHIELD"/><tgx:Param name="shield_num" value="ROUTE"/>
        <tgx:Param name="dir_ft_fld" value="WAY"/><tgx:Param name="dir_tf_fld" value="WAY"/>)"},
    {"city.rs", "&quot;0&quot;", "&quot;1&quot;"},  // the class of highways

    {"city.rni", "LevelsNum", "PrefTable=preferences.txt\r\nLevelsNum"},
    {"city.rni", "Length2", "Length"},
    {"fields.ini", "Name=D NAME", "Name=D ROUTE"},
    {"fields.ini", "Length2=EL SHAPE 1.0", "Length=L METRES 0.000621377"},
    {"fields.ini", "Length2", "Length"},
};

// A style that tells all of it, but no numbers: so it does in each locale.
const std::vector<SEdit> kStyle = {
    {"city.rs", "</dd:AttributesMapping>",
     R"(</dd:AttributesMapping><dd:Landmarks><dd:Landmark type="crossadminborder">
         <tgx:Param name="netattribute" value="BORDER"/></dd:Landmark></dd:Landmarks>)"},
    {"city.xml", R"(<Attribute name="ALT_NAME"/>)",
     R"(<Attribute name="ALT_NAME"/><Attribute name="CROSSADMINBORDER"/>
        <Attribute name="WAY" origin="source.DIRECTION"><ValueMap>
          <Pair key="1" value="north"/><Pair key=" N  E" value="north-east"/></ValueMap></Attribute>)"},
    {"resources.xml", " NAME)", " NAME) ({ / } ALT_NAME) ({, way } WAY) ({, border } CROSSADMINBORDER)"},
};

// The constructor prepares what stays the same for all storages. After that, Store writes the
// tables and Ask opens the map on them, so each Ask needs a Store before it.
class StoredTown : public testing::Test {
protected:
    StoredTown() {
        writer::WriteDataset(folder_.Native(), {town_});
        std::vector<writer::WeightColumn> weights = writer::MeasureStreets(town_.network);
        // Copied before the first two weight columns are erased below, as the lengths are in the
        // first of them.
        metres_ = {weights[0].numbers.begin(), weights[0].numbers.end()};
        // The division is a whole one, so that integer columns can hold the result, and the added
        // 1 keeps short streets from having the length 0: 250400 becomes 251, and 400 becomes 1.
        for (Number& length : metres_)
            length = *length / 1000 + 1;
        // Lengths and times follow from the columns.
        weights.erase(weights.begin(), weights.begin() + 2);
        folder_.Write("net0.wt2", writer::WriteWeights(town_, weights));
        // The name must be the one that kDescriptions puts after PrefTable in city.rni.
        folder_.Write("preferences.txt", "5\r\nSpeeds\r\n1 1 1 1 1\r\nSensitivities\r\n0 1 1 0 0\r\n");
        // Both forms of the descriptor have to agree on lengths. The formula in city.rs divides
        // METRES by 1609.33, and the factor 0.000621377 in fields.ini is 1 / 1609.33, rounded.
        Apply(kDescriptions, folder_);
        Apply(kStyle, folder_);
        // Read after both sets of edits, but while ANY and @ are still in the text, because Ask
        // fills these in anew each time.
        descriptor_ = folder_.Read("city.rs");
    }

    /// Stores what roads have. Without a way to store numbers, names are texts and all else is an integer.
    void Store(Add add = nullptr, bool hasTexts = true,
               writer::Generation generation = writer::Generation::second) {
        constexpr double kUnit = 1'100'000;  // by which scales of the first generation are divided
        const bool isFirst = generation == writer::Generation::first;
        const std::vector<writer::Shape> shapes = writer::StreetShapes(town_.network);
        // The generation has to suit the scale of the lines below and the format of the spatial
        // file at the end; all three follow from the same argument.
        Table table{.generation = generation};
        table.SetBlocks(shapes.size(), town_.layout.recordsPerBlock);
        // Scales of the first generation get divided by kUnit, so multiplying by it here leaves
        // the streets where the second generation has them.
        table.AddLines("SHAPE", shapes, writer::kStreetScale * (isFirst ? kUnit : 1));
        // List walks the streets of the network in one fixed order, so a row means the same street
        // in each column made from it.
        table.AddTexts("STREET", List(&Road::name));
        table.AddTexts("KIND", List(&Road::kind));
        table.AddTexts("SHIELD", List(&Road::shield));
        // Only name columns in a storage without texts get the fillers of maps. With plain
        // integers, a missing ROUTE may become 0 or -1, while a missing TOLL stays null, since 0
        // or a negative number in other columns could mean something else than nothing.
        for (const auto& [name, number, isName] : kColumns) {
            const Numbers numbers = List(number);
            if (add)
                add(table, {name, isName && !hasTexts ? FillAsMapsDo(numbers) : numbers});
            else
                (isName ? AddTexts : AddIntegers)(table, {name, numbers});
        }
        (add ? add : AddIntegers)(table, {"METRES", metres_});
        writer::WriteTableFile(folder_.Native() / "streets.tgx", table);
        // The Kmh formula looks up a road's class here, and Time is Length / Kmh * 5793.588, where
        // the factor is 1.60933 * 3600. For class 1 and 1000 metres, that is 0.62138 / 100 *
        // 5793.588, or about 36 seconds.
        Table speeds{.generation = generation};
        speeds.SetBlocks(3, 3);
        speeds.AddTexts("name", {"1", "2", "3"});  // classes of roads
        (add ? add : AddIntegers)(speeds, {"speed", {100, 70, 30}});
        writer::WriteTableFile(folder_.Native() / "speeds.tgx", speeds);
        // Built from the record counts of the table just written, so that the spatial file and the
        // table divide the streets into the same blocks.
        const std::vector<writer::BlockExtent> extents = writer::BlockExtents(shapes, table.recordCounts);
        folder_.Write("streets.tgi",
                      isFirst ? writer::WriteFirstSpatialFile(extents)
                              : writer::WriteSpatialFile({.indexes = {{writer::FieldId(0), extents}}}));
    }

    // What Ask puts for the marks in the descriptor: the type for ANY and the prefix for @. With
    // "String" and "streets.", the condition @CLASS = '1' becomes streets.CLASS = '1' and reads
    // the column directly; with an empty prefix it becomes CLASS = '1' and goes through the
    // definition.
    struct Definition {
        std::string type;
        std::string inFormulas;
    };
    std::vector<Host::Answer> Ask(const std::string& file, const Definition& definition) {
        // Starts from the text that still has its marks. After an earlier Ask, the file on disk
        // has none left to replace.
        folder_.Write("city.rs", descriptor_);
        Apply({{"city.rs", "ANY", definition.type}, {"city.rs", "@", definition.inFormulas}}, folder_);
        return Host(kCorner, kSize, folder_.Path(file)).AskForSeveralDrivers();
    }

private:
    template <class Value>
    std::vector<Value> List(Value Road::*value) const {
        // The values are copied, one for each street, so several streets on the same line of the
        // grid repeat the value of their road.
        std::vector<Value> values;
        for (const writer::Street& street : town_.network.streets)
            values.push_back(RoadOf(street).*value);
        return values;
    }

    static constexpr writer::LonLat kCorner{10, 50};

    // RoadOf depends on this grid having kSize lines each way and names that end in the number of
    // their line.
    const writer::NumberedNetwork town_ = writer::NumberNetwork(writer::MakeGrid(kSize, kSize, 7, kTownCell));
    const TemporaryFolder folder_{};
    // Whole numbers of at least 1, which Store writes as METRES.
    Numbers metres_{};  ///< the lengths of streets
    // The text of city.rs with all edits made but ANY and @ not yet filled in.
    std::string descriptor_{};
};

// Four pairs of locale and generation times ten storages, less the 64-bit integers in the first
// generation, make 39 stored towns, each asked in five forms.
TEST_F(StoredTown, IsTheSameWhateverStoresItsNumbers) {
    const struct {
        std::string file;
        Definition definition;
        const char* what;
    } forms[] = {
        {"city.rs", {"Float", ""}, "defined as Float"},
        {"city.rs", {"String", ""}, "defined as String"},
        {"city.rs", {"Boolean", ""}, "defined as Boolean"},
        {"city.rs", {"String", "streets."}, "without a definition in formulas"},
        {"city.rni", {"String", ""}, "in the ini form"},
    };
    // Kept by file, so the four forms of city.rs share one set of answers and the ini form is
    // compared with its own.
    std::map<std::string, std::vector<Host::Answer>> usual;
    // The default storage gives the measure: names as texts, the rest as integers, and formulas
    // that read columns directly.
    InLocale("en_US", [&] {
        Store();
        for (const std::string file : {"city.rs", "city.rni"})
            usual[file] = Ask(file, {"String", "streets."});
    });
    for (const auto& [locale, generation] : {std::pair("en_US", writer::Generation::second),
                                             {"de_DE", writer::Generation::second},
                                             {"tr_TR", writer::Generation::second},
                                             {"de_DE", writer::Generation::first}})
        for (const auto& [storage, add, hasTexts, oldest] : kStorages) {
            if (generation < oldest) continue;
            // Tables are written outside the tested locale, which then applies to opening the map
            // and asking.
            Store(add, hasTexts, generation);
            // The structured bindings are named in the capture list because C++17 doesn't let a
            // lambda capture them otherwise, and some compilers still refuse it.
            InLocale(locale, [&, &storage = storage, &generation = generation] {
                for (const auto& [file, definition, what] : forms) {
                    // The comparison runs in a helper shared by all combinations, so without the
                    // trace a failure wouldn't tell which storage and form it belongs to.
                    SCOPED_TRACE(std::string(storage) + ", " + what +
                                 (generation == writer::Generation::first ? ", in an old table" : ""));
                    ExpectSameAnswers(usual[file], Ask(file, definition));
                }
            });
        }
}

/// Definitions of a level, of which X closes streets to a truck that is 4 high.
std::vector<SEdit> Define(const std::string& fields) {
    // The delays table is declared even if no field uses it, as CodedTown::Ask writes it every
    // time. The new fields go before the closing tag, after those already there.
    return {{"city.rs", "<net:Hierarchy>",
             R"(<net:Tables><tgx:TableDef id="delays" href="delays.tgx"/></net:Tables><net:Hierarchy>)"},
            {"city.rs", "</tgx:Fields>", fields + "</tgx:Fields>"}};
}
/// The same, and the code is the name of streets.
std::vector<SEdit> Name(const std::string& fields) {
    // Appending keeps an edit of city.rs in front, which is how Ask knows the form to open.
    std::vector<SEdit> edits = Define(fields);
    edits.push_back({"city.rs", R"(name="name" value="NAME")", R"(name="name" value="CODE")"});
    return edits;
}
/// The first two road groups of the ini form.
std::vector<SEdit> Group(const std::string& first, const std::string& second) {
    // The first edit must be one of fields.ini, since Ask takes that as the sign of the ini form.
    // Groups count from 0, so "group 1" in the cases means the second argument.
    return {{"fields.ini", "RoadGroup=G CLASS", "RoadGroup=G CODE"},
            {"fields.ini", "RoadGroupGroup1=0", "RoadGroupGroup1=" + first},
            {"fields.ini", "RoadGroupGroup2=1", "RoadGroupGroup2=" + second}};
}

class CodedTown : public ComRoute {
protected:
    /// What is told where all streets have one code, in a column of texts or of numbers: their road group in
    /// the ini form, else how a route begins.
    std::string Ask(const std::string& code, const std::vector<SEdit>& edits, bool isNumber) {
        // The dataset is written anew in each call. The test calls this many times in one folder,
        // and the edits need the original text to replace.
        const writer::NumberedNetwork town = writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout);
        writer::WriteDataset(folder_.Native(), {town});
        Table table = writer::MakeStreetTable(town.network, town.layout.recordsPerBlock);
        // A code for a column of numbers must be one that std::stod can read; it throws on an
        // empty text or on "ferry".
        if (isNumber)
            table.AddDecimals("CODE", std::vector<double>(town.network.streets.size(), std::stod(code)), 3);
        else
            table.AddTexts("CODE", std::vector<std::string>(town.network.streets.size(), code));
        writer::WriteTableFile(folder_.Native() / "streets.tgx", table);
        // A code that equals "3" finds 5, which closes X. Other codes such as "03" as a text find
        // no row.
        Table delays;
        delays.SetBlocks(2, 2);
        delays.AddTexts("name", {"3", "other"});
        delays.AddIntegers("speed", {5, 0}, kNull);
        writer::WriteTableFile(folder_.Native() / "delays.tgx", delays);
        Apply(edits, folder_);
        // Needs at least one edit, as the first one decides which form is opened.
        if (edits.front().file == "fields.ini") {
            Open("city.rni");
            ComPtr<IKTNetAttributesAccess> access;
            // EXPECT and not ASSERT, because the ASSERT macros return without a value and so can't
            // be used in a function that returns a text.
            EXPECT_EQ(router_->get_NetAttributesAccess(access.Put()), S_OK);
            VARIANT group{};
            // One element is enough, as all streets have the same code. The value comes as a
            // double and is rounded, so 1.0 is told as "group 1".
            EXPECT_EQ(access->AttributeValue(u"RoadGroup", 0, &group), S_OK);
            return "group " + std::to_string(std::lround(group.real8Value));
        }
        Open("city.rs");
        VARIANT height{};
        height.type = VARIANT::real8;
        height.real8Value = 4;
        // Cases made by Name define no X; they add no restriction and only look at the name.
        if (const ComPtr<IKTNetAttribute> closing = FindAttribute(*router_, u"X")) {
            const ComPtr<IKTRestriction> restriction = library_.Create<ktclass::Restriction>();
            restriction->put_Attribute(closing.Get());
            restriction->put_Type(ktProhibit);
            restriction->put_Value(height);
            // Has to come before Solve, or the route would be found without regard to X.
            EXPECT_EQ(router_.Query<IKTRouterSetup>()->AddRestriction(restriction.Get()), S_OK);
        }
        ComPtr<IKTDirections> directions;
        // The result code is left aside because a closed town is an expected outcome: it shows as
        // missing directions, told as "closed".
        router_->Solve(MakeStops({{0.5, 0}, {0.5, 1}}).Get(), nullptr, directions.Put());
        return directions ? GetTexts(*directions).front() : "closed";
    }
};

// A definition decides how its column compares, whatever the values look like. Without one, the column does.
TEST_F(CodedTown, ReadsColumnsAsTheyAreDefined) {
    const std::string open = "Start on Low Street";
    const std::string text = R"(<tgx:FieldDef name="CODE" type="String" value="streets.CODE"/>)";
    const std::string number = R"(<tgx:FieldDef name="CODE" type="Float" value="streets.CODE"/>)";
    // Makes a field that closes streets, named X unless told otherwise, since X is what Ask looks
    // up. Formulas stand inside an XML attribute, so the cases write &lt; for a less-than sign.
    const auto closed = [](const std::string& type, const std::string& formula,
                           const std::string& usage = "restriction", const std::string& name = "X") {
        return "<tgx:FieldDef name=\"" + name + "\" type=\"" + type + "\" usagetype=\"" + usage +
               "\" value=\"" + formula + "\"/>";
    };
    // X is here the greatest height allowed, against a truck of 4. For the code 13, CODE * 0.3048
    // is 3.9624 and closes the street; for 14 it is 4.2672 and doesn't. Results of 0 or less, as
    // from an empty code, are expected to limit nothing.
    const auto limited = [&](const std::string& formula) {
        return closed("Float", formula, "restrictionmaxallowed");
    };
    // Reads the column with no definition of CODE. "25 dm" must close the street, so it has to
    // count as 2.5 and not as 25.
    const std::string limit = limited("streets.CODE");
    // Shows how the definition of CODE decides the match: as a Float, "03" and "3.0" equal the "3"
    // in delays; as a String, "03" doesn't.
    const std::string delay = closed("Float", "delays.speed WHERE delays.name = CODE");
    // Values are chosen so that texts and numbers compare differently. "5111" lies between '511'
    // and '512' only as a text, and "10" is below '9' only as a text, even if the column stores
    // numbers.
    const struct {
        std::string code;
        std::vector<SEdit> edits;
        std::string told;
        bool isNumber = false;
    } cases[] = {
        {"5111", Define(text + closed("Boolean", "True WHERE CODE >= '511' AND CODE &lt; '512'")), "closed"},
        {"5122", Group("511..512", "512..513"), "group 1"},
        {"1.10", Group("1.1", "1.10"), "group 1"},
        {"02", Group("2", "02"), "group 1"},
        {"2", Group("9", "1, 2"), "group 1"},
        {"2", Group("9", "2 ,1"), "group 1"},
        {"", Define(number + closed("Boolean", "True WHERE CODE &lt;&gt; '0'")), open},
        {"ferry", Define(number + closed("Boolean", "True WHERE CODE &lt;&gt; '0'")), open},
        {"03", Define(number + delay), "closed"},
        {"3.0", Define(number + delay), "closed"},
        {"03", Define(text + delay), open},
        {"", Define(limit), open},
        {" ", Define(limit), open},
        {"25 dm", Define(limit), "closed"},
        {"4,5", Define(limit), open},
        {"", Define(number + limited("CODE * 0.3048")), open},
        {"", Define(number + limited("CODE - 0.5")), open},
        {" ", Define(limited("streets.CODE * 0.3048")), open},
        {"", Define(limited("streets.CODE + streets.CLASS / 12")), "closed"},
        {"13", Define(number + limited("CODE * 0.3048")), "closed"},
        {"14", Define(number + limited("CODE * 0.3048")), open},
        // No limit counts as 0 in formulas.
        {"",
         Define(closed("Float", "streets.CODE", "restrictionmaxallowed", "CODE") +
                closed("Float", "CODE + 1")),
         "closed"},
        {"0", Name(text), "Start on 0"},
        {"0", Name(number), "Start"},
        {"0", Name(text), "Start", true},
        // Conditions may know how a definition writes numbers.
        {"2", Define(text + closed("Boolean", "True WHERE CODE = '2'")), "closed", true},
        {"2", Define(text + closed("Boolean", "True WHERE CODE = '2.0'")), "closed", true},
        {"2", Define(text + closed("Boolean", "True WHERE CODE = '2*'")), "closed", true},
        {"10", Define(text + closed("Boolean", "True WHERE CODE &lt; '9'")), "closed", true},
        {"3", Define(text + delay), "closed", true},
        // Each language has its own capital of "i".
        {"İZMİR YOLU", Define(text + closed("Boolean", "True WHERE CODE = 'izmir yolu'")), "closed"},
    };
    // Each case must give the same in all three locales, which differ in their decimal sign and,
    // for Turkish, in the capitals of "i".
    for (const auto& [code, edits, told, isNumber] : cases)
        for (const char* locale : {"en_US", "de_DE", "tr_TR"})
            InLocale(locale, [&, &code = code, &edits = edits, &told = told, &isNumber = isNumber] {
                EXPECT_EQ(Ask(code, edits, isNumber), told) << '"' << code << "\": " << edits.back().others;
            });
}

/// A street with the texts that a table has of it, and what is told of them.
struct Piece {
    std::string told;  ///< nothing where the road goes on
    std::string name;
    std::string prefix{};
    std::string suffix{};
    std::string shield{};
    std::string route{};
    std::string secondName{};
    std::string secondType{};
    std::string direction{};
    std::string border{};
};

TEST_F(ComRoute, TellsNamesHoweverMapsSpellThem) {
    // Spaces at the ends and repeated ones don't count, so the second Elm Road continues the
    // first, but capitals do, so ELM ROAD is a new name. Numbers or second names that only repeat
    // the name are told once, as with I 95 and Main Street. A prefix or suffix alone gives no
    // name.
    const Piece pieces[] = {
        {.told = "Start on Birch Road", .name = "Birch Road"},
        {.told = "Continue onto N Cedar", .name = "Cedar", .prefix = " N ", .suffix = " "},
        {.told = "Continue onto Elm Road", .name = "  Elm  Road "},
        {.told = "", .name = "Elm   Road"},
        {.told = "Continue onto ELM ROAD", .name = "ELM ROAD"},
        {.told = "Continue onto Oak Road", .name = "Oak Road", .direction = " ", .border = "  "},
        {.told = "Continue onto Pine Road, way west, border Old border",
         .name = "Pine Road",
         .direction = " west ",
         .border = "Old  border "},
        {.told = "Continue onto Yew Road, way north-east", .name = "Yew Road", .direction = "N E "},
        {.told = "Continue onto 0 / Fir Road, way 0, border 0",
         .name = "Fir Road",
         .route = "0",
         .direction = "0",
         .border = "0"},
        {.told = "Continue onto A3 / Ash Road", .name = "Ash Road", .shield = "A3"},
        {.told = "Continue", .name = "", .prefix = "N"},
        {.told = "Continue onto Lime Road", .name = "Lime Road"},
        {.told = "Continue", .name = "", .suffix = "N"},
        {.told = "Continue onto I 95", .name = "I 95", .shield = "I", .route = "95"},
        {.told = "Continue onto Main Street",
         .name = "Main Street",
         .secondName = "Main",
         .secondType = "Street"},
    };
    writer::Network road{.junctions = {{10, 50}}};
    std::vector<std::string> expected;
    for (const Piece& piece : pieces) {
        // The index that the next junction will have. The first piece gets 1 and so runs from
        // junction 0 to junction 1, which lies 1/128 of a degree further east.
        const auto end = static_cast<int>(road.junctions.size());
        road.junctions.push_back({10 + end / 128.0, 50});
        road.streets.push_back({.from = end - 1, .to = end, .name = piece.name});
        // A piece that continues the road before it has no line of its own, so there can be fewer
        // directions than pieces.
        if (!piece.told.empty()) expected.push_back(piece.told);
    }
    expected.emplace_back("Arrive");
    // The order must be kept because the columns below are filled in the order of the pieces;
    // otherwise a street would get the texts of another.
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(road, {.keepOrder = true})});

    Table table = writer::MakeStreetTable(road, 1000);
    std::string fields;
    std::string names;
    // Each name serves as column, field and style parameter at once. The direction is stored
    // twice, as the style has two parameters for it, and BORDER must be called so because the
    // landmark in kStyle refers to it.
    for (const auto& [parameter, text] : {std::pair("prefix", &Piece::prefix),
                                          {"suffix", &Piece::suffix},
                                          {"shield", &Piece::shield},
                                          {"shield_num", &Piece::route},
                                          {"name1", &Piece::secondName},
                                          {"type1", &Piece::secondType},
                                          {"dir_ft_fld", &Piece::direction},
                                          {"dir_tf_fld", &Piece::direction},
                                          {"BORDER", &Piece::border}}) {
        std::vector<std::string> texts;
        for (const Piece& piece : pieces)
            texts.push_back(piece.*text);
        table.AddTexts(parameter, texts);
        const std::string name(parameter);
        fields += R"(<tgx:FieldDef type="String" name=")" + name + R"(" value="streets.)" + name + R"("/>)";
        names += R"(<tgx:Param name=")" + name + R"(" value=")" + name + R"("/>)";
    }
    writer::WriteTableFile(folder_.Native() / "streets.tgx", table);
    Apply({{"city.rs", "</tgx:Fields>", fields + "</tgx:Fields>"},
           {"city.rs", "</dd:AttributesMapping>", names + "</dd:AttributesMapping>"}},
          folder_);
    // Looks for the same closing tag as the edit before, which has put that tag back after its own
    // text.
    Apply(kStyle, folder_);
    Open("city.rs");
    // From the middle of the first piece to the middle of the last, 0.5 to 14.5 for 15 pieces, so
    // that the route passes through all of them.
    const ComPtr<IKTDirections> directions =
        Solve(MakeStops({{0.5, 0}, {static_cast<double>(std::size(pieces)) - 0.5, 0}}));
    // Stops the test here, since the next line dereferences the directions.
    ASSERT_TRUE(directions);
    EXPECT_EQ(GetTexts(*directions), expected);
}

}  // namespace
