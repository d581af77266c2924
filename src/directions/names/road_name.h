#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "directions/network/dir_setup.h"
#include "values/records/record_reader.h"

/// Keeps each text once, for good.
class CNamesCache {
public:
    std::u16string_view Intern(std::u16string_view text) {
        return text.empty() ? std::u16string_view() : *texts_.emplace(text).first;
    }

private:
    std::unordered_set<std::u16string> texts_;
};

/// A road's name in parts. Their texts belong to a CNamesCache.
struct CRoadNameI {
    std::u16string_view operator[](NamePartKey part) const { return parts[static_cast<size_t>(part)]; }

    std::array<std::u16string_view, 6> parts{};  ///< by NamePartKey
    std::u16string_view full{};                  ///< all parts in this order
    std::u16string_view base{};                  ///< only the name, its type and what stands before it
};

enum class NameDifference : uint8_t {
    none,
    details,  ///< the same road
    type,     ///< such as a street and an avenue of one name
    road,
};
/// Ignores letter case, and into which parts a table cuts a name. A missing name differs from all others.
NameDifference Compare(const std::optional<CRoadNameI>& a, const std::optional<CRoadNameI>& b);
inline bool IsSameRoad(const std::optional<CRoadNameI>& a, const std::optional<CRoadNameI>& b) {
    return Compare(a, b) <= NameDifference::details;
}

/// Reads the names of streets from their records.
class CNamesListReader {
public:
    /// kXJUnspecified for a table that lacks one of the fields.
    CNamesListReader(CMyUnkPtr<CCommonDatabaseI> table, const CDirSourceSetupI& setup, CNamesCache& texts);

    /// As many different names as there are slots, the road's shield first. None for a record that cannot be
    /// read. What only goes with a name, such as a "North", is none.
    std::vector<std::optional<CRoadNameI>> Read(uint32_t record, size_t slots);
    void Reset() { records_.Reset(); }

private:
    struct Field {
        NamePartKey part;
        uint32_t position;
    };
    using Entry = std::vector<Field>;

    void AddField(Entry& entry, NamePartKey part, const std::u16string& name);
    std::optional<CRoadNameI> ReadName(uint32_t record, const Entry& entry);

    CRouteDSTable records_;
    CNamesCache& texts_;
    std::vector<Entry> entries_{};  ///< the shield first
};
