#include "directions/signs/signpost_recognizer.h"

#include <gtest/gtest.h>

#include "directions/signs/sign_attribute.h"
#include "values/memory_table.h"

namespace {

/// A table whose indexes find all its records, as candidates.
class IndexedTable : public MemoryTable {
public:
    using MemoryTable::MemoryTable;

    CMyUnkPtr<CCommonDBFieldIndexI> GetFieldIndex(uint32_t) override {
        std::vector<SRecordPlace> places;
        for (uint32_t record = 0; record < GetRecordCount(); ++record)
            places.push_back(*CrackRecordID(record));
        return MakeCounted<Index>(std::move(places));
    }

private:
    class Index : public CCommonDBFieldIndexI {
    public:
        explicit Index(std::vector<SRecordPlace> places) : places_(std::move(places)) {}
        std::optional<Hits> FindRecords(const CRDataType&) override { return Hits{places_, false}; }

    private:
        std::vector<SRecordPlace> places_;
    };
};

struct Sign {
    int id;
    int sequence;
    int street;
    double from;
    double to;
};

template <class Table>
CSignPostsI MakeSigns(const std::vector<Sign>& signs) {
    std::vector<CAttField> fields;
    for (const char16_t* name :
         {u"SignPostID", u"Sequence", u"EdgeFCID", u"EdgeFID", u"KTFrmPos", u"KTToPos"})
        fields.push_back({name, static_cast<uint32_t>(fields.size()), {}});
    typename Table::Rows rows;
    for (const Sign& sign : signs)
        rows.push_back({sign.id, sign.sequence, 0, sign.street, sign.from, sign.to});
    return CSignPostsI(MakeCounted<Table>(fields, std::vector<typename Table::Rows>{rows}));
}

/// Streets by their letters, in lower case when they are driven against their records.
CPathI MakePath(std::string_view streets) {
    CPathI path;
    for (const char letter : streets) {
        const bool isAlong = letter < 'a';
        const auto number = static_cast<uint32_t>(letter - (isAlong ? 'A' : 'a'));
        path.elements.push_back({.street = {.isAlong = isAlong, .number = number}});
    }
    return path;
}

struct Drive {
    const char* streets;
    std::optional<int32_t> sign;         ///< that is followed from the first one
    std::optional<int32_t> indexedSign;  ///< the same for a table with indexes
};

void Check(const std::vector<Sign>& signs, const std::vector<Drive>& drives) {
    CSignpostRecognize plain(MakeSigns<MemoryTable>(signs));
    CSignpostRecognize indexed(MakeSigns<IndexedTable>(signs));
    for (const auto& [streets, sign, indexedSign] : drives) {
        EXPECT_EQ(plain.FindSign(MakePath(streets), 0), sign) << streets;
        EXPECT_EQ(indexed.FindSign(MakePath(streets), 0), indexedSign) << streets;
    }
}

TEST(Signposts, AreFollowedStreetByStreet) {
    Check({{7, 1, 0, 0, 1}, {7, 2, 1, 0, 1}, {8, 1, 0, 0, 1}, {8, 2, 2, 1, 0}}, {{"AB", 7, 7},
                                                                                 {"aB", 7, 7},
                                                                                 {"Ab", {}, {}},
                                                                                 {"Ac", 8, 8},
                                                                                 {"AC", {}, {}},
                                                                                 {"AD", {}, {}},
                                                                                 {"A", {}, {}},
                                                                                 {"BA", {}, {}}});
}

TEST(Signposts, MayPointAlongPartsOfStreets) {
    Check({{7, 1, 0, 0.5, 1}, {7, 2, 1, 0, 0.4}, {7, 3, 1, 0.4, 1}, {7, 4, 2, 0, 1}},
          {{"ABC", 7, {}}, {"aBC", {}, {}}, {"AB", 7, {}}, {"ABD", {}, {}}});
    Check({{7, 1, 0, 0, 1}, {7, 2, 1, 0, 1}, {7, 3, 2, 0, 1}, {8, 1, 3, 0, 1}, {8, 2, 1, 0, 1}},
          {{"ABC", 7, 7}, {"ABD", {}, {}}, {"AB", 7, {}}, {"DBA", 8, 8}, {"DB", 8, {}}});
}

TEST(Signposts, NameTheirTargetWhereTheyCountFromZero) {
    Check({{7, 1, 0, 0, 1}, {7, 0, 1, 0, 1}},
          {{"AB", 7, 7}, {"Ab", 7, 7}, {"ACCCCCCCCB", 7, 7}, {"ACCCCCCCCCB", {}, {}}, {"AC", {}, {}}});
}

TEST(Signposts, MayHaveDamagedRowsElsewhere) {
    const CSignPostsI signs = MakeSigns<MemoryTable>({{7, 1, 0, 0, 1}, {7, 2, 1, 0, 1}, {8, 1, 2, 0, 1}});
    static_cast<MemoryTable&>(*signs.table).At(0, 2, 4) = CMyString(u"?");
    CSignpostRecognize recognizer(signs);
    EXPECT_EQ(recognizer.FindSign(MakePath("AB"), 0), 7);
    EXPECT_THROW(recognizer.FindSign(MakePath("CB"), 0), CXJExceptionEx);
}

/// Says that no sign stands at the end of the third street.
class Flags final : public CAttributeEvalI {
    double GetDouble(uint32_t element) override { return element == 2 ? 0 : 1; }
};

TEST(Signposts, BelongToTheStreetBehindThem) {
    CManeuverAttrEvaluator signs(
        MakeSigns<MemoryTable>({{7, 1, 0, 0, 1}, {7, 2, 1, 0, 1}, {8, 1, 1, 0, 1}, {8, 2, 0, 0, 1}}),
        std::make_shared<Flags>(), -1);
    const CPathI path = MakePath("ABAB");
    for (int round = 0; round < 2; ++round) {
        signs.Bind(path);
        const int32_t expected[] = {-1, 7, 8, -1, -1};
        for (uint32_t element = 0; element < std::size(expected); ++element)
            EXPECT_EQ(signs.GetLong(element), expected[element]) << element;
        signs.Reset();
    }
}

}  // namespace
