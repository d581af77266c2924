#pragma once

#include "platform/com.h"

// The objects of the routing component as hosts see them. A host begins with
//
//     const ComLibrary library("libktrouter.so");    // com/host/library.h
//     ComPtr<IKTRouter> router;
//     library.Create<ktclass::RouterFactory>()->CreateRouter(u"/data/city.rs", router.Put());
//
// Getters hand out a reference or a text that the caller releases; texts that are passed in stay the
// caller's. Indexes count from 0. E_POINTER is the answer to null where a value or an object is needed,
// unless a comment below says otherwise. Which failure a wrong index or number gets differs between methods:
// compare with S_OK only.
//
// Any thread may read at any time what a search has found and what a host has set, and may set the U-turn
// policy, the search distance and the trip plan for what follows. But one thread at a time may search in a
// router, make flags, ask for an AttributeValue and change other settings: others get E_FAIL meanwhile.
// Threads that take turns get no error, but their routes follow each other's settings. While a thread fills
// an object that the host has made, such as a list of stops, no other may use it.
//
// Methods stand in the order of their tables, and hosts call them by their places there. So an interface
// never changes: new methods go into a successor with an id of its own, which names the old one as its Base,
// as IKTRouterSetup2 does.
//
// Lines on the standard error stream that begin with `ERROR: ` tell what went wrong. A host that calls
// SetDebugSink of platform/debug_output.h gets them instead.

// Numbers that methods take and give.

enum KTSide : int32_t { ktSideLeft = 1, ktSideRight = 2, ktSideUnknown = 3 };
enum KTUTurnPolicy : int32_t { ktUTurnsNever = 1, ktUTurnsAlways = 2, ktUTurnsAtDeadEnds = 3 };
enum KTLengthUnit : int32_t { ktMiles = 1, ktKilometers = 2, ktMeters = 3, ktFeet = 4, ktYards = 5 };
enum KTRestrictionType : int32_t {
    ktProhibit = 1,
    /// Such roads are used only where nothing else leads on, as from a stop that lies on one. Where no way
    /// leads around one, the route may use more of them than it must: who starts on a motorway may be led
    /// along it to the end. A road preference of 0 helps there.
    ktAvoid = 2,
};
enum KTAttributeType : int32_t {
    ktCost = 1,
    ktDescriptor = 2,
    ktRestriction = 3,
    ktMinAllowed = 4,
    ktMaxAllowed = 5,
};
enum KTItemType : int32_t {
    ktManeuver = 1,  // 2 and 3 are kept for items that directions do not have so far
    ktDayEnd = 4,
    ktDayHeader = 5,
    ktRest = 6,
    ktDeparture = 7,
    ktArrival = 8,
};
enum KTCompassSector : int32_t {
    ktNorthEast = 1,
    ktEast = 2,
    ktSouthEast = 3,
    ktSouth = 4,
    ktSouthWest = 5,
    ktWest = 6,
    ktNorthWest = 7,
    ktNorth = 8,
};

// Interfaces have no destructor: their objects delete themselves.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wnon-virtual-dtor"

/// A place in the coordinates of the network.
struct IKTRouterPoint : IDispatch {
    static constexpr GUID iid = "F8B65FED-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_X(double* value) = 0;
    virtual HRESULT put_X(double value) = 0;
    virtual HRESULT get_Y(double* value) = 0;
    virtual HRESULT put_Y(double value) = 0;
};

/// A rectangle of places.
struct IKTRouterEnvelope : IDispatch {
    static constexpr GUID iid = "F8B65FF0-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Top(double* value) = 0;  ///< the greatest y
    virtual HRESULT put_Top(double value) = 0;
    virtual HRESULT get_Bottom(double* value) = 0;
    virtual HRESULT put_Bottom(double value) = 0;
    virtual HRESULT get_Left(double* value) = 0;
    virtual HRESULT put_Left(double value) = 0;
    virtual HRESULT get_Right(double* value) = 0;
    virtual HRESULT put_Right(double value) = 0;
};

/// Where lines or areas pass the 180th meridian, longitudes go on beyond it: 179.9, 180.1. Flags may be put
/// at such points, too.
struct IKTPointsCollection : IDispatch {
    static constexpr GUID iid = "F8B65FF3-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Count(int32_t* count) = 0;
    virtual HRESULT get_Item(int32_t index, IKTRouterPoint** item) = 0;
    virtual HRESULT Add(IKTRouterPoint* item) = 0;
    virtual HRESULT Insert(int32_t index, IKTRouterPoint* item) = 0;
    virtual HRESULT Remove(int32_t index) = 0;
    virtual HRESULT Clear() = 0;
};

/// A value that the streets of a network have.
struct IKTNetAttribute : IDispatch {
    static constexpr GUID iid = "F8B65FF6-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Name(BSTR* name) = 0;
    virtual HRESULT get_Category(int32_t* category) = 0;   ///< always 2
    virtual HRESULT get_AttributeType(int32_t* type) = 0;  ///< a KTAttributeType
};

struct IKTNetAttribute2 : IKTNetAttribute {
    static constexpr GUID iid = "B1A5376C-DFDF-48DD-A472-076808C0C73E"_guid;
    using Base = IKTNetAttribute;
};

struct IKTNetAttributesCollection : IDispatch {
    static constexpr GUID iid = "F8B65FF9-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Count(int32_t* count) = 0;
    virtual HRESULT get_Item(int32_t index, IKTNetAttribute** attribute) = 0;
};

/// A place that no route may pass. It lies on the nearest street; at a junction, the others stay open. No
/// route begins or ends exactly there either: Remove the barrier of an accident to find the way there. Nobody
/// turns round at a barrier, so there may be no route to a stop on its street that has UseFlagSide set.
struct IKTNetBarrier : IDispatch {
    static constexpr GUID iid = "F8B65FFC-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_ID(int32_t* value) = 0;
    virtual HRESULT put_ID(int32_t value) = 0;
    virtual HRESULT get_Point(IKTRouterPoint** value) = 0;
    virtual HRESULT put_Point(IKTRouterPoint* value) = 0;
};

struct IKTNetBarriersCollection : IDispatch {
    static constexpr GUID iid = "F8B65FFF-5850-11D7-B321-008048DB11DE"_guid;
    /// E_FAIL when no street lies within 250 m. Later changes to the object do not move the barrier.
    virtual HRESULT Add(IKTNetBarrier* barrier) = 0;
    /// Opens all that have the id. It is 0 until a host sets another.
    virtual HRESULT Remove(int32_t id) = 0;
    virtual HRESULT Clear() = 0;
};

/// How much drivers like fast roads, from 0 to 100; 50 until a host sets it. The only index is 1. It has no
/// effect on routes by Length, and none where an .rs file does not tell which roads are highways or an .rni
/// file names no PrefTable.
struct IKTRoadPreferences : IDispatch {
    static constexpr GUID iid = "F8B66002-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Preference(int32_t index, int16_t* percent) = 0;
    /// Other numbers are taken too, but then there are no routes by travel time.
    virtual HRESULT put_Preference(int32_t index, int16_t percent) = 0;
};

/// Roads on which everybody drives at the same speed.
struct IKTSpeedGroup : IDispatch {
    static constexpr GUID iid = "F8B66005-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Speed(float* value) = 0;  ///< as the dataset counts it
    /// Without effect where the dataset stores travel times. To close roads, add a restriction: at a speed of
    /// 0, routes may still use them and take centuries.
    virtual HRESULT put_Speed(float value) = 0;
    virtual HRESULT get_Name(BSTR* name) = 0;
    virtual HRESULT get_Query(BSTR* query) = 0;
};

struct IKTSpeedGroup2 : IKTSpeedGroup {
    static constexpr GUID iid = "1E436C24-CF57-4ACA-BBD3-FFDDB1151FA7"_guid;
    using Base = IKTSpeedGroup;
};

/// None where an .rs file names no table "Speeds", as in the sample.
struct IKTSpeedGroups : IDispatch {
    static constexpr GUID iid = "F8B66008-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Count(int32_t* count) = 0;
    virtual HRESULT get_Item(int32_t index, IKTSpeedGroup** group) = 0;
};

/// When the driver works. Read by every solve, but without effect until it is Enabled. Only then do jams
/// count, and times at which roads are closed. The driver works from 9:00 to 17:00 until a host sets other
/// hours, and around the clock when both are equal. Who sets out outside of the hours drives until they next
/// end: ten hours from 17:30 go through the night. Stays at stops are work, too: of an hour from 16:35 on, 35
/// minutes are left for the next morning. Only the stay at the last stop ends by the clock, so who sleeps at
/// a hotel needs a route for each day.
struct IKTTripPlanSettings : IDispatch {
    static constexpr GUID iid = "F8B6600B-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Enabled(VARIANT_BOOL* value) = 0;
    virtual HRESULT put_Enabled(VARIANT_BOOL value) = 0;
    /// The local time when the trip begins, before the stay at the first stop. Until a host sets it, it is
    /// 9:00 on the day when the router was opened, also days later. A time_t becomes 25569 + (time +
    /// tm_gmtoff) / 86400.0, with the tm_gmtoff of localtime_r. Without effect outside the years 100 to 9999.
    /// A time of day without a date is one of 30 December 1899, and has the jams of a Saturday.
    virtual HRESULT get_StartTime(DATE* days) = 0;
    virtual HRESULT put_StartTime(DATE days) = 0;
    virtual HRESULT get_DayStartTime(DATE* days) = 0;  ///< 8.0 / 24 is 8:00; dates are ignored
    virtual HRESULT put_DayStartTime(DATE days) = 0;
    virtual HRESULT get_DayEndTime(DATE* days) = 0;
    virtual HRESULT put_DayEndTime(DATE days) = 0;
    /// When no more than this remains of a leg, the driver finishes it without a break. If the hours are over
    /// by then, the next leg waits for the next day.
    virtual HRESULT get_MinRemainingTime(int16_t* minutes) = 0;
    virtual HRESULT put_MinRemainingTime(int16_t minutes) = 0;
    virtual HRESULT get_UseRests(VARIANT_BOOL* value) = 0;
    virtual HRESULT put_UseRests(VARIANT_BOOL value) = 0;
    virtual HRESULT get_FirstRestSpan(int16_t* minutes) = 0;  ///< how long a rest lasts
    virtual HRESULT put_FirstRestSpan(int16_t minutes) = 0;
    /// From the arrival at a stop or from a rest to the next rest; 4 minutes, not hours, until a host sets
    /// it. A stay as long as that counts as a rest. Who always comes to the next stop within that time has no
    /// rest: for lunch, add a stop with a stay. A rest that would last into the night is left out.
    virtual HRESULT get_SecondRestSpan(int16_t* minutes) = 0;
    virtual HRESULT put_SecondRestSpan(int16_t minutes) = 0;
};

/// A place on a street. It is good only for the dataset that it was made with, as others number their streets
/// differently. Position and side count along the street as it was drawn. The point lies on the street, too,
/// so a flag that is made from it may be on the other side: hosts keep the point that they had.
struct IKTFlag : IDispatch {
    static constexpr GUID iid = "F8B66011-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_EdgeID(int32_t* value) = 0;  ///< the record of the street
    virtual HRESULT put_EdgeID(int32_t value) = 0;
    virtual HRESULT get_Position(float* percent) = 0;  ///< of the street's length
    virtual HRESULT put_Position(float percent) = 0;
    virtual HRESULT get_Side(int32_t* value) = 0;  ///< a KTSide
    virtual HRESULT put_Side(int32_t value) = 0;
    virtual HRESULT get_Point(IKTRouterPoint** value) = 0;
    virtual HRESULT put_Point(IKTRouterPoint* value) = 0;
};

/// Where a route begins, ends or stops on its way.
struct IKTStop : IDispatch {
    static constexpr GUID iid = "F8B66014-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_ID(int32_t* value) = 0;
    virtual HRESULT put_ID(int32_t value) = 0;
    virtual HRESULT get_Name(BSTR* name) = 0;
    virtual HRESULT put_Name(const char16_t* name) = 0;
    virtual HRESULT get_Flag(IKTFlag** value) = 0;
    virtual HRESULT put_Flag(IKTFlag* value) = 0;
    virtual HRESULT get_StayTime(int16_t* minutes) = 0;  ///< negative ones count as 0
    virtual HRESULT put_StayTime(int16_t minutes) = 0;
    /// How far to drive straight ahead before the route may turn off; less where it is not clear which road
    /// leads on. With ktUTurnsNever, there is no route when that leads into a dead end only: ask again with
    /// 0.
    virtual HRESULT get_StopValue(double* miles) = 0;
    virtual HRESULT put_StopValue(double miles) = 0;
    /// Whether the route keeps to the flag's side; only VARIANT_TRUE counts. Set it for a car that is already
    /// driving, so that the route does not turn on the spot, and ktUTurnsAtDeadEnds, so that it turns back
    /// only where a road ends. With a flag on the wrong side of a one-way street there is no route then. The
    /// route passes the flag on its right: where people drive on the left, the stop is across the road.
    virtual HRESULT get_UseFlagSide(VARIANT_BOOL* value) = 0;
    virtual HRESULT put_UseFlagSide(VARIANT_BOOL value) = 0;
};

/// The stops of a route, in their order. The list keeps the objects themselves, so each place needs a stop
/// of its own. Solve takes up to 65537 of them, OptimizeStops 32767.
struct IKTStopsCollection : IDispatch {
    static constexpr GUID iid = "F8B66017-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Count(int32_t* count) = 0;
    virtual HRESULT get_Item(int32_t index, IKTStop** item) = 0;
    virtual HRESULT Add(IKTStop* item) = 0;
    virtual HRESULT Insert(int32_t index, IKTStop* item) = 0;
    virtual HRESULT Remove(int32_t index) = 0;
    virtual HRESULT Clear() = 0;
};

/// A line of driving directions. Times of the day stand in its texts only, where the style has words such as
/// #ArriveTime.
struct IKTDirItem : IDispatch {
    static constexpr GUID iid = "F8B6601A-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_Text(BSTR* text) = 0;        ///< such as "Turn right onto Low Street"
    virtual HRESULT get_Length(double* length) = 0;  ///< in the length units of the directions
    /// With the stay at a stop. The time of a rest does not include the drive after it, and nights belong to
    /// no line.
    virtual HRESULT get_Time(double* minutes) = 0;
    virtual HRESULT get_DriveText(BSTR* text) = 0;  ///< such as "Drive 2 miles"; may be empty
    virtual HRESULT get_Type(int32_t* type) = 0;    ///< a KTItemType; E_FAIL for what is none of them
    /// An arrival belongs to the leg that it ends. E_FAIL for null.
    virtual HRESULT get_LegIndex(int32_t* index) = 0;
    /// Where two streets meet, their point comes twice.
    virtual HRESULT get_Shape(IKTPointsCollection** points) = 0;
    virtual HRESULT get_Envelope(IKTRouterEnvelope** envelope) = 0;
    /// Of the road that the item leads onto, or where that has no name, of the one at the item's end.
    virtual HRESULT get_EndRoadName(BSTR* name) = 0;
    // An arrival has the angle 0 and the direction ktNorth.
    /// Clockwise: 90 to the right, 270 to the left. It is measured 5 m before and behind the place. Texts
    /// look as far as the style says, so "Turn left" may have 329 degrees. Where a text tells two turns, this
    /// is the angle of the first, measured as for the text. At a roundabout it is the angle into the circle,
    /// also where the way goes straight on.
    virtual HRESULT get_TurnAngle(double* degrees) = 0;
    /// A KTCompassSector: where the item's end lies from its start.
    virtual HRESULT get_Direction(int32_t* sector) = 0;
};

/// A solved route. Its times leave out what turns cost, so the shortest way may seem faster than the
/// fastest. They are in days, cut off to whole seconds; those of a day or longer count from 1 January 2000,
/// so take 36526 from these.
struct IKTDirections : IDispatch {
    static constexpr GUID iid = "F8B6601D-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_TotalLength(double* length) = 0;  ///< in the length units of the directions
    virtual HRESULT get_TotalTime(DATE* time) = 0;        ///< with stays at stops, rests and nights
    virtual HRESULT get_DriveTime(DATE* time) = 0;
    virtual HRESULT get_Text(BSTR* text) = 0;  ///< of the whole route; E_FAIL when the dataset writes none
    virtual HRESULT get_Envelope(IKTRouterEnvelope** envelope) = 0;
    virtual HRESULT get_Count(int32_t* count) = 0;
    virtual HRESULT get_Item(int32_t index, IKTDirItem** item) = 0;
};

/// Implemented by hosts that want to stop a running solve. It has no id, as nobody asks for it: the component
/// calls AddRef, Release and GoOn only.
struct IKTProgressSink : IDispatch {
    /// VARIANT_FALSE stops the solve. All objects may be called and released in here, but those of the router
    /// at work answer E_FAIL where they would to another thread. It has to return: a longjmp or a panic that
    /// leaves it makes the router useless. Note the wish, and raise the error after the solve.
    virtual HRESULT GoOn(VARIANT_BOOL* goesOn) = 0;

protected:
    ~IKTProgressSink() = default;
};

/// Keeps routes off the streets that an attribute marks.
struct IKTRestriction : IDispatch {
    static constexpr GUID iid = "3DF8D708-18E9-4D3C-BC69-54190A3577D8"_guid;
    virtual HRESULT get_Attribute(IKTNetAttribute** value) = 0;
    virtual HRESULT put_Attribute(IKTNetAttribute* value) = 0;
    virtual HRESULT get_Type(int32_t* value) = 0;  ///< a KTRestrictionType
    virtual HRESULT put_Type(int32_t value) = 0;
    /// The vehicle's own value, such as its height, for attributes of the types ktMinAllowed and
    /// ktMaxAllowed: a VARIANT with the type VARIANT::real8 and the number as its real8Value. Where a dataset
    /// has 0 for streets without a limit, ktMaxAllowed closes them to everybody.
    virtual HRESULT get_Value(VARIANT* value) = 0;
    virtual HRESULT put_Value(VARIANT value) = 0;
};

/// Puts points on the nearest street that no ktProhibit of the router closes, or answers E_FAIL when there is
/// none within the search distance. Times at which streets are closed do not count. Bearings are in degrees
/// clockwise from north.
struct IKTFlagCreator : IDispatch {
    static constexpr GUID iid = "8A4BB863-0C3F-4897-AA09-1479A4B76A6F"_guid;
    virtual HRESULT CreateFlag(IKTRouterPoint* point, IKTFlag** flag) = 0;
    // With a tolerance of 180 degrees these two answer E_FAIL and hand out the flag all the same, unless the
    // car has come ahead.
    virtual HRESULT CreateFlagWithBearing(IKTRouterPoint* point, double bearingDegrees,
                                          double toleranceDegrees, double* foundDegrees, IKTFlag** flag) = 0;
    /// Puts the flag as far ahead as a car has come since it was at the point, but not beyond a junction
    /// where the road branches.
    virtual HRESULT CreateFlagWithBearingAndSpeed(IKTRouterPoint* point, double bearingDegrees,
                                                  double toleranceDegrees, double milesPerHour,
                                                  double milliseconds, double* foundDegrees,
                                                  IKTFlag** flag) = 0;
    virtual HRESULT get_SearchDistance(double* miles) = 0;  ///< the router's; 250 m until a host sets it
    virtual HRESULT put_SearchDistance(double miles) = 0;
};

struct IKTFlagCreator2 : IKTFlagCreator {
    static constexpr GUID iid = "0E8F6257-745F-4DE3-B651-6ECF14728C5C"_guid;
    using Base = IKTFlagCreator;
};

/// Tells what attributes say of single streets, in numbers only: Length in miles, Time in seconds, and 0 for
/// a name and for a street that has no value. It looks in a direction in which one may drive, so OneWay is 0
/// for every street.
struct IKTNetAttributesAccess : IDispatch {
    static constexpr GUID iid = "198DC955-519B-41EC-AF33-1090D356C674"_guid;
    virtual HRESULT AttributeValue(const char16_t* name, int32_t edgeID, VARIANT* value) = 0;
};

/// Finds routes in one network. Its other interfaces are IKTRouterSetup2, IKTDTRouter and IKTRoutingMetaData.
struct IKTRouter : IDispatch {
    static constexpr GUID iid = "F8B66020-5850-11D7-B321-008048DB11DE"_guid;
    virtual HRESULT get_NetBarriers(IKTNetBarriersCollection** barriers) = 0;
    virtual HRESULT get_NetAttributes(IKTNetAttributesCollection** attributes) = 0;
    virtual HRESULT get_RoadPreferences(IKTRoadPreferences** preferences) = 0;
    virtual HRESULT get_SpeedGroups(IKTSpeedGroups** groups) = 0;
    virtual HRESULT get_TripPlanSettings(IKTTripPlanSettings** settings) = 0;
    /// The ktCost attribute whose sum is to be least, such as Time or Length.
    virtual HRESULT get_Impedance(BSTR* name) = 0;
    virtual HRESULT put_Impedance(const char16_t* name) = 0;  ///< E_FAIL for null, as for any unknown name
    /// The first and the last stop keep their places. The others come in an order that is short as the crow
    /// flies, whether there are ways between them or not. What comes back are copies with the same IDs; S_OK
    /// and null when a stop has no flag.
    virtual HRESULT OptimizeStops(IKTStopsCollection* stops, IKTStopsCollection** ordered) = 0;
    // S_OK and null when there is no route, when data cannot be read, and after the sink has stopped the
    // search. The sink may be null. Messages for developers say why there is no route.
    virtual HRESULT Solve(IKTStopsCollection* stops, IKTProgressSink* sink, IKTDirections** directions) = 0;
    virtual HRESULT get_NetAttributesAccess(IKTNetAttributesAccess** access) = 0;
    virtual HRESULT get_SpatialReference(BSTR* text) = 0;  ///< the coordinate system, as in a .prj file
    virtual HRESULT get_FlagCreator(IKTFlagCreator** creator) = 0;
};

/// What a dataset says of itself; E_FAIL where it says nothing.
struct IKTRoutingMetaData : IUnknown {
    static constexpr GUID iid = "C8128B1A-23C3-4E21-93EB-50739B68F17A"_guid;
    virtual HRESULT get_Vendor(BSTR* text) = 0;
    virtual HRESULT get_ProductName(BSTR* text) = 0;
    virtual HRESULT get_ProductVersion(BSTR* text) = 0;
    virtual HRESULT get_Geography(BSTR* text) = 0;
    virtual HRESULT get_Description(BSTR* text) = 0;
    virtual HRESULT get_Time(BSTR* text) = 0;
};

struct IKTRouterSetup : IUnknown {
    static constexpr GUID iid = "A386707F-FB42-4D0E-AF12-3C1FEB26F771"_guid;
    /// The new one comes last. Later changes to the object do nothing. Flags that were made before may lie on
    /// streets that are now closed.
    virtual HRESULT AddRestriction(IKTRestriction* restriction) = 0;
    virtual HRESULT ClearRestrictions() = 0;  ///< also lifts one-way streets and turn bans
    /// ktUTurnsAlways until a host sets it. Driving round a roundabout or a block is no U-turn. At a stop,
    /// routes may turn back all the same, unless its UseFlagSide is set. With ktUTurnsNever, some trips have
    /// no route, such as those to or from such a stop in a dead end.
    virtual HRESULT get_UTurnPolicy(int32_t* value) = 0;
    virtual HRESULT put_UTurnPolicy(int32_t value) = 0;
    /// ktMiles until a host sets it. After a solve it is the one in use, as the dataset may not know the
    /// wanted one.
    virtual HRESULT get_DirectionsLengthUnits(int32_t* value) = 0;
    virtual HRESULT put_DirectionsLengthUnits(int32_t value) = 0;
    virtual HRESULT get_RestrictionCount(int32_t* count) = 0;
    virtual HRESULT get_Restriction(int32_t index, IKTRestriction** restriction) = 0;
    virtual HRESULT RemoveRestriction(int32_t index) = 0;
};

struct IKTRouterSetup2 : IKTRouterSetup {
    static constexpr GUID iid = "06EFA9D2-490C-4325-BF15-3F73F4492F34"_guid;
    using Base = IKTRouterSetup;
};

/// Opens datasets by the paths of their descriptors, such as /data/city.rs or, the same, C:\data\city.rs. The
/// whole path of each file of a dataset may have up to 257 characters.
/// A router keeps 4 files open, and some 22 with three levels and timetables. The system may have to allow
/// more of them to a host with many routers. They stay open until the router's flag creator, barriers, road
/// preferences, speed groups and access to attributes are released, too.
///
/// The configuration is the file that says what driving directions tell. Their phrases lie beside it in
/// resources.xml, and those of other languages in folders such as de. Directions are in the language of the
/// thread that opens the dataset if it has phrases, else in that of resources.xml; their numbers are always
/// in that of the thread. A thread has the language of ICU's default locale when it first calls the
/// component: LANG, or what the host has given to uloc_setDefault by then.
///
/// E_INVALIDARG for a null path.
struct IKTRouterFactory : IDispatch {
    static constexpr GUID iid = "F8B66023-5850-11D7-B321-008048DB11DE"_guid;
    /// The configuration lies beside the dataset: /data/city.xml. Without it, that of the installation is
    /// used, routing/routing.xml in the folder of platform/installation.h.
    virtual HRESULT CreateRouter(const char16_t* network, IKTRouter** router) = 0;
    virtual HRESULT CreateRouterWithConfiguration(const char16_t* network, const char16_t* configuration,
                                                  IKTRouter** router) = 0;
};

/// A question for the areas that a driver reaches within some limits. Both switches are on until a host sets
/// them.
struct IKTDTInput : IUnknown {
    static constexpr GUID iid = "41C7EE0D-BD00-496F-9E57-F0DE4D96F266"_guid;
    virtual HRESULT get_Origin(IKTFlag** value) = 0;
    virtual HRESULT put_Origin(IKTFlag* value) = 0;
    virtual HRESULT get_LimitCount(int32_t* value) = 0;
    virtual HRESULT put_LimitCount(int32_t value) = 0;
    // Limits rise. They are seconds by the impedance Time and miles by Length.
    virtual HRESULT get_Limit(int32_t index, double* secondsOrMiles) = 0;
    virtual HRESULT put_Limit(int32_t index, double secondsOrMiles) = 0;
    /// Whether the search may use upper levels. Large areas are found sooner then, but far from the origin
    /// they have only the faster roads that these levels know, so a larger limit may reach less.
    virtual HRESULT get_FirstSwitch(VARIANT_BOOL* value) = 0;
    virtual HRESULT put_FirstSwitch(VARIANT_BOOL value) = 0;
    virtual HRESULT get_SecondSwitch(VARIANT_BOOL* value) = 0;  ///< on: away from the origin; off: towards it
    virtual HRESULT put_SecondSwitch(VARIANT_BOOL value) = 0;
};

/// An area, in one part: the corners of its outline, clockwise. The last one is joined to the first. Some
/// places inside lie beyond the limit, such as the other side of a motorway. Where the outline runs along
/// the middle of a street, the houses beyond lie outside, and points of flags on the line itself: allow some
/// metres for that.
struct IKTPolygon : IUnknown {
    static constexpr GUID iid = "C9200A64-EE92-43CF-8B5C-9DCA94E3536A"_guid;
    virtual HRESULT get_Count(int32_t* count) = 0;
    virtual HRESULT get_Item(int32_t index, IKTPointsCollection** part) = 0;
};

/// The lines of the streets that are reached, once for each direction in which they are driven. Both run as
/// the street was drawn.
struct IKTDTDump : IUnknown {
    static constexpr GUID iid = "2FE700DD-C531-4136-9C11-7B68A577C0AA"_guid;
    virtual HRESULT get_Count(int32_t* count) = 0;
    virtual HRESULT get_Item(int32_t index, IKTPointsCollection** shape) = 0;
};

/// An area for each limit.
struct IKTDTOutput : IUnknown {
    static constexpr GUID iid = "FB15495F-ADB1-4365-9A06-9118BA67183D"_guid;
    virtual HRESULT get_Count(int32_t* count) = 0;
    virtual HRESULT get_Value(int32_t index, double* limit) = 0;
    virtual HRESULT get_Polygon(int32_t index, IKTPolygon** polygon) = 0;
    virtual HRESULT get_Dump(int32_t index, IKTDTDump** dump) = 0;
};

/// Finds areas by the router's impedance. One-way streets, banned turns and what turns cost count; the
/// router's barriers, restrictions, preferences and U-turn policy do not, nor does the time of day. The times
/// that directions tell are without turns, so a place at the edge of an area may seem nearer by them.
struct IKTDTRouter : IUnknown {
    static constexpr GUID iid = "425073FA-F0E4-46F8-99A4-8890B92527D1"_guid;
    // S_OK and null when the limits do not rise from above 0 or no street can be reached, when data cannot be
    // read, and after the sink has stopped the search. The sink may be null.
    virtual HRESULT SolveDriveTime(IKTDTInput* input, IKTProgressSink* sink, IKTDTOutput** output) = 0;
};

/// Tells the class of an object. Every object of the component answers it. E_INVALIDARG for null.
struct IClassID : IUnknown {
    static constexpr GUID iid = "9F9650F1-5F49-4041-BA0F-D10BAFF1D7BC"_guid;
    virtual HRESULT get_CLSID(GUID* id) = 0;
    virtual HRESULT get_ProgID(BSTR* id) = 0;
};

#pragma GCC diagnostic pop

/// The classes of the component, each with its main interface. Hosts make a Point, NetBarrier, Stop,
/// StopsCollection, RouterFactory, Restriction and KTDTInput; the others come from these.
namespace ktclass {

struct Point {
    static constexpr GUID clsid = "F8B65FEE-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTRouterPoint;
};
struct Envelope {
    static constexpr GUID clsid = "F8B65FF1-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTRouterEnvelope;
};
struct PointsCollection {
    static constexpr GUID clsid = "F8B65FF4-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTPointsCollection;
};
struct NetAttribute {
    static constexpr GUID clsid = "F8B65FF7-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTNetAttribute;
};
struct NetAttributesCollection {
    static constexpr GUID clsid = "F8B65FFA-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTNetAttributesCollection;
};
struct NetBarrier {
    static constexpr GUID clsid = "F8B65FFD-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTNetBarrier;
};
struct NetBarriersCollection {
    static constexpr GUID clsid = "F8B66000-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTNetBarriersCollection;
};
struct RoadPreferences {
    static constexpr GUID clsid = "F8B66003-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTRoadPreferences;
};
struct SpeedGroup {
    static constexpr GUID clsid = "F8B66006-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTSpeedGroup;
};
struct SpeedGroups {
    static constexpr GUID clsid = "F8B66009-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTSpeedGroups;
};
struct TripPlanSettings {
    static constexpr GUID clsid = "F8B6600C-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTTripPlanSettings;
};
struct Flag {
    static constexpr GUID clsid = "F8B66012-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTFlag;
};
struct Stop {
    static constexpr GUID clsid = "F8B66015-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTStop;
};
struct StopsCollection {
    static constexpr GUID clsid = "F8B66018-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTStopsCollection;
};
struct DirItem {
    static constexpr GUID clsid = "F8B6601B-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTDirItem;
};
struct DrivingDirections {
    static constexpr GUID clsid = "F8B6601E-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTDirections;
};
struct Router {
    static constexpr GUID clsid = "F8B66021-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTRouter;
};
struct RouterFactory {
    static constexpr GUID clsid = "F8B66024-5850-11D7-B321-008048DB11DE"_guid;
    using Interface = IKTRouterFactory;
};
struct Restriction {
    static constexpr GUID clsid = "71A8E2B4-5A6C-4BDD-B005-A0FB02414197"_guid;
    using Interface = IKTRestriction;
};
struct FlagCreator {
    static constexpr GUID clsid = "38A979E8-086F-4CA8-AC30-890F22E65EBC"_guid;
    using Interface = IKTFlagCreator;
};
struct NetAttributesAccess {
    static constexpr GUID clsid = "2041D5A1-C9B6-4C74-8954-033AF25557B8"_guid;
    using Interface = IKTNetAttributesAccess;
};
struct KTDTInput {
    static constexpr GUID clsid = "D9F5E52F-1173-403E-80A9-F181DBAC3A38"_guid;
    using Interface = IKTDTInput;
};
struct KTDTOutput {
    static constexpr GUID clsid = "6137D9B5-76A6-492C-A076-451DBEF38EFC"_guid;
    using Interface = IKTDTOutput;
};
struct KTDTDump {
    static constexpr GUID clsid = "E12209C3-557D-4026-A368-06A1BFE18CB3"_guid;
    using Interface = IKTDTDump;
};
struct KTPolygon {
    static constexpr GUID clsid = "82708744-FD78-4863-A5F8-236ED7C9109F"_guid;
    using Interface = IKTPolygon;
};

}  // namespace ktclass
