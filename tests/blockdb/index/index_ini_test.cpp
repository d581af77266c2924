/*
 * Checks the reader of INI files that give the indexes of single fields. Lines belong together by
 * the field number in their keys, and a path is what makes an index of them.
 */
#include "blockdb/index/index_ini.h"

#include <gtest/gtest.h>

#include "platform/exceptions.h"
#include "support/temporary_folder.h"

namespace {

class IndexIni : public testing::Test {
protected:
    CIndexIniDesc Load(const std::string& lines) {
        return CIndexIniDesc::Load(folder_.Write("streets.ini", "[Index]\r\n" + lines));
    }

    const TemporaryFolder folder_;
};

TEST_F(IndexIni, ListsTheIndexesOfFields) {
    // Case, quotes, the order of lines and spaces around the equals sign do not matter. Streets
    // names no field, and field 11 has an encoder but no path, so two indexes remain.
    const CIndexIniDesc descriptor = Load(
        "field2separated=1\r\n"
        "Field2Path=\"l1/name.idx\"\r\n"
        "Streets=streets.idx\r\n"
        "Field2Encoder = 44\r\n"
        "Field10Path = FLDG:/KTDG:number.idx\r\n"
        "Field10Encoder=0\r\n"
        "Field11Encoder=0\r\n");
    ASSERT_EQ(descriptor.fieldIndexes.size(), 2u);
    const CFldIndexDesc& name = descriptor.fieldIndexes[0];
    EXPECT_EQ(name.path, folder_.Path("l1") + u"\\name.idx");
    EXPECT_EQ(name.encoder, 44u);
    EXPECT_EQ(name.field, 2u);
    EXPECT_TRUE(name.isSeparated);
    const CFldIndexDesc& number = descriptor.fieldIndexes[1];
    // The prefixes before the file name are dropped, and the rest starts from the folder of the
    // INI file.
    EXPECT_EQ(number.path, folder_.Path("number.idx"));
    EXPECT_EQ(number.field, 10u);
    EXPECT_FALSE(number.isSeparated);
}

TEST_F(IndexIni, ListsAllOfManyIndexes) {
    std::string lines;
    // Makes more than 3,000 characters, none of which may be cut off.
    for (int field = 0; field < 60; ++field) {
        const std::string key = "Field" + std::to_string(field);
        lines += key + "Path=some_folder\\index.idx\r\n" + key + "Encoder=0\r\n";
    }
    EXPECT_EQ(Load(lines).fieldIndexes.size(), 60u);
}

TEST_F(IndexIni, RefusesAnIndexWithoutItsEncoder) {
    EXPECT_THROW(Load("Streets=streets.idx\r\nField2Path=name.idx\r\n"), CException);
}

}  // namespace
