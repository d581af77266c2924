/*
 * Reports where the time shift changes, by comparing the values on both sides of a junction. At a
 * stop and at the ends of the route the stop's own value comes in between, so one junction can
 * give two results, the first for the leg that ends and the second for the one that begins.
 */
#include "directions/recognition/recognizer.h"

namespace {

class CTimeZoneRecognizer final : public CRecognizerI {
public:
    void Recognize(uint32_t junction, Results& results) override {
        const std::vector<CPathElementI>& elements = GetPath().elements;
        const std::vector<CDirStopI>& stops = GetPath().stops;
        const uint32_t count = GetElementCount();
        if (junction > 0 && junction < count && !IsBetweenLegs(junction)) {
            AddChange(junction, LegIndex(junction), elements[junction - 1].utcShift,
                      elements[junction].utcShift, results);
            return;
        }
        // A stop may lie in another time zone than the streets before and behind it.
        if (junction > 0) {
            const CPathElementI& last = elements[junction - 1];
            AddChange(junction, last.leg, last.utcShift, stops[last.leg + 1].utcShift, results);
        }
        if (junction < count) {
            const CPathElementI& first = elements[junction];
            AddChange(junction, first.leg, stops[first.leg].utcShift, first.utcShift, results);
        }
    }

private:
    void AddChange(uint32_t junction, uint32_t leg, std::optional<double> before, std::optional<double> after,
                   Results& results) const {
        // An unknown shift on either side gives no result.
        if (!before || !after || *before == *after) return;
        const SPathPosition place = GetPlace(junction);
        CRecognitionData& data = AddResult(results, place, place, leg);
        // Positive when the value grows: from -0.25 to -0.125 it is 0.125, which is three hours.
        data.Set(DataKey::timeZoneShift, *after - *before);
        // The end of the route is tested first, as no element begins there whose leg could be
        // read.
        data.Set(DataKey::isAtLegEnd, junction == GetElementCount() || leg != LegIndex(junction));
    }
};

}  // namespace

RecognizerPtr CreateTimeZoneRecognizer(const SRecognizerSetup&) {
    return std::make_unique<CTimeZoneRecognizer>();
}
