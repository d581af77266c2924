/*
 * Draws small road maps as text, writes them as datasets into a folder, solves routes between
 * points on them and compares the told directions with expected texts in English and German. A
 * fixture reads its map into junctions_, draws streets between the letters into town_, and
 * WriteMap writes and opens the result. Tell then sets stops along streets, solves and joins the
 * items into lines. Streets refer to junctions by number, so the junctions must be complete before
 * the first street is drawn. A test that changes town_ later has to call WriteLevels again before
 * it asks.
 */
#include <cmath>

#include "com/com_route.h"
#include "directions/bench/drawn_network.h"
#include "network/writer/levels.h"
#include "platform/utf8.h"
#include "support/developer_lines.h"
#include "support/in_locale.h"

namespace {

using writer::RoadClass;

/// A drawn map, told in the style of the sample country.
class StyledMap : public ComRoute {
protected:
    // The map gives a place for each letter, with y growing up the page: the way from T up to t is
    // told as heading north. Lines in the drawing are for the reader, since streets come from Draw
    // alone.
    explicit StyledMap(std::string_view map) : junctions_(bench::ReadMap(map)) {}

    /// All but plain streets are one-way.
    void Draw(std::string_view way, const char* name, RoadClass roadClass, double kmh) {
        // A junction's number is its position in junctions_, counted from the beginning. A letter
        // that is added later can shift the numbers behind it, so that streets drawn before would
        // lead to other junctions. A letter that the map lacks gets the number just past the last
        // one.
        const auto number = [&](char letter) {
            return static_cast<int>(std::distance(junctions_.begin(), junctions_.find(letter)));
        };
        // Neighbouring letters make a street: "ABCDE" gives AB, BC, CD and DE, and a way of fewer
        // than two letters gives none. One-way streets lead in the order of the letters, so "BXJ"
        // can be driven from B to J but not back.
        for (size_t i = 1; i < way.size(); ++i)
            town_.streets.push_back({number(way[i - 1]),
                                     number(way[i]),
                                     {},
                                     name,
                                     roadClass != RoadClass::street,
                                     kmh,
                                     roadClass});
    }

    // Appends the junctions in the order in which Draw counts them, so it may run once for each
    // town. A second run would append them again; a test that only changes streets calls
    // WriteLevels instead.
    void WriteMap() {
        for (const auto& [letter, place] : junctions_)
            town_.junctions.push_back({10 + place.x / 64, 50 + place.y / 64});
        WriteLevels({writer::NumberNetwork(town_)});
    }
    // Takes one network for each level and opens the dataset at the end, when its files are
    // finished. Tests call this again to try the same town with two levels or with other speeds.
    void WriteLevels(const std::vector<writer::NumberedNetwork>& levels) {
        writer::WriteDataset(folder_.Native(), levels);
        folder_.CopyFrom(SAMPLE_DIRECTIONS);
        std::string descriptor = folder_.Read("city.rs");
        constexpr std::string_view kMajorRoad = "majorroad";
        // Makes the major road class a ferry, on which SampleStyle relies for its Island Line.
        // Only the first occurrence is replaced, and without one replace would throw
        // std::out_of_range, which fails the test at once.
        folder_.Write("city.rs", descriptor.replace(descriptor.find(kMajorRoad), kMajorRoad.size(), "ferry"));
        Open("city.rs");
    }

    // A stop for Tell. Most cases name just the street and take the defaults: its middle, no stay,
    // no name, and a side that does not matter.
    struct Place {
        // Two letters, the ends of the street. They need not be joined by a street, as Tell reads
        // only the two places.
        const char* street;
        // How far along the straight line from the first letter to the second: 0 is at the first,
        // 1 at the second. It takes no notice of bends.
        double share = 0.5;
        int16_t stayMinutes = 0;
        const char16_t* name = u"";
        VARIANT_BOOL keepsSide = VARIANT_FALSE;
    };
    /// The directions through places, a line for each item.
    std::string Tell(const std::vector<Place>& places) {
        // Stops are added in the order of places, which is the order of the trip. Each item gives
        // a line of its text and, where there is one, its drive text after a full stop and a
        // space. Tests cut the lines at these marks.
        const ComPtr<IKTStopsCollection> stops = library_.Create<ktclass::StopsCollection>();
        for (const auto& [street, share, stayMinutes, name, keepsSide] : places) {
            const SGeoPoint from = junctions_.at(street[0]);
            const SGeoPoint to = junctions_.at(street[1]);
            const ComPtr<IKTStop> stop = library_.Create<ktclass::Stop>();
            // Flags are set in units half as large as those of the map, hence the factor 2 in both
            // directions.
            stop->put_Flag(
                PutFlag(2 * std::lerp(from.x, to.x, share), 2 * std::lerp(from.y, to.y, share)).Get());
            stop->put_StayTime(stayMinutes);
            stop->put_Name(name);
            stop->put_UseFlagSide(keepsSide);
            stops->Add(stop.Get());
        }
        const ComPtr<IKTDirections> directions = Solve(stops);
        // A failed solution becomes a text of its own, so that a comparison shows it and tests of
        // broken styles can ask for it.
        if (!directions) return "no directions";
        std::string told;
        int32_t count = 0;
        directions->get_Count(&count);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTDirItem> item;
            EXPECT_EQ(directions->get_Item(i, item.Put()), S_OK);
            Bstr text;
            Bstr drive;
            item->get_Text(text.Put());
            item->get_DriveText(drive.Put());
            // Whoever is told to keep left or right must not turn by more than 90 degrees. The
            // remainder brings angles into -180 to 180 first, so that 350 counts as -10. German
            // texts do not begin with this word and pass unchecked.
            if (text.View().starts_with(u"Keep")) {
                double angle = 0;
                item->get_TurnAngle(&angle);
                EXPECT_NEAR(std::remainder(angle, 360), 0, 90) << "the road goes on";
            }
            told += platform::ToUtf8(text.View());
            if (!drive.View().empty()) told += ". " + platform::ToUtf8(drive.View());
            told += "\n";
        }
        return told;
    }

    bench::Junctions junctions_;
    writer::Network town_;
};

/// A motorway with slip roads and forks between a town with a roundabout and a ferry.
class SampleStyle : public StyledMap {
protected:
    // Letters p, q and a to d are too close to others for the drawing and are added here, before
    // the first Draw, because they change the numbers of junctions.
    SampleStyle()
        : StyledMap(R"(
                    K                           N-----O ~ ~ ~ P----H
                    |                      .
    A---B-----------------------C-------D-------E
           `                .               `
             X- .      .                       F
              `     J                            `
                `   |                             G
        Y--------Z  |
                    |
                    I----------L
                    |
                    r
                Q--u s--S
                    t
                    |
                    T
)") {
        // A lane for those who turn right at I.
        const auto [x, y] = junctions_['I'];
        junctions_['p'] = {x, y - 0.03};
        junctions_['q'] = {x + 0.03, y};
        // A side lane that leads back beside its road.
        const auto [end, road] = junctions_['S'];
        // Mill Road goes on from S to a. From S a short piece leads up to b, on the lane from c to
        // d, which runs beside the road at a distance of 0.015.
        junctions_['a'] = {end + 0.1, road};
        junctions_['b'] = {end, road + 0.015};
        junctions_['c'] = {end - 0.02, road + 0.015};
        junctions_['d'] = {end + 0.02, road + 0.015};

        Draw("ABCDE", "A 7", RoadClass::highway, 120);
        Draw("DFG", "A 9", RoadClass::highway, 120);
        // Ramps have no names of their own, so directions have to name the road they lead to. At X
        // the ramp from B forks: one way leads to J on High Street, the other to Z on Station
        // Road.
        for (const char* ramp : {"BXJ", "XZ", "JC", "pq", "DN"})
            Draw(ramp, "", RoadClass::ramp, 50);
        // The letters run anticlockwise, from r at the top by u, t and s back to r. Who enters
        // from T at t passes s as exit 1 and leaves at r by exit 2.
        Draw("rutsr", "Park Circle", RoadClass::roundabout, 50);
        Draw("OP", "Island Line", kFerry, 10);
        for (const auto& [way, name] : {std::pair("rpIJK", "High Street"),
                                        {"NO", "Harbour Road"},
                                        {"PH", "Quay Street"},
                                        {"YZ", "Station Road"},
                                        {"IqL", "Church Street"},
                                        {"tT", "South Street"},
                                        {"sSa", "Mill Road"},
                                        {"Sb", "Mill Road"},
                                        {"cbd", "Mill Road"}})
            Draw(way, name, RoadClass::street, 50);
        // A lane that bends right before its end.
        const auto [laneEnd, lane] = junctions_['Q'];
        Draw("uQ", "Park Lane", RoadClass::street, 50);
        // This must follow the Draw of "uQ", as back() is the street drawn last. The point is in
        // degrees, reckoned as in WriteMap, and lies 0.003 south of Q, so the lane's last metres
        // lead north.
        town_.streets.back().via = {{10 + laneEnd / 64, 50 + (lane - 0.003) / 64}};
        WriteMap();
    }

private:
    /// The dataset says that these roads are ferries.
    static constexpr RoadClass kFerry = RoadClass::major;
};

// Asks each case over one level and again over two, since an upper level may change how a route is
// found but not what is told. Distances and times are parts of the expected texts, so moving a
// letter or changing a speed changes them.
TEST_F(SampleStyle, TellsRoadsByTheirKinds) {
    // Some shares are chosen for tiny distances. From 0.992 of "uQ", 0.008 of three columns of 279
    // metres remain, about 6.7 metres, and the bend adds 5.2: together 39 feet to the dead end. On
    // "qL", 0.0001 of some 3 kilometres is 0.3 metres, which gives "1 foot" in the singular. A
    // share of 1 on "NO" starts right at the ferry, so Harbour Road is not told.
    const struct {
        std::vector<Place> places;
        const char* directions;
    } cases[] = {
        {{{"tT"}, {"FG"}},
         "Start on South Street, heading north. Drive 0.5 miles, 1 minute\n"
         "At the roundabout, take exit 2 onto High Street. Drive 4.4 miles, 8 minutes\n"
         "Turn right onto the ramp to A 7. Drive 2.6 miles, 5 minutes\n"
         "Merge onto A 7. Drive 1.4 miles, 1 minute\n"
         "Keep right onto A 9. Drive 2.2 miles, 2 minutes\n"
         "Arrive, on the right\n"},
        {{{"AB"}, {"JK"}},
         "Start on A 7, heading east. Drive 0.3 miles\n"
         "Take the exit to High Street. Drive 1.4 miles, 3 minutes\n"
         "Keep left towards High Street. Drive 1.3 miles, 3 minutes\n"
         "Turn left onto High Street. Drive 1.4 miles, 3 minutes\n"
         "Arrive, on the right\n"},
        {{{"tT"}, {"qL"}},
         "Start on South Street, heading north. Drive 0.5 miles, 1 minute\n"
         "At the roundabout, take exit 2 onto High Street. Drive 2.2 miles, 4 minutes\n"
         "Turn right onto Church Street. Drive 1.0 miles, 2 minutes\n"
         "Arrive, on the right\n"},
        {{{"tT"}, {"sr"}, {"IJ"}, {"pI"}},
         "Start on South Street, heading north. Drive 0.5 miles, 1 minute\n"
         "Enter the roundabout. Drive 0.9 miles, 2 minutes\n"
         "Arrive, on the right\n"
         "Start\n"
         "At the roundabout, take exit 1 onto High Street. Drive 2.4 miles, 5 minutes\n"
         "Arrive, on the right\n"
         "Start on High Street, heading south. Drive 1.1 miles, 2 minutes\n"
         "Arrive, on the left\n"},
        {{{"IJ"}, {"pI"}, {"pI"}},  // two parcels for one house
         "Start on High Street, heading south. Drive 1.1 miles, 2 minutes\n"
         "Arrive, on the left\n"
         "You are on High Street\n"
         "Arrive, on the left\n"},
        {{{"uQ", 0.992, 0, u"", VARIANT_TRUE}, {"uQ"}},
         "Start on Park Lane, heading north-west. Drive 39 feet\n"
         "Make a U-turn on Park Lane. Drive 0.3 miles, 1 minute\n"
         "Arrive, on the left\n"},
        {{{"YZ"}, {"YZ", 0, 0, u"", VARIANT_TRUE}},  // right at the end
         "Start on Station Road, heading west. Drive 0.8 miles, 2 minutes\n"
         "Make a U-turn on Station Road\n"
         "Arrive, on the right\n"},
        {{{"AB"}, {"PH"}},
         "Start on A 7, heading east. Drive 5.9 miles, 5 minutes\n"
         "Take the exit on the left to Harbour Road. Drive 1.8 miles, 3 minutes\n"
         "Continue onto Harbour Road. Drive 1.0 miles, 2 minutes\n"
         "Take the ferry: Island Line. The crossing takes 13 minutes\n"
         "Continue onto Quay Street. Drive 0.4 miles, 1 minute\n"
         "Arrive, on the right\n"},
        {{{"NO", 1}, {"PH"}},
         "Start\n"
         "Take the ferry: Island Line. The crossing takes 13 minutes\n"
         "Continue onto Quay Street. Drive 0.4 miles, 1 minute\n"
         "Arrive, on the right\n"},
        {{{"qL"}, {"qL", 0.5001}},
         "Start on Church Street, heading east. Drive 1 foot\n"
         "Arrive, on the right\n"},
    };
    for (const auto& [places, directions] : cases)
        EXPECT_EQ(Tell(places), directions);
    // The dataset is written anew from the same town, now with an upper level made from it.
    WriteLevels({writer::NumberNetwork(town_), writer::NumberNetwork(writer::MakeUpperLevel(town_))});
    for (const auto& [places, directions] : cases)
        EXPECT_EQ(Tell(places), directions) << "over two levels";
}

// From S the way leads up to b and then west, beside the road it came on and against its
// direction. Both turns are told as one item that stays on Mill Road. Its length: 0.015 of
// latitude is about 26 metres and half of bc about 11, together 37 metres or 122 feet.
TEST_F(SampleStyle, TakesASideLaneForNoUTurn) {
    EXPECT_EQ(Tell({{"sS"}, {"bc"}}),
              "Start on Mill Road, heading east. Drive 0.3 miles, 1 minute\n"
              "Turn left, then turn left and stay on Mill Road. Drive 122 feet\n"
              "Arrive, on the left\n");
}

// Takes one part at a time out of the style and expects that no directions come, with an error
// that names what is lacking. The expected lines are searched for in the errors, as others may
// stand beside them.
TEST_F(SampleStyle, NamesWhatItCannotDoWithout) {
    const struct {
        std::string_view part;
        const char* errors;
    } cases[] = {
        {R"(<Attribute name="NAME"/>)", "NAME: The style lacks this attribute\n"},
        {R"(<Attribute name="ALT_NAME"/>)", "ALT_NAME: The style lacks this attribute\n"},
        {R"(<Attribute name="LENGTH"/>)", "LENGTH: The style lacks this attribute\n"},
        {R"(<Attribute name="TOVALENCY"/>)",
         "Intersection: This needs the attribute TOVALENCY, which <Attributes> or the network lacks\n"},
        {R"(<Resource key="Singular" stringId="Foot"/><Resource key="Plural" stringId="Feet"/>)",
         "Foot: This unit lacks the resource \"Singular\"\nFoot: This unit lacks the resource \"Plural\"\n"},
        {R"(<Resource key="Singular" stringId="Hour"/>)",
         "Hour: This unit lacks the resource \"Singular\"\n"},
    };
    DeveloperLines lines;
    const std::string style = folder_.Read("city.xml");
    for (const auto& [part, expected] : cases) {
        // Each case begins with the whole style, so that one part is lacking at a time. A part
        // that is not found in the style would make erase throw, so a case cannot pass by removing
        // nothing.
        std::string without = style;
        without.erase(without.find(part), part.size());
        folder_.Write("city.xml", without);
        Open("city.rs");
        EXPECT_EQ(Tell({{"tT"}, {"qL"}}), "no directions");
        const std::string errors = lines.TakeErrors();
        EXPECT_NE(errors.find(expected), std::string::npos) << errors;
    }
}

// Tells routes in German and demands at the end that no error was written on the way, not even for
// the units whose texts are not compared.
TEST_F(SampleStyle, TellsThemInGerman) {
    DeveloperLines lines;
    InLocale("de_DE", [&] {
        // The style is opened again within the locale, since the router opened by the fixture
        // began in another one.
        Open("city.rs");
        // The texts of these rounds are dropped: the check of errors at the end covers them.
        // Kilometres have to come last, as the texts below are in metres and kilometres.
        for (const KTLengthUnit unit : {ktMiles, ktYards, ktKilometers}) {  // each has phrases of its own
            EXPECT_EQ(router_.Query<IKTRouterSetup>()->put_DirectionsLengthUnits(unit), S_OK);
            Tell({{"tT"}, {"DE"}});
        }
        EXPECT_EQ(Tell({{"tT"}, {"DE"}}),
                  "Start auf South Street Richtung Norden. 870 m, 1 Minute fahren\n"
                  "Im Kreisel die 2. Ausfahrt auf High Street nehmen. 7,0 km, 8 Minuten fahren\n"
                  "Rechts abbiegen auf die Zufahrt Richtung A 7. 4,3 km, 5 Minuten fahren\n"
                  "Auf A 7 auffahren. 2,2 km, 1 Minute fahren\n"
                  "An der Gabelung links und auf A 7 bleiben. 1,1 km, 1 Minute fahren\n"
                  "Ziel erreicht, auf der rechten Seite\n");
        EXPECT_EQ(Tell({{"AB"}, {"YZ"}}),
                  "Start auf A 7 Richtung Osten. 559 m fahren\n"
                  "Ausfahrt Richtung Station Road nehmen. 2,2 km, 3 Minuten fahren\n"
                  "An der Gabelung rechts Richtung Station Road. 2,8 km, 3 Minuten fahren\n"
                  "Rechts abbiegen auf Station Road. 1,3 km, 2 Minuten fahren\n"
                  "Ziel erreicht, auf der linken Seite\n");
        EXPECT_EQ(Tell({{"JI"}, {"ut"}}),
                  "Start auf High Street Richtung Süden. 3,5 km, 4 Minuten fahren\n"
                  "In den Kreisel fahren. 1,4 km, 2 Minuten fahren\n"
                  "Ziel erreicht, auf der rechten Seite\n");
        ComPtr<IKTTripPlanSettings> settings;
        ASSERT_EQ(router_->get_TripPlanSettings(settings.Put()), S_OK);
        settings->put_Enabled(VARIANT_TRUE);
        // The whole part counts days and the fraction is the time of day, here 16:00. The stay of
        // 60 minutes lasts until 17:00, when the day is over, so the drive begins on day 2 at
        // 9:00. It takes a bit over 3 minutes, though its two parts are rounded to 2 each, and
        // ends at 09:03.
        settings->put_StartTime(45000 + 16.0 / 24);
        EXPECT_EQ(Tell({{"XZ", 0.5, 60}, {"YZ", 0.5, 0, u"Depot"}}),
                  "Sie sind hier (1 Stunde Aufenthalt)\n"
                  "Ende des Tages\n"
                  "Tag 2: Richtung Südosten. 1,4 km, 2 Minuten fahren\n"
                  "Rechts abbiegen auf Station Road. 1,3 km, 2 Minuten fahren\n"
                  "Ziel um 09:03 erreicht: Depot, auf der linken Seite\n");
        // The router is let go while the German locale still holds. The fixture's router_ is null
        // from here on, so nothing more can be asked after the call.
        router_ = nullptr;
    });
    EXPECT_EQ(lines.TakeErrors(), "") << "all phrases are there";
}

// Tells trips that are cut by the ends of days, by stays and by breaks. The settings stay from one
// question to the next, so the order of the steps matters and each text depends on what was set
// above it.
TEST_F(SampleStyle, TellsTripsOfSeveralDays) {
    ComPtr<IKTTripPlanSettings> settings;
    ASSERT_EQ(router_->get_TripPlanSettings(settings.Put()), S_OK);
    constexpr double kNine = 9.0 / 24;
    constexpr double kMinute = 1.0 / 1440;
    settings->put_Enabled(VARIANT_TRUE);
    settings->put_UseRests(VARIANT_FALSE);
    settings->put_StartTime(45000 + kNine);
    settings->put_DayStartTime(kNine);
    // Days of five minutes, from 9:00 to 9:05. South Street takes about 1 minute, so 4 remain on
    // day 1: at 50 km/h that is 3.3 kilometres, the 2.0 miles on High Street. Day 2 runs longer
    // than its five minutes, as it ends behind the ramp and not on it.
    settings->put_DayEndTime(kNine + 5 * kMinute);
    EXPECT_EQ(Tell({{"tT"}, {"DE"}}),
              "You are on South Street\n"
              "Day 1: South Street, heading north. Drive 0.5 miles, 1 minute\n"
              "At the roundabout, take exit 2 onto High Street. Drive 2.0 miles, 4 minutes\n"
              "End of the day\n"
              "Day 2: High Street, heading north. Drive 2.3 miles, 4 minutes\n"
              "Turn right onto the ramp to A 7. Drive 2.6 miles, 5 minutes\n"
              "End of the day\n"
              "Day 3\n"
              "Merge onto A 7. Drive 1.4 miles, 1 minute\n"
              "Keep left and stay on A 7. Drive 0.7 miles, 1 minute\n"
              "Arrive at 9:02 AM, on the right\n");
    // Now the first stop is reached at 9:07, past the end of the day, instead of on the next
    // morning. The second leg still waits for day 2.
    settings->put_MinRemainingTime(30);
    EXPECT_EQ(Tell({{"tT"}, {"IJ"}, {"JK"}}),
              "You are on South Street\n"
              "Day 1: South Street, heading north. Drive 0.5 miles, 1 minute\n"
              "At the roundabout, take exit 2 onto High Street. Drive 3.3 miles, 6 minutes\n"
              "Arrive at 9:07 AM, on the right\n"
              "You are on High Street\n"
              "End of the day\n"
              "Day 2: High Street, heading north. Drive 2.4 miles, 5 minutes\n"
              "Arrive at 9:05 AM, on the right\n");
    // The same trip is asked with this allowance and then without it. With it, the drive follows
    // the stay at once, although the day ended at 9:05: 20 minutes and about 3 more give 9:23.
    const std::vector<Place> from{{"XZ", 0.5, 20}, {"YZ"}};
    EXPECT_EQ(Tell(from),
              "Stay 20 minutes. Start, heading south-east. Drive 0.9 miles, 2 minutes\n"
              "Turn right onto Station Road. Drive 0.8 miles, 2 minutes\n"
              "Arrive at 9:23 AM, on the left\n");
    // Without the allowance the stay is spread over the days: 20 minutes fill four days of five
    // minutes, so the drive begins on day 5 and ends at 9:03.
    settings->put_MinRemainingTime(0);
    EXPECT_EQ(Tell(from),
              "You are here (stay 20 minutes)\n"
              "End of the day\n"
              "Day 5, heading south-east. Drive 0.9 miles, 2 minutes\n"
              "Turn right onto Station Road. Drive 0.8 miles, 2 minutes\n"
              "Arrive at 9:03 AM, on the left\n");
    // The day now lasts until 10:00, so that the whole trip fits into it and breaks alone can
    // interrupt it. The break comes after nearly 15 minutes of driving, at the end of the ramp,
    // before the motorway begins.
    settings->put_DayEndTime(kNine + 60 * kMinute);
    settings->put_UseRests(VARIANT_TRUE);
    settings->put_FirstRestSpan(15);
    settings->put_SecondRestSpan(10);
    EXPECT_EQ(Tell({{"tT"}, {"DE"}}),
              "Start on South Street, heading north. Drive 0.5 miles, 1 minute\n"
              "At the roundabout, take exit 2 onto High Street. Drive 4.4 miles, 8 minutes\n"
              "Turn right onto the ramp to A 7. Drive 2.6 miles, 5 minutes\n"
              "Take a break of 10 minutes\n"
              "Merge onto A 7. Drive 1.4 miles, 1 minute\n"
              "Keep left and stay on A 7. Drive 0.7 miles, 1 minute\n"
              "Arrive at 9:27 AM, on the right\n");
}

TEST_F(SampleStyle, TellsTheDaysOfThoseWhoDriveDayAndNight) {
    // A 250th of the speed makes hours of minutes on the same small map: 50 km/h become 0.2, and
    // the 870 metres of South Street take 4 hours 21 minutes.
    for (writer::Street& street : town_.streets)
        street.kmh /= 250;
    WriteLevels({writer::NumberNetwork(town_)});
    ComPtr<IKTTripPlanSettings> settings;
    ASSERT_EQ(router_->get_TripPlanSettings(settings.Put()), S_OK);
    settings->put_Enabled(VARIANT_TRUE);
    settings->put_UseRests(VARIANT_FALSE);
    settings->put_StartTime(45000 + 21.0 / 24);
    // A day that starts and ends at midnight has no night, so the drive is never interrupted and
    // the ends of days are told only as midnight passes.
    settings->put_DayStartTime(0);
    settings->put_DayEndTime(0);
    // From 21:00, 4 hours 21 minutes and 10 hours lead to 11:21 on the next morning. Midnight
    // passes, but no days are told.
    EXPECT_EQ(Tell({{"tT"}, {"rI", 0.1}}),
              "Start on South Street, heading north. Drive 0.5 miles, 4 hours 21 minutes\n"
              "At the roundabout, take exit 2 onto High Street. Drive 1.2 miles, 10 hours\n"
              "Arrive at 11:21 AM, on the right\n")
        << "less than a day";
    // This drive takes more than 24 hours, so days are told and roads are cut at midnight. Three
    // hours remain of day 1; day 2 is full with 1:21 and 22:39; the last 3:53 give the time of
    // arrival.
    EXPECT_EQ(Tell({{"tT"}, {"IJ"}}),
              "You are on South Street\n"
              "Day 1: South Street, heading north. Drive 0.4 miles, 3 hours\n"
              "End of the day\n"
              "Day 2: South Street, heading north. Drive 0.2 miles, 1 hour 21 minutes\n"
              "At the roundabout, take exit 2 onto High Street. Drive 2.8 miles, 22 hours 39 minutes\n"
              "End of the day\n"
              "Day 3: High Street, heading north. Drive 0.5 miles, 3 hours 53 minutes\n"
              "Arrive at 3:53 AM, on the right\n");
}

/// Exits, a fork and a crossing in a land of long roads, some of which have no name.
class SampleExits : public StyledMap {
protected:
    SampleExits()
        : StyledMap(R"(
                                     E
                                 .
    A----B--------C----------D----------F
             `        `          `
                X        Y           G
                |        |
        K-------L-----M--N-------O
                |
                P
)") {
        // At D the motorway splits into three roads of other names, with F between E and G, which
        // makes A 2 the middle one.
        for (const auto& [way, name] :
             {std::pair("ABCD", "A 7"), {"DE", "A 1"}, {"DF", "A 2"}, {"DG", "A 3"}})
            Draw(way, name, RoadClass::highway, 120);
        // The two exits differ in their names: the one at B has none, while that at C is called A
        // 7 like the road it leaves. Both go on as streets without a name before they reach Ring
        // Road.
        Draw("BX", "", RoadClass::ramp, 50);
        Draw("CY", "A 7", RoadClass::ramp, 50);
        for (const auto& [way, name] : {std::pair("XL", ""),
                                        {"YN", ""},
                                        {"KL", "Ring Road"},
                                        {"LM", ""},
                                        {"MNO", "Ring Road"},
                                        {"LP", "Low Road"}})
            Draw(way, name, RoadClass::street, 50);
        WriteMap();
    }
};

TEST_F(SampleExits, TellsThemInEachLanguage) {
    struct Case {
        const char* from;
        const char* to;
        const char* english;  ///< what follows the start
        const char* german;
    };
    constexpr Case kCases[] = {
        {"AB", "KL", "Take the exit to Ring Road", "Ausfahrt Richtung Ring Road nehmen"},
        {"AB", "NO", "Take the exit", "Ausfahrt nehmen"},  // it begins as A 7, and may lead back there
        {"CD", "DF", "Take the middle fork onto A 2", "An der Gabelung geradeaus auf A 2"},
        {"KL", "LM", "Continue", "Geradeaus"},
    };
    const auto check = [&](const char* Case::*language) {
        for (const Case& each : kCases) {
            const std::string told = Tell({{each.from}, {each.to}});
            // Skips the line of the start and cuts before the length of the drive, so that the
            // manoeuvre alone is compared. Without a line break, find gives npos and start wraps
            // to 0, so that "no directions" is compared as a whole and shown.
            const size_t start = told.find('\n') + 1;
            EXPECT_EQ(told.substr(start, told.find(". ", start) - start), each.*language);
        }
    };
    check(&Case::english);
    // As the German phrases are read when the style is opened, the router is opened and let go
    // within the locale.
    InLocale("de_DE", [&] {
        Open("city.rs");
        check(&Case::german);
        router_ = nullptr;
    });
}

/// Corners of a town, where a column is 8 metres wide and a line 25 metres high.
class SampleCorners : public StyledMap {
protected:
    // Distances of a few metres decide here whether turns are joined, names are skipped or a
    // U-turn is told, so columns and lines must not be moved without checking the expected
    // lengths.
    SampleCorners()
        : StyledMap(R"(
             b              d             h
             |              |             |
             a              c             |
    A--------B--D-----------C----------F--G-------H----I
                k                                 i
                                                  |
                                                  j

    P-----Q-------R-----S      Z---f---e---Y-----------W-----g
          |       |            K----L----------M--N----O-----p
          |       |            |                  |
          |       |            x                  t
          |       |
          q       r
                  .       s
    T------U----------V--------X-----y
                      u----v   |
                               w----z

    E--------J-------l
                          m-------n-----o
)") {
        // Both directions shrink by the same factor, so the shapes and angles of the drawing
        // remain. Letters are neither added nor removed, so the numbers of junctions stay as they
        // are.
        constexpr double kScale = 8.0 / 279;  // of maps whose columns are 279 metres wide
        for (auto& [letter, place] : junctions_)
            place = {place.x * kScale, place.y * kScale};
        for (const auto& [way, name] : {std::pair("ABDCF", "Main Street"),
                                        {"FG", "Long Bridge"},
                                        {"GHI", "Main Street"},
                                        {"Hi", "Main Street"},
                                        {"Ba", "Short Lane"},
                                        {"Dk", "Short Lane"},
                                        {"ab", "Long Lane"},
                                        {"Cc", ""},
                                        {"cd", "Church Lane"},
                                        {"Gh", "Mill Lane"},
                                        {"ij", "Dock Road"},
                                        {"xK", "Side Street"},
                                        {"TUVXy", "High Street"},
                                        {"Us", "Park Lane"},
                                        {"uv", "Fleet Street"},
                                        {"wz", "Fleet Street"},
                                        {"EJ", "Mill Road"},
                                        {"Jl", "Mill Bridge"},
                                        {"lm", "Hill Road"},
                                        {"mn", "Hill Bridge"},
                                        {"no", "Hill Road"},
                                        {"tN", "Pine Street"},
                                        {"OW", "Cross Street"}})
            Draw(way, name, RoadClass::street, 50);
        Draw("PQRS", "A 5", RoadClass::highway, 80);
        // Ring Road has two carriageways a line apart, 25 metres: K to p leads east and g to Z
        // west, as each is one-way in the order of its letters. Between M and N the eastern one is
        // a ramp without a name, which is not told.
        for (const char* carriageway : {"KLM", "NOp", "gWYefZ"})
            Draw(carriageway, "Ring Road", RoadClass::highway, 80);
        // LY crosses the median, so it serves for U-turns. Vu is one line long and Xw two: 25
        // metres are joined with the next turn, 50 metres get a line of their own.
        for (const char* ramp : {"Qq", "rR", "LY", "MN", "Vu", "Xw"})
            Draw(ramp, "", RoadClass::ramp, 50);
        WriteMap();
    }
};

// Compares what stands between the start and the arrival; an empty text means that the driver just
// goes on. The lengths follow from the scale: Short Lane's 25 metres and half of Long Lane's 50
// make 50 metres, or 164 feet.
TEST_F(SampleCorners, TellsWhatADriverHasToDo) {
    const struct {
        const char* from;
        const char* to;
        const char* told;  ///< between the start and the arrival
    } cases[] = {
        {"AB", "ab", "Turn left onto Short Lane, which becomes Long Lane. Drive 164 feet\n"},
        {"AB", "cd", "Turn left onto Church Lane. Drive 164 feet\n"},  // the first metres have no name
        {"HI", "ij", "Turn left onto Dock Road. Drive 164 feet\n"},    // they have that of the road before
        {"AB", "Gh", "Turn left onto Mill Lane. Drive 123 feet\n"},    // at G, not where the bridge begins
        {"AB", "GH", ""},
        {"Ba", "Dk", "Turn left, then turn right and stay on Short Lane. Drive 120 feet\n"},
        {"PQ", "Qq", "Turn right onto the ramp. Drive 204 feet\n"},
        {"rR", "RS", "Turn right onto A 5. Drive 79 feet\n"},
        {"KL", "fZ", "Make a U-turn on Ring Road. Drive 464 feet\n"},
        {"KL", "NO", ""},
        {"NO", "WY", "Make a U-turn on Ring Road. Drive 240 feet\n"},  // over the median
        {"tN", "fZ",
         "Turn right onto Ring Road. Drive 131 feet\n"
         "Make a U-turn on Ring Road. Drive 0.1 miles\n"},
        {"xK", "fZ",
         "Turn right onto Ring Road. Drive 131 feet\n"
         "Make a U-turn on Ring Road. Drive 464 feet\n"},
        {"TU", "Us", "Keep left onto Park Lane. Drive 201 feet\n"},
        {"EJ", "no", "Continue onto Mill Bridge, which becomes Hill Road. Drive 0.1 miles\n"},
        {"Jl", "lm", "Continue onto Hill Road. Drive 77 feet\n"},  // it only bends
        {"TU", "uv", "Turn right, then turn left onto Fleet Street. Drive 148 feet\n"},
        {"TU", "wz",
         "Turn right towards Fleet Street. Drive 164 feet\n"
         "Turn left onto Fleet Street. Drive 66 feet\n"},
    };
    const auto check = [&] {
        for (const auto& [from, to, told] : cases) {
            const std::string all = Tell({{from}, {to}});
            const size_t start = all.find('\n') + 1;
            EXPECT_EQ(all.substr(start, all.find("Arrive") - start), told) << from << " to " << to;
        }
    };
    check();
    WriteLevels({writer::NumberNetwork(town_), writer::NumberNetwork(writer::MakeUpperLevel(town_))});
    check();
    // The same dataset, still with two levels, opened by its other descriptor must give the same
    // texts.
    Open("city.rni");
    check();
    InLocale("de_DE", [&] {
        Open("city.rs");
        EXPECT_EQ(Tell({{"AB"}, {"ab"}}),
                  "Start auf Main Street Richtung Osten. 118 Fuss fahren\n"
                  "Links abbiegen auf Short Lane, dann weiter auf Long Lane. 164 Fuss fahren\n"
                  "Ziel erreicht, auf der linken Seite\n");
        EXPECT_EQ(Tell({{"TU"}, {"Us"}}),
                  "Start auf High Street Richtung Osten. 92 Fuss fahren\n"
                  "An der Gabelung links auf Park Lane. 201 Fuss fahren\n"
                  "Ziel erreicht, auf der rechten Seite\n");
        router_ = nullptr;
    });
}

}  // namespace
