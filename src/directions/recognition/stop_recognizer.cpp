#include "directions/recognition/recognizer.h"
#include "framework/object/error.h"

namespace {

class CStopRecognizer final : public CRecognizerI {
public:
    void Start(const CPathI& path) override {
        if (path.stops.size() < 2) ThrowNotSupportedException();
        CRecognizerI::Start(path);
    }

    void Recognize(uint32_t junction, Results& results) override {
        // Leg i leads from stop i to the next one. Several stops may share a place.
        const auto last = static_cast<uint32_t>(GetPath().stops.size() - 1);
        const uint32_t first = junction == 0 ? 0 : LegIndex(junction - 1) + 1;
        const uint32_t end = junction == GetElementCount() ? last + 1 : LegIndex(junction) + 1;
        const SPathPosition place = GetPlace(junction);
        // The driver arrives by the street before, which may have a name that the next leg does not know.
        const SPathPosition arrival = junction == 0 ? place : SPathPosition{junction - 1, 1.0};
        for (uint32_t stop = first; stop < end; ++stop) {
            if (stop > 0)
                AddResult(results, place, arrival, stop - 1)
                    .Set(DataKey::stopInfo, stop == last ? StopInfo::routeEnd : StopInfo::arrive);
            if (stop < last)
                AddResult(results, place, place, stop)
                    .Set(DataKey::stopInfo, stop == 0 ? StopInfo::routeStart : StopInfo::depart);
        }
    }
};

}  // namespace

RecognizerPtr CreateStopRecognizer(const SRecognizerSetup&) {
    return std::make_unique<CStopRecognizer>();
}
