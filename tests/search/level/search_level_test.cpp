#include "search/level/search_level.h"

#include <array>

#include <gtest/gtest.h>

#include "costs/calendar/codes.h"
#include "network/writer/dataset_writer.h"
#include "network/writer/timetable_writer.h"
#include "search/drive_time/drive_time_solver.h"
#include "search/path_solver.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

/// A road of twelve streets, of which the last four are one-way and the very last is a roundabout. Their
/// table has four in each block, but all junctions lie in one.
class BrokenRoad : public testing::Test {
protected:
    BrokenRoad() {
        for (int street = 0; street < 12; ++street) {
            road_.junctions.push_back({10 + (street + 1) / 128.0, 50});
            road_.streets.push_back({.from = street, .to = street + 1, .isOneWay = street >= 8});
        }
        road_.streets.back().roadClass = writer::RoadClass::roundabout;
        Write();
    }

    void Write() {
        writer::WriteDataset(folder_.Native(),
                             {writer::NumberNetwork(road_, {.recordsPerBlock = 4, .keepOrder = true})});
        std::string descriptor = folder_.Read("city.rs");
        descriptor.insert(descriptor.find("</tgx:Fields>"),
                          "<tgx:FieldDef name=\"RING\" type=\"Boolean\" usagetype=\"restriction\" "
                          "value=\"True WHERE streets.CLASS = '4'\"/>");
        folder_.Write("city.rs", descriptor);
        writer::WriteTimetable(folder_.Native(), "times", {{0, ::At(8), ::At(9), 5}});
        descriptor.insert(descriptor.find("</net:Network>"),
                          "<net:TimeDomains><net:TimeDomain attribute=\"CLASS\" elementtype=\"Edge\" "
                          "href=\"times.rdc\"/></net:TimeDomains>");
        folder_.Write("timed.rs", descriptor);
    }

    void Open(std::string_view file, const SSearchSettings& settings) {
        network_.emplace(SNetworkOptions{folder_.Path(file)});
        solver_.emplace(*network_, settings);
        areaSolver_.emplace(*network_, settings, SDTLevelParams());
        CNetworkLevelI& level = network_->GetLevel(0);
        streetCost_ = level.GetEdgeValue(0, *level.GetWeights().FindWeight(settings.impedance));
    }
    /// Drives from the first street to another one, maybe to come back on it from its end. Answers the code
    /// with which that fails, or 0.
    int32_t Drive(uint32_t street, bool comesBack = false) {
        SStopPosition end = MakeStop(street);
        if (comesBack) end.places.erase(end.places.begin());
        const size_t parts = street + (comesBack ? 2 : 1);
        return GetFailure([&] { EXPECT_EQ(Solve(MakeStop(0), end).size(), parts); }).code;
    }
    /// What the turns cost on the way there.
    double GetTurnCosts(uint32_t street) {
        return Solve(MakeStop(0), MakeStop(street)).back().cost - street * streetCost_;
    }
    /// The same for the area that one reaches over so many streets.
    int32_t Reach(float streets) {
        const CDTInputsI inputs{.start = MakeStop(0), .limits = {streets * static_cast<float>(streetCost_)}};
        XJ::CProgressIndI progress;
        return GetFailure([&] { EXPECT_TRUE(areaSolver_->Solve(inputs, progress, host_.GetBreaker())); })
            .code;
    }

    const TemporaryFolder folder_{};
    writer::Network road_{.junctions = {{10, 50}}, .streets = {}};

private:
    CResultPath Solve(const SStopPosition& from, const SStopPosition& to) {
        const auto makeClock = [](float seconds) {
            constexpr double kNoon = 45000.5;
            return SLegClock{[](float driven) { return kNoon + driven / 86400; },
                             [=](float left) { return kNoon + (seconds - left) / 86400; }};
        };
        return solver_->Run(std::array{from, to}, host_, makeClock);
    }
    SStopPosition MakeStop(uint32_t street) {
        const uint32_t edge = network_->GetLevel(0).GetRecordEdge(street, true);
        return {.places = {{edge, 50}, {edge ^ 1, 50}}, .point = {10 + (street + 0.5) / 128, 50}};
    }

    CW32UICntxNull host_{};
    std::optional<CStreetsNetDataSourceI> network_{};
    std::optional<CPathSolver> solver_{};
    std::optional<CDriveTimeSolver> areaSolver_{};
    double streetCost_ = 0;
};

TEST_F(BrokenRoad, FailsOnlySearchesThatComeToItsFault) {
    using enum CRouterRestrictionI::Kind;
    const SSearchSettings byTime{.impedance = u"Time2", .turnCosts = {}};
    const SSearchSettings byClass{.impedance = u"CLASS", .timeWeight = u"CLASS", .turnCosts = {}};
    const SSearchSettings closed{
        .impedance = u"Time", .restrictions = {{u"RING", prohibit}}, .turnCosts = {}};
    const SSearchSettings avoided{.impedance = u"Time", .restrictions = {{u"RING", avoid}}, .turnCosts = {}};
    const std::string table = folder_.Read("streets.tgx");
    const std::string speeds = folder_.Read("groups.stb");
    const struct {
        const char* fault;
        char groups;          ///< that have a speed
        size_t missingBytes;  ///< at the end of the table, which has the classes of its last block there
        const char* file;
        SSearchSettings settings;
    } kCases[] = {
        {"roundabouts have no speed", 4, 0, "city.rni", byTime},
        {"no classes", 5, 20, "city.rni", byTime},
        {"no classes", 5, 20, "city.rs", byClass},
        {"no classes at any time", 5, 20, "timed.rs", byClass},
        {"nobody knows what is closed", 5, 20, "city.rs", closed},
        {"nobody knows what is to be avoided", 5, 20, "city.rs", avoided},
    };
    for (const auto& [fault, groups, missingBytes, file, settings] : kCases) {
        SCOPED_TRACE(std::string(file) + ": " + fault);
        folder_.Write("streets.tgx", table.substr(0, table.size() - missingBytes));
        folder_.Write("groups.stb", std::string(speeds).replace(4, 1, 1, groups));
        Open(file, settings);
        for (const auto& [street, code] : {std::pair(2u, 0), {11u, int32_t{kXJMissing}}, {5u, 0}}) {
            EXPECT_EQ(Drive(street), code) << street;
            EXPECT_EQ(Reach(static_cast<float>(street)), code) << street;
        }
    }
}

// The wave from the arrival comes to the end of street 7, where it cannot drive back over the next one.
TEST_F(BrokenRoad, LetsDriversTurnRoundBeforeItsFault) {
    const std::string table = folder_.Read("streets.tgx");
    folder_.Write("streets.tgx", table.substr(0, table.size() - 20));
    Open("timed.rs", {.impedance = u"CLASS", .timeWeight = u"CLASS", .restrictions = {{u"OneWay"}}});
    EXPECT_EQ(Drive(7, true), 0);
}

// Street 8 begins at junction 6. The wave from the arrival comes there, and cannot drive back over it either.
TEST_F(BrokenRoad, CountsAllTurnsButThoseAtItsFault) {
    road_.streets[8].from = 6;
    Write();
    const std::string table = folder_.Read("streets.tgx");
    folder_.Write("streets.tgx", table.substr(0, table.size() - 20));
    Open("timed.rs", {.impedance = u"CLASS",
                      .timeWeight = u"CLASS",
                      .restrictions = {{u"OneWay"}},
                      .turnCosts = {5, 5, 5, 5, 5}});
    EXPECT_NEAR(GetTurnCosts(7), 6 * 5, 0.01);
}

}  // namespace
