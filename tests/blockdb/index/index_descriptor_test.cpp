/*
 * Checks the reader of XML descriptors that name the index files of a table and its stored
 * queries. Each test writes a descriptor into a temporary folder and loads it from there, since
 * relative index paths start from the folder of the descriptor. What is missing or malformed
 * throws; unknown elements are passed over.
 */
#include "blockdb/index/index_descriptor.h"

#include <gtest/gtest.h>

#include "platform/exceptions.h"
#include "support/temporary_folder.h"

namespace {

TEST(IndexDescriptor, ListsIndexesAndStoredQueries) {
    const TemporaryFolder folder;
    const CIDIDesc descriptor = CIDIDesc::Load(folder.Write("streets.idi", R"(<?xml version="1.0"?>
        <TGXINDEXDESCRIPTORFILE>
            <QUERIES><QUERY>
                <FORMULA VALUE="NAME = $Input"/><INDEX GUID="a7543a9ee8fa43cf8b4a94a1fcdd558f"/>
            </QUERY></QUERIES>
            <ATTRIBUTEINDEXES>
                <ATTRIBUTEINDEX path="l1/name.idx"/><OTHER/><ATTRIBUTEINDEX path="D:\eid.idx"/>
            </ATTRIBUTEINDEXES>
            <ATTRIBUTEINDEXES><ATTRIBUTEINDEX path="second.idx"/></ATTRIBUTEINDEXES>
        </TGXINDEXDESCRIPTORFILE>)"));
    // Only the first list of indexes counts, so second.idx is absent. The relative path gets the
    // folder and backslashes, while the path with a drive stays as it is.
    EXPECT_EQ(descriptor.indexPaths,
              (std::vector{folder.Path("l1") + u"\\name.idx", std::u16string(u"D:\\eid.idx")}));
    ASSERT_EQ(descriptor.storedQueries.size(), 1u);
    EXPECT_EQ(descriptor.storedQueries[0].formula, u"NAME = $Input");
    // A GUID may come without braces and hyphens, and in lower case.
    EXPECT_EQ(descriptor.storedQueries[0].indexId, "A7543A9E-E8FA-43CF-8B4A-94A1FCDD558F"_guid);
}

TEST(IndexDescriptor, MustBeComplete) {
    const std::string text = R"(<TGXINDEXDESCRIPTORFILE>
        <ATTRIBUTEINDEXES><ATTRIBUTEINDEX path="name.idx"/></ATTRIBUTEINDEXES>
        <QUERIES><QUERY>
            <FORMULA VALUE=""/><INDEX GUID="{A7543A9E-E8FA-43CF-8B4A-94A1FCDD558F}"/>
        </QUERY></QUERIES></TGXINDEXDESCRIPTORFILE>)";
    const TemporaryFolder folder;
    // The unchanged text must load, or the failures below would prove nothing. Its empty formula
    // is allowed.
    EXPECT_NO_THROW(CIDIDesc::Load(folder.Write("x.idi", text)));
    // Each pair changes the first place where its left part occurs. "INDEX G" has its G so that it
    // misses ATTRIBUTEINDEX. The last three make the GUID a digit too short, a digit too long and
    // not hexadecimal.
    const std::pair<std::string_view, std::string_view> changes[] = {
        {"path", "file"}, {"FORMULA", "formula"}, {"VALUE", "value"}, {"INDEX G", "ID G"}, {"GUID", "ID"},
        {"{A", "{"},      {"{A", "{AA"},          {"{A", "{G"},
    };
    for (const auto& [part, replacement] : changes) {
        std::string changed = text;
        changed.replace(changed.find(part), part.size(), replacement);
        EXPECT_THROW(CIDIDesc::Load(folder.Write("x.idi", changed)), CException) << replacement;
    }
    EXPECT_THROW(CIDIDesc::Load(folder.Path("missing.idi")), CException);
}

}  // namespace
