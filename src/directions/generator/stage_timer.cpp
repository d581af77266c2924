/*
 * Takes the tick count when a timer is made and reports the difference when it is destroyed.
 */
#include "directions/generator/stage_timer.h"

#include "framework/object/error.h"
#include "framework/text/number_text.h"
#include "platform/clock.h"
#include "platform/debug_output.h"

// The name is kept as a view, so its text must outlive the timer.
SDirStageTimer::SDirStageTimer(std::u16string_view stage) : stage_(stage), start_(platform::TickCount()) {}

SDirStageTimer::~SDirStageTimer() {
    // Unsigned subtraction stays right when the count wraps: 5 - 4294967290 gives 11.
    const uint32_t milliseconds = platform::TickCount() - start_;
    RunQuietly([&] {
        // Logs are searched by either mark.
        for (const std::u16string_view mark : {u"KT: ", u"ZQ: "}) {
            std::u16string line(mark);
            line.append(stage_).append(u" = ").append(Int64ToText(milliseconds)).append(u"\n");
            platform::DebugOutput(line);
        }
    });
}
