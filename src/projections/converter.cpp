/*
 * Turns a pair of coordinate systems into a chain of at most two links and runs coordinates
 * through it in place. Greenwich degrees are the common ground: one link leads from the source to
 * them, another from them to the target, and a system that already uses them needs no link. If
 * only the units differ, a single link changes the unit. The chain walks its links forwards to
 * convert and backwards to invert, while small function objects decide what happens to an extent,
 * to points or to checked points at each link.
 */
#include "projections/converter.h"

#include <algorithm>
#include <vector>

#include "framework/object/error.h"

namespace {

/// One step from source to target: into a system, out of one, or from one unit into another.
struct Link {
    // The kernel of project and unproject runs forward from degrees into its system; that of
    // changeUnit runs forward from the source unit to the target unit.
    enum Kind { project, unproject, changeUnit };

    Kind kind;
    TransformKernel kernel;
};

// What a chain does at a link. `forward` is the direction of the link's kernel.

struct ConvertExtentAt {
    SGeoExtent& extent;

    bool operator()(const Link& link, bool forward) const {
        return forward ? link.kernel.ForwardExtent(extent) : link.kernel.InverseExtent(extent);
    }
};

struct ConvertPointsAt {
    std::span<SGeoPoint> points;

    bool operator()(const Link& link, bool forward) const {
        return forward ? link.kernel.ForwardPoints(points) : link.kernel.InversePoints(points);
    }
};

/// Refuses degrees that are not on the earth, and those that do not lie in one region once they are known.
struct ConvertPointsCheckedAt {
    std::span<SGeoPoint> points;

    bool operator()(const Link& link, bool forward) const {
        const ConvertPointsAt convert{points};
        if (link.kind == Link::changeUnit) return convert(link, forward);
        // The check has to come first, since the conversion overwrites the degrees.
        if (forward) return AreOnEarth() && convert(link, true);
        // Here the degrees exist only after the conversion, so the points are already changed when
        // the check refuses them.
        return convert(link, false) && AreCompact();
    }

private:
    bool AreOnEarth() const {
        return std::all_of(points.begin(), points.end(), [](const SGeoPoint& point) {
            // A coordinate that is not a number fails these comparisons and is refused too.
            return std::abs(point.x) <= 180.0 && std::abs(point.y) <= 90.0;
        });
    }
    bool AreCompact() const {
        SGeoExtent box;
        ExtendBounds(box, points);
        // Both limits are exclusive, and longitudes are compared as plain numbers: points at -179
        // and 179 degrees count as 358 apart.
        return box.right - box.left < 100.0 && box.top - box.bottom < 90.0;
    }
};

/// Stops at the first link that fails; what earlier ones did stays done. Without links it changes nothing.
class CPrjConvComb : public CPrjConversionI {
public:
    explicit CPrjConvComb(std::vector<Link> links) : links_(std::move(links)) {}

    bool ConvertExtent(SGeoExtent& extent) const override { return Forth(ConvertExtentAt{extent}); }
    bool ConvertPoints(std::span<SGeoPoint> points) const override { return Forth(ConvertPointsAt{points}); }
    bool ConvertPointsChecked(std::span<SGeoPoint> points) const override {
        return Forth(ConvertPointsCheckedAt{points});
    }
    bool InverseExtent(SGeoExtent& extent) const override { return Back(ConvertExtentAt{extent}); }
    bool InversePoints(std::span<SGeoPoint> points) const override { return Back(ConvertPointsAt{points}); }
    bool InversePointsChecked(std::span<SGeoPoint> points) const override {
        return Back(ConvertPointsCheckedAt{points});
    }

protected:
    ~CPrjConvComb() = default;

private:
    template <class Convert>
    bool Forth(const Convert& convert) const {
        // Only unproject runs its kernel backwards here. For a chain of unproject and project,
        // that is the source's inverse followed by the target's forward.
        return std::all_of(links_.begin(), links_.end(),
                           [&](const Link& link) { return convert(link, link.kind != Link::unproject); });
    }
    template <class Convert>
    bool Back(const Convert& convert) const {
        // Both the order and the directions are turned round: the same chain now runs the target's
        // inverse, then the source's forward.
        return std::all_of(links_.rbegin(), links_.rend(),
                           [&](const Link& link) { return convert(link, link.kind == Link::unproject); });
    }

    std::vector<Link> links_;
};

// Must not be asked about an unknown system, which has no unit to look at. The test for a
// geographic system comes first because the prime meridian is a parameter of that class.
bool IsGreenwichDegrees(const CProjectionI& system) {
    return system.IsGeographic() && system.GetUnit()->code == kDegree &&
           system.GetTransform().FindParam(kPrimeMeridian)->GetValue() == 0.0;
}

}  // namespace

CMyUnkPtr<CPrjConversionI> CreateCoordConverter(const CProjectionI& source, const CProjectionI& target) {
    // This has to precede the lines below, as an unknown system has a null datum.
    if (source.IsUnknown() || target.IsUnknown()) ThrowNotSupportedException();
    const SDatumRow& sourceDatum = *source.GetDatum();
    const SDatumRow& targetDatum = *target.GetDatum();
    if (sourceDatum.family != targetDatum.family) ThrowNotSupportedException();

    std::vector<Link> links;
    // Datums are compared by the address of their catalogue row. Two different ones of a family go
    // through degrees even if the transforms are equal; for two geographic systems in Greenwich
    // degrees, such as NAD83 and WGS84, no link is added and coordinates pass unchanged.
    if (&sourceDatum != &targetDatum || !(source.GetTransform() == target.GetTransform())) {
        if (!IsGreenwichDegrees(source))
            links.push_back({Link::unproject, source.GetTransform().GetKernel()});
        if (!IsGreenwichDegrees(target)) links.push_back({Link::project, target.GetTransform().GetKernel()});
    } else if (source.GetUnit()->code != target.GetUnit()->code) {
        links.push_back(
            {Link::changeUnit, TransformKernel(UnitKernel(*source.GetUnit(), *target.GetUnit()))});
    }
    return MakeCounted<CPrjConvComb>(std::move(links));
}
