/*
 * Checks the small objects that a host fills before it asks for a route: an envelope, a list of
 * points, stops with their flags, and the settings of a trip. Values go in through the put
 * methods, and come back through the getters or as the plain structures that ReadStops and ApplyTo
 * fill for the engine. Where something is refused, the tests also look at what the object holds
 * afterwards.
 */
#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "com/places/envelope.h"
#include "com/places/stop.h"
#include "com/router/trip_plan_settings.h"
#include "support/print_point.h"

namespace com {
namespace {

/// What getters of one object answer.
template <class Object, class... Values>
std::vector<double> Read(Object& object, HRESULT (Object::*... getters)(Values*)) {
    // The getters may differ in their type of value, so the lambda deduces it for each, and the
    // cast brings them together as double. VARIANT_TRUE becomes -1 that way.
    const auto read = [&]<class Value>(HRESULT (Object::*getter)(Value*)) {
        Value value{};
        EXPECT_EQ((object.*getter)(&value), S_OK);
        return static_cast<double>(value);
    };
    // Braces evaluate from left to right, so the answers stand in the order of the getters.
    return {read(getters)...};
}

TEST(Envelope, KeepsItsSides) {
    const ComPtr<Envelope> envelope = Make<Envelope>(SGeoExtent{});
    envelope->put_Left(5);
    envelope->put_Top(8);
    envelope->put_Right(7);
    envelope->put_Bottom(6);
    using I = IKTRouterEnvelope;
    EXPECT_EQ(Read<I>(*envelope, &I::get_Left, &I::get_Top, &I::get_Right, &I::get_Bottom),
              (std::vector<double>{5, 8, 7, 6}));
}

TEST(ObjectList, KeepsTheOrderOfHosts) {
    const ComPtr<PointsCollection> points = Make<PointsCollection>();
    const ComPtr<Point> a = Make<Point>(SGeoPoint{1, 2});
    const ComPtr<Point> b = Make<Point>(SGeoPoint{3, 4});
    EXPECT_EQ(points->Add(a.Get()), S_OK);
    EXPECT_EQ(points->Insert(0, b.Get()), S_OK);
    // The list is b, a here. An index equal to the count appends, so 2 is accepted, while 4 is
    // refused once there are three.
    EXPECT_EQ(points->Insert(2, a.Get()), S_OK);
    EXPECT_EQ(points->Insert(4, a.Get()), E_FAIL);
    EXPECT_EQ(points->Insert(-1, a.Get()), E_FAIL);
    // Both arguments are wrong; E_POINTER shows that the missing object counts before the index.
    EXPECT_EQ(points->Insert(9, nullptr), E_POINTER);
    EXPECT_EQ(points->Remove(3), E_FAIL);
    EXPECT_EQ(points->Remove(1), S_OK);
    int32_t count = 0;
    EXPECT_EQ(points->get_Count(&count), S_OK);
    EXPECT_EQ(count, 2);
    ComPtr<IKTRouterPoint> found;
    EXPECT_EQ(points->get_Item(0, found.Put()), S_OK);
    EXPECT_EQ(found.Get(), b.Get());
    for (const int32_t index : {-1, 2}) {
        // This starts with an address, so that the test can see a failing call clear it. It is a
        // plain pointer and owns nothing.
        IKTRouterPoint* none = b.Get();
        EXPECT_EQ(points->get_Item(index, &none), E_FAIL);
        EXPECT_EQ(none, nullptr);
    }
}

TEST(Stop, KeepsWhatTheEngineNeeds) {
    const ComPtr<Flag> flag = Make<Flag>(CRtFlag{});
    flag->put_EdgeID(7);
    flag->put_Position(25);
    // The reference from Make ends with this line, so the flag has to keep what it needs of the
    // point.
    flag->put_Point(Make<Point>(SGeoPoint{1, 2}).Get());
    const ComPtr<Stop> stop = Make<Stop>();
    stop->put_Flag(flag.Get());
    stop->put_ID(3);
    stop->put_Name(u"Depot");
    stop->put_StayTime(5);
    stop->put_UseFlagSide(VARIANT_TRUE);
    stop->put_StopValue(0.5);
    const ComPtr<StopsCollection> stops = Make<StopsCollection>();
    stops->Add(stop.Get());
    const CRtStop read = ReadStops(*stops).at(0);
    EXPECT_EQ(read.flag->record, 7u);
    EXPECT_EQ(read.flag->percent, 25);
    EXPECT_EQ(read.flag->point, (SGeoPoint{1, 2}));
    EXPECT_EQ(read.id, 3u);
    EXPECT_EQ(read.name, u"Depot");
    EXPECT_EQ(read.secondsThere, 300);
    EXPECT_TRUE(read.keepsSide);
    EXPECT_EQ(read.milesStraightAhead, 0.5);

    // The stop refers to the flag itself: a side that is put after Add shows at the next
    // ReadStops.
    for (const auto& [shown, side] : {std::pair(ktSideLeft, StreetSide::left),
                                      {ktSideRight, StreetSide::right},
                                      {ktSideUnknown, StreetSide::unknown}}) {
        flag->put_Side(shown);
        EXPECT_EQ(ReadStops(*stops).at(0).flag->side, side);
    }
    // A negative stay counts as none, and a null name as an empty one.
    stop->put_StayTime(-5);
    stop->put_Name(nullptr);
    EXPECT_EQ(ReadStops(*stops).at(0).secondsThere, 0);
    EXPECT_EQ(ReadStops(*stops).at(0).name, u"");

    // A stop without a flag makes the reading of the whole list fail, though the one before it
    // could be read.
    stops->Add(Make<Stop>().Get());
    EXPECT_THROW(ReadStops(*stops), std::exception);
}

TEST(Stop, RefusesWhatIsNoLength) {
    const ComPtr<Stop> stop = Make<Stop>();
    EXPECT_EQ(stop->put_StopValue(0.5), S_OK);
    // What is refused must leave the 0.5 in place, as the getter shows below. 0 is a length like
    // others.
    EXPECT_EQ(stop->put_StopValue(-1), E_INVALIDARG);
    EXPECT_EQ(stop->put_StopValue(std::numeric_limits<double>::quiet_NaN()), E_INVALIDARG);
    EXPECT_EQ(stop->put_StopValue(std::numeric_limits<double>::infinity()), E_INVALIDARG);
    double miles = 0;
    stop->get_StopValue(&miles);
    EXPECT_EQ(miles, 0.5);
    EXPECT_EQ(stop->put_StopValue(0), S_OK);
}

TEST(Stop, IsAPartOfAnOuterObject) {
    // Any object can stand for the outer one here.
    const ComPtr<IKTRouterPoint> outer = Make<Point>().Get();
    // JoinOuter returns the stop's own IUnknown, whose count is separate from that of the outer
    // object and starts at 0, hence the AddRef.
    IUnknown& part = (new Stop)->JoinOuter(*outer);
    part.AddRef();
    void* found = nullptr;
    ASSERT_EQ(part.QueryInterface(IKTStop::iid, &found), S_OK);
    IKTStop* const stop = static_cast<IKTStop*>(found);
    // The other interfaces of a part hand their queries to the outer object. That is a Point here,
    // so it does not know IKTStop, though the part has just answered for it, but it knows
    // IKTRouterPoint.
    EXPECT_EQ(stop->QueryInterface(IKTStop::iid, &found), E_NOINTERFACE);
    EXPECT_EQ(stop->QueryInterface(IKTRouterPoint::iid, &found), S_OK);
    static_cast<IKTRouterPoint*>(found)->Release();
    stop->Release();
    EXPECT_EQ(part.Release(), 0u);
}

TEST(TripPlanSettings, KeepsEverySecondOfADay) {
    const ComPtr<TripPlanSettings> settings = Make<TripPlanSettings>();
    for (int second = 0; second < 86400; ++second) {
        settings->put_DayStartTime(45000 + second / 86400.0);
        DATE time = 0;
        settings->get_DayStartTime(&time);
        // The date is dropped, so second 0 gives 0 and not 45000. Near 45000 neighbouring doubles
        // lie 2^-37 of a day apart, about 0.6 microseconds, so rounding needs a tolerance such as
        // this one microsecond.
        ASSERT_NEAR(time * 86400, second, 1e-6);
    }
}

TEST(TripPlanSettings, ReachTheRouter) {
    const ComPtr<TripPlanSettings> settings = Make<TripPlanSettings>();
    const auto show = [&] {
        using I = IKTTripPlanSettings;
        return Read<I>(*settings, &I::get_Enabled, &I::get_DayStartTime, &I::get_DayEndTime,
                       &I::get_MinRemainingTime, &I::get_UseRests, &I::get_FirstRestSpan,
                       &I::get_SecondRestSpan);
    };
    EXPECT_EQ(show(), (std::vector<double>{VARIANT_FALSE, 9.0 / 24, 17.0 / 24, 0, VARIANT_FALSE, 15, 4}));
    DATE start = 0;
    settings->get_StartTime(&start);
    EXPECT_EQ(start - std::floor(start), 9.0 / 24);
    // These fields are filled beforehand, to show that disabled settings clear what a plan held.
    STripPlanSettings plan{.finishAllowance = 1, .windows = {{0, 1}}};
    settings->ApplyTo(plan);
    EXPECT_FALSE(settings->GetStart());
    EXPECT_TRUE(plan.windows.empty());
    EXPECT_EQ(plan.finishAllowance, 0);
    EXPECT_FALSE(plan.hasBreaks);
    // The default of 4 arrives as 1/6 of a day, which is four hours, while 120 below arrives as
    // 120 minutes.
    EXPECT_EQ(plan.drivingSpan, 1.0 / 6);

    settings->put_Enabled(VARIANT_TRUE);
    settings->put_DayStartTime(0.25);
    settings->put_DayEndTime(0.75);
    settings->put_MinRemainingTime(10);
    settings->put_FirstRestSpan(20);
    settings->put_SecondRestSpan(120);
    settings->put_StartTime(45000.25);
    EXPECT_EQ(show(), (std::vector<double>{VARIANT_TRUE, 0.25, 0.75, 10, VARIANT_FALSE, 20, 120}));
    settings->get_StartTime(&start);
    EXPECT_EQ(start, 45000.25);
    settings->ApplyTo(plan);
    EXPECT_FALSE(plan.hasBreaks);
    settings->put_UseRests(VARIANT_TRUE);
    settings->ApplyTo(plan);
    EXPECT_EQ(settings->GetStart(), 45000.25);
    ASSERT_EQ(plan.windows.size(), 1u);
    EXPECT_EQ(plan.windows[0].from, 0.25);
    EXPECT_EQ(plan.windows[0].to, 0.75);
    EXPECT_EQ(plan.finishAllowance, 10.0 / 1440);
    EXPECT_TRUE(plan.hasBreaks);
    EXPECT_EQ(plan.breakLength, 20.0 / 1440);
    EXPECT_EQ(plan.drivingSpan, 120.0 / 1440);
    // In a negative DATE the fraction still counts forward from midnight, so -1.25 is day -1 and a
    // quarter: -1 + 0.25 = -0.75 on an even scale.
    settings->put_StartTime(-1.25);  // 29 December 1899, 6:00
    EXPECT_EQ(settings->GetStart(), -0.75);

    // Adding a day to such numbers changes nothing, or leads out of the calendar.
    constexpr double kInfinity = std::numeric_limits<double>::infinity();
    // Doubles near 1e17 lie 16 apart, infinity minus infinity is not a number, and 2958466 is the
    // first day of the year 10000.
    for (const DATE time : {1e300, -1e17, kInfinity, -kInfinity, kInfinity - kInfinity, 2958466.0}) {
        settings->put_StartTime(time);
        EXPECT_FALSE(settings->GetStart()) << time;
    }
}

}  // namespace
}  // namespace com
