#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "costs/layers/layered_level.h"

/// A file with the values that elements have at certain times (".rdt"), for any number of levels:
///
///     "RDDT", version, a number nobody reads, where the list of levels starts, flags
///     the list: levels, and where each starts
///
/// All are 32-bit numbers. A file of another kind is refused with CArchiveException.
class CRdtReader {
public:
    /// The cache must outlive the reader.
    CRdtReader(CCompStream stream, CBlockCache& cache);
    CRdtReader(const CRdtReader&) = delete;
    CRdtReader& operator=(const CRdtReader&) = delete;

    /// Its levels are asked with the local time of the element, else with universal time.
    bool HasLocalTimes() const { return hasLocalTimes_; }
    uint32_t GetLevelCount() const { return static_cast<uint32_t>(levels_.size()); }
    /// Reads the level when it is first asked for. kXJUnexpected when the file does not have it.
    CRdtLevel& GetLevel(uint32_t index);
    void ReleaseCaches();

private:
    CCompStream stream_;
    CBlockCache& cache_;
    bool hasLocalTimes_ = false;
    std::vector<uint32_t> levelStarts_;
    std::vector<std::unique_ptr<CRdtLevel>> levels_;
};
