/*
 * Runs the stages that turn a path into items of directions, and reports the seconds each takes
 * per path element. Country writes a grid, opens it and sets up a view with the style from
 * kSettings; Walk makes a random path over it. RecognizeARoute then computes facts, recognizes,
 * resolves conflicts and evaluates items, in that order, since each stage needs what came before.
 * Two path lengths, one ten times the other, show whether the time per element holds steady.
 */
#include <chrono>
#include <random>

#include <benchmark/benchmark.h>

#include "directions/items/items_evaluator.h"
#include "directions/recognition/conflict_resolver.h"
#include "directions/recognition/recognizer_set.h"
#include "directions/settings/config.h"
#include "directions/settings/settings_document.h"
#include "network/writer/dataset_writer.h"
#include "routing/directions/route_network.h"
#include "support/temporary_folder.h"

// What there is to tell of long routes by a style that uses most of what styles can have. The time for an
// element must not grow with the route.

namespace {

// The ids tie the sections together: rules and parameters name facts, conflicts name recognizers,
// and evaluators name a recognizer or the result of a merge, such as ForkTurn, which no recognizer
// has as its id. A renamed id must be changed everywhere it is used, and the string Go must match
// the one in the language that RecognizeARoute passes in.
constexpr std::string_view kSettings = R"x(<Directions><Settings><Style id="Full" default="yes">
 <Facts><Fact id="NameChanged"/><Fact id="Intersection"/><Fact id="SideChanged"/><Fact id="LeftIntersection"/>
  <Fact id="ClassChanged">changed(ROADGROUP)</Fact><Fact id="OnRamp">checkValue(ROADGROUP,keluRCRamp)</Fact></Facts>
 <Recognition>
  <Recognizer id="Stop" type="eRTStop"/>        <Recognizer id="Zone" type="eRTTimeZone"/>
  <Recognizer id="Steps" type="eRTElevation"/>  <Recognizer id="Arc" type="eRTTurningArc"/>
  <Recognizer id="Depart" type="eRTDepart"><Param name="FactConnectionRoad" value="OnRamp"/></Recognizer>
  <Recognizer id="Turn" type="eRTSimple"><Rule>@NameChanged</Rule></Recognizer>
  <Recognizer id="Bend" type="eRTSimple"><Rule>Not @NameChanged And @Intersection And Not checkTurnAngle(0, 45)
   And (checkTurnAngle(45, 315) Or @SideChanged)</Rule></Recognizer>
  <Recognizer id="Cross" type="eRTEvent"><Rule>checkIntersection(keluRCMajorRoad, keluRCStreet)</Rule></Recognizer>
  <Recognizer id="Circle" type="eRTSequence"><Param name="FactClassChange" value="ClassChanged"/>
   <Param name="ClassValue" value="keluRCMajorRoad"/></Recognizer>
  <Recognizer id="Fork" type="eRTFork"><Param name="FactIntersection" value="Intersection"/>
   <Param name="FactClassChange" value="ClassChanged"/></Recognizer>
  <Recognizer id="Back" type="eRTUTurn"><Param name="FactClassChange" value="ClassChanged"/>
   <Param name="ConnectionThreshold" value="2"/></Recognizer>
  <Recognizer id="Double" type="eRTComplex"><Param name="DistanceThreshold" value="2"/><Param name="Origin" value="Second"/>
   <Rule>@NameChanged And Not checkValue(ROADGROUP,keluRCRoundabout)</Rule></Recognizer>
 </Recognition>
 <ConflictResolver>
  <Conflict primary="Stop" secondary="Turn" action="eCATRestrict" priority="1"/>
  <Conflict primary="Back" secondary="Double" action="eCATRestrict" priority="1"/>
  <Conflict primary="Back" secondary="Turn" action="eCATRestrict" priority="1"/>
  <Conflict primary="Circle" secondary="Bend" action="eCATRestrict" priority="1" distanceThreshold="1"/>
  <Conflict primary="Double" secondary="Turn" action="eCATRestrict" priority="2"/>
  <Conflict primary="Fork" secondary="Turn" action="eCATMerge" priority="3" result="ForkTurn" origin="Second"/>
 </ConflictResolver>
 <Instructions>
  <Evaluator recognizerId="Turn" type="eETSingle">
   <Instruction type="eITTurn"><Rule>checkTurnAngle(30, 330)</Rule><Resource stringId="Go"/></Instruction>
   <Instruction type="eITTurn"><Resource stringId="Go"/></Instruction></Evaluator>
  <Evaluator recognizerId="Double" type="eETSingle"><Instruction type="eITComplex"><Resource stringId="Go"/></Instruction></Evaluator>
  <Evaluator recognizerId="ForkTurn" type="eETSingle"><Instruction type="eITFork"><Resource stringId="Go"/></Instruction></Evaluator>
 </Instructions>
 <Tokens><Token id="None" type="eTTSelect" feedType="eTFTForkSide"/></Tokens>
 <Formatting><Units><Unit id="Mile" baseUnit="Mile" ratio="1"/></Units><Groups><Group id="Maneuver"/></Groups></Formatting>
 <Network><Attributes>
  <Attribute name="NAME"/><Attribute name="ALT_NAME"/><Attribute name="LENGTH"/><Attribute name="TIME"/><Attribute name="SHAPE"/>
  <Attribute name="TURNANGLE"/><Attribute name="CURVE_ANGLE"/><Attribute name="ROADGROUP"/>
  <Attribute name="FROMVALENCY"/><Attribute name="TOVALENCY"/>
 </Attributes></Network>
</Style></Settings></Directions>)x";

// Owns the dataset and everything opened on it. The members are declared in the order in which
// they are built on each other, folder first, so that the view goes before the road groups, these
// before the network, and the folder goes last.
class Country {
public:
    Country() {
        writer::WriteDataset(folder_.Native(), {writer::NumberNetwork(writer::MakeGrid(330, 330, 1))});
        const std::u16string dataset = folder_.Path("city.rs");
        network_ = std::make_unique<CStreetsNetDataSourceI>(SNetworkOptions{.path = dataset});
        roadGroups_ = std::make_unique<CNetworkRoadGroupCalcI>(
            *network_, CDirDataDescriptor(CDescriptorReader(dataset)).GetRoadGroupConditions());
        view_ = std::make_unique<CRouteDSNetwork>(
            *network_, *roadGroups_,
            CDirSetupLocaleIm{.everywhere = {.lengthAttribute = u"Length",
                                             .timeAttribute = u"Time",
                                             .streets = {.names = {{u"", u"", u"NAME"}}}}});
        // GetStyle reads settings_, so the view can be configured only once this line has filled
        // it.
        settings_.emplace(ParseConfig(folder_.Write("city.xml", kSettings), u""));
        view_->SetConfiguration(GetStyle().network, {});
    }

    const CDirConfigStyleI& GetStyle() const { return settings_->GetDefaultStyle(); }
    CRouteDSNetwork& GetView() { return *view_; }

    /// A walk along so many streets that never turns round.
    CPathI Walk(uint32_t length) {
        // The seed and the start are fixed, so a longer walk begins with the same streets as a
        // shorter one. Nothing keeps it from crossing its own way later.
        CNetworkLevelI& level = network_->GetLevel(0);
        std::mt19937 random(1);
        CPathI path{.stops = std::vector<CDirStopI>(2)};
        uint32_t junction = level.GetJunctionCount() / 2;
        uint32_t last = CStar::kNoEdge;
        while (path.GetElementCount() < length) {
            const CStarCursorI star = level.GetTopology().OpenStar(junction, Travel::forward);
            std::vector<uint32_t> slots;
            // Edge numbers 2n and 2n + 1 are the two directions of street n, so comparing halves
            // leaves out the way back: after edge 14, edge 15 is skipped, as 15 / 2 is 7 too. At
            // least one other street must be left, or the remainder below would divide by zero.
            for (const uint32_t slot : star.GetSlots())
                if (star.GetEdge(slot) / 2 != last / 2) slots.push_back(slot);
            const uint32_t slot = slots[random() % slots.size()];
            last = star.GetEdge(slot);
            junction = star.GetOtherJunction(slot);
            path.elements.push_back(
                {.street = {.isAlong = !level.IsAgainstStreet(last), .number = level.GetEdgeRecord(last)}});
        }
        return path;
    }

private:
    TemporaryFolder folder_{};
    std::unique_ptr<CStreetsNetDataSourceI> network_{};
    std::unique_ptr<CNetworkRoadGroupCalcI> roadGroups_{};
    std::unique_ptr<CRouteDSNetwork> view_{};
    std::optional<CDirConfigI> settings_{};
};

void RecognizeARoute(benchmark::State& state) {
    // The library may enter this function several times for each length; the static country is
    // built only at the first.
    static Country country;
    CRouteDSNetwork& view = country.GetView();
    const CDirConfigStyleI& style = country.GetStyle();
    CIdentifiersCache names;
    CIdentifiersCache origins;
    CFactsAccessI facts(view, style.facts);
    CRecognizerColl recognizers(view, facts, style.recognition, names, origins);
    const CConflictResolver conflicts(style.conflictResolver, view, names, origins);
    const CDirConfigResourceI language{.strings = {{u"Go", u"{Go}"}}};
    const CDataSourceCollection sources;
    CLngTokenFactoryIm phrases({.language = language,
                                .style = style,
                                .distanceUnit = DistanceUnit::mile,
                                .network = view,
                                .facts = facts,
                                .origins = origins,
                                .sources = sources});
    const CItemsEvaluator evaluator(style.instructions, names, phrases, facts, view);

    const CPathI path = country.Walk(static_cast<uint32_t>(state.range(0)));
    CW32UICntxNull host;
    std::map<std::string, double> seconds;
    auto last = std::chrono::steady_clock::now();
    // Books the time since the previous call under the given stage and starts the next span at the
    // same instant, so that no time is lost between stages. After calls at 0, 3 and 5 ms, the
    // stage of the second call has 3 ms and that of the third 2 ms.
    const auto measure = [&](const char* stage) {
        const auto now = std::chrono::steady_clock::now();
        seconds[stage] += std::chrono::duration<double>(now - std::exchange(last, now)).count();
    };
    size_t items = 0;
    for (auto _ : state) {
        // Takes in the time before this iteration, including the setup ahead of the loop, so that
        // none of it counts as facts.
        measure("between");
        // Counted with the facts. The view gets the path first, as the facts, the recognizers and
        // the evaluator were all built on it.
        view.SetPath(path);
        facts.Compute(path);
        measure("facts");
        auto results = recognizers.Recognize(path, host.GetBreaker(), true);
        measure("recognizers");
        results = conflicts.Resolve(std::move(results), host.GetBreaker());
        measure("conflicts");
        items = evaluator.Evaluate(results, path, host.GetBreaker()).size();
        measure("items");
    }
    seconds.erase("between");
    // The flag kAvgIterations divides by the iterations on top of the division by elements: 0.5 s
    // over 5 iterations with 10,000 elements comes out as 10 microseconds.
    for (const auto& [stage, time] : seconds)
        state.counters[stage + "/element"] = benchmark::Counter(time / static_cast<double>(state.range(0)),
                                                                benchmark::Counter::kAvgIterations);
    // The count of the last iteration stands for all, as each works on the same path.
    state.counters["made"] = static_cast<double>(items);
}
BENCHMARK(RecognizeARoute)->ArgName("elements")->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

}  // namespace
