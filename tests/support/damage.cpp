/*
 * Feeds damaged copies of a file to a reader, and measures by how much a piece of work raises the
 * peak memory of the process.
 */
#include "support/damage.h"

#include <exception>
#include <string>

#include <gtest/gtest.h>
#include <malloc.h>
#include <sys/resource.h>

void Sweep(const std::vector<std::byte>& sound,
           const std::function<void(const std::vector<std::byte>&)>& read) {
    std::vector<std::byte> file = sound;
    for (size_t position = 0; position < file.size(); ++position) {
        for (const int value : {0x00, 0x7F, 0xFF}) {
            SCOPED_TRACE(std::to_string(position) + " set to " + std::to_string(value));
            file[position] = static_cast<std::byte>(value);
            try {
                read(file);
            } catch (const std::exception&) {
                // as good an answer as any
            }
        }
        // Back to the sound byte, so that no more than one is ever changed.
        file[position] = sound[position];
    }
}

bool TakesLittleMemory(const std::function<void()>& run) {
    constexpr int64_t kMostBytes = 100 << 20;
    const auto getPeak = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        // Linux counts in kilobytes.
        return int64_t{usage.ru_maxrss} * 1024;
    };
    // Or what was freed would be kept, and count, too.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    // A peak never falls: after one of 300 MB, a run that reaches 250 MB counts as 0.
    const int64_t before = getPeak();
    run();
    return getPeak() - before < kMostBytes;
}
