#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The road groups of a dataset, numbered from 0, and how fast one drives on each. Callers may ask for any
/// number: a group that does not exist has no speed, name or condition.
class CRoadGroupsInfoI {
public:
    uint32_t GetGroupCount() const { return static_cast<uint32_t>(speeds_.size()); }
    std::optional<float> GetSpeed(uint32_t group) const;
    /// False when there is no such group, or the speed is no number.
    bool SetSpeed(uint32_t group, float speed);

    // These never change, so any thread may see them at any time.

    /// Empty where it has none.
    std::u16string_view GetName(uint32_t group) const { return names_->Find(group).value_or(u""); }
    /// The condition that streets of the group meet, see query.h; none where groups have no conditions.
    std::optional<std::u16string_view> GetQuery(uint32_t group) const { return queries_->Find(group); }

protected:
    CRoadGroupsInfoI() = default;
    CRoadGroupsInfoI(const CRoadGroupsInfoI&) = default;
    ~CRoadGroupsInfoI() = default;

    /// Only while the groups are read. kXJInvalidContent when their texts would take too much memory.
    void AddGroup(float speed, std::u16string_view name, std::optional<std::u16string_view> query = {});

    std::vector<float> speeds_{};

private:
    /// A text for each group. Neighbours with equal ones share it: a small file may have gigabytes of these.
    class Texts {
    public:
        void Add(std::u16string_view text);
        std::optional<std::u16string_view> Find(uint32_t group) const;

    private:
        struct Place {
            uint32_t start;
            uint32_t length;
        };
        std::u16string all_{};  ///< one behind the other
        std::vector<Place> places_{};
    };

    // Copies share these.
    std::shared_ptr<Texts> names_ = std::make_shared<Texts>();
    std::shared_ptr<Texts> queries_ = std::make_shared<Texts>();
};
