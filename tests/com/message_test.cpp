/*
 * Checks the texts that the routing component leaves for developers when a call fails, next to the
 * results of the calls. Each test starts from the dataset and router of its base, makes one
 * mistake at a time and compares everything written since the last look. So a mistake has to be
 * followed by Take before the next one, and a call that should succeed must add no line.
 */
#include <unistd.h>

#include "com/com_route.h"
#include "framework/util/at_end.h"
#include "support/developer_lines.h"

namespace {

/// What the component tells developers of errors.
class Messages : public ComRoute {
protected:
    // Taking also empties, so each comparison covers only what came after the one before.
    std::string Take() { return lines_.TakeErrors(); }

private:
    DeveloperLines lines_;
};

// One collection goes through all the states. It holds the stops themselves and not copies, so a
// flag set after Add counts in the next search. Messages count stops from 1, while get_Item counts
// from 0.
TEST_F(Messages, SayWhatIsWrongWithARoute) {
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}});
    EXPECT_FALSE(Solve(stops));
    EXPECT_EQ(Take(), "A route needs two stops or more\n");
    const ComPtr<IKTStop> stop = library_.Create<ktclass::Stop>();
    stops->Add(stop.Get());
    EXPECT_FALSE(Solve(stops));
    EXPECT_EQ(Take(), "Stop 2: There is no flag\n");
    const ComPtr<IKTFlag> flag = PutFlag(0.5, 2);
    stop->put_Flag(flag.Get());
    EXPECT_TRUE(Solve(stops));
    flag->put_EdgeID(99);
    EXPECT_FALSE(Solve(stops));
    EXPECT_EQ(Take(), "Stop 2: It lies on no street of this network\n");
    // The flag still has the unknown street 99. That the missing point is reported instead shows
    // that it is looked at first.
    flag->put_Point(nullptr);
    EXPECT_FALSE(Solve(stops));
    EXPECT_EQ(Take(), "Stop 2: There is no point\n");
}

TEST_F(Messages, SayThatThereAreTooManyStops) {
    const ComPtr<IKTStopsCollection> stops = MakeStops({{0.5, 2}});
    ComPtr<IKTStop> stop;
    stops->get_Item(0, stop.Put());
    // With the stop from MakeStops this makes 65538, one more than allowed. The same stop is added
    // again and again.
    for (int count = 1; count <= 65537; ++count)
        stops->Add(stop.Get());
    EXPECT_FALSE(Solve(stops));
    EXPECT_EQ(Take(), "A route has no more than 65537 stops\n");
    ComPtr<IKTStopsCollection> ordered;
    // Here the call succeeds formally, and only the empty result shows that no order was found.
    EXPECT_EQ(router_->OptimizeStops(stops.Get(), ordered.Put()), S_OK);
    EXPECT_FALSE(ordered);
    EXPECT_EQ(Take(), "There are too many stops to put them in order\n");
}

TEST_F(Messages, SayWhatANetworkLacks) {
    EXPECT_EQ(router_->put_Impedance(u"Tmie"), E_FAIL);
    EXPECT_EQ(Take(), "Tmie: The network has no such cost\n");
    ComPtr<IKTNetAttributesAccess> access;
    router_->get_NetAttributesAccess(access.Put());
    VARIANT value{};
    EXPECT_EQ(access->AttributeValue(u"Tmie", 0, &value), E_FAIL);
    EXPECT_EQ(Take(), "Tmie: There is no such attribute\n");
    // The name is right this time, so that the number of the street is what fails.
    EXPECT_EQ(access->AttributeValue(u"Time", 99, &value), E_FAIL);
    EXPECT_EQ(Take(), "There is no street of this number\n");

    ComPtr<IKTNetAttributesCollection> attributes;
    router_->get_NetAttributes(attributes.Put());
    ComPtr<IKTNetAttribute> length;
    // The first attribute is the length, a cost and not a restriction. The restriction object
    // accepts it, and only the router refuses it.
    attributes->get_Item(0, length.Put());
    const ComPtr<IKTRestriction> restriction = library_.Create<ktclass::Restriction>();
    restriction->put_Attribute(length.Get());
    EXPECT_EQ(router_.Query<IKTRouterSetup>()->AddRestriction(restriction.Get()), E_FAIL);
    EXPECT_EQ(Take(), "Length: The network has no such restriction, or it needs a value\n");
}

TEST_F(Messages, SayThatSecondsAreNoDate) {
    const ComPtr<IKTStopsCollection> stops = MakeStops({{1.5, 0}, {0.5, 2}});
    ComPtr<IKTTripPlanSettings> trip;
    router_->get_TripPlanSettings(trip.Put());
    // As a count of days this would lie almost five million years ahead. Nothing is said while the
    // trip plan is off. Once it is on, the route is still found, but without times.
    trip->put_StartTime(1'800'000'000);
    EXPECT_TRUE(Solve(stops));
    EXPECT_EQ(Take(), "");
    trip->put_Enabled(VARIANT_TRUE);
    EXPECT_TRUE(Solve(stops));
    EXPECT_EQ(
        Take(),
        "StartTime: This is no date, so the trip has no times. Dates count days since 30 December 1899\n");
}

TEST_F(Messages, SayWhichPathIsEmpty) {
    const ComPtr<IKTRouterFactory> factory = library_.Create<ktclass::RouterFactory>();
    // The network's path is a good one, so the complaint can only concern the configuration.
    const std::u16string network = folder_.Path("city.rs");
    EXPECT_EQ(factory->CreateRouterWithConfiguration(network.c_str(), u"", router_.Put()), E_FAIL);
    EXPECT_EQ(Take(), "Configuration: The path is empty\n");
    EXPECT_EQ(factory->CreateRouter(u"", router_.Put()), E_FAIL);
    EXPECT_EQ(Take(), "Network: The path is empty\n");
}

TEST_F(Messages, NameFilesAsThisSystemDoes) {
    // A doubled slash, a drive letter and backslashes all end up as the same path in the message.
    for (const char16_t* path : {u"/data/missing.rs", u"//data/missing.rs", u"C:\\data\\missing.rs"}) {
        EXPECT_EQ(library_.Create<ktclass::RouterFactory>()->CreateRouter(path, router_.Put()), E_FAIL);
        EXPECT_EQ(Take(), "/data/missing.rs: There is no such file\n");
    }
}

TEST_F(Messages, NameThePartOfADatasetThatIsWrong) {
    std::string descriptor = folder_.Read("city.rs");
    const size_t table = descriptor.find("<tgx:TableDef");
    // This cuts from the first table to the closing tag and leaves the element there, but empty.
    folder_.Write("empty.rs", descriptor.erase(table, descriptor.find("</net:Sources>") - table));
    folder_.Write("old.rni", "[General]\r\nLevelsNum=1\r\nFieldsDesc=x.ini\r\nProjectionDesc=old.mpa\r\n");
    folder_.Write("old.mpa", "damaged");
    for (const auto& [network, message] :
         {std::pair("empty.rs", "empty.rs <net:Sources>: This is missing or not as it should be\n"),
          {"old.rni", "old.mpa: This is damaged\n"}}) {
        library_.Create<ktclass::RouterFactory>()->CreateRouter(folder_.Path(network).c_str(), router_.Put());
        // The slash only joins the folder to the message, which begins with the name of the file.
        EXPECT_EQ(Take(), (folder_.Native() / message).string());
    }
}

// Nothing is forbidden to root, so the test becomes another user then.
TEST_F(Messages, TellForbiddenFoldersFromMissingFiles) {
    namespace fs = std::filesystem;
    const fs::path closed = folder_.Native() / "lost+found";
    folder_.Write("lost+found/streets.tgx", folder_.Read("streets.tgx"));
    std::string descriptor = folder_.Read("city.rs");
    // A replaced length of 0 makes this an insertion, so the descriptor points into the folder
    // that is closed below.
    descriptor.replace(descriptor.find("streets.tgx"), 0, "lost+found/");
    folder_.Write("elsewhere.rs", descriptor);
    folder_.Write("elsewhere.xml", folder_.Read("city.xml"));
    // The folder around has to be open to the other user, or every path would fail and not only
    // those into the closed one. All files are written before this, as nothing can be added to the
    // closed folder afterwards.
    fs::permissions(folder_.Native(), fs::perms::all);
    fs::permissions(closed, fs::perms::none);
    constexpr uid_t kNobody = 65534;
    const uid_t user = geteuid();
    // The saved user ID stays 0, which is what lets the process become root again at the end.
    if (user == 0 && setresuid(kNobody, kNobody, 0) != 0) GTEST_SKIP() << "root has to stay root here";
    // The user comes first, as only the owner or root may change permissions. Without them an
    // ordinary user could not clear the closed folder away.
    const CAtEnd end([&] {
        EXPECT_EQ(setresuid(user, user, user), 0);
        fs::permissions(closed, fs::perms::all);
    });
    // access checks for the real user ID, which is why that was changed above along with the
    // effective one.
    if (access(folder_.Native().c_str(), X_OK) != 0) GTEST_SKIP() << "temporary folders are closed to others";
    const std::string complaint =
        ": This is no file, or there is no permission to read it or enter its folder\n";
    // There is no city.rs in the closed folder, but who may not enter it cannot know that, so the
    // complaint is of permission. The last case shows that the other user can open what is not
    // closed.
    for (const auto& [network, message] :
         {std::pair("lost+found/city.rs", (closed / "city.rs").string() + complaint),
          {"elsewhere.rs", (closed / "streets.tgx").string() + complaint},
          {"city.rs", std::string()}}) {
        library_.Create<ktclass::RouterFactory>()->CreateRouter(folder_.Path(network).c_str(), router_.Put());
        EXPECT_EQ(Take(), message) << network;
    }
}

}  // namespace
