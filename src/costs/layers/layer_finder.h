#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "costs/calendar/time_range.h"

/// The times in which a layer is in force: a span, which may come back again and again.
struct CRdtTimeSliceI {
    TimeRange first = kAllTime;
    std::chrono::seconds period{0};  ///< 0: it does not come back

    InForce TestAt(std::chrono::local_seconds time) const;
};

/// Finds the layers that are in force at a time.
class CRdtLayerFinderI {
public:
    struct Answer {
        std::vector<uint32_t> layers;  ///< the last one first, which counts before the others
        TimeRange range;               ///< in which none begins or ends
    };

    explicit CRdtLayerFinderI(std::vector<CRdtTimeSliceI> slices) : slices_(std::move(slices)) {}

    /// The answer holds until the next question.
    const Answer& Find(std::chrono::local_seconds time);

private:
    std::vector<CRdtTimeSliceI> slices_;                    ///< of each layer
    std::map<std::chrono::local_seconds, Answer> answers_;  ///< given before, by the end of their range
};

/// Layers that fill a whole period one after another also hold in the period before their first one. Several
/// equally long ones begin anew as often as it takes to fill it, if they do so exactly.
void FillPeriod(std::vector<CRdtTimeSliceI>& slices);
