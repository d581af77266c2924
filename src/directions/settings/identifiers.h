#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

/// Numbers names in the order in which they are first met. Letter case counts.
class CIdentifiersCache {
public:
    uint32_t GetNumber(std::u16string_view name) {
        return numbers_.try_emplace(std::u16string(name), static_cast<uint32_t>(numbers_.size()))
            .first->second;
    }
    std::optional<uint32_t> Find(std::u16string_view name) const {
        const auto found = numbers_.find(name);
        if (found == numbers_.end()) return std::nullopt;
        return found->second;
    }

private:
    std::map<std::u16string, uint32_t, std::less<>> numbers_;
};
