#pragma once

#include <string>

#include "tables/road_groups.h"

/// Road groups on their own, without conditions.
class CRoadGroupsInfoImpl final : public CRoadGroupsInfoI {
public:
    /// Reads a file of road groups. Throws kXJFileNotFound with the path when there is none, kXJNotSupported
    /// for a file of another kind, kXJDataEnded for one that ends too early, and kXJInvalidContent for a
    /// speed that is no number. Streets of speed 0 or less are closed.
    explicit CRoadGroupsInfoImpl(const std::u16string& path);

    std::u16string GetName(uint32_t group) const override {
        return group < names_.size() ? names_[group] : std::u16string();
    }

private:
    std::vector<std::u16string> names_;  ///< none in files that have only speeds
};
