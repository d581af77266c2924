/*
 * Queries an object for its newest interface and for the two that this one extends, linked to each
 * other by Base.
 */
#include "com/object.h"

#include <gtest/gtest.h>

namespace {

struct IFirst : IUnknown {
    static constexpr GUID iid = "00000001-0000-0000-0000-000000000000"_guid;
};
struct ISecond : IFirst {
    static constexpr GUID iid = "00000002-0000-0000-0000-000000000000"_guid;
    using Base = IFirst;
};
struct IThird : ISecond {
    static constexpr GUID iid = "00000003-0000-0000-0000-000000000000"_guid;
    using Base = ISecond;
};
struct Record {
    static constexpr GUID clsid = "00000004-0000-0000-0000-000000000000"_guid;
    using Interface = IFirst;
};
// IThird is the one interface named here, so the two older ones have to be found over Base.
class Object final : public com::ComObject<Record, E_FAIL, IThird> {};

TEST(ComObject, AnswersOldHostsAfterNewInterfaces) {
    const ComPtr<Object> object = com::Make<Object>();
    EXPECT_TRUE(object.Query<IThird>());
    EXPECT_TRUE(object.Query<ISecond>());
    EXPECT_TRUE(object.Query<IFirst>());
}

}  // namespace
