/*
 * Answers a host's questions about one line of directions from the item that the object holds.
 * Texts, type and direction are worked out anew at each call, while shape and envelope are made
 * once and kept. What the item lacks is refused or, for the drive text, left empty.
 */
#include "com/directions/dir_item.h"

#include <algorithm>

#include "com/places/envelope.h"
#include "com/places/point.h"

namespace com {

namespace {

// Passages and attached items leave the switch without a number, which get_Type turns into E_FAIL.
std::optional<int32_t> GetType(ItemKind kind) {
    switch (kind) {
        case ItemKind::maneuver: return ktManeuver;
        case ItemKind::dayEnd: return ktDayEnd;
        case ItemKind::dayHeader: return ktDayHeader;
        case ItemKind::restBreak: return ktRest;
        case ItemKind::departure: return ktDeparture;
        case ItemKind::arrival: return ktArrival;
        case ItemKind::passage:
        case ItemKind::attached: break;
    }
    return std::nullopt;
}

}  // namespace

HRESULT DirItem::get_Text(BSTR* text) {
    if (!text) return E_POINTER;
    *text = nullptr;
    return ComGuard([&] {
        std::u16string joined;
        for (const CLngTextI::Line& line : item_.text.lines) {
            if (line.tag == TextTag::length || line.tag == TextTag::time || line.tag == TextTag::instruction)
                continue;
            // Looks at the text so far and not at the line's index, so that a first line left out
            // leaves no blanks in front.
            if (!joined.empty()) joined += u"  ";
            joined += line.text;
        }
        return GiveText(joined, text);
    });
}

HRESULT DirItem::get_DriveText(BSTR* text) {
    const std::vector<CLngTextI::Line>& lines = item_.text.lines;
    // Takes the first instruction only; without one, the text is empty.
    const auto drive = std::ranges::find(lines, TextTag::instruction, &CLngTextI::Line::tag);
    return GiveText(drive == lines.end() ? std::u16string_view() : drive->text, text);
}

HRESULT DirItem::get_Type(int32_t* type) {
    if (!type) return E_POINTER;
    const std::optional<int32_t> known = GetType(item_.kind);
    return known ? Give(*known, type) : E_FAIL;
}

HRESULT DirItem::get_LegIndex(int32_t* index) {
    // Hosts expect E_FAIL here, although all other methods answer E_POINTER.
    return index ? Give(static_cast<int32_t>(item_.leg), index) : E_FAIL;
}

HRESULT DirItem::get_Shape(IKTPointsCollection** points) {
    if (!item_.shape) return Refuse(points);
    return GiveKept(
        shape_, points, [&] { return ListPoints(*item_.shape); }, E_OUTOFMEMORY);
}

HRESULT DirItem::get_Envelope(IKTRouterEnvelope** envelope) {
    // The shape decides here too, although the envelope is made from the extent.
    if (!item_.shape) return Refuse(envelope);
    return GiveKept(envelope_, envelope, [&] { return Make<Envelope>(item_.extent); });
}

HRESULT DirItem::get_Direction(int32_t* sector) {
    if (!sector) return E_POINTER;
    constexpr double kSectorDegrees = 45;
    // Written as a negation so that NaN, which fails every comparison, is refused before the cast.
    if (!(item_.azimuth >= 0 && item_.azimuth <= 360)) return E_FAIL;
    // Sectors are centred on their directions: 100 degrees give 2.22 + 0.5, cut to 2, and 10
    // degrees give 0, which is told as ktNorth.
    const int32_t nearest = static_cast<int32_t>(item_.azimuth / kSectorDegrees + 0.5);
    *sector = nearest == 0 ? ktNorth : nearest;
    return S_OK;
}

}  // namespace com
