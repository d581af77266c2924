#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "directions/path/path.h"
#include "values/memory_table.h"

namespace bench {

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

/// A table about streets, in one block.
template <class Table>
CMyUnkPtr<Table> MakeStreetTable(const std::vector<std::u16string>& names, MemoryTable::Rows rows) {
    std::vector<CAttField> fields;
    for (const std::u16string& name : names)
        fields.push_back({name, static_cast<uint32_t>(fields.size()), {}});
    return MakeCounted<Table>(std::move(fields), std::vector<MemoryTable::Rows>{std::move(rows)});
}

/// Streets by their letters: "A" is record 0. In lower case they are driven against their records. The path
/// begins and ends at fractions of its first and its last street.
inline CPathI DriveLetters(std::string_view streets, double from = 0.0, double to = 1.0) {
    CPathI path;
    for (const char letter : streets) {
        const bool isAlong = letter < 'a';
        const auto number = static_cast<uint32_t>(letter - (isAlong ? 'A' : 'a'));
        path.elements.push_back({.street = {.isAlong = isAlong, .number = number}});
    }
    path.elements.front().street.from = from;
    path.elements.back().street.to = to;
    return path;
}

}  // namespace bench
