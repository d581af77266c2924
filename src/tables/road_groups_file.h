#pragma once

#include <string>

#include "tables/road_groups.h"

/// Road groups without a table that shows them.
class CRoadGroupsInfoImpl final : public CRoadGroupsInfoI {
public:
    /// Reads a file of road groups. Throws kXJFileNotFound with the path when there is none, kXJNotSupported
    /// for a file of another kind, kXJDataEnded for one that ends too early, and kXJInvalidContent for a
    /// speed that is no number. Streets of speed 0 or less are closed.
    explicit CRoadGroupsInfoImpl(const std::u16string& path);
    /// Copies others, whose speeds may then change.
    explicit CRoadGroupsInfoImpl(const CRoadGroupsInfoI& groups) : CRoadGroupsInfoI(groups) {}
};
