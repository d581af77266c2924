#pragma once

#include <algorithm>
#include <cmath>
#include <filesystem>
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

inline constexpr int kTownSize = 24;
inline constexpr double kTownCell = 1.0 / 128;

/// A town with its south-western corner at a place, and its fast roads above it.
inline std::vector<writer::NumberedNetwork> MakeTown(writer::LonLat corner, size_t levels) {
    writer::Network town = writer::MakeGrid(kTownSize, kTownSize, 7, kTownCell);
    const writer::LonLat first = town.junctions.front();
    const auto move = [&](writer::LonLat& place) {
        place = {place.lon - first.lon + corner.lon, place.lat - first.lat + corner.lat};
    };
    std::mt19937 random(5);
    for (writer::LonLat& junction : town.junctions) {
        move(junction);
        // Nothing lies in a row, where rounding would decide.
        junction.lat += static_cast<double>(random() % 1000) * writer::kStreetScale;
    }
    for (writer::Street& street : town.streets)
        std::ranges::for_each(street.via, move);
    std::vector<writer::NumberedNetwork> networks{writer::NumberNetwork(town)};
    if (levels == 2) networks.push_back(writer::NumberNetwork(writer::MakeUpperLevel(town)));
    return networks;
}

/// Other words for some in a file of a dataset, wherever they stand there.
struct SEdit {
    std::string file;
    std::string_view words;
    std::string_view others;
};

/// All that a host is told in a town. Longitudes count from its western border.
class Host {
public:
    Host(writer::LonLat corner, size_t levels, const std::string& file, const std::vector<SEdit>& edits = {})
        : corner_(corner) {
        writer::WriteDataset(folder_.Native(), MakeTown(corner, levels));
        std::filesystem::copy(
            SAMPLE_DIRECTIONS, folder_.Native(),
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        // Searches leave the streets as soon as they can.
        std::string xml = folder_.Read("city.rs");
        std::string ini = folder_.Read("city.rni");
        for (const std::string name : {"AreaMin", "ExitsMin", "AreaMax"}) {
            xml.insert(xml.find("</net:Params>"), "<tgx:Param name=\"" + name + "\" value=\"1\"/>");
            ini.insert(ini.find("TPC=net0"), name + "=1\r\n");
        }
        folder_.Write("city.rs", xml);
        folder_.Write("city.rni", ini);
        for (const SEdit& edit : edits)
            Apply(edit);
        EXPECT_EQ(library_.Create<ktclass::RouterFactory>()->CreateRouter(folder_.Path(file).c_str(),
                                                                          router_.Put()),
                  S_OK);
    }

    struct Answer {
        std::string what;
        double number;
    };
    const std::vector<Answer>& Ask() {
        std::mt19937 random(3);
        std::uniform_real_distribution<double> place(0, (kTownSize - 1) * kTownCell);
        const ComPtr<IKTStopsCollection> stops = library_.Create<ktclass::StopsCollection>();
        for (int32_t i = 0; i < 6; ++i) {
            const ComPtr<IKTStop> stop = library_.Create<ktclass::Stop>();
            stop->put_ID(i);
            const double x = place(random);
            stop->put_Flag(PutFlag(x, place(random)).Get());
            if (i % 2 == 1) stop->put_StopValue(0.3);
            stops->Add(stop.Get());
        }
        AskForOrder(stops);
        for (const char16_t* impedance : {u"Time", u"Length"}) {
            EXPECT_EQ(router_->put_Impedance(impedance), S_OK);
            AskForRoute(stops);
        }
        EXPECT_EQ(router_->put_Impedance(u"Time"), S_OK);
        AskForAreas(stops);
        return answers_;
    }

private:
    void Apply(const SEdit& edit) {
        std::string text = folder_.Read(edit.file);
        size_t place = text.find(edit.words);
        ASSERT_NE(place, text.npos) << edit.words;
        for (; place != text.npos; place = text.find(edit.words, place + edit.others.size()))
            text.replace(place, edit.words.size(), edit.others);
        folder_.Write(edit.file, text);
    }

    void Add(std::string what, double number) { answers_.push_back({std::move(what), number}); }
    template <class Object, class Value>
    Value Read(const char* what, Object& object, HRESULT (Object::*getter)(Value*)) {
        Value value{};
        EXPECT_EQ((object.*getter)(&value), S_OK) << what;
        Add(what, static_cast<double>(value));
        return value;
    }
    template <class Object>
    void ReadText(Object& object, HRESULT (Object::*getter)(BSTR*)) {
        Bstr text;
        (object.*getter)(text.Put());
        Add(platform::ToUtf8(text.View()), 0);
    }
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
        const std::vector<writer::LonLat> corners = ReadPoints(outline);
        double size = 0;
        double moment = 0;
        writer::LonLat last = corners.back();
        for (const writer::LonLat& corner : corners) {
            const double part = (corner.lon - last.lon) * (corner.lat + last.lat - 2 * corner_.lat) / 2;
            size += part;
            moment += part * (corner.lon + last.lon) / 2;
            last = corner;
        }
        Add("area", size);
        Add("area times longitude", moment);
    }

    ComPtr<IKTFlag> PutFlag(double x, double y) {
        const ComPtr<IKTRouterPoint> point = library_.Create<ktclass::Point>();
        point->put_X(std::remainder(corner_.lon + x, 360));
        point->put_Y(corner_.lat + y);
        ComPtr<IKTFlagCreator> creator;
        EXPECT_EQ(router_->get_FlagCreator(creator.Put()), S_OK);
        creator->put_SearchDistance(0.5);
        ComPtr<IKTFlag> flag;
        EXPECT_EQ(creator->CreateFlag(point.Get(), flag.Put()), S_OK);
        if (!flag) return flag;
        Read("street", *flag, &IKTFlag::get_EdgeID);
        Read("position", *flag, &IKTFlag::get_Position);
        Read("side", *flag, &IKTFlag::get_Side);
        return flag;
    }

    void AskForOrder(const ComPtr<IKTStopsCollection>& stops) {
        ComPtr<IKTStopsCollection> ordered;
        EXPECT_EQ(router_->OptimizeStops(stops.Get(), ordered.Put()), S_OK);
        int32_t count = 0;
        ordered->get_Count(&count);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTStop> stop;
            ordered->get_Item(i, stop.Put());
            Read("order", *stop, &IKTStop::get_ID);
        }
    }

    void AskForRoute(const ComPtr<IKTStopsCollection>& stops) {
        ComPtr<IKTDirections> route;
        EXPECT_EQ(router_->Solve(stops.Get(), nullptr, route.Put()), S_OK);
        ASSERT_TRUE(route);
        Read("length", *route, &IKTDirections::get_TotalLength);
        Read("time", *route, &IKTDirections::get_TotalTime);
        ReadText(*route, &IKTDirections::get_Text);
        ComPtr<IKTRouterEnvelope> envelope;
        EXPECT_EQ(route->get_Envelope(envelope.Put()), S_OK);
        double left = 0;
        envelope->get_Left(&left);
        west_ = corner_.lon + std::round((left - corner_.lon) / 360) * 360;
        Add("left", left - west_);
        envelope->get_Right(&left);
        Add("right", left - west_);
        const int32_t count = Read("items", *route, &IKTDirections::get_Count);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTDirItem> item;
            EXPECT_EQ(route->get_Item(i, item.Put()), S_OK);
            ReadText(*item, &IKTDirItem::get_Text);
            ReadText(*item, &IKTDirItem::get_DriveText);
            Read("length of an item", *item, &IKTDirItem::get_Length);
            Read("time of an item", *item, &IKTDirItem::get_Time);
            Read("turn", *item, &IKTDirItem::get_TurnAngle);
            Read("direction", *item, &IKTDirItem::get_Direction);
            ComPtr<IKTPointsCollection> line;
            EXPECT_EQ(item->get_Shape(line.Put()), S_OK);
            AddLine("line", *line);
        }
    }

    void AskForAreas(const ComPtr<IKTStopsCollection>& stops) {
        int32_t count = 0;
        stops->get_Count(&count);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTStop> stop;
            stops->get_Item(i, stop.Put());
            ComPtr<IKTFlag> flag;
            stop->get_Flag(flag.Put());
            ComPtr<IKTRouterPoint> point;
            flag->get_Point(point.Put());
            double x = 0;
            point->get_X(&x);
            west_ = corner_.lon + std::round((x - corner_.lon) / 360) * 360;
            const ComPtr<IKTDTInput> input = library_.Create<ktclass::KTDTInput>();
            input->put_Origin(flag.Get());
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
                EXPECT_EQ(polygon->get_Item(0, outline.Put()), S_OK);
                AddArea(*outline);
                ComPtr<IKTDTDump> streets;
                areas->get_Dump(area, streets.Put());
                const int32_t lines = Read("streets", *streets, &IKTDTDump::get_Count);
                for (int32_t line = 0; line < lines; ++line) {
                    ComPtr<IKTPointsCollection> points;
                    EXPECT_EQ(streets->get_Item(line, points.Put()), S_OK);
                    AddLine("street in an area", *points);
                }
            }
        }
    }

    writer::LonLat corner_;
    double west_ = 0;  ///< the longitude of the corner as the last lines count it
    const TemporaryFolder folder_{};
    const ComLibrary library_{"libktrouter.so"};
    ComPtr<IKTRouter> router_{};
    std::vector<Answer> answers_{};
};

/// Fails where two hosts were told different things.
inline void ExpectSameAnswers(Host& host, Host& other) {
    const std::vector<Host::Answer>& expected = host.Ask();
    const std::vector<Host::Answer>& answers = other.Ask();
    for (size_t i = 0; i < std::min(expected.size(), answers.size()); ++i) {
        ASSERT_EQ(answers[i].what, expected[i].what) << i;
        EXPECT_NEAR(answers[i].number, expected[i].number, 1e-6) << i << ' ' << answers[i].what;
    }
    EXPECT_EQ(answers.size(), expected.size());
}
