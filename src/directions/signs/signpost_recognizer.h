#pragma once

#include <memory>
#include <optional>

#include "directions/network/dir_setup.h"
#include "directions/path/path.h"
#include "directions/signs/sign_rows.h"

/// Finds the signs that a route follows.
class CSignpostRecognize {
public:
    /// kXJMissing for a table of signs that lacks a field.
    explicit CSignpostRecognize(const CSignPostsI& signs)
        : rows_(signs.table), isNumberedFromOne_(signs.isNumberedFromOne), maxSequence_(signs.maxSequence) {}

    /// The sign at the end of an element that points to where the path goes on.
    std::optional<int32_t> FindSign(const CPathI& path, uint32_t element);
    void Reset() { rows_.Reset(); }

private:
    // Whether the path goes where a sign at the end of one of its elements points.
    bool FollowsStreets(const CPathI& path, uint32_t element, int32_t sign);
    bool FollowsStretches(const CPathI& path, uint32_t element, int32_t sign);
    bool MeetsTarget(const CPathI& path, uint32_t element, int32_t sign);

    CSignRows rows_;
    bool isNumberedFromOne_;
    uint32_t maxSequence_;
};
