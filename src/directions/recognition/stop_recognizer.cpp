/*
 * Turns the stops of a path into arrivals and departures, whose places follow from the legs of the
 * elements on both sides of a junction.
 */
#include "directions/recognition/recognizer.h"
#include "framework/object/error.h"

namespace {

class CStopRecognizer final : public CRecognizerI {
public:
    void Start(const CPathI& path) override {
        // With fewer than two stops there is no leg, and without one the index of the last stop
        // would wrap around.
        if (path.stops.size() < 2) ThrowNotSupportedException();
        CRecognizerI::Start(path);
    }

    void Recognize(uint32_t junction, Results& results) override {
        // Leg i leads from stop i to the next one. Several stops may share a place.
        const auto last = static_cast<uint32_t>(GetPath().stops.size() - 1);
        const uint32_t first = junction == 0 ? 0 : LegIndex(junction - 1) + 1;
        const uint32_t end = junction == GetElementCount() ? last + 1 : LegIndex(junction) + 1;
        // With four stops and elements on legs 0, 0, 2, junction 2 covers stops 1 and 2, as leg 1
        // has no element. Inside a leg both bounds are equal, and nothing is added.
        for (uint32_t stop = first; stop < end; ++stop) {
            if (stop > 0)
                AddStop(junction, stop - 1, stop == last ? StopInfo::routeEnd : StopInfo::arrive, results);
            if (stop < last)
                AddStop(junction, stop, stop == 0 ? StopInfo::routeStart : StopInfo::depart, results);
        }
    }

private:
    void AddStop(uint32_t junction, uint32_t leg, StopInfo info, Results& results) const {
        const SPathPosition place = GetPlace(junction);
        AddResult(results, place, place, leg).Set(DataKey::stopInfo, info);
    }
};

}  // namespace

RecognizerPtr CreateStopRecognizer(const SRecognizerSetup&) {
    return std::make_unique<CStopRecognizer>();
}
