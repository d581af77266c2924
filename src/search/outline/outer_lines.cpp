#include "search/outline/outer_lines.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "values/shapes/geometry.h"

namespace {

double SquaredDistance(SGeoPoint a, SGeoPoint b) {
    return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y);
}

/// The area that is certain to lie within the ring.
class InnerArea {
public:
    InnerArea(const SDTLines& streets, SGeoPoint centre, const CDTRingBuilder& sectors)
        : centre_(centre),
          sectors_(sectors),
          width_(sectors.GetSectorWidth() * (std::numbers::pi / 180.0)),
          radii_(sectors.GetSectorCount()) {
        constexpr size_t kSampled = 16;  // one point in 16 is enough to tell how far a sector reaches
        std::vector<double> farthest(radii_.size());
        size_t next = 0;
        for (const uint32_t number : streets.numbers) {
            const std::span<const SGeoPoint> line = streets.store->GetLine(number);
            for (; next < line.size(); next += kSampled) {
                double& known = farthest[GetSectorOf(line[next])];
                known = std::max(known, SquaredDistance(centre, line[next]));
            }
            next -= line.size();
        }
        // Between the corners of neighbouring sectors, the ring comes nearer to the centre by this factor.
        const double bend = std::max(std::cos(width_), 0.0);
        const size_t count = radii_.size();
        for (size_t i = 0; i < count; ++i)
            radii_[i] = bend * bend *
                        std::min({farthest[(i + count - 1) % count], farthest[i], farthest[(i + 1) % count]});
        leastRadius_ = std::ranges::min(radii_);
    }

    bool Contains(SGeoPoint place) const {
        const double distance = SquaredDistance(centre_, place);
        return distance < leastRadius_ || distance < radii_[GetSectorOf(place)];
    }
    /// Whether a line between two points that lie within the area may leave it: a long one crosses more than
    /// two sectors.
    bool MayLeave(SGeoPoint a, SGeoPoint b) const {
        const double share = std::sin(width_);
        return SquaredDistance(a, b) >= share * share * SquaredDistance(centre_, b);
    }

private:
    uint32_t GetSectorOf(SGeoPoint place) const { return sectors_.GetSectorOf(Azimuth(centre_, place)); }

    SGeoPoint centre_;
    const CDTRingBuilder& sectors_;
    double width_;               ///< of a sector, in radians
    std::vector<double> radii_;  ///< of each sector, squared
    double leastRadius_;
};

}  // namespace

std::vector<SDTLinePoint> FindOuterLines(const SDTLines& streets, SGeoPoint centre,
                                         const CDTRingBuilder& sectors) {
    const InnerArea inner(streets, centre, sectors);
    std::vector<SDTLinePoint> outer;
    for (const uint32_t number : streets.numbers) {
        const std::span<const SGeoPoint> line = streets.store->GetLine(number);
        bool wasInside = false;
        bool wasTaken = false;
        for (size_t i = 0; i < line.size(); ++i) {
            const bool isInside = inner.Contains(line[i]);
            const bool isLineOutside = i > 0 && (!wasInside || inner.MayLeave(line[i - 1], line[i]));
            const bool isTaken = !isInside || isLineOutside;
            if (isTaken) {
                if (i > 0 && !wasTaken) outer.push_back({line[i - 1], false});
                outer.push_back({line[i], i > 0});
            }
            wasInside = isInside;
            wasTaken = isTaken;
        }
    }
    return outer;
}
