/*
 * Checks that the settings of the router and of drive-time areas reach the engine, by asking for a
 * route or a count before a setting, with it and after it is set back. A grid town with a few
 * fast, tolled, low and one-way streets is written as a two-level dataset, with weights of its own
 * in place of the usual ones. Drive turns a route into a list of road names and CountStreets
 * counts what is reached in some seconds. A single test runs through a table of settings on one
 * router, so each case must undo what it sets.
 */
#include "com/com_route.h"
#include "network/writer/levels.h"
#include "network/writer/weights_writer.h"
#include "platform/utf8.h"

namespace {

// Streets 0 to 104 and avenues 0 to 104. The grid has 2 * 105 * 104 = 21840 blocks and Blind Alley
// is one more; both directions make 43682, less the 104 blocks of one-way Street 3: 43578.
constexpr int kSize = 105;
/// In both directions, but for Street 3.
constexpr int32_t kAllStreets = 2 * (2 * kSize * (kSize - 1) + 1) - (kSize - 1);

/// Streets lead east and avenues north, counted from the south-western corner. Each tenth is fast and lies on
/// the upper level, too. Street 3 is one-way, and Blind Alley ends west of the corner.
writer::Network MakeTown() {
    writer::Network town = writer::MakeGrid(kSize, kSize, 1);
    for (writer::Street& street : town.streets) {
        street.isOneWay = street.name == "Street 3";
        street.via.clear();
    }
    // The street has to be added before its junction: size() is then the number that the junction
    // pushed next will get. Junction 0 is the south-western corner.
    town.streets.push_back({.from = 0, .to = static_cast<int>(town.junctions.size()), .name = "Blind Alley"});
    town.junctions.push_back({10 - 1.0 / 128, 50});
    return town;
}

/// Times are not among them, so that they follow from speeds.
std::vector<writer::WeightColumn> MakeWeights(const writer::Network& town) {
    // Numbers are added in the order of town.streets, one for each street, so the weights fit only
    // the network they were made from. That is why the fixture passes the numbered network of each
    // level and not the town itself.
    constexpr uint8_t kRestriction = 2;
    constexpr uint8_t kMaxAllowed = 5;
    std::vector<writer::WeightColumn> weights = writer::MeasureStreets(town);
    std::erase_if(weights, [](const writer::WeightColumn& weight) { return weight.name == "Time"; });
    writer::WeightColumn toll{.name = "Toll", .numbers = {}, .type = kRestriction};
    writer::WeightColumn height{
        .name = "Height", .numbers = {}, .type = kMaxAllowed, .unitCode = 1, .factor = 0.1};
    for (const writer::Street& street : town.streets) {
        toll.numbers.push_back(street.name == "Avenue 0" || street.name == "Avenue 2" ? 1 : 0);
        // With the factor of 0.1, 39 stands for 3.9 and 50 for 5. The cases below try 3.9, which
        // may still pass Avenue 0, and 3.91, which may not.
        height.numbers.push_back(street.name == "Avenue 0" ? 39 : 50);
    }
    weights.push_back(std::move(toll));
    weights.push_back(std::move(height));
    return weights;
}

class SettingEffects : public ComRoute {
protected:
    SettingEffects() {
        const writer::Network town = MakeTown();
        const writer::NumberedNetwork levels[] = {writer::NumberNetwork(town),
                                                  writer::NumberNetwork(writer::MakeUpperLevel(town))};
        writer::WriteDataset(folder_.Native(), {levels[0], levels[1]});
        // The weights are written after the dataset, which has to be there first, and before Open,
        // which comes last so that the router sees the changed files.
        folder_.Write("net0.wt2", writer::WriteWeights(levels[0], MakeWeights(levels[0].network)));
        folder_.Write("net1.wt2", writer::WriteWeights(levels[1], MakeWeights(levels[1].network)));
        folder_.Write("preferences.txt", "5\r\nSpeeds\r\n1 1 1 1 1\r\nSensitivities\r\n0 0 1 0 0\r\n");
        Replace("fields.ini", "Length2", "Length");
        Replace("city.rni", "Length2", "Length");
        Replace("city.rni", "LevelsNum", "PrefTable=preferences.txt\r\nLevelsNum");
        Open("city.rni");
    }

    void Replace(const std::string& file, std::string_view from, std::string_view to) {
        std::string text = folder_.Read(file);
        // The search goes on behind the inserted text. The constructor replaces LevelsNum by a
        // text that contains it again, so a search from the same place would never end.
        for (size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
            text.replace(at, from.size(), to);
        folder_.Write(file, text);
    }

    /// The roads from one place to another.
    std::string Drive(std::pair<double, double> from, std::pair<double, double> to) {
        const ComPtr<IKTStopsCollection> stops = MakeStops({from, to});
        ComPtr<IKTStop> start;
        stops->get_Item(0, start.Put());
        // The side of the flag decides the direction of the start: a flag just east of an avenue,
        // such as column 2.1, starts north. The U-turn cases depend on this.
        start->put_UseFlagSide(VARIANT_TRUE);
        const ComPtr<IKTDirections> route = Solve(stops);
        if (!route) return "no way";
        std::string roads;
        int32_t count = 0;
        route->get_Count(&count);
        // Roads are listed once for each item, so a road that is left and taken again appears
        // twice.
        for (int32_t i = 0; i + 1 < count; ++i) {  // the last one arrives
            ComPtr<IKTDirItem> item;
            EXPECT_EQ(route->get_Item(i, item.Put()), S_OK);
            Bstr road;
            item->get_EndRoadName(road.Put());
            roads += (i > 0 ? ", " : "") + platform::ToUtf8(road.View());
        }
        return roads;
    }
    /// How many streets can be reached within some seconds from the end of a block of Street 3. Each
    /// direction counts.
    int32_t CountStreets(double seconds) {
        question_->put_Origin(PutFlag(2.75, 3).Get());
        question_->put_LimitCount(1);
        question_->put_Limit(0, seconds);
        ComPtr<IKTDTOutput> areas;
        EXPECT_EQ(router_.Query<IKTDTRouter>()->SolveDriveTime(question_.Get(), nullptr, areas.Put()), S_OK);
        ComPtr<IKTDTDump> streets;
        int32_t count = 0;
        // Where there are no areas or no dump, count stays 0, which fits none of the expected
        // answers.
        if (areas) areas->get_Dump(0, streets.Put());
        if (streets) streets->get_Count(&count);
        return count;
    }

    void Restrict(bool isSet, std::u16string_view attribute, KTRestrictionType type, double height = 0) {
        const auto setup = router_.Query<IKTRouterSetup>();
        int32_t count = 0;
        setup->get_RestrictionCount(&count);
        if (!isSet) {
            // Takes away the last restriction, which is the one that the call with true appended,
            // provided that nothing else was added in between.
            EXPECT_EQ(setup->RemoveRestriction(count - 1), S_OK);
            return;
        }
        const ComPtr<IKTRestriction> restriction = library_.Create<ktclass::Restriction>();
        restriction->put_Attribute(FindAttribute(*router_, attribute).Get());
        restriction->put_Type(type);
        VARIANT value{};
        value.type = VARIANT::real8;
        value.real8Value = height;
        restriction->put_Value(value);
        EXPECT_EQ(setup->AddRestriction(restriction.Get()), S_OK);
        ComPtr<IKTRestriction> shown;
        // The old count is the index of the new restriction, as it is appended. Its value goes in
        // as a double and comes back as a float, so the height is compared as a float: 3.91 would
        // differ otherwise.
        EXPECT_EQ(setup->get_Restriction(count, shown.Put()), S_OK);
        int32_t shownType = 0;
        shown->get_Type(&shownType);
        EXPECT_EQ(shownType, type);
        shown->get_Value(&value);
        EXPECT_EQ(value.type, VARIANT::real4);
        EXPECT_EQ(value.real4Value, static_cast<float>(height));
    }
    void Bar(bool isSet, double column, double row) {
        ComPtr<IKTNetBarriersCollection> barriers;
        router_->get_NetBarriers(barriers.Put());
        const ComPtr<IKTNetBarrier> barrier = library_.Create<ktclass::NetBarrier>();
        ComPtr<IKTRouterPoint> point;
        PutFlag(column, row)->get_Point(point.Put());
        barrier->put_Point(point.Get());
        // Removing takes the first barrier, so only one may be set at a time.
        EXPECT_EQ(isSet ? barriers->Add(barrier.Get()) : barriers->Remove(0), S_OK);
    }
    void SetFastSpeed(float milesPerMinute) {
        constexpr int32_t kMajorRoads = 2;
        ComPtr<IKTSpeedGroups> groups;
        router_->get_SpeedGroups(groups.Put());
        ComPtr<IKTSpeedGroup> group;
        EXPECT_EQ(groups->get_Item(kMajorRoads, group.Put()), S_OK);
        EXPECT_EQ(group->put_Speed(milesPerMinute), S_OK);
    }
    void SetPreference(int16_t percent) {
        ComPtr<IKTRoadPreferences> preferences;
        router_->get_RoadPreferences(preferences.Put());
        EXPECT_EQ(preferences->put_Preference(1, percent), S_OK);
    }

    const ComPtr<IKTDTInput> question_ = library_.Create<ktclass::KTDTInput>();
};

// A setting shows where a way round pays only just, or not quite. From Avenue 2 that by the fast Avenue 0
// pays after ten blocks. Drives of nine show what makes fast roads better; long ones, which also use the
// upper level, show what makes them worse.
TEST_F(SettingEffects, ReachTheEngine) {
    // The start at 5.1 and the end at 85.9 both lie on Avenue 2. Its detour leads two blocks west
    // to Avenue 0 and back, which 80 blocks pay for and the nine of driveNear do not.
    const auto drive = [&] { return Drive({2.1, 5.1}, {2.1, 85.9}); };
    const auto driveNear = [&] { return Drive({2.1, 5.1}, {2.1, 13.9}); };
    const auto turnBack = [&] {
        // The first drive starts towards the dead end of Blind Alley and must turn there. The
        // second starts north, while its goal lies behind it in the same block; without a U-turn
        // it goes round the block.
        return Drive({-0.5, 0.1}, {0.1, 5.9}) + "; " + Drive({2.1, 5.5}, {1.9, 5.2});
    };
    const auto countNear = [&] { return std::to_string(CountStreets(30)); };
    // Only the exact count of the whole town, with each direction, passes as everywhere.
    const auto findSlow = [&] { return CountStreets(30'000) == kAllStreets ? "everywhere" : "near"; };
    const std::string kUsual = "Avenue 2, Street 6, Avenue 0, Street 86, Avenue 2";
    const auto setup = router_.Query<IKTRouterSetup>();
    // Answers follow from the grid. A barrier at 45.5 on Avenue 0 closes the block between Streets
    // 45 and 46, so the way leads round by Avenue 1. Avoiding tolls leaves Avenue 2 at the first
    // corner, but a prohibition also moves the flags off it, to Streets 5 and 86. The height
    // closes Avenue 0 alone, so the way stays on Avenue 2 as far as fast Street 10.
    const struct {
        std::string setting;
        std::function<std::string()> ask;
        std::string usual;
        std::string answer;
        std::function<void(bool isSet)> set;
    } cases[] = {
        {"impedance", drive, kUsual, "Avenue 2",
         [&](bool isSet) { router_->put_Impedance(isSet ? u"Length" : u"Time"); }},
        {"preference", driveNear, "Avenue 2", "Avenue 2, Street 6, Avenue 0, Street 14, Avenue 2",
         [&](bool isSet) { SetPreference(isSet ? 100 : 50); }},
        {"speed", driveNear, "Avenue 2", "Avenue 2, Street 6, Avenue 0, Street 14, Avenue 2",
         [&](bool isSet) { SetFastSpeed(isSet ? 3 : 0.75F); }},
        {"barrier", drive, kUsual,
         "Avenue 2, Street 6, Avenue 0, Street 45, Avenue 1, Street 46, Avenue 0, Street 86, Avenue 2",
         [&](bool isSet) { Bar(isSet, 0, 45.5); }},
        {"barrier just before the end", drive, kUsual, "Avenue 2, Street 6, Avenue 0, Street 85, Avenue 2",
         [&](bool isSet) { Bar(isSet, 2, 85.95); }},
        {"avoid", drive, kUsual, "Avenue 2, Street 6, Avenue 10, Street 86, Avenue 2",
         [&](bool isSet) { Restrict(isSet, u"Toll", ktAvoid); }},
        {"prohibit, also for flags", drive, kUsual, "Street 5, Avenue 10, Street 86",
         [&](bool isSet) { Restrict(isSet, u"Toll", ktProhibit); }},
        {"height", drive, kUsual, "Avenue 2, Street 10, Avenue 10, Street 86, Avenue 2",
         [&](bool isSet) { Restrict(isSet, u"Height", ktProhibit, 3.91); }},
        {"the greatest height that is allowed", drive, kUsual, kUsual,
         [&](bool isSet) { Restrict(isSet, u"Height", ktProhibit, 3.9); }},
        {"no U-turns", turnBack, "Blind Alley, Avenue 0; Avenue 2",
         "no way; Avenue 2, Street 6, Avenue 3, Street 5, Avenue 2",
         [&](bool isSet) { setup->put_UTurnPolicy(isSet ? ktUTurnsNever : ktUTurnsAlways); }},
        {"U-turns at dead ends", turnBack, "Blind Alley, Avenue 0; Avenue 2",
         "Blind Alley, Avenue 0; Avenue 2, Street 6, Avenue 3, Street 5, Avenue 2",
         [&](bool isSet) { setup->put_UTurnPolicy(isSet ? ktUTurnsAtDeadEnds : ktUTurnsAlways); }},
        {"direction of areas", countNear, "4", "1",
         [&](bool isSet) { question_->put_SecondSwitch(isSet ? VARIANT_FALSE : VARIANT_TRUE); }},
        {"levels of areas", findSlow, "near", "everywhere",
         [&](bool isSet) { question_->put_FirstSwitch(isSet ? VARIANT_FALSE : VARIANT_TRUE); }},
    };
    for (const auto& [setting, ask, usual, answer, set] : cases) {
        // Asking before the change shows that the case before was undone; asking after it shows
        // that the setting can be taken back and not just made.
        EXPECT_EQ(ask(), usual) << setting;
        set(true);
        EXPECT_EQ(ask(), answer) << setting;
        set(false);
        EXPECT_EQ(ask(), usual) << setting << ", set back";
    }
}

}  // namespace
