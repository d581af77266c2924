/*
 * Joins a level number, a name and a figure into one text, with no space before the name.
 */
#include "search/level/level_report.h"

#include "framework/text/number_text.h"

std::u16string ShowLevelFigure(uint32_t level, std::u16string_view name, uint32_t figure) {
    std::u16string text(u"L");
    text.append(Int64ToText(level)).append(name);
    return text.append(u" = ").append(Int64ToText(figure));
}
