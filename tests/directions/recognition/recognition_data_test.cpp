/*
 * Pins down how numbers are kept by key and group, and how merging two sets of data treats each
 * key by a rule of its own.
 */
#include "directions/recognition/recognition_data.h"

#include <gtest/gtest.h>

namespace {

constexpr uint32_t kSecond = 3;

TEST(RecognitionData, KeepsNumbersInGroups) {
    CRecognitionData data;
    data.Set(DataKey::angle, 2.9);
    data.Set(DataKey::angle, 4294967295.0, kSecond);
    // Reading as an integer cuts off the fraction, so 2.9 gives 2, while the largest uint32_t must
    // come through whole.
    EXPECT_EQ(data.GetUInt32(DataKey::angle), 2u);
    EXPECT_EQ(data.GetUInt32(DataKey::angle, kSecond), 4294967295u);
    // Numbers set without a group do not land in group 0.
    EXPECT_EQ(data.GetDouble(DataKey::angle, 0), std::nullopt);
    data.Set(DataKey::angle, 5);
    EXPECT_EQ(data.GetDouble(DataKey::angle), 5.0);
}

TEST(RecognitionData, MergesByKey) {
    const struct {
        DataKey key;
        std::optional<double> first;
        std::optional<double> second;
        std::optional<double> merged;
        std::optional<double> ofSecond{};
    } cases[] = {
        {DataKey::stopInfo, 9, 1, 9},     {DataKey::stopInfo, {}, 1, {}},   {DataKey::maneuverEnd, 4, 7, 7},
        {DataKey::maneuverEnd, 4, {}, 4}, {DataKey::angle, 45, 90, 45, 90}, {DataKey::angle, {}, 90, 90},
        {DataKey::destination, 3, 5, 3},  {DataKey::destination, {}, 5, 5}, {DataKey::doorAction, 1, 4, 5},
        {DataKey::restriction, 2, 2, {}},
    };
    // For stopInfo only the first number counts, even if it is missing, while a second maneuverEnd
    // replaces the first. A second angle goes to group kSecond, but takes the usual place if there
    // is no first. Door actions 1 and 4 join to 5, and the first stays readable as
    // firstDoorAction.
    for (const auto& [key, first, second, merged, ofSecond] : cases) {
        CRecognitionData a;
        CRecognitionData b;
        if (first) a.Set(key, *first);
        if (second) b.Set(key, *second);
        const CRecognitionData data = MergeRecognitionData(a, b, kSecond);
        const auto number = static_cast<uint32_t>(key);
        EXPECT_EQ(data.GetDouble(key), merged) << number;
        EXPECT_EQ(data.GetDouble(key, kSecond), ofSecond) << number;
        EXPECT_EQ(data.GetDouble(DataKey::firstDoorAction),
                  key == DataKey::doorAction ? first : std::nullopt);
    }
}

}  // namespace
