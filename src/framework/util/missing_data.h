#pragma once

#include <cstdint>
#include <exception>

/// Counts for each thread what could not be read and is missing from caches now, so that a search does not
/// try it again for each street. Whoever answers requests releases the caches when the count has grown: the
/// next request may find the file whole again.
class CMissingData {
public:
    static void Note() { ++count_; }
    /// Notes that a request failed, as damaged data may show only when they are used. Not when the host has
    /// stopped it or asked for what there is not, which is kXJUnspecified.
    static void Note(const std::exception& caught);
    static uint32_t GetCount() { return count_; }

private:
    static inline thread_local uint32_t count_ = 0;
};
