#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string_view>
#include <vector>

#include "framework/text/compare.h"

/// Finds the rows of a constant table by either of their two names, in any letter case.
template <class Row>
class NameIndex {
public:
    explicit NameIndex(std::span<const Row> rows) {
        for (const Row& row : rows)
            for (const std::u16string_view name : {row.epsgName, row.wktName})
                if (!name.empty()) aliases_.push_back({name, &row});
        std::sort(aliases_.begin(), aliases_.end(),
                  [](const SNameAlias& a, const SNameAlias& b) { return StrCmpNoCase(a.name, b.name) < 0; });
    }

    /// Null when no row has the name.
    const Row* Find(std::u16string_view name) const {
        const auto found = std::lower_bound(aliases_.begin(), aliases_.end(), name,
                                            [](const SNameAlias& alias, std::u16string_view text) {
                                                return StrCmpNoCase(alias.name, text) < 0;
                                            });
        return found != aliases_.end() && StrEqualNoCase(found->name, name) ? found->row : nullptr;
    }

private:
    struct SNameAlias {
        std::u16string_view name;
        const Row* row;
    };

    std::vector<SNameAlias> aliases_;
};

/// Null when no row has the code.
template <class Row>
constexpr const Row* FindByCode(std::span<const Row> rows, uint32_t code) {
    for (const Row& row : rows)
        if (row.code == code) return &row;
    return nullptr;
}
