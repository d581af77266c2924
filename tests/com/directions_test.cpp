/*
 * Tests the directions that hosts read, in two layers. The first tests build DrivingDirections and
 * DirItem straight from plain structs and check what each getter makes of a value, a missing value
 * or a null pointer. The later ones write a street network, open it with a style and compare the
 * sentences of solved routes. There the order counts: dataset and style files are written first,
 * then the router is opened, then stops are made and solved. Get, GetText and Describe turn
 * getters with out-parameters into values that can be compared.
 */
#include <filesystem>
#include <fstream>
#include <iterator>
#include <limits>
#include <set>

#include "com/com_route.h"
#include "com/directions/driving_directions.h"
#include "network/writer/directions_tables.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"
#include "support/in_locale.h"

namespace com {
namespace {

// Object is deduced from both arguments, which conflict when the object is a concrete class and
// the getter belongs to its interface. Such calls name the interface, as in Get<IKTDirections>. A
// getter that fails yields a zero value besides the failed check.
template <class Object, class Value>
Value Get(Object& object, HRESULT (Object::*getter)(Value*)) {
    Value value{};
    EXPECT_EQ((object.*getter)(&value), S_OK);
    return value;
}

template <class Object>
std::string GetText(Object& object, HRESULT (Object::*getter)(BSTR*)) {
    Bstr text;
    EXPECT_EQ((object.*getter)(text.Put()), S_OK);
    // COM lets a null BSTR stand for an empty string. These getters have to hand out a real string
    // even when the text is "".
    EXPECT_TRUE(text.Get());
    return platform::ToUtf8(text.View());
}

// Below a whole day the total is minutes / 1440. From 1440 minutes on, 36526 days are added: 1560
// minutes are 26 hours, so 36526 + 26 / 24.0. The third case needs rounding in the getter: near
// 45000 a double steps by about 7e-12 days, so the difference is not quite 7 minutes, while
// EXPECT_DOUBLE_EQ allows only a few units in the last place.
TEST(Directions, TellTotals) {
    const struct {
        double minutes;
        double days;
    } cases[] = {
        {0, 0},
        {90, 1.5 / 24},
        // What is left of 7 minutes when it is counted from one time of a long calendar to another.
        {(45000 + 7 / 1440.0 - 45000) * 1440, 7 / 1440.0},
        {1439.5, 1439.5 / 1440},
        {1440, 36526 + 1},
        {1560, 36526 + 26 / 24.0},
    };
    for (const auto& [minutes, days] : cases) {
        const auto directions =
            Make<DrivingDirections>(CDirectionsI{.tripMinutes = minutes, .travelMinutes = 30});
        EXPECT_DOUBLE_EQ(Get<IKTDirections>(*directions, &IKTDirections::get_TotalTime), days) << minutes;
        // The drive time comes from travelMinutes alone, so it stays the same for every total.
        EXPECT_DOUBLE_EQ(Get<IKTDirections>(*directions, &IKTDirections::get_DriveTime), 0.5 / 24);
    }
}

// An item's text joins its maneuver and eta lines with two spaces, its drive text is the first
// instruction, and lengths and times show in neither. The summary takes maneuvers, instructions
// and etas, with the two spaces in front of each shown line that isn't the first of the list.
// Hence the last case begins with spaces: "2 min" is left out, but "At 9:00" is still the second
// line.
TEST(Directions, JoinTheLinesOfTexts) {
    using enum TextTag;
    const struct {
        std::vector<CLngTextI::Line> lines;
        std::string item;
        std::string drive;
        std::string summary;
    } cases[] = {
        {{}, "", "", ""},
        {{{u"1 mi", length}, {u"2 min", time}}, "", "", ""},
        {{{u"Turn left", maneuver}, {u"Drive on", instruction}, {u"At 9:00", eta}, {u"1 mi", length}},
         "Turn left  At 9:00",
         "Drive on",
         "Turn left  Drive on  At 9:00"},
        {{{u"2 min", time}, {u"At 9:00", eta}, {u"Drive", instruction}, {u"Then", instruction}},
         "At 9:00",
         "Drive",
         "  At 9:00  Drive  Then"},
    };
    for (const auto& [lines, item, drive, summary] : cases) {
        const auto shown = Make<DirItem>(CDirItemI{.text = {lines}});
        EXPECT_EQ(GetText<IKTDirItem>(*shown, &IKTDirItem::get_Text), item);
        EXPECT_EQ(GetText<IKTDirItem>(*shown, &IKTDirItem::get_DriveText), drive);
        const auto directions = Make<DrivingDirections>(CDirectionsI{.text = CLngTextI{lines}});
        EXPECT_EQ(GetText<IKTDirections>(*directions, &IKTDirections::get_Text), summary);
    }
}

// Sectors are 45 degrees wide, centred on their direction, and own their lower bound: 22.4 is
// still north and 22.5 is northeast, 337.4 is northwest and 337.5 is north again. 360 counts as
// north, while anything beyond, below 0 or not a number has no sector.
TEST(DirItem, HeadsForASector) {
    constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
    const struct {
        double azimuth;
        int32_t sector;  ///< 0 for none
    } cases[] = {
        {0, ktNorth},         {22.4, ktNorth},  {22.5, ktNorthEast},
        {90, ktEast},         {180, ktSouth},   {315, ktNorthWest},
        {337.4, ktNorthWest}, {337.5, ktNorth}, {360, ktNorth},
        {360.5, 0},           {-1, 0},          {kNaN, 0},
    };
    for (const auto& [azimuth, sector] : cases) {
        int32_t found = 0;
        EXPECT_EQ(Make<DirItem>(CDirItemI{.azimuth = azimuth})->get_Direction(&found),
                  sector == 0 ? E_FAIL : S_OK)
            << azimuth;
        // For a refused azimuth this checks that the out value is 0.
        EXPECT_EQ(found, sector) << azimuth;
    }
}

// The numbers are written out because hosts rely on them, so a reordered ItemKind must not change
// them. Kinds without a number make the getter fail and leave 0.
TEST(DirItem, HasTheTypesThatHostsKnow) {
    const struct {
        ItemKind kind;
        int32_t type;  ///< 0 for none
    } cases[] = {
        {ItemKind::maneuver, 1},  {ItemKind::dayEnd, 4},  {ItemKind::dayHeader, 5}, {ItemKind::restBreak, 6},
        {ItemKind::departure, 7}, {ItemKind::arrival, 8}, {ItemKind::attached, 0},  {ItemKind::passage, 0},
    };
    for (const auto& [kind, type] : cases) {
        int32_t found = 0;
        EXPECT_EQ(Make<DirItem>(CDirItemI{.kind = kind})->get_Type(&found), type == 0 ? E_FAIL : S_OK);
        EXPECT_EQ(found, type);
    }
}

// Asking twice has to give the same object, not an equal copy. Both pointers are held while they
// are compared, so equal addresses can't come from memory that was freed and used again.
TEST(Directions, HandOutTheSameObjects) {
    const CDirShapeI line{{2, 3}, {4, 1}, {3, 5}};
    CDirItemI lineItem{.shape = line};
    ExtendBounds(lineItem.extent, line);
    // The extent is passed to the directions as well as to the item. The second item has neither
    // shape nor extent and still counts.
    const auto directions =
        Make<DrivingDirections>(CDirectionsI{.items = {lineItem, CDirItemI{}}, .extent = lineItem.extent});
    EXPECT_EQ(Get<IKTDirections>(*directions, &IKTDirections::get_Count), 2);
    ComPtr<IKTDirItem> item;
    ComPtr<IKTDirItem> again;
    ASSERT_EQ(directions->get_Item(0, item.Put()), S_OK);
    ASSERT_EQ(directions->get_Item(0, again.Put()), S_OK);
    EXPECT_EQ(item.Get(), again.Get());

    ComPtr<IKTPointsCollection> shape;
    ComPtr<IKTPointsCollection> sameShape;
    ASSERT_EQ(item->get_Shape(shape.Put()), S_OK);
    ASSERT_EQ(item->get_Shape(sameShape.Put()), S_OK);
    EXPECT_EQ(shape.Get(), sameShape.Get());
    EXPECT_EQ(Get(*shape, &IKTPointsCollection::get_Count), 3);

    ComPtr<IKTRouterEnvelope> envelopes[2];
    ASSERT_EQ(item->get_Envelope(envelopes[0].Put()), S_OK);
    ASSERT_EQ(directions->get_Envelope(envelopes[1].Put()), S_OK);
    // X runs from 2 to 4 and Y from 1 to 5 over the three points; top is the larger Y.
    for (const ComPtr<IKTRouterEnvelope>& envelope : envelopes) {
        EXPECT_EQ(Get(*envelope, &IKTRouterEnvelope::get_Left), 2);
        EXPECT_EQ(Get(*envelope, &IKTRouterEnvelope::get_Top), 5);
        EXPECT_EQ(Get(*envelope, &IKTRouterEnvelope::get_Right), 4);
        EXPECT_EQ(Get(*envelope, &IKTRouterEnvelope::get_Bottom), 1);
    }
}

// Missing content gives E_FAIL, an index out of range E_INVALIDARG and a null out-pointer
// E_POINTER. The null check comes before the others: get_Text(nullptr) gives E_POINTER although
// there is no text either. The leg index is the exception here, with E_FAIL for null on an item
// that has no leg.
TEST(Directions, RefuseWhatTheyLack) {
    const auto directions = Make<DrivingDirections>(CDirectionsI{});
    const auto item = Make<DirItem>(CDirItemI{});
    BSTR text = nullptr;
    IKTRouterEnvelope* envelope = nullptr;
    IKTPointsCollection* shape = nullptr;
    // Starts out non-null so that the last check can show that a refused get_Item clears it. The
    // pointer is only borrowed, so overwriting it loses no reference.
    IKTDirItem* none = item.Get();
    const struct {
        const char* call;
        HRESULT result;
        HRESULT expected;
    } cases[] = {
        {"text", directions->get_Text(&text), E_FAIL},
        {"envelope", directions->get_Envelope(&envelope), E_FAIL},
        {"item 0", directions->get_Item(0, &none), E_INVALIDARG},
        {"item -1", directions->get_Item(-1, &none), E_INVALIDARG},
        {"envelope of an item", item->get_Envelope(&envelope), E_FAIL},
        {"shape of an item", item->get_Shape(&shape), E_FAIL},

        {"length for null", directions->get_TotalLength(nullptr), E_POINTER},
        {"time for null", directions->get_TotalTime(nullptr), E_POINTER},
        {"drive time for null", directions->get_DriveTime(nullptr), E_POINTER},
        {"text for null", directions->get_Text(nullptr), E_POINTER},
        {"envelope for null", directions->get_Envelope(nullptr), E_POINTER},
        {"count for null", directions->get_Count(nullptr), E_POINTER},
        {"item for null", directions->get_Item(0, nullptr), E_POINTER},
        {"item's text for null", item->get_Text(nullptr), E_POINTER},
        {"item's length for null", item->get_Length(nullptr), E_POINTER},
        {"item's time for null", item->get_Time(nullptr), E_POINTER},
        {"item's drive text for null", item->get_DriveText(nullptr), E_POINTER},
        {"item's type for null", item->get_Type(nullptr), E_POINTER},
        {"item's leg for null", item->get_LegIndex(nullptr), E_FAIL},
        {"item's shape for null", item->get_Shape(nullptr), E_POINTER},
        {"item's envelope for null", item->get_Envelope(nullptr), E_POINTER},
        {"item's road for null", item->get_EndRoadName(nullptr), E_POINTER},
        {"item's angle for null", item->get_TurnAngle(nullptr), E_POINTER},
        {"item's direction for null", item->get_Direction(nullptr), E_POINTER},
    };
    // The calls have already run, in the order of the list, while the table was built. The loop
    // only compares their results.
    for (const auto& [call, result, expected] : cases)
        EXPECT_EQ(result, expected) << call;
    EXPECT_EQ(none, nullptr);
}

/// The network of nine junctions with the style and the phrases of the sample country.
class StyledRoute : public ComRoute {
protected:
    // The base class has opened the dataset before the style was there, so it is opened once more.
    StyledRoute() { OpenWithStyle(); }

    void OpenWithStyle() {
        folder_.CopyFrom(SAMPLE_DIRECTIONS);
        Open("city.rs");
        // Belongs to the router just opened. A test that calls plain Open afterwards still has the
        // setup of the former router here.
        setup_ = router_.Query<IKTRouterSetup>();
    }

    /// From Low Street by way of Mid Street to East Road.
    ComPtr<IKTDirections> SolveRoute() {
        // Weighs routes by length, so that the way found doesn't depend on driving times.
        EXPECT_EQ(router_->put_Impedance(u"Length"), S_OK);
        // The way is 0.25 steps west, 1 north and 1.5 east to the middle stop, then 0.5 east and
        // 0.5 south.
        return Solve(MakeStops({{0.25, 0}, {1.5, 1}, {2, 0.5}}));
    }
    std::string SummarizeRoute() { return GetText(*SolveRoute(), &IKTDirections::get_Text); }

    ComPtr<IKTRouterSetup> setup_;
};

/// What hosts read of an item: the texts and the road; the type, the leg, the turn and where it heads; the
/// length, the time and the points of its line.
std::string Describe(IKTDirItem& item) {
    ComPtr<IKTPointsCollection> shape;
    EXPECT_EQ(item.get_Shape(shape.Put()), S_OK);
    std::ostringstream line;
    // Three significant digits keep the expected strings short: a first stretch of 139.7 m reads
    // 0.0868 in miles.
    line.precision(3);
    line << GetText(item, &IKTDirItem::get_Text) << "; " << GetText(item, &IKTDirItem::get_DriveText) << "; "
         << GetText(item, &IKTDirItem::get_EndRoadName) << "; " << Get(item, &IKTDirItem::get_Type) << ", "
         << Get(item, &IKTDirItem::get_LegIndex) << ", " << Get(item, &IKTDirItem::get_TurnAngle) << ", "
         << Get(item, &IKTDirItem::get_Direction) << "; " << Get(item, &IKTDirItem::get_Length) << ", "
         << Get(item, &IKTDirItem::get_Time) << ", " << Get(*shape, &IKTPointsCollection::get_Count);
    return line.str();
}

std::vector<std::string> DescribeItems(IKTDirections& directions) {
    std::vector<std::string> items;
    for (int32_t i = 0; i < Get(directions, &IKTDirections::get_Count); ++i) {
        ComPtr<IKTDirItem> item;
        EXPECT_EQ(directions.get_Item(i, item.Put()), S_OK);
        items.push_back(Describe(*item));
    }
    return items;
}

// Covers a whole route of two legs, item by item. In the described lines the fourth field holds
// type, leg, turn and direction: "7, 0, 0, 6" is a departure on leg 0 without a turn, heading
// west. North is 8, east 2 and south 4.
TEST_F(StyledRoute, TellsTheWay) {
    const ComPtr<IKTDirections> directions = SolveRoute();
    ASSERT_TRUE(directions);
    EXPECT_EQ(
        DescribeItems(*directions),
        (std::vector<std::string>{
            "Start on Low Street, heading west; Drive 459 feet; Low Street; 7, 0, 0, 6; 0.0868, 0.168, 2",
            "Turn right onto West Road; Drive 0.5 miles, 1 minute; West Road; 1, 0, 90, 8; 0.54, 0.522, 2",
            "Turn right onto Mid Street; Drive 0.5 miles, 1 minute; Mid Street; 1, 0, 90, 2; 0.521, 1.01, 4",
            "Arrive, on the left; ; Mid Street; 8, 0, 0, 8; 0, 0, 2",
            "Start on Mid Street, heading east; Drive 0.2 miles; Mid Street; 7, 1, 0, 2; 0.174, 0.335, 2",
            "Turn right onto East Road; Drive 0.3 miles; East Road; 1, 1, 90, 4; 0.27, 0.261, 2",
            "Arrive, on the right; ; East Road; 8, 1, 0, 8; 0, 0, 2",
        }));
    // Item 3 is the arrival at the middle stop. It now lies on the junction of Mid Street and East
    // Road, and no side is told.
    EXPECT_EQ(DescribeItems(*Solve(MakeStops({{0.25, 0}, {2, 1}, {2, 0.5}})))[3],
              "Arrive; ; Mid Street; 8, 0, 0, 8; 0, 0, 2")
        << "the next leg begins on another road";
    EXPECT_EQ(GetText(*directions, &IKTDirections::get_Text), "Total: 1.6 miles, 2 minutes");
    // The total is in miles here, about 1.592 of them, and is turned into metres for the
    // comparison.
    EXPECT_NEAR(Get(*directions, &IKTDirections::get_TotalLength) * 1609.33, 2562.144, 0.01);
    ComPtr<IKTRouterEnvelope> envelope;
    EXPECT_EQ(directions->get_Envelope(envelope.Put()), S_OK);
    // The route reaches column 2 at East Road and row 1 at Mid Street, which are its right and top
    // edges.
    EXPECT_NEAR(Get(*envelope, &IKTRouterEnvelope::get_Right), 10 + 2 / 128.0, 1e-6);
    EXPECT_NEAR(Get(*envelope, &IKTRouterEnvelope::get_Top), 50 + 1 / 128.0, 1e-6);
}

// A change of direction is told where a street branches off or the name changes, but not where a
// road merely bends into a nameless stretch. The way turns four times and only three turns are
// told.
TEST_F(StyledRoute, TellsTurnsFromBends) {
    writer::Network town;
    // The position in this list is the number that add takes, from 0 for the corner at the lower
    // left.
    for (const auto& [column, row] : {std::pair(0, 0), {1, 0}, {2, 0}, {1, 1}, {0, 1}, {0, 2}, {1, 2}})
        town.junctions.push_back({10 + column / 128.0, 50 + row / 128.0});
    const auto add = [&](int from, int to, const char* name) {
        town.streets.push_back({from, to, {}, name, false, 50, writer::RoadClass::street});
    };
    add(0, 1, "High Street");
    // Goes straight on where High Street turns left, so the driver has to be told to stay on High
    // Street.
    add(1, 2, "Side Lane");
    add(1, 3, "High Street");
    add(3, 4, "Hill Road");
    // Has no name and is the only way on from Hill Road, so the right turn into it goes untold.
    // The next text is the one for Top Road.
    add(4, 5, "");
    add(5, 6, "Top Road");
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(town)});
    // The router from the constructor knows the former network, so the new files need a new one.
    OpenWithStyle();

    EXPECT_EQ(GetTexts(*Solve(MakeStops({{0.5, 0}, {0.5, 2}}))), (std::vector<std::string>{
                                                                     "Start on High Street, heading east",
                                                                     "Turn left and stay on High Street",
                                                                     "Turn left onto Hill Road",
                                                                     "Turn right onto Top Road",
                                                                     "Arrive, on the right",
                                                                 }));
}

// An avenue of two carriageways bends a little before a side street. Slip roads lead into that and over the
// median, as two lanes do. The side street ends at a lane, and goes on as another street from some metres
// further up. Where that leads to, a slip road has two branches that lie too far apart for a fork.
TEST_F(StyledRoute, TellsShortWaysBetweenTurnsWithThem) {
    // Steps of the grid for metres to the east and to the north.
    const auto place = [](double east, double north) { return std::pair(east / 559, north / 864); };
    writer::Network town;
    // The streets below refer to these junctions by position, counted from 0: place(0, 0) is 2,
    // place(-20, 0) is 7 and place(600, 20) is 11.
    for (const auto& [column, row] :
         {place(0, -600),    place(-5, -50),    place(0, 0),       place(0, 300),    place(0, 600),
          place(-20, 600),   place(-20, 300),   place(-20, 0),     place(-20, -600), place(50, 0),
          place(600, 0),     place(600, 20),    place(600, 300),   place(1200, 20),  place(1200, -500),
          place(1200, -800), place(1100, -970), place(1340, -960), place(800, -900), place(1600, -960),
          place(0, -400),    place(-8, -400),   place(-20, -440)})
        town.junctions.push_back({10 + column / 128, 50 + row / 128});
    using enum writer::RoadClass;
    const auto add = [&](std::initializer_list<int> way, const char* name, bool isOneWay,
                         writer::RoadClass roadClass = street) {
        // Makes one street of each pair of neighbours: {7, 2, 9, 10} becomes 7 to 2, 2 to 9 and 9
        // to 10. A way needs at least one junction, or the first step would pass the end.
        for (auto next = way.begin() + 1; next != way.end(); ++next)
            town.streets.push_back({next[-1], next[0], {}, name, isOneWay, 50, roadClass});
    };
    // One closed ring makes both carriageways: north along 0, over to -20 at the upper end, south
    // again and back to the start.
    add({0, 20, 1, 2, 3, 4, 5, 6, 7, 22, 8, 0}, "Broadway", true, major);
    // Only 8 metres long. Together with Court Lane it crosses the median, and the fourth case
    // expects both turns in one sentence that names Court Lane alone.
    add({20, 21}, "Yard Lane", false);
    add({21, 22}, "Court Lane", false);
    add({7, 2, 9, 10}, "Mill Road", false);
    // Mill Road ends at junction 10 and Green Street begins at 11, 20 metres up this lane. The
    // fifth case expects one sentence for both turns, without the name of the lane.
    add({10, 11, 12}, "Hill Lane", false);
    add({11, 13}, "Green Street", false);
    add({13, 14}, "South Lane", false);
    // Cuts the corner from Broadway to Mill Road. The first case expects a plain right turn and no
    // word of a ramp.
    add({1, 9}, "", true, ramp);
    // Crosses the median, for the U-turn of the second case.
    add({3, 6}, "", true, ramp);
    // Splits at junction 15 into branches to Park Road and Dock Road. The ramp has no name, so the
    // texts name the road it leads to.
    add({14, 15, 16}, "", true, ramp);
    add({15, 17}, "", true, ramp);
    add({16, 18}, "Park Road", false);
    add({17, 19}, "Dock Road", false);
    writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(town)});
    OpenWithStyle();

    const struct {
        std::pair<double, double> from;
        std::pair<double, double> to;
        std::vector<std::string> texts;  ///< between the start and the arrival
    } cases[] = {
        {place(0, -300), place(300, 0), {"Turn right onto Mill Road"}},
        {place(0, 100), place(-20, 100), {"Make a U-turn on Broadway"}},
        {place(0, -300), place(-20, -300), {"Make a U-turn on Broadway"}},
        {place(0, -500),
         place(-20, -500),
         {"Turn left, then turn left onto Court Lane", "Bear left onto Broadway"}},
        {place(300, 0),
         place(1200, -200),
         {"Turn left, then turn right onto Green Street", "Turn right onto South Lane"}},
        {place(1200, -200),
         place(900, -917),
         {"Continue onto the ramp to Park Road", "Bear right towards Park Road",
          "Turn right onto Park Road"}},
    };
    for (const auto& [from, to, texts] : cases) {
        const std::vector<std::string> told = GetTexts(*Solve(MakeStops({from, to})));
        // With fewer than two texts the range below would run backwards, so the test has to end
        // here.
        ASSERT_GE(told.size(), 2u);
        EXPECT_EQ(std::vector(told.begin() + 1, told.end() - 1), texts);
    }
}

// A stay shows in the arrival's text and time and apart from the driving time in the summary. With
// a start time, the arrival also tells the hour.
TEST_F(StyledRoute, TellsHowLongItStays) {
    const ComPtr<IKTStopsCollection> stops = MakeStops({{0.25, 0}, {1.5, 1}, {2, 0.5}});
    ComPtr<IKTStop> stop;
    ASSERT_EQ(stops->get_Item(1, stop.Put()), S_OK);
    // The collection holds this very stop: what is set through the pointer shows in the next
    // Solve.
    stop->put_StayTime(90);
    stop->put_Name(u"Depot");
    const ComPtr<IKTDirections> directions = Solve(stops);
    // The arrival has length 0 and time 90, the minutes of the stay.
    EXPECT_EQ(DescribeItems(*directions).at(3),
              "Arrive at Depot, on the left (stay 1 hour 30 minutes); ; Mid Street; 8, 0, 0, 8; 0, 90, 2");
    EXPECT_EQ(GetText(*directions, &IKTDirections::get_Text),
              "Total: 1.6 miles, 2 minutes, and 1 hour 30 minutes at stops");

    ComPtr<IKTTripPlanSettings> settings;
    ASSERT_EQ(router_->get_TripPlanSettings(settings.Put()), S_OK);
    settings->put_Enabled(VARIANT_TRUE);
    // Half a day past 45000 is noon, and about 1.7 minutes of driving to the stop make it 12:02
    // PM.
    settings->put_StartTime(45000 + 12.0 / 24);
    EXPECT_EQ(GetTexts(*Solve(stops)).at(3),
              "Arrive at Depot at 12:02 PM, on the left (stay 1 hour 30 minutes)");

    // Puts the second stop on the place of the first and drops the third. Nothing is left to
    // drive, but the stay is still told.
    stop->put_Flag(PutFlag(0.25, 0).Get());
    ASSERT_EQ(stops->Remove(2), S_OK);
    EXPECT_EQ(GetText(*Solve(stops), &IKTDirections::get_Text),
              "You are already there (stay 1 hour 30 minutes)");
}

// The unit decides both the texts and the numbers: the same first stretch is 139.7 in metres,
// 0.1397 in kilometres and 458.4 in feet. All rows share one setup; the units 6 and 7 come right
// after kilometres and are answered with kilometres.
TEST_F(StyledRoute, TellsLengthsAsTheHostWants) {
    const struct {
        int32_t unit;
        std::string summary;
        double firstLength;
        int32_t unitInUse;
    } cases[] = {
        {ktKilometers, "Total: 2.6 km, 2 minutes", 0.1397, ktKilometers},
        {6, "Total: 2.6 km, 2 minutes", 0.1397, ktKilometers},  // no nautical miles
        {7, "Total: 2.6 km, 2 minutes", 0.1397, ktKilometers},
        {ktMeters, "Total: 2562 m, 2 minutes", 139.7, ktMeters},
        {ktFeet, "Total: 8406 feet, 2 minutes", 458.4, ktFeet},
        {ktYards, "Total: 2802 yards, 2 minutes", 152.8, ktYards},
        {ktMiles, "Total: 1.6 miles, 2 minutes", 0.0868, ktMiles},
    };
    for (const auto& [unit, summary, firstLength, unitInUse] : cases) {
        setup_->put_DirectionsLengthUnits(unit);
        const ComPtr<IKTDirections> route = SolveRoute();
        EXPECT_EQ(GetText(*route, &IKTDirections::get_Text), summary);
        ComPtr<IKTDirItem> item;
        EXPECT_EQ(route->get_Item(0, item.Put()), S_OK);
        // Allows a thousandth of the value, since the units differ widely in size.
        EXPECT_NEAR(Get(*item, &IKTDirItem::get_Length), firstLength, firstLength / 1000) << summary;
        EXPECT_EQ(Get(*setup_, &IKTRouterSetup::get_DirectionsLengthUnits), unitInUse);
    }
}

// Runs without the sample style. Yards are not taken there, and the host can see it by reading the
// unit back.
TEST_F(ComRoute, ShowsWhichLengthUnitTheStyleLacks) {
    const ComPtr<IKTRouterSetup> setup = router_.Query<IKTRouterSetup>();
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    // Two known units show that the unit set before stays in use. A fixed fallback would fail one
    // of the rounds.
    for (const int32_t known : {ktMiles, ktKilometers}) {
        setup->put_DirectionsLengthUnits(known);
        const double length = Get(*Solve(stops), &IKTDirections::get_TotalLength);
        setup->put_DirectionsLengthUnits(ktYards);
        EXPECT_EQ(Get(*Solve(stops), &IKTDirections::get_TotalLength), length);
        EXPECT_EQ(Get(*setup, &IKTRouterSetup::get_DirectionsLengthUnits), known);
    }
}

// A router keeps the language and the number and time formats it was opened with, whoever solves
// with it later. In French only the formats change, "1,6" and "12:02", while the words stay
// English.
TEST_F(StyledRoute, SpeaksTheLanguageOfTheThreadThatOpenedIt) {
    const struct {
        const char* locale;
        std::string told;
    } cases[] = {
        {"de_CH", "Gesamt: 1.6 Meilen, 2 Minuten; Ziel um 12:02 erreicht, auf der linken Seite"},
        {"fr_FR", "Total: 1,6 miles, 2 minutes; Arrive at 12:02, on the left"},
        {"en_US", "Total: 1.6 miles, 2 minutes; Arrive at 12:02 PM, on the left"},
    };
    const auto tell = [&](const ComPtr<IKTRouter>& router, IKTProgressSink* sink = nullptr) {
        // MakeStops and Solve work with router_, so it has to be switched before the stops are
        // made.
        router_ = router;
        const ComPtr<IKTDirections> route = Solve(MakeStops({{0.25, 0}, {1.5, 1}, {2, 0.5}}), sink);
        return GetText(*route, &IKTDirections::get_Text) + "; " + GetTexts(*route).at(3);
    };
    std::vector<ComPtr<IKTRouter>> routers;
    for (const auto& [locale, told] : cases)
        InLocale(locale, [&, expected = told] {
            Open("city.rs");
            EXPECT_EQ(router_->put_Impedance(u"Length"), S_OK);
            ComPtr<IKTTripPlanSettings> settings;
            ASSERT_EQ(router_->get_TripPlanSettings(settings.Put()), S_OK);
            settings->put_Enabled(VARIANT_TRUE);
            settings->put_StartTime(45000 + 12.0 / 24);
            // Keeps every router alive after the next Open has replaced router_, and also while a
            // nested tell switches it during a search.
            routers.push_back(router_);
            EXPECT_EQ(tell(router_), expected);
        });

    // One thread takes them all, and each works while another one does.
    for (size_t i = 0; i < routers.size(); ++i) {
        // Pairs each router with the next one, and the last with the first.
        const size_t next = (i + 1) % routers.size();
        std::set<std::string> toldMeanwhile;
        Sink sink(kNever, [&] { toldMeanwhile.insert(tell(routers[next])); });
        EXPECT_EQ(tell(routers[i], &sink), cases[i].told);
        // One element shows two things: the sink was asked at least once, and each nested search
        // told the same.
        EXPECT_EQ(toldMeanwhile, std::set{cases[next].told});
    }
}

// Opening a router while one of another language is searching must not pick up that language,
// neither for the phrases nor for the code page of the .prj file.
TEST_F(StyledRoute, MayBeOpenedWhileAnotherLanguageIsWritten) {
    writer::InsertText(folder_.Native() / "streets.prj", "GEOGCS[\"", "\xC4");  // Д in Russian code pages
    for (const char* other : {"de_CH", "ru_RU"}) {
        InLocale(other, [&] { Open("city.rs"); });
        // The sink opens another router into router_ during the search. This second reference
        // keeps the searching one alive until it returns.
        const ComPtr<IKTRouter> lent = router_;
        const ComPtr<IKTStopsCollection> stops = MakeStops({{0.25, 0}, {1.5, 1}});
        std::set<std::string> told;
        Sink sink(kNever, [&] {
            Open("city.rs");
            Bstr system;
            EXPECT_EQ(router_->get_SpatialReference(system.Put()), S_OK);
            // Nine characters are the eight of GEOGCS[" and the inserted one. That has to be read
            // as Ä, also while the Russian router is at work.
            told.insert(SummarizeRoute() + "; " + platform::ToUtf8(system.View().substr(0, 9)));
        });
        EXPECT_TRUE(Solve(stops, &sink));
        EXPECT_EQ(told, std::set<std::string>{"Total: 1.6 miles, 2 minutes; GEOGCS[\"Ä"}) << other;
    }
}

// The folder of the dataset holds no copy of the sample style here, so the phrase shows that the
// given path was used.
TEST_F(ComRoute, TakesAStyleThatLiesElsewhere) {
    const std::u16string style = (std::filesystem::path(SAMPLE_DIRECTIONS) / "city.xml").u16string();
    ASSERT_EQ(library_.Create<ktclass::RouterFactory>()->CreateRouterWithConfiguration(
                  folder_.Path("city.rs").c_str(), style.c_str(), router_.Put()),
              S_OK);
    EXPECT_EQ(GetTexts(*Solve(MakeStops({{1.5, 0}, {0.5, 2}}))).front(), "Start on Low Street, heading west");
}

// A page that can't be opened gives an empty string. The tests then fail, because substr and
// insert throw on a position that was not found.
std::string ReadPageForAuthors() {
    std::ifstream page(WRITING_DIRECTIONS);
    return {std::istreambuf_iterator<char>(page), {}};
}

// Keeps the examples of the written guide working: its first two blocks that start with
// <Directions> are saved as style and resources, and must give a route without error lines.
TEST_F(ComRoute, TakesTheSmallestStyleOfThePageForAuthors) {
    const std::string page = ReadPageForAuthors();
    size_t end = 0;
    for (const char* file : {"city.xml", "resources.xml"}) {
        // Starts where the last block ended, so the second round finds the second example. The
        // text is cut before the closing fence.
        const size_t start = page.find("<Directions>", end);
        end = page.find("```", start);
        folder_.Write(file, page.substr(start, end - start));
    }
    // Set up before Open, so that errors from reading the style are caught too.
    DeveloperLines lines;
    Open("city.rs");
    EXPECT_EQ(GetTexts(*Solve(MakeStops({{1.5, 0}, {0.5, 2}}))),
              (std::vector<std::string>{"Take West Road", "Take Ring Road"}));
    EXPECT_EQ(lines.TakeErrors(), "");
}

// Adds the guide's three examples to the sample style, each in front of the closing tag of its
// section and so behind the entries already there.
TEST_F(StyledRoute, TakesTheFirstRuleOfThePageForAuthors) {
    const std::string page = ReadPageForAuthors();
    const struct {
        const char* example;
        const char* file;
        const char* end;
    } cases[] = {{"```xml\n<Recognizer", "city.xml", "</Recognition>"},
                 {"```xml\n<Evaluator", "city.xml", "</Instructions>"},
                 {"```xml\n<String", "resources.xml", "</Strings>"}};
    for (const auto& [example, file, end] : cases) {
        // The inner search finds the fence, the outer one the first tag behind it, so the line
        // with the fence stays out.
        const size_t start = page.find('<', page.find(example));
        // Read again in each round, because city.xml is changed twice and the second change has to
        // keep the first.
        std::string text = folder_.Read(file);
        folder_.Write(file, text.insert(text.find(end), page, start, page.find("```", start) - start));
    }
    Open("city.rs");
    // Without the added rule, item 3 of this route reads "Arrive, on the left".
    EXPECT_EQ(GetTexts(*SolveRoute()).at(3), "Go straight on");
}

// Rests are only planned while the trip plan is enabled. UseRests stays on throughout, and Enabled
// alone switches the breaks on and off.
TEST_F(StyledRoute, TellsWhenToRest) {
    ComPtr<IKTTripPlanSettings> settings;
    ASSERT_EQ(router_->get_TripPlanSettings(settings.Put()), S_OK);
    const auto countRests = [&] {
        // Solves anew on each call, so a changed setting takes effect. The "; " that Describe puts
        // after the text makes sure that nothing follows the 20 minutes.
        return std::ranges::count_if(DescribeItems(*SolveRoute()), [](const std::string& item) {
            return item.starts_with("Take a break of 20 minutes; ");
        });
    };
    settings->put_UseRests(VARIANT_TRUE);
    settings->put_FirstRestSpan(20);
    settings->put_SecondRestSpan(1);
    EXPECT_EQ(countRests(), 0);
    settings->put_Enabled(VARIANT_TRUE);
    EXPECT_GT(countRests(), 0);
    // Breaks must vanish again, so nothing of the plan may linger in the router.
    settings->put_Enabled(VARIANT_FALSE);
    EXPECT_EQ(countRests(), 0);
}

}  // namespace
}  // namespace com
