#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "directions/path/path.h"
#include "values/memory_table.h"

namespace bench {

/// A table with an index of every field.
class IndexedTable : public MemoryTable {
public:
    using MemoryTable::MemoryTable;

    CMyUnkPtr<CCommonDBFieldIndexI> GetFieldIndex(uint32_t field) override {
        return MakeCounted<Index>(CMyUnkPtr<CCommonDatabaseI>(this), field);
    }

private:
    class Index : public CCommonDBFieldIndexI {
    public:
        Index(CMyUnkPtr<CCommonDatabaseI> table, uint32_t field) : table_(std::move(table)), field_(field) {}

        std::optional<std::span<const SRecordPlace>> FindRecords(int32_t number) override {
            places_.clear();
            table_->VisitRecords({&field_, 1}, [&](SRecordPlace place, XJ::CSTRecordI& record) {
                if (*record.GetValue(0) == CRDataType(number)) places_.push_back(place);
            });
            return places_;
        }
        void ReleaseCaches() override {}

    private:
        CMyUnkPtr<CCommonDatabaseI> table_;
        uint32_t field_;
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

/// The same for streets that lie along others of an upper level, whose letters stand below theirs. Those with
/// a "-" lie along none; parts of one upper street are equally long.
inline CPathI DriveDivided(std::string_view streets, std::string_view upper) {
    CPathI path = DriveLetters(streets);
    CUndividedPath undivided;
    for (size_t first = 0, next = 0; first < streets.size(); first = next) {
        next = upper[first] == '-' ? first + 1
                                   : std::min(upper.find_first_not_of(upper[first], first), upper.size());
        const uint32_t number = undivided.path.GetElementCount();
        CPathElementI element = path.elements[first];
        if (upper[first] != '-') {
            element = DriveLetters(upper.substr(first, 1)).elements.front();
            element.street.level = 1;
        }
        undivided.path.elements.push_back(element);
        const auto count = static_cast<double>(next - first);
        for (size_t i = 0; i < next - first; ++i)
            undivided.parts.push_back(
                {number, static_cast<double>(i) / count, static_cast<double>(i + 1) / count});
    }
    path.undivided = std::make_shared<CUndividedPath>(std::move(undivided));
    return path;
}

}  // namespace bench
