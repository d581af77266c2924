/*
 * Walks once along the elements of a route and copies the names of a road into short stretches
 * that lack them. Run keeps track of the current road and looks for the next element that has all
 * its names or belongs to another road. CloseGap fills what lies between two parts of the same
 * road, and Run itself fills a short end of the route. Names are views changed in place, so their
 * texts must outlive the values.
 */
#include "directions/names/fix_unnamed.h"

#include <vector>

#include "framework/text/compare.h"

namespace {

class CFixUnnamedPluginImp {
public:
    CFixUnnamedPluginImp(std::span<std::u16string_view> values, size_t width, size_t step,
                         std::span<const double> miles, double sensitivity)
        : values_(values), width_(width), step_(step), count_(miles.size()) {
        // The factor is 1 at 0.5 and grows towards both ends: 0.25 and 0.75 both give 2, and so
        // limits of 0.2 and 0.0125 miles and a ratio of 140.
        const double factor = 0.5 / (sensitivity <= 0.5 ? sensitivity : 1.0 - sensitivity);
        gapLimit_ = 0.1 * factor;
        tailLimit_ = 0.00625 * factor;
        ratioLimit_ = 70.0 * factor;
        // Running sums with one entry more than there are elements, so Measure can take the end of
        // the route. Lengths 0.2 and 0.3 give 0, 0.2 and 0.5.
        miles_.push_back(0.0);
        for (const double length : miles)
            miles_.push_back(miles_.back() + length);
    }

    void Run() {
        size_t named = 0;  // the last element of the road so far
        // Unnamed elements at the start stay so, as no road comes before them.
        while (named < count_ && IsUnnamed(named))
            ++named;
        if (named == count_) return;
        size_t roadStart = 0;
        size_t road = named;  // an element with all names of the road
        while (true) {
            // Elements that lack names of the road follow.
            size_t next = named + 1;
            while (next < count_ && IsWeaker(road, next))
                ++next;
            if (next == count_) {
                const bool startsUnnamed = named + 1 < count_ && IsUnnamed(named + 1);
                // The end of the route has no second part to confirm the road, so a much smaller
                // limit applies, and the first element must lack all names.
                if (startsUnnamed && Measure(named + 1, count_) < tailLimit_) Copy(named, named + 1, count_);
                return;
            }
            if (IsSame(road, next)) {
                // roadStart stays, so the length before a later gap includes this part too.
                if (next > named + 1) CloseGap(roadStart, named, next);
                named = next;
            } else if (next == named + 1) {
                roadStart = road = named = next;
            } else {
                // Another road begins behind the unnamed elements.
                named = SkipUnnamed(named + 1, next);
                roadStart = road = named;
            }
        }
    }

private:
    /// Fills the gap between two parts of a road, as far as it is short enough.
    void CloseGap(size_t roadStart, size_t named, size_t next) {
        size_t roadEnd = next;
        while (roadEnd < count_ && IsSame(next, roadEnd))
            ++roadEnd;
        const double after = Measure(next, roadEnd);
        // When the gap is too long, its next partly named element becomes the near end and the
        // rest is tried again. With a limit of 0.1, unnamed 0.08, partly named 0.05 and unnamed
        // 0.04 make 0.17, which is too long; then only the last 0.04 is filled.
        for (; named + 1 < next; named = SkipUnnamed(named + 1, next)) {
            const double gap = Measure(named + 1, next);
            const double before = Measure(roadStart, named + 1);
            // A longer gap is still filled when the road on both sides is far longer: at ratio 70,
            // a gap of 0.2 miles needs over 14 on each side. The division is reached only with a
            // gap above zero.
            if (gap >= gapLimit_ && !(before / gap > ratioLimit_ && after / gap > ratioLimit_)) continue;
            Copy(next, named + 1, next);
            return;
        }
    }

    std::u16string_view& Name(size_t element, size_t name) {
        return values_[element * width_ + name * step_];
    }
    size_t CountNames() const { return width_ / step_; }
    bool IsUnnamed(size_t element) {
        for (size_t name = 0; name < CountNames(); ++name)
            if (!Name(element, name).empty()) return false;
        return true;
    }
    static bool AreEqual(std::u16string_view a, std::u16string_view b) {
        // Views of the same text need no comparison of characters.
        return a.data() == b.data() ? a.size() == b.size() : StrEqualNoCase(a, b);
    }
    bool IsSame(size_t a, size_t b) {
        for (size_t name = 0; name < CountNames(); ++name)
            if (!AreEqual(Name(a, name), Name(b, name))) return false;
        return true;
    }
    /// Whether an element has the names of the road, but not all of them.
    bool IsWeaker(size_t road, size_t element) {
        bool lacksOne = false;
        for (size_t name = 0; name < CountNames(); ++name) {
            if (Name(element, name).empty())
                lacksOne |= !Name(road, name).empty();
            else if (!AreEqual(Name(road, name), Name(element, name)))
                return false;
        }
        // False for an element with all the names, which leaves that case to IsSame.
        return lacksOne;
    }
    /// The first element with a name, or the end.
    size_t SkipUnnamed(size_t element, size_t end) {
        while (element < end && IsUnnamed(element))
            ++element;
        return element;
    }
    double Measure(size_t first, size_t end) const { return miles_[end] - miles_[first]; }
    void Copy(size_t source, size_t first, size_t end) {
        for (size_t element = first; element < end; ++element)
            for (size_t name = 0; name < CountNames(); ++name)
                Name(element, name) = Name(source, name);
    }

    std::span<std::u16string_view> values_;
    size_t width_;
    size_t step_;
    size_t count_;
    double gapLimit_;
    double tailLimit_;
    double ratioLimit_;
    std::vector<double> miles_;  ///< before each element
};

}  // namespace

void FixUnnamed(std::span<std::u16string_view> values, size_t width, size_t step,
                std::span<const double> miles, double sensitivity) {
    CFixUnnamedPluginImp(values, width, step, miles, sensitivity).Run();
}
