/*
 * Reads the rows of a landmark table that concern the streets of a path and turns them into
 * records. FindAlong picks the rows, ReadType sorts landmarks from prepositions, and an exception
 * on the way is reported under the table's path and leaves the caller with an empty list.
 */
#include "directions/network/landmark_table.h"

#include "framework/object/error.h"
#include "framework/util/error_report.h"

namespace {

// Indices into kFields, so both must keep the same order. ReadStretch gets edgeFcid alone, the
// first of the four adjacent columns of a stretch.
enum Field : uint32_t { lmType, associationId, calcImportance, name, prepositionCode, edgeFcid, edgeFid };
constexpr const char16_t* kFields[] = {u"LMType",  u"AssociationID",   u"CalcImportance",
                                       u"Name0",   u"PrepositionCode", u"EdgeFCID",
                                       u"EdgeFID", u"EdgeFrmPos",      u"EdgeToPos"};

// "RG" gives no type, which marks a preposition. An unknown word throws, and so costs ReadRecords
// all its rows.
std::optional<LandmarkRecognizerType> ReadType(std::u16string_view word) {
    if (word == u"JG") return LandmarkRecognizerType::guidance;
    if (word == u"PG") return LandmarkRecognizerType::passage;
    if (word != u"RG") ThrowXJException(kXJMissing, {}, u"No such LMType: " + std::u16string(word));
    return std::nullopt;
}

}  // namespace

CLandmarkTable::CLandmarkTable(std::u16string path, CMyUnkPtr<CCommonDatabaseI> table)
    : path_(std::move(path)), rows_(std::move(table), kFields) {}

std::vector<SLandmarkRecord> CLandmarkTable::ReadRecords(const CPathI& path) {
    std::vector<SLandmarkRecord> records;
    const bool areRead = TryOrTell(path_, [&] {
        for (const uint32_t row : rows_.FindAlong(edgeFid, path)) {
            const std::optional<LandmarkRecognizerType> type = ReadType(rows_.ReadTextField(row, lmType));
            // The type decides which columns count: a preposition takes its text from
            // PrepositionCode and gets importance 0.
            records.push_back({.type = type,
                               .association = rows_.ReadInt32Field(row, associationId),
                               .importance = type ? rows_.ReadInt32Field(row, calcImportance) : 0,
                               .text = rows_.ReadTextField(row, type ? name : prepositionCode),
                               .stretch = rows_.ReadStretch(row, edgeFcid)});
        }
    });
    return areRead ? records : std::vector<SLandmarkRecord>();
}
