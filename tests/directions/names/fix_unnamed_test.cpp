/*
 * Checks FixUnnamed against a slow, plain second implementation and then against the clock. Fix
 * lays a road out as the flat list of texts that FixUnnamed changes in place, and reads the result
 * back as numbers; PlainFix works on the numbers directly. Both get the same random roads and must
 * agree on the names of every element, so a new rule or limit in one needs its counterpart in the
 * other.
 */
#include "directions/names/fix_unnamed.h"

#include <algorithm>
#include <array>
#include <ctime>
#include <random>
#include <string>

#include <gtest/gtest.h>

namespace {

/// Two names for each element; 0 is none.
using Names = std::array<int, 2>;

struct Road {
    std::vector<Names> names;
    std::vector<double> miles;
};

std::vector<Names> Fix(const Road& road, double sensitivity) {
    // The index is the number used in Names. "a" has its own number, so the comparison also shows
    // which spelling a filled gap received.
    constexpr std::array<std::u16string_view, 5> kTexts = {u"", u"A", u"B", u"C", u"a"};
    std::vector<std::u16string_view> values;
    // Each element takes four values: a name, a filler, a name, a filler. That is why the names
    // are read back at offsets 0 and 2.
    for (const Names& names : road.names)
        for (const int name : names)
            values.insert(values.end(), {kTexts[name], u"another value"});
    FixUnnamed(values, 4, 2, road.miles, sensitivity);
    std::vector<Names> fixed;
    for (size_t i = 0; i < values.size(); i += 4) {
        const auto find = [&](size_t value) {
            return static_cast<int>(std::ranges::find(kTexts, values[value]) - kTexts.begin());
        };
        fixed.push_back({find(i), find(i + 2)});
    }
    return fixed;
}

/// Walks along the road once for every gap, and measures everything anew.
class PlainFix {
public:
    // Sensitivity must lie strictly between 0 and 1, or the divisor is not positive. The factor is
    // 1 at 0.5, 2 at 0.25 and about 5 at 0.9, and it stretches all limits below.
    PlainFix(Road road, double sensitivity)
        : road_(std::move(road)), factor_(0.5 / std::min(sensitivity, 1 - sensitivity)) {}

    std::vector<Names> Run() {
        const size_t count = road_.names.size();
        size_t next = 0;
        while (next < count && IsUnnamed(road_.names[next]))
            ++next;
        if (next == count) return road_.names;
        Names run = road_.names[next];
        // The first run counts from element 0, so unnamed elements ahead of the first name add to
        // its length in IsShort.
        size_t runStart = 0;
        size_t lastNamed = next;
        // Counts the elements since lastNamed that are weaker than the run; unnamed counts just
        // those at the beginning of them that have no name at all.
        size_t stretch = 0;
        size_t unnamed = 0;
        size_t i = next + 1;
        for (; i < count; ++i) {
            const Names here = road_.names[i];
            if (IsWeaker(run, here)) {
                if (IsUnnamed(here) && stretch == unnamed) ++unnamed;
                ++stretch;
                continue;
            }
            if (stretch > 0) {
                if (IsSame(here, run) && IsShort(runStart, lastNamed, i)) {
                    std::fill(road_.names.begin() + lastNamed + 1, road_.names.begin() + i, here);
                    lastNamed = i;
                } else {
                    // The gap stays, and the walk resumes at its first element with a name. For
                    // {1,2}, {0,0}, {1,0}, {3,0} the walk stops at 3 with lastNamed 0 and unnamed
                    // 1, so it goes back to element 2, whose {1,0} becomes the run.
                    lastNamed += unnamed + 1;
                    if (!IsSame(here, run)) {
                        run = road_.names[lastNamed];
                        runStart = lastNamed;
                    }
                    i = lastNamed;
                }
                stretch = unnamed = 0;
            } else {
                if (!IsSame(here, run)) {
                    run = here;
                    runStart = i;
                }
                lastNamed = i;
            }
        }
        // A gap at the end has no street behind it to confirm the name, so its limit is a
        // sixteenth of the usual 0.1. It must begin with an unnamed element, but its whole length
        // is measured and filled.
        if (unnamed > 0 && Measure(lastNamed + 1, count) < 0.00625 * factor_)
            std::fill(road_.names.begin() + lastNamed + 1, road_.names.end(), road_.names[lastNamed]);
        return road_.names;
    }

private:
    static bool IsUnnamed(const Names& names) { return names == Names{}; }
    static bool IsSameName(int a, int b) { return a == b || (a % 3 == 1 && b % 3 == 1); }  // "A" and "a"
    static bool IsSame(const Names& a, const Names& b) {
        return IsSameName(a[0], b[0]) && IsSameName(a[1], b[1]);
    }
    // True if here contradicts no name of the run and lacks at least one: {1,0} is weaker than
    // {1,2}, but {1,3} is not.
    static bool IsWeaker(const Names& run, const Names& here) {
        for (size_t i = 0; i < 2; ++i)
            if (here[i] != 0 && !IsSameName(here[i], run[i])) return false;
        return (here[0] == 0 && run[0] != 0) || (here[1] == 0 && run[1] != 0);
    }
    double Measure(size_t first, size_t end) const {
        double miles = 0;
        for (size_t i = first; i < end; ++i)
            miles += road_.miles[i];
        return miles;
    }
    bool IsShort(size_t runStart, size_t lastNamed, size_t next) const {
        size_t end = next;
        while (end < road_.names.size() && IsSame(road_.names[end], road_.names[next]))
            ++end;
        // A gap of 0 miles meets the first condition below, so it never becomes a divisor.
        const double gap = Measure(lastNamed + 1, next);
        const double ratio = 70 * factor_;
        return gap < 0.1 * factor_ ||
               (Measure(runStart, lastNamed + 1) / gap > ratio && Measure(next, end) / gap > ratio);
    }

    Road road_;
    double factor_;
};

TEST(FixUnnamed, FillsStretchesAsAPlainWalkDoes) {
    for (uint32_t seed = 0; seed < 20000; ++seed) {
        std::mt19937 random(seed);
        const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
        Road road;
        const int names = 2 + pick(4);
        for (int i = pick(20); i >= 0; --i) {
            // Repeating the previous names in a third of the picks makes runs long enough to
            // matter.
            const Names previous = road.names.empty() ? Names{1, 2} : road.names.back();
            const Names other{pick(names), pick(2) * pick(names)};
            road.names.push_back(pick(3) == 0 ? previous : other);
            // Sums of these are exact.
            road.miles.push_back(std::array{1.0 / 512, 1.0 / 64, 1.0 / 16, 1.0, 64.0}[pick(5)]);
        }
        const double sensitivity = std::array{0.5, 0.25, 0.9}[pick(3)];
        ASSERT_EQ(Fix(road, sensitivity), PlainFix(road, sensitivity).Run()) << "seed " << seed;
    }
}

// The gap is 50000 elements long and too long to fill. A walk that restarts at each of them, as
// PlainFix does, would take over a billion steps.
TEST(FixUnnamed, NeedsNoLongerPerMileOnALongRoad) {
    constexpr size_t kElements = 200000;
    Road road{std::vector<Names>(kElements, {1, 2}), std::vector<double>(kElements, 0.05)};
    std::fill(road.names.begin() + kElements / 4, road.names.begin() + kElements / 2, Names{1, 0});
    const std::clock_t start = std::clock();
    Fix(road, 0.5);
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
}

}  // namespace
