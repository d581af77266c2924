/*
 * Looks up the rows of a table of signs by street or by sign and copies the matches into
 * SSignpostRow values. Both public searches share one Find, which is told the field to compare.
 */
#include "directions/signs/sign_rows.h"

#include <algorithm>

namespace {

// Each value is the index of its name in kFields, so both lists must keep the same order.
enum Field : uint32_t { signPostId, sequence, edgeFcid, edgeFid };
constexpr const char16_t* kFields[] = {u"SignPostID", u"Sequence", u"EdgeFCID",
                                       u"EdgeFID",    u"KTFrmPos", u"KTToPos"};

}  // namespace

// isIndexed_ is computed from rows_, so rows_ must stay declared before it.
CSignRows::CSignRows(CMyUnkPtr<CCommonDatabaseI> table)
    : rows_(std::move(table), kFields),
      isIndexed_(std::ranges::all_of(std::initializer_list<Field>{signPostId, sequence, edgeFcid, edgeFid},
                                     [this](Field field) { return rows_.HasIndex(field); })) {}

std::vector<SSignpostRow> CSignRows::FindStreetRows(uint32_t street) {
    return Find(edgeFid, street);
}

std::vector<SSignpostRow> CSignRows::FindSignRows(int32_t sign) {
    return Find(signPostId, static_cast<uint32_t>(sign));
}

std::vector<SSignpostRow> CSignRows::Find(uint32_t field, uint32_t value) {
    std::vector<SSignpostRow> found;
    for (const uint32_t row : rows_.Find(field, {value}))
        found.push_back({.sign = rows_.ReadInt32Field(row, signPostId),
                         .sequence = rows_.ReadInt32Field(row, sequence),
                         .stretch = rows_.ReadStretch(row, edgeFcid)});
    return found;
}
