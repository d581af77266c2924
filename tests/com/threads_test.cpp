/*
 * Checks what a second thread may do with a router while the first one searches or is being told
 * of an error. The tests get into the middle of a search through a Sink whose callback starts a
 * thread and joins it, so the overlap does not depend on luck. Changes and further searches from
 * there must fail with a message, while settings and results found earlier must stay readable.
 * Messages come from DeveloperLines or from a callback set with platform::SetDebugSink, which
 * reaches the router through a global. The last test lets several threads read one finished route
 * together.
 */
#include <chrono>
#include <functional>
#include <future>
#include <latch>
#include <thread>

#include "com/com_route.h"
#include "network/writer/directions_tables.h"
#include "platform/debug_output.h"
#include "support/developer_lines.h"

namespace {

/// Hosts with a window beside a worker, and those who forget that a router is for one thread at a time.
class Threads : public ComRoute {
protected:
    // Solves for one flag and a single limit of 1000, so that a test holds a result found before
    // its own search begins.
    ComPtr<IKTDTDump> FindReachedStreets() {
        const ComPtr<IKTDTInput> question = library_.Create<ktclass::KTDTInput>();
        question->put_Origin(PutFlag(1.5, 0).Get());
        question->put_LimitCount(1);
        question->put_Limit(0, 1000);
        ComPtr<IKTDTOutput> area;
        EXPECT_EQ(router_.Query<IKTDTRouter>()->SolveDriveTime(question.Get(), nullptr, area.Put()), S_OK);
        ComPtr<IKTDTDump> streets;
        EXPECT_EQ(area->get_Dump(0, streets.Put()), S_OK);
        return streets;
    }

    // The table and its entry in city.rs have to be in place before Open loads the network.
    void OpenWithSpeeds() {
        writer::Table speeds;
        speeds.SetBlocks(1, 1);
        speeds.AddTexts("name", {"Highways"});
        speeds.AddTexts("query", {"CLASS = 0"});
        speeds.AddIntegers("speed", {100}, 0);
        writer::WriteTableFile(folder_.Native() / "speeds.tgx", speeds);
        writer::InsertText(folder_.Native() / "city.rs", "</net:Sources>",
                           R"(<net:Tables><tgx:TableDef id="Speeds" href="speeds.tgx"/></net:Tables>)");
        Open("city.rs");
    }
};

TEST_F(Threads, AreToldThatEachNeedsARouter) {
    DeveloperLines lines;
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    // Both calls must get the same answer, and a refused Solve must leave the route empty.
    const auto callAll = [&](HRESULT answer) {
        ComPtr<IKTDirections> route;
        EXPECT_EQ(router_->Solve(stops.Get(), nullptr, route.Put()), answer);
        EXPECT_EQ(bool{route}, answer == S_OK);
        EXPECT_EQ(router_->put_Impedance(u"Length"), answer);
    };
    // Only the first call of the sink starts the thread. Otherwise the number of messages would
    // depend on how often a search calls its sink.
    bool isAsked = false;
    Sink sink(kNever, [&] {
        if (!std::exchange(isAsked, true)) std::thread(callAll, E_FAIL).join();
    });
    EXPECT_TRUE(Solve(stops, &sink));
    const std::string told = "Two threads use one router. Each needs its own\n";
    // One line for each of the two refused calls in callAll.
    EXPECT_EQ(lines.TakeErrors(), told + told);
    // One after the other, they may share it.
    std::thread(callAll, S_OK).join();
    EXPECT_EQ(lines.TakeErrors(), "");
}

TEST_F(Threads, MayReadWhatIsSetAndFoundDuringASearch) {
    OpenWithSpeeds();
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    const ComPtr<IKTDTDump> streets = FindReachedStreets();
    const auto setup = router_.Query<IKTRouterSetup>();

    DeveloperLines lines;
    int searchesRead = 0;
    // Runs on a new thread at each call of the sink. The join puts the increments of searchesRead
    // in order, so a plain int is enough.
    const auto readAll = [&] {
        Bstr impedance;
        EXPECT_EQ(router_->get_Impedance(impedance.Put()), S_OK);
        EXPECT_EQ(impedance.View(), u"Time");
        int32_t count = 0;
        EXPECT_EQ(setup->get_RestrictionCount(&count), S_OK);
        EXPECT_GT(count, 0);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTRestriction> restriction;
            EXPECT_EQ(setup->get_Restriction(i, restriction.Put()), S_OK);
        }
        ComPtr<IKTSpeedGroups> groups;
        EXPECT_EQ(router_->get_SpeedGroups(groups.Put()), S_OK);
        ComPtr<IKTSpeedGroup> group;
        EXPECT_EQ(groups->get_Item(0, group.Put()), S_OK);
        Bstr name;
        EXPECT_EQ(group->get_Name(name.Put()), S_OK);
        EXPECT_EQ(name.View(), u"Highways");
        Bstr query;
        EXPECT_EQ(group->get_Query(query.Put()), S_OK);
        EXPECT_EQ(query.View(), u"CLASS = 0");
        EXPECT_EQ(streets->get_Count(&count), S_OK);
        EXPECT_GT(count, 0);
        for (int32_t i = 0; i < count; ++i) {
            ComPtr<IKTPointsCollection> street;
            EXPECT_EQ(streets->get_Item(i, street.Put()), S_OK);
        }
        ++searchesRead;
    };
    Sink sink(kNever, [&] { std::thread(readAll).join(); });
    EXPECT_TRUE(Solve(stops, &sink));
    // Without this the test would also pass if the sink were never called.
    EXPECT_GT(searchesRead, 0);
    EXPECT_EQ(lines.TakeErrors(), "");
}

// Global because the callbacks given to SetDebugSink capture nothing. It holds no reference, so it
// is valid only while the router_ of the running test lives, and each test that uses it sets it
// anew.
IKTRouter* sharedRouter = nullptr;
// Kept outside the callback, since the destructor of a future from std::async waits for its
// thread. A local one would block the callback for good if the reader had to wait for the
// callback's end.
std::future<std::u16string> otherReader;

// As where a message box needs the thread of a window, which shows settings at that moment.
TEST_F(Threads, MayReadSettingsWhileAnotherOneHearsOfAnError) {
    sharedRouter = router_.Get();
    const ComPtr<IKTRestriction> restriction = library_.Create<ktclass::Restriction>();
    restriction->put_Attribute(FindAttribute(*router_, u"Length").Get());
    const std::function<HRESULT()> refused[] = {
        [&] { return router_->put_Impedance(u"Scenery"); },
        [&] { return router_.Query<IKTRouterSetup>()->AddRestriction(restriction.Get()); }};
    for (const auto& change : refused) {
        platform::SetDebugSink([](std::u16string_view) {
            otherReader = std::async(std::launch::async, [] {
                Bstr impedance;
                sharedRouter->get_Impedance(impedance.Put());
                return std::u16string(impedance.View());
            });
            // If the router held a lock while it sends the message, the reader could not finish
            // before this callback returns. The time limit turns such a deadlock into a failed
            // test.
            EXPECT_EQ(otherReader.wait_for(std::chrono::seconds(10)), std::future_status::ready);
        });
        EXPECT_EQ(change(), E_FAIL);
        platform::SetDebugSink(nullptr);
        // get() empties the future, so in the second round a valid one proves that the second
        // change was told as well.
        ASSERT_TRUE(otherReader.valid());
        EXPECT_EQ(otherReader.get(), u"Time");
    }
}

int linesTold = 0;

// The callback calls the router again from within the message. A count of 2 means that each of the
// two outer calls sends one message, and that the call made inside it fails without another.
TEST_F(Threads, MayAskTheRouterBesideEachMessage) {
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    sharedRouter = router_.Get();
    linesTold = 0;
    const auto callTwice = [] {
        platform::SetDebugSink([](std::u16string_view) {
            // Ends the recursion if each message did lead to the next, so that the test fails on
            // the count and not by running out of stack.
            if (++linesTold > 100) return;
            EXPECT_EQ(sharedRouter->put_Impedance(u"Length"), E_FAIL);
        });
        EXPECT_EQ(sharedRouter->put_Impedance(u"Length"), E_FAIL);
        EXPECT_EQ(sharedRouter->put_Impedance(u"Length"), E_FAIL);
        platform::SetDebugSink(nullptr);
    };
    bool isAsked = false;
    Sink sink(kNever, [&] {
        if (!std::exchange(isAsked, true)) std::thread(callTwice).join();
    });
    EXPECT_TRUE(Solve(stops, &sink));
    EXPECT_EQ(linesTold, 2);
}

TEST_F(Threads, MayReadOneRouteAtOnce) {
    const ComPtr<IKTDirections> route = Solve(MakeStops({{1.5, 0}, {0.5, 2}}));
    int32_t count = 0;
    route->get_Count(&count);
    constexpr size_t kReaders = 8;
    std::vector<IKTPointsCollection*> shapes[kReaders];
    std::vector<std::thread> readers;
    // Holds the readers back until all eight have started, so that they ask for the first shapes
    // at nearly the same time.
    std::latch start(kReaders);
    for (std::vector<IKTPointsCollection*>& found : shapes)
        readers.emplace_back([&] {
            start.arrive_and_wait();
            for (int repeat = 0; repeat < 1000; ++repeat)
                for (int32_t i = 0; i < count; ++i) {
                    ComPtr<IKTDirItem> item;
                    route->get_Item(i, item.Put());
                    ComPtr<IKTPointsCollection> shape;
                    item->get_Shape(shape.Put());
                    // Each thread writes to its own vector. The pointers are only compared later,
                    // not followed, as the ComPtr that held the shape is gone by then.
                    if (repeat == 0) found.push_back(shape.Get());
                }
        });
    for (std::thread& reader : readers)
        reader.join();
    // Empty lists would equal each other and prove nothing about the shapes being the same objects
    // for each reader.
    EXPECT_FALSE(shapes[0].empty());
    for (const std::vector<IKTPointsCollection*>& found : shapes)
        EXPECT_EQ(found, shapes[0]);
}

}  // namespace
