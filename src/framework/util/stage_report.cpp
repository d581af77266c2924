/*
 * Builds one line from a stage's name and the ticks since its start, and hands it to the debug
 * output in a single call.
 */
#include "framework/util/stage_report.h"

#include <string>

#include "framework/text/number_text.h"
#include "platform/clock.h"
#include "platform/debug_output.h"

void ReportStage(std::u16string_view stage, uint32_t startTicks) {
    std::u16string line(u"KT: ");
    line.append(stage).append(u" = ");
    line.append(Int64ToText(platform::TickCount() - startTicks)).append(u"\n");
    platform::DebugOutput(line);
}
