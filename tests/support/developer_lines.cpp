/*
 * Passes each debug line to all DeveloperLines alive, through a shared list of pointers to their
 * buffers.
 */
#include "support/developer_lines.h"

#include <string_view>
#include <utility>

#include "platform/debug_output.h"
#include "platform/utf8.h"

namespace {

// Several may listen: a test and the fixture around it. When nobody does, lines are lost.
std::vector<std::vector<std::string>*> listeners;

}  // namespace

DeveloperLines::DeveloperLines() {
    listeners.push_back(&told_);
    // The sink holds no object, so it may stay when the last listener is gone.
    platform::SetDebugSink([](std::u16string_view line) {
        for (std::vector<std::string>* told : listeners)
            told->push_back(platform::ToUtf8(line));
    });
}

DeveloperLines::~DeveloperLines() {
    // Or the sink would write into a dead buffer.
    std::erase(listeners, &told_);
}

std::string DeveloperLines::Take() {
    std::string all;
    for (const std::string& line : std::exchange(told_, {}))
        all += line;
    return all;
}

std::string DeveloperLines::TakeErrors() {
    constexpr std::string_view kMark = "ERROR: ";
    std::string errors;
    // Lines that are no errors are dropped too.
    for (const std::string& line : std::exchange(told_, {}))
        if (line.starts_with(kMark)) errors += line.substr(kMark.size());
    return errors;
}
