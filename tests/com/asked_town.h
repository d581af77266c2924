/*
 * Asks a router about a reproducible town and keeps what it says as a flat list of labelled
 * numbers, so that two runs can be compared entry by entry. AskInTown makes the town, writes it as
 * a dataset into a temporary folder, adapts the files and opens them through a Host. The Host
 * places its stops while it is constructed, and its methods append to one list, so the order of
 * the calls is part of the result. Longitudes are taken relative to the town, which lets towns at
 * different places give equal answers. ExpectSameAnswers then compares two such lists.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <random>
#include <string>
#include <string_view>
#include <vector>

#include <gtest/gtest.h>

#include "com/host/library.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/levels.h"
#include "platform/utf8.h"
#include "support/temporary_folder.h"

// Junctions along one side. With kTownCell degrees between neighbours, the town is 23 / 128, or
// about 0.18 degrees, wide.
inline constexpr int kTownSize = 24;
inline constexpr double kTownCell = 1.0 / 128;

/// A town with its south-western corner at a place, and its fast roads above it.
inline std::vector<writer::NumberedNetwork> MakeTown(writer::LonLat corner, size_t levels) {
    writer::Network town = writer::MakeGrid(kTownSize, kTownSize, 7, kTownCell);
    // A copy, since the first junction is moved too. Through a reference, the offset would vanish
    // after the first move.
    const writer::LonLat first = town.junctions.front();
    const auto move = [&](writer::LonLat& place) {
        place = {place.lon - first.lon + corner.lon, place.lat - first.lat + corner.lat};
    };
    // The seed is fixed and the generator is defined by the standard, so each call shifts the
    // junctions by the same amounts.
    std::mt19937 random(5);
    for (writer::LonLat& junction : town.junctions) {
        move(junction);
        // Nothing lies in a row, where rounding would decide.
        junction.lat += static_cast<double>(random() % 1000) * writer::kStreetScale;
    }
    // Points between junctions move with the town but are not shaken, so they keep their places
    // relative to each other.
    for (writer::Street& street : town.streets)
        std::ranges::for_each(street.via, move);
    std::vector<writer::NumberedNetwork> networks{writer::NumberNetwork(town)};
    // Any other number of levels gives the streets alone.
    if (levels == 2) networks.push_back(writer::NumberNetwork(writer::MakeUpperLevel(town)));
    return networks;
}

/// Other words for some in a file of a dataset, wherever they stand there.
struct SEdit {
    std::string file;
    // Only a view: the text must outlive the edit, as a literal does.
    std::string_view words;
    std::string others;
};

// Edits run in order, and each reads the file afresh, so a later one sees what an earlier one
// wrote. A failed assertion leaves this function and skips the remaining edits, but the caller
// goes on.
inline void Apply(const std::vector<SEdit>& edits, const TemporaryFolder& folder) {
    for (const auto& [file, words, others] : edits) {
        std::string text = folder.Read(file);
        size_t place = text.find(words);
        // An edit that matches nothing would leave the dataset as it was and the test without its
        // point.
        ASSERT_NE(place, text.npos) << words;
        // The search goes on behind the inserted text. Replacing "a" by "aa" would otherwise find
        // its own result forever.
        for (; place != text.npos; place = text.find(words, place + others.size()))
            text.replace(place, words.size(), others);
        folder.Write(file, text);
    }
}

/// What a host is told in a town, which it asks about the same stops again and again. Longitudes count from
/// the town's western border. There are no answers when the dataset does not open.
class Host {
public:
    /// In a town of `size` by `size` junctions.
    Host(writer::LonLat corner, int size, const std::u16string& dataset) : corner_(corner) {
        EXPECT_EQ(library_.Create<ktclass::RouterFactory>()->CreateRouter(dataset.c_str(), router_.Put()),
                  S_OK);
        // PutFlag needs a router. Without one the stops stay empty and the asking methods return
        // at once.
        if (!router_) return;
        // Hosts of the same size draw the same places, wherever their towns lie, because x and y
        // are relative to the corner.
        std::mt19937 random(3);
        std::uniform_real_distribution<double> place(0, (size - 1) * kTownCell);
        for (int32_t i = 0; i < 6; ++i) {
            const ComPtr<IKTStop> stop = library_.Create<ktclass::Stop>();
            stop->put_ID(i);
            // Drawn in a statement of its own: as arguments of one call, x and y could be drawn in
            // either order.
            const double x = place(random);
            // PutFlag also records where each stop landed, so the list has entries before anything
            // is asked.
            stop->put_Flag(PutFlag(x, place(random)).Get());
            // Stops 1, 3 and 5 get a value of their own and the others keep the default, so both
            // kinds take part.
            if (i % 2 == 1) stop->put_StopValue(0.3);
            stops_->Add(stop.Get());
        }
    }

    struct Answer {
        // A label, or for texts the text itself, in which case the number is 0.
        std::string what;
        double number;
        double tolerance;
    };
    /// About routes and areas.
    const std::vector<Answer>& Ask() {
        // The result refers to the Host's own list and is valid only as long as the Host. Asking
        // again appends to it.
        if (!router_) return answers_;
        AskForRoutes();
        AskForAreas();
        return answers_;
    }
    /// About routes, also of drivers who like highways or do not, and of a truck that is 4 high and keeps off
    /// what one of the dataset's restrictions marks.
    const std::vector<Answer>& AskForSeveralDrivers() {
        if (!router_) return answers_;
        AskForRoutes();
        ComPtr<IKTRoadPreferences> preferences;
        EXPECT_EQ(router_->get_RoadPreferences(preferences.Put()), S_OK);
        // The impedance is still Time here, the last one that AskForRoutes set.
        for (const int16_t percent : {0, 100}) {
            EXPECT_EQ(preferences->put_Preference(1, percent), S_OK);
            AskForRoute();
        }
        // Back to the middle, so that the routes under restrictions below do not depend on the
        // last preference tried.
        EXPECT_EQ(preferences->put_Preference(1, 50), S_OK);
        ComPtr<IKTNetAttributesCollection> attributes;
        EXPECT_EQ(router_->get_NetAttributes(attributes.Put()), S_OK);
        int32_t count = 0;
        attributes->get_Count(&count);
        // The last restriction stays set in the router after the loop.
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTNetAttribute> attribute;
            EXPECT_EQ(attributes->get_Item(i, attribute.Put()), S_OK);
            AskUnderRestriction(*attribute);
        }
        return answers_;
    }

private:
    void Add(std::string what, double number, double tolerance = 1e-6) {
        answers_.push_back({std::move(what), number, tolerance});
    }
    template <class Object, class Value>
    Value Read(const char* what, Object& object, HRESULT (Object::*getter)(Value*)) {
        // The value is recorded as a double and also returned in its own type, which lets callers
        // use a count as the bound of a loop.
        Value value{};
        EXPECT_EQ((object.*getter)(&value), S_OK) << what;
        Add(what, static_cast<double>(value));
        return value;
    }
    template <class Object>
    void ReadText(Object& object, HRESULT (Object::*getter)(BSTR*)) {
        // The text becomes the label, which ExpectSameAnswers compares exactly.
        Bstr text;
        (object.*getter)(text.Put());
        Add(platform::ToUtf8(text.View()), 0);
    }
    // Takes west_ off each longitude, so west_ must already fit the route or area whose points are
    // read.
    std::vector<writer::LonLat> ReadPoints(IKTPointsCollection& points) const {
        int32_t count = 0;
        points.get_Count(&count);
        std::vector<writer::LonLat> places(static_cast<size_t>(count));
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTRouterPoint> point;
            EXPECT_EQ(points.get_Item(i, point.Put()), S_OK);
            auto& [x, y] = places[static_cast<size_t>(i)];
            point->get_X(&x);
            point->get_Y(&y);
            x -= west_;
        }
        return places;
    }
    void AddLine(const char* what, IKTPointsCollection& points) {
        for (const auto& [x, y] : ReadPoints(points)) {
            Add(what, x);
            Add(what, y);
        }
    }
    /// How large an area is and where it lies. Rounding may give its outline another corner.
    void AddArea(IKTPointsCollection& outline) {
        // There must be at least one corner, as back() is taken below.
        const std::vector<writer::LonLat> corners = ReadPoints(outline);
        double size = 0;
        double moment = 0;
        // Starting from the last corner closes the outline. If the outline repeats its first
        // corner at the end, that edge adds 0.
        writer::LonLat last = corners.back();
        for (const writer::LonLat& corner : corners) {
            // The signed strip between an edge and the town's southern border; over a closed
            // outline the strips cancel except for the area inside. A unit square on that border,
            // run through counter-clockwise, gives -1, so the direction of the outline counts too.
            const double part = (corner.lon - last.lon) * (corner.lat + last.lat - 2 * corner_.lat) / 2;
            size += part;
            // Each strip is weighted with the middle longitude of its edge, so an area of equal
            // size further east yields a larger amount.
            moment += part * (corner.lon + last.lon) / 2;
            last = corner;
        }
        // Half a cell, about 0.00003 square degrees, may differ. For the moment this is scaled by
        // the width of the town, 24 / 128, as no longitude in it should be much greater.
        constexpr double kCorner = kTownCell * kTownCell / 2;
        Add("area", size, kCorner);
        Add("area times longitude", moment, kCorner * kTownSize * kTownCell);
    }

    ComPtr<IKTFlag> PutFlag(double x, double y) {
        const ComPtr<IKTRouterPoint> point = library_.Create<ktclass::Point>();
        // Brings the longitude into -180 to 180: 179.95 + 0.1 becomes -179.95. Towns may thus lie
        // across the date line.
        point->put_X(std::remainder(corner_.lon + x, 360));
        point->put_Y(corner_.lat + y);
        ComPtr<IKTFlagCreator> creator;
        EXPECT_EQ(router_->get_FlagCreator(creator.Put()), S_OK);
        creator->put_SearchDistance(0.5);
        ComPtr<IKTFlag> flag;
        EXPECT_EQ(creator->CreateFlag(point.Get(), flag.Put()), S_OK);
        // The expectation above has noted the failure already, and the reads below need an object.
        if (!flag) return flag;
        Read("street", *flag, &IKTFlag::get_EdgeID);
        Read("position", *flag, &IKTFlag::get_Position);
        Read("side", *flag, &IKTFlag::get_Side);
        return flag;
    }

    void AskForRoutes() {
        // Comes before the loop, so on a first call the stops are ordered under the impedance the
        // router starts with.
        AskForOrder();
        for (const char16_t* impedance : {u"Length", u"Time"}) {
            EXPECT_EQ(router_->put_Impedance(impedance), S_OK);
            AskForRoute();
        }
    }

    void AskForOrder() {
        ComPtr<IKTStopsCollection> ordered;
        EXPECT_EQ(router_->OptimizeStops(stops_.Get(), ordered.Put()), S_OK);
        ASSERT_TRUE(ordered);
        int32_t count = 0;
        ordered->get_Count(&count);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTStop> stop;
            ordered->get_Item(i, stop.Put());
            // The stops keep the IDs from the constructor, so the list of IDs shows the order
            // chosen.
            Read("order", *stop, &IKTStop::get_ID);
        }
    }

    void AskForRoute() {
        ComPtr<IKTDirections> route;
        EXPECT_EQ(router_->Solve(stops_.Get(), nullptr, route.Put()), S_OK);
        ASSERT_TRUE(route);
        Read("length", *route, &IKTDirections::get_TotalLength);
        Read("time", *route, &IKTDirections::get_TotalTime);
        ReadText(*route, &IKTDirections::get_Text);
        ComPtr<IKTRouterEnvelope> envelope;
        EXPECT_EQ(route->get_Envelope(envelope.Put()), S_OK);
        double left = 0;
        envelope->get_Left(&left);
        // The router may count longitudes a full turn away from the corner. With the corner at
        // 179.9 and left at -179.95, the quotient rounds to -1, west_ becomes -180.1 and left is
        // recorded as 0.15. This has to happen before AddLine reads points.
        west_ = corner_.lon + std::round((left - corner_.lon) / 360) * 360;
        Add("left", left - west_);
        // The variable is used again, now for the right border.
        envelope->get_Right(&left);
        Add("right", left - west_);
        int32_t count = 0;
        route->get_Count(&count);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTDirItem> item;
            EXPECT_EQ(route->get_Item(i, item.Put()), S_OK);
            ReadText(*item, &IKTDirItem::get_Text);
            ReadText(*item, &IKTDirItem::get_DriveText);
            ReadText(*item, &IKTDirItem::get_EndRoadName);
            Read("length of an item", *item, &IKTDirItem::get_Length);
            Read("time of an item", *item, &IKTDirItem::get_Time);
            Read("turn", *item, &IKTDirItem::get_TurnAngle);
            Read("direction", *item, &IKTDirItem::get_Direction);
            ComPtr<IKTPointsCollection> line;
            EXPECT_EQ(item->get_Shape(line.Put()), S_OK);
            AddLine("line", *line);
        }
    }

    void AskForAreas() {
        int32_t count = 0;
        stops_->get_Count(&count);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTStop> stop;
            stops_->get_Item(i, stop.Put());
            ComPtr<IKTFlag> flag;
            stop->get_Flag(flag.Put());
            ASSERT_TRUE(flag);
            ComPtr<IKTRouterPoint> point;
            flag->get_Point(point.Put());
            double x = 0;
            point->get_X(&x);
            // Chosen afresh for each stop, since its point tells how longitudes near it are
            // counted and the outlines are read relative to west_.
            west_ = corner_.lon + std::round((x - corner_.lon) / 360) * 360;
            const ComPtr<IKTDTInput> input = library_.Create<ktclass::KTDTInput>();
            input->put_Origin(flag.Get());
            // The count comes before the limits: put_Limit fails for an index beyond it. The loop
            // over areas below expects the same two.
            input->put_LimitCount(2);
            input->put_Limit(0, 100);
            input->put_Limit(1, 400);
            ComPtr<IKTDTOutput> areas;
            EXPECT_EQ(router_.Query<IKTDTRouter>()->SolveDriveTime(input.Get(), nullptr, areas.Put()), S_OK);
            ASSERT_TRUE(areas);
            for (int32_t area = 0; area < 2; ++area) {
                ComPtr<IKTPolygon> polygon;
                areas->get_Polygon(area, polygon.Put());
                ComPtr<IKTPointsCollection> outline;
                // Only the first outline of the polygon is compared.
                EXPECT_EQ(polygon->get_Item(0, outline.Put()), S_OK);
                AddArea(*outline);
                ComPtr<IKTDTDump> streets;
                areas->get_Dump(area, streets.Put());
                // The number of streets is an answer itself and bounds the loop.
                const int32_t lines = Read("streets", *streets, &IKTDTDump::get_Count);
                for (int32_t line = 0; line < lines; ++line) {
                    ComPtr<IKTPointsCollection> points;
                    EXPECT_EQ(streets->get_Item(line, points.Put()), S_OK);
                    AddLine("street in an area", *points);
                }
            }
        }
    }

    void AskUnderRestriction(IKTNetAttribute& attribute) {
        ReadText(attribute, &IKTNetAttribute::get_Name);
        // Name and type are recorded for all attributes, but only those that are not costs are
        // tried as restrictions.
        if (Read("type", attribute, &IKTNetAttribute::get_AttributeType) == ktCost) return;
        VARIANT height{};
        height.type = VARIANT::real8;
        height.real8Value = 4;
        const ComPtr<IKTRestriction> restriction = library_.Create<ktclass::Restriction>();
        restriction->put_Attribute(&attribute);
        restriction->put_Type(ktProhibit);
        restriction->put_Value(height);
        const auto setup = router_.Query<IKTRouterSetup>();
        // Removes the restriction of the attribute before, so that each route is under one alone.
        EXPECT_EQ(setup->ClearRestrictions(), S_OK);
        EXPECT_EQ(setup->AddRestriction(restriction.Get()), S_OK);
        AskForRoute();
    }

    writer::LonLat corner_;
    double west_ = 0;  ///< the longitude of the corner as the last lines count it
    // Declared before the objects made from it: members are destroyed in reverse, so stops and
    // router are released while the library is still there.
    const ComLibrary library_{"libktrouter.so"};
    const ComPtr<IKTStopsCollection> stops_ = library_.Create<ktclass::StopsCollection>();
    ComPtr<IKTRouter> router_{};
    std::vector<Answer> answers_{};
};

/// What a host is told in a town with the style of the sample country.
inline std::vector<Host::Answer> AskInTown(writer::LonLat corner, size_t levels, const std::string& file,
                                           const std::vector<SEdit>& edits = {}) {
    // Must outlive the Host, which works on the files in it.
    const TemporaryFolder folder;
    writer::WriteDataset(folder.Native(), MakeTown(corner, levels));
    folder.CopyFrom(SAMPLE_DIRECTIONS);
    // Searches leave the streets as soon as they can.
    std::string xml = folder.Read("city.rs");
    // Both descriptions of the network get the same parameters, so it makes no difference here
    // which one `file` names.
    std::string ini = folder.Read("city.rni");
    for (const std::string name : {"AreaMin", "ExitsMin", "AreaMax"}) {
        // The marker must be present: insert throws when find has found nothing.
        xml.insert(xml.find("</net:Params>"), "<tgx:Param name=\"" + name + "\" value=\"1\"/>");
        ini.insert(ini.find("TPC=net0"), name + "=1\r\n");
    }
    folder.Write("city.rs", xml);
    folder.Write("city.rni", ini);
    Apply(edits, folder);
    // The list is copied into the result before the temporary Host goes, and the folder goes after
    // it.
    return Host(corner, kTownSize, folder.Path(file)).Ask();
}

/// Fails where two hosts were told different things.
inline void ExpectSameAnswers(const std::vector<Host::Answer>& expected,
                              const std::vector<Host::Answer>& answers) {
    // Stops at the first difference, since one extra entry would shift all that follow. The label
    // is checked before the number, so unlike entries are not compared as numbers.
    for (size_t i = 0; i < std::min(expected.size(), answers.size()); ++i) {
        ASSERT_EQ(answers[i].what, expected[i].what) << i;
        ASSERT_NEAR(answers[i].number, expected[i].number, expected[i].tolerance)
            << i << ' ' << answers[i].what;
    }
    // Comes last, so that a list cut short is reported after its common part has proved equal.
    EXPECT_EQ(answers.size(), expected.size());
}
