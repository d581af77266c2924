#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "directions/network/street_rows.h"
#include "directions/settings/vocabulary.h"

/// A row of a table of landmarks: a landmark, or the preposition that tells where it lies from a street
/// behind it.
struct SLandmarkRecord {
    std::optional<LandmarkRecognizerType> type;  ///< none for a preposition
    int32_t association;                         ///< a number that a landmark and its prepositions share
    int32_t importance;
    std::u16string text;  ///< the landmark's name, or the preposition
    SStreetStretch stretch;
};

/// A table of landmarks.
class CLandmarkTable {
public:
    /// kXJMissing for a table that lacks one of the fields.
    CLandmarkTable(std::u16string path, CMyUnkPtr<CCommonDatabaseI> table);

    /// The rows about the streets of a path, in the order of the table. None at all when one of them cannot
    /// be read.
    std::vector<SLandmarkRecord> ReadRecords(const CPathI& path);
    /// Releases what was read of the table.
    void Reset() { rows_.Reset(); }

private:
    std::u16string path_;
    CStreetRows rows_;
};
