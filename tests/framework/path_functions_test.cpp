#include "framework/paths/path_functions.h"

#include <gtest/gtest.h>

namespace {

TEST(PathFunctions, ReplaceTheExtensionOfTheNameAlone) {
    const struct {
        std::u16string_view path, replaced;
    } cases[] = {
        {u"C:\\net\\streets.tgi", u"C:\\net\\streets.prj"},
        {u"C:\\net.d\\streets", u"C:\\net.d\\streets.prj"},
        {u"C:\\net.d/city.north.rni", u"C:\\net.d/city.prj"},
        {u"C:x.y", u"C:x.prj"},
        {u"streets.tgi", u"streets.prj"},
        {u"C:\\net.d\\", u"C:\\net.prj"},  // a folder's own name
        {u"", u".prj"},
    };
    for (const auto& [path, replaced] : cases)
        EXPECT_EQ(ReplaceExtension(path, u".prj"), replaced);
}

}  // namespace
