#include "com/directions/driving_directions.h"

#include <cmath>

#include "com/places/envelope.h"
#include "framework/text/date_time.h"

namespace com {

namespace {

/// A span as a time of day, or from a day on as a date.
DATE ToDate(double minutes) {
    constexpr double kFirstOfJanuary2000 = 36526;
    // Sums of times fall just short of whole seconds.
    constexpr double kRounding = 0.0005;
    const double days = std::trunc(minutes * 60 + kRounding) / kSecondsPerDay;
    return days < 1 ? days : kFirstOfJanuary2000 + days;
}

}  // namespace

DrivingDirections::DrivingDirections(CDirectionsI directions) : directions_(std::move(directions)) {
    for (CDirItemI& item : directions_.items)
        items_.emplace_back(Make<DirItem>(std::move(item)));
    directions_.items.clear();
}

HRESULT DrivingDirections::get_TotalTime(DATE* time) {
    return Give(ToDate(directions_.tripMinutes), time);
}

HRESULT DrivingDirections::get_DriveTime(DATE* time) {
    return Give(ToDate(directions_.travelMinutes), time);
}

HRESULT DrivingDirections::get_Text(BSTR* text) {
    if (!directions_.text) return Refuse(text);
    if (!text) return E_POINTER;
    *text = nullptr;
    return ComGuard([&] {
        std::u16string joined;
        const std::vector<CLngTextI::Line>& lines = directions_.text->lines;
        for (size_t i = 0; i < lines.size(); ++i) {
            if (lines[i].tag == TextTag::length || lines[i].tag == TextTag::time) continue;
            // There are blanks in front even when the first line has been left out: hosts know the text like
            // that.
            if (i > 0) joined += u"  ";
            joined += lines[i].text;
        }
        return GiveText(joined, text);
    });
}

HRESULT DrivingDirections::get_Envelope(IKTRouterEnvelope** envelope) {
    if (!directions_.extent) return Refuse(envelope);
    return GiveKept(envelope_, envelope, [&] { return Make<Envelope>(*directions_.extent); });
}

HRESULT DrivingDirections::get_Item(int32_t index, IKTDirItem** item) {
    const ComPtr<IKTDirItem>* const found = FindItem(items_, index);
    return found ? Give(*found, item) : Refuse(item, E_INVALIDARG);
}

}  // namespace com
