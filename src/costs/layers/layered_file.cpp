/*
 * Checks the head of a file, reads where its levels start, and builds each level when it is first
 * asked for.
 */
#include "costs/layers/layered_file.h"

#include "framework/object/error.h"

CRdtReader::CRdtReader(CCompStream stream, CBlockCache& cache) : stream_(std::move(stream)), cache_(cache) {
    constexpr uint32_t kMagic = 0x54444452;  // "RDDT"
    constexpr uint32_t kVersion = 0x01000000;
    enum Flags : uint32_t { kLocalTimes = 1, kSupported = 2 };

    if (stream_.ReadU32() != kMagic || stream_.ReadU32() != kVersion) ThrowStreamOverrun();
    stream_.SkipBits(32);
    const uint32_t listStart = stream_.ReadU32();
    const uint32_t flags = stream_.ReadU32();
    if (!(flags & kSupported)) ThrowNotSupportedException();
    hasLocalTimes_ = flags & kLocalTimes;
    stream_.Seek(listStart);
    levelStarts_ = stream_.ReadU32s(stream_.ReadU32());
    levels_.resize(levelStarts_.size());
}

CRdtLevel& CRdtReader::GetLevel(uint32_t index) {
    Require(index < GetLevelCount(), kXJUnexpected);
    // All levels read through the same stream and move its position for each other, so none may
    // count on where it was left.
    if (!levels_[index]) levels_[index] = std::make_unique<CRdtLevel>(stream_, levelStarts_[index], cache_);
    return *levels_[index];
}

// The levels themselves stay, so references from GetLevel remain valid.
void CRdtReader::ReleaseCaches() {
    for (const std::unique_ptr<CRdtLevel>& level : levels_)
        if (level) level->ReleaseCaches();
}
