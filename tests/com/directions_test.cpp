#include <limits>

#include <gtest/gtest.h>

#include "com/directions/driving_directions.h"

namespace com {
namespace {

template <class Object, class Value>
Value Get(Object& object, HRESULT (Object::*getter)(Value*)) {
    Value value{};
    EXPECT_EQ((object.*getter)(&value), S_OK);
    return value;
}

template <class Object>
std::u16string GetText(Object& object, HRESULT (Object::*getter)(BSTR*)) {
    Bstr text;
    EXPECT_EQ((object.*getter)(text.Put()), S_OK);
    EXPECT_TRUE(text.Get());
    return std::u16string(text.View());
}

TEST(Directions, TellTotals) {
    const struct {
        double minutes;
        double days;
    } cases[] = {
        {0, 0},
        {90, 1.5 / 24},
        // What is left of 7 minutes when it is counted from one time of a long calendar to another.
        {(45000 + 7 / 1440.0 - 45000) * 1440, 7 / 1440.0},
        {1439.5, 1439.5 / 1440},
        {1440, 36526 + 1},
        {1560, 36526 + 26 / 24.0},
    };
    for (const auto& [minutes, days] : cases) {
        const auto directions =
            Make<DrivingDirections>(CDirectionsI{.tripMinutes = minutes, .travelMinutes = minutes});
        EXPECT_DOUBLE_EQ(Get<IKTDirections>(*directions, &IKTDirections::get_TotalTime), days) << minutes;
        EXPECT_DOUBLE_EQ(Get<IKTDirections>(*directions, &IKTDirections::get_DriveTime), days) << minutes;
    }
}

TEST(Directions, JoinTheLinesOfTexts) {
    using enum TextTag;
    const struct {
        std::vector<CLngTextI::Line> lines;
        std::u16string item;
        std::u16string drive;
        std::u16string summary;
    } cases[] = {
        {{}, u"", u"", u""},
        {{{u"1 mi", length}, {u"2 min", time}}, u"", u"", u""},
        {{{u"Turn left", maneuver}, {u"Drive on", instruction}, {u"At 9:00", eta}, {u"1 mi", length}},
         u"Turn left  At 9:00",
         u"Drive on",
         u"Turn left  Drive on  At 9:00"},
        {{{u"2 min", time}, {u"At 9:00", eta}, {u"Drive", instruction}, {u"Then", instruction}},
         u"At 9:00",
         u"Drive",
         u"  At 9:00  Drive  Then"},
    };
    for (const auto& [lines, item, drive, summary] : cases) {
        const auto shown = Make<DirItem>(CDirItemI{.text = {lines}});
        EXPECT_EQ(GetText<IKTDirItem>(*shown, &IKTDirItem::get_Text), item);
        EXPECT_EQ(GetText<IKTDirItem>(*shown, &IKTDirItem::get_DriveText), drive);
        const auto directions = Make<DrivingDirections>(CDirectionsI{.text = CLngTextI{lines}});
        EXPECT_EQ(GetText<IKTDirections>(*directions, &IKTDirections::get_Text), summary);
    }
}

TEST(DirItem, HeadsForASector) {
    constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
    const struct {
        double azimuth;
        int32_t sector;  ///< 0 for none
    } cases[] = {
        {0, ktNorth},         {22.4, ktNorth},  {22.5, ktNorthEast},
        {90, ktEast},         {180, ktSouth},   {315, ktNorthWest},
        {337.4, ktNorthWest}, {337.5, ktNorth}, {360, ktNorth},
        {360.5, 0},           {-1, 0},          {kNaN, 0},
    };
    for (const auto& [azimuth, sector] : cases) {
        int32_t found = 0;
        EXPECT_EQ(Make<DirItem>(CDirItemI{.azimuth = azimuth})->get_Direction(&found),
                  sector == 0 ? E_FAIL : S_OK)
            << azimuth;
        EXPECT_EQ(found, sector) << azimuth;
    }
}

TEST(DirItem, HasTheTypesThatHostsKnow) {
    const struct {
        ItemKind kind;
        int32_t type;  ///< 0 for none
    } cases[] = {
        {ItemKind::maneuver, 1},  {ItemKind::dayEnd, 4},  {ItemKind::dayHeader, 5}, {ItemKind::restBreak, 6},
        {ItemKind::departure, 7}, {ItemKind::arrival, 8}, {ItemKind::attached, 0},  {ItemKind::passage, 0},
    };
    for (const auto& [kind, type] : cases) {
        int32_t found = 0;
        EXPECT_EQ(Make<DirItem>(CDirItemI{.kind = kind})->get_Type(&found), type == 0 ? E_FAIL : S_OK);
        EXPECT_EQ(found, type);
    }
}

TEST(Directions, HandOutTheSameObjects) {
    const CDirShapeI line{{1, 2}, {3, 1}, {2, 5}};
    CDirItemI lineItem{.shape = line};
    ExtendBounds(lineItem.extent, line);
    const auto directions =
        Make<DrivingDirections>(CDirectionsI{.items = {lineItem, CDirItemI{}}, .extent = lineItem.extent});
    EXPECT_EQ(Get<IKTDirections>(*directions, &IKTDirections::get_Count), 2);
    ComPtr<IKTDirItem> item;
    ComPtr<IKTDirItem> again;
    ASSERT_EQ(directions->get_Item(0, item.Put()), S_OK);
    ASSERT_EQ(directions->get_Item(0, again.Put()), S_OK);
    EXPECT_EQ(item.Get(), again.Get());

    ComPtr<IKTPointsCollection> shape;
    ComPtr<IKTPointsCollection> sameShape;
    ASSERT_EQ(item->get_Shape(shape.Put()), S_OK);
    ASSERT_EQ(item->get_Shape(sameShape.Put()), S_OK);
    EXPECT_EQ(shape.Get(), sameShape.Get());
    EXPECT_EQ(Get(*shape, &IKTPointsCollection::get_Count), 3);

    ComPtr<IKTRouterEnvelope> envelopes[2];
    ASSERT_EQ(item->get_Envelope(envelopes[0].Put()), S_OK);
    ASSERT_EQ(directions->get_Envelope(envelopes[1].Put()), S_OK);
    for (const ComPtr<IKTRouterEnvelope>& envelope : envelopes) {
        EXPECT_EQ(Get(*envelope, &IKTRouterEnvelope::get_Left), 1);
        EXPECT_EQ(Get(*envelope, &IKTRouterEnvelope::get_Top), 5);
        EXPECT_EQ(Get(*envelope, &IKTRouterEnvelope::get_Right), 3);
        EXPECT_EQ(Get(*envelope, &IKTRouterEnvelope::get_Bottom), 1);
    }
}

TEST(Directions, RefuseWhatTheyLack) {
    const auto directions = Make<DrivingDirections>(CDirectionsI{});
    const auto item = Make<DirItem>(CDirItemI{});
    BSTR text = nullptr;
    IKTRouterEnvelope* envelope = nullptr;
    IKTPointsCollection* shape = nullptr;
    IKTDirItem* none = item.Get();
    const struct {
        const char* call;
        HRESULT result;
        HRESULT expected;
    } cases[] = {
        {"text", directions->get_Text(&text), E_FAIL},
        {"envelope", directions->get_Envelope(&envelope), E_FAIL},
        {"item 0", directions->get_Item(0, &none), E_INVALIDARG},
        {"item -1", directions->get_Item(-1, &none), E_INVALIDARG},
        {"envelope of an item", item->get_Envelope(&envelope), E_FAIL},
        {"shape of an item", item->get_Shape(&shape), E_FAIL},

        {"length for null", directions->get_TotalLength(nullptr), E_POINTER},
        {"time for null", directions->get_TotalTime(nullptr), E_POINTER},
        {"drive time for null", directions->get_DriveTime(nullptr), E_POINTER},
        {"text for null", directions->get_Text(nullptr), E_POINTER},
        {"envelope for null", directions->get_Envelope(nullptr), E_POINTER},
        {"count for null", directions->get_Count(nullptr), E_POINTER},
        {"item for null", directions->get_Item(0, nullptr), E_POINTER},
        {"item's text for null", item->get_Text(nullptr), E_POINTER},
        {"item's length for null", item->get_Length(nullptr), E_POINTER},
        {"item's time for null", item->get_Time(nullptr), E_POINTER},
        {"item's drive text for null", item->get_DriveText(nullptr), E_POINTER},
        {"item's type for null", item->get_Type(nullptr), E_POINTER},
        {"item's leg for null", item->get_LegIndex(nullptr), E_FAIL},
        {"item's shape for null", item->get_Shape(nullptr), E_POINTER},
        {"item's envelope for null", item->get_Envelope(nullptr), E_POINTER},
        {"item's road for null", item->get_EndRoadName(nullptr), E_POINTER},
        {"item's angle for null", item->get_TurnAngle(nullptr), E_POINTER},
        {"item's direction for null", item->get_Direction(nullptr), E_POINTER},
    };
    for (const auto& [call, result, expected] : cases)
        EXPECT_EQ(result, expected) << call;
    EXPECT_EQ(none, nullptr);
}

}  // namespace
}  // namespace com
