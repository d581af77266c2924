/*
 * Checks CRoadGroupsInfoImpl on small files made of literal bytes: one kind holds names and
 * speeds, the other, which begins with STBL, speeds alone. Damaged files have to fail with the
 * right code. A last test adds groups directly until their texts become too long.
 */
#include "tables/road_groups_file.h"

#include <limits>
#include <memory>

#include <gtest/gtest.h>

#include "framework/object/error.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

using namespace std::string_literals;

TEST(RoadGroupsFile, HoldsSpeedsAndNames) {
    const TemporaryFolder folder;
    // Two groups, of speeds 1 and 0.5. A name ends at a zero byte, the group at the given length.
    const std::string named =
        "\xC4\x24\x45\x35\x02\0\0\0\0\0\0\0"
        "\0\0\x80\x3F\x09\0\0\0\x05\0\0\0Fa\0xx"
        "\0\0\0\x3F\0\0\0\0\0\0\0\0"s;
    CRoadGroupsInfoImpl groups(folder.Write("groups", named));
    ASSERT_EQ(groups.GetGroupCount(), 2u);
    EXPECT_EQ(groups.GetName(0), u"Fa");
    EXPECT_EQ(groups.GetSpeed(1), 0.5F);
    EXPECT_FALSE(groups.GetSpeed(2));
    CRoadGroupsInfoImpl copy = groups;
    EXPECT_TRUE(copy.SetSpeed(1, 3));
    // A value that is no number is refused and leaves the 3 in place.
    EXPECT_FALSE(copy.SetSpeed(1, std::numeric_limits<float>::quiet_NaN()));
    EXPECT_EQ(copy.GetSpeed(1), 3);
    EXPECT_EQ(groups.GetSpeed(1), 0.5F);

    // Bare speeds follow the count of 2. The first is -1; the bytes taken over from the other file
    // begin with its speed of 1, and the rest of them is ignored.
    const CRoadGroupsInfoImpl speeds(
        folder.Write("speeds", "STBL\x02\0\0\0\0\0\x80\xBF"s + named.substr(12)));
    EXPECT_EQ(speeds.GetSpeed(0), -1);
    EXPECT_EQ(speeds.GetSpeed(1), 1);
    EXPECT_EQ(speeds.GetName(0), u"");

    const auto failure = [&](const std::string& bytes) {
        const std::u16string path = folder.Write("broken", bytes);
        // Parentheses instead of braces would declare a variable named path.
        return GetFailure([&] { CRoadGroupsInfoImpl{path}; }).code;
    };
    EXPECT_EQ(failure("STBX\x01\0\0\0\0\0\0\0"s), kXJNotSupported);
    EXPECT_EQ(failure("\xC4\x24\x45\x35\0\0\0\0\x01\0\0\0"s), kXJNotSupported);
    EXPECT_EQ(failure("STBL\xFF\xFF\xFF\xFF\0\0\0\0"s), kXJDataEnded);
    for (const char* speed : {"\x80\x7F", "\xC0\x7F"})  // infinite, and no number
        EXPECT_EQ(failure("STBL\x01\0\0\0\0\0"s + speed), kXJInvalidContent);
    EXPECT_EQ(failure("STBL\x01\0\0\0\0\0\0\0"s), 0);
    // The file has 12 + 17 + 12 = 41 bytes, so a cut at 40 still lacks the last one.
    for (const size_t bytes : {0, 7, 15, 23, 24, 28, 30, 40})
        EXPECT_EQ(failure(named.substr(0, bytes)), kXJDataEnded) << bytes;
}

// A small file may hold gigabytes of them.
TEST(RoadGroups, HaveTextsThatFitIntoMemory) {
    struct Groups final : CRoadGroupsInfoI {
        using CRoadGroupsInfoI::AddGroup;
    } groups;
    const std::u16string text(10'000'000, u'x');
    // Eleven groups hold 110 million characters of names and as many of queries, which still fit.
    for (int i = 0; i < 11; ++i)
        groups.AddGroup(30, text, text);
    EXPECT_EQ(groups.GetName(10), text);
    EXPECT_EQ(groups.GetQuery(10), text);
    // Alone, this one would fit. It is refused before anybody reads it, so the test never takes its memory.
    constexpr size_t kLength = 95'000'000;
    const auto other = std::make_unique_for_overwrite<char16_t[]>(kLength);
    const CXJExceptionI failure = GetFailure([&] { groups.AddGroup(30, {other.get(), kLength}); });
    EXPECT_EQ(failure.code, kXJInvalidContent);
    EXPECT_EQ(failure.message, u"The names or conditions of its road groups are too long");
}

}  // namespace
