#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "framework/object/counted.h"
#include "framework/object/error.h"
#include "framework/util/geo_extent.h"
#include "values/records/field_list.h"
#include "values/records/record.h"

class CShapeF64I;

// A table of a routing dataset, whatever stores it: fields, and blocks of records. Operations answer whether
// there is such a field, block or record. They throw failures that may pass, see MayPass, and others only
// where their comments say so.

/// The records of one block, each with the fields for which the block was asked.
class CCommonDatabaseBlockI {
public:
    virtual uint32_t GetRecordCount() const = 0;
    /// Empty past the last record.
    virtual CMyUnkPtr<XJ::CSTRecordI> GetRecord(uint32_t index) = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CCommonDatabaseBlockI() = default;
};

/// The lines of the records of a block, one after another.
struct SBlockLines {
    std::vector<SGeoPoint> points{};
    std::vector<uint32_t> ends{};  ///< of each record: behind its last point
    std::vector<uint32_t> gaps{};  ///< within lines: before the points of these numbers, in ascending order

    /// Empty for a record without one.
    std::span<const SGeoPoint> GetLine(uint32_t index) const {
        const uint32_t begin = index == 0 ? 0 : ends[index - 1];
        return std::span(points).subspan(begin, ends[index] - begin);
    }
    /// The same, cut at its gaps.
    std::vector<std::span<const SGeoPoint>> GetParts(uint32_t index) const;
};

/// The numbers that a field has in the records of a block, as formulas read them.
struct SBlockNumbers {
    std::vector<double> numbers{};  ///< NaN where there is none; empty when the block cannot be read
    std::u16string word{};          ///< the first text that is no number, and so counts as 0
};

/// What a computed field gives.
enum class FormulaKind : uint32_t {
    geometry = 0,
    text = 1,
    number = 2,
    boolean = 3,
    limit = 4,  ///< a number, but none where all that the formula reads is null or blank
};

/// The records that a search selects, in ascending order. They are read and tested as the browser gets to
/// them.
class CCommonRecordIDBrowserI {
public:
    /// Back to the first record.
    virtual void Reset() = 0;
    /// None at the end, and when the records that follow cannot be read.
    virtual std::optional<SRecordPlace> Next() = 0;
    /// The first record from `place` on; the next one follows it. Does not move backwards.
    virtual std::optional<SRecordPlace> SkipTo(SRecordPlace place) = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CCommonRecordIDBrowserI() = default;
};

/// Finds the records of a table by a field of integers.
class CCommonDBFieldIndexI {
public:
    /// The records whose field has a number, and no others. They belong to the index until it is asked again.
    /// None when the index cannot tell. kXJMissing when it leaves open which records it means and their field
    /// cannot be read.
    virtual std::optional<std::span<const SRecordPlace>> FindRecords(int32_t number) = 0;
    /// Drops what it keeps of the table's records.
    virtual void ReleaseCaches() = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CCommonDBFieldIndexI() = default;
};

/// What a search for records asks for: a condition on the fields, see rec_test.h, or a place, or both.
struct SRecordSearch {
    std::u16string_view filter{};
    // What the record's shape has to meet, one of the two.
    std::optional<SGeoExtent> rectangle{};
    const CShapeF64I* shape = nullptr;  ///< a line or an area
    uint32_t shapeField = 0;
};

/// How likely a field has the shapes of its records, from 0 for those without any. Besides their lines,
/// streets may have places for labels, or the lines of another map.
uint32_t RateShapes(const CAttField& field);

class CCommonDatabaseI {
public:
    /// The file that has the records, for messages. Only tables of streets tell it.
    virtual std::u16string_view GetPath() const { return {}; }
    virtual uint32_t GetFieldCount() const = 0;
    virtual std::optional<CAttField> GetFieldInfo(uint32_t field) const = 0;
    /// The first field of this name, whatever its letter case.
    std::optional<uint32_t> FindField(std::u16string_view name) const;
    /// The last one, which counts where a table stands for a list of settings.
    std::optional<uint32_t> FindLastField(std::u16string_view name) const;
    /// The same for a table that must have one: kXJMissing with its name when there is none.
    uint32_t GetLastField(std::u16string_view name) const;
    /// The field in which the records have their shapes, see RateShapes.
    std::optional<uint32_t> FindShapeField() const;
    /// The same for a table that must have one: kXJMissing when there is none.
    uint32_t GetShapeField() const;
    /// kXJMissing with the name of a field.
    [[noreturn]] void ThrowUnreadable(uint32_t field) const;
    /// Adds a field that is computed from others, and answers its number. Only levels of a network have such
    /// fields.
    virtual std::optional<uint32_t> AddFormulaField(std::u16string_view, FormulaKind, std::u16string_view) {
        return std::nullopt;
    }

    /// One more than the highest block number. A table may have gaps.
    virtual uint32_t GetBlockCount() const = 0;
    virtual bool IsBlockValid(uint32_t block) const = 0;
    bool AreAllBlocksValid() const;
    /// Empty when the block does not exist or cannot be read, or has no such field.
    virtual CMyUnkPtr<CCommonDatabaseBlockI> GetBlock(uint32_t block, std::span<const uint32_t> fields) = 0;
    /// Calls `visit` with the place of every record and the record, which has the listed fields. Throws
    /// kXJMissing for a record that cannot be read.
    template <class Visit>
    void VisitRecords(std::span<const uint32_t> fields, Visit visit);
    /// The same for the records of one block.
    template <class Visit>
    void VisitBlock(uint32_t number, std::span<const uint32_t> fields, Visit visit);
    /// The numbers of a block, for users that need them again and again.
    virtual SBlockNumbers ReadNumbers(uint32_t block, uint32_t field);
    /// The points of the shapes that a field has there, likewise. Only tables of streets have them. Throws
    /// when the block cannot be read.
    virtual SBlockLines ReadLines(uint32_t, uint32_t) { ThrowNotSupportedException(); }
    /// Drops cached data; what was handed out stays valid.
    virtual void ReleaseCaches() = 0;

    // Records are also known by an id and by their position in the whole table. Mostly both are one number.
    virtual uint32_t GetRecordCount() const = 0;
    virtual std::optional<uint32_t> MakeRecordID(SRecordPlace place) const = 0;
    virtual std::optional<SRecordPlace> CrackRecordID(uint32_t id) const = 0;
    virtual std::optional<uint32_t> PositionToRecordID(uint32_t position) const { return position; }
    virtual std::optional<uint32_t> RecordIDToPosition(uint32_t id) const { return id; }
    virtual std::optional<SRecordPlace> FindRecord(uint32_t position) const;

    // Where the shapes of a field lie, all of them or those of one block. None when it has no shapes or
    // nobody knows.
    virtual std::optional<SGeoExtent> GetFieldExtent(uint32_t) const { return std::nullopt; }
    virtual std::optional<SGeoExtent> GetBlockExtent(uint32_t, uint32_t) const { return std::nullopt; }

    // Searches. None, or empty, when the table does not offer them or they fail.

    /// The blocks that can hold shapes in a rectangle, in ascending order.
    virtual std::optional<std::vector<uint32_t>> BrowseBlocksInRect(uint32_t, const SGeoExtent&) {
        return std::nullopt;
    }
    virtual CMyUnkPtr<CCommonRecordIDBrowserI> QueryRecords(const SRecordSearch&) { return {}; }
    virtual CMyUnkPtr<CCommonDBFieldIndexI> GetFieldIndex(uint32_t) { return {}; }

    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CCommonDatabaseI() = default;
};

template <class Visit>
void CCommonDatabaseI::VisitRecords(std::span<const uint32_t> fields, Visit visit) {
    for (uint32_t block = 0; block < GetBlockCount(); ++block)
        if (IsBlockValid(block)) VisitBlock(block, fields, visit);
}

template <class Visit>
void CCommonDatabaseI::VisitBlock(uint32_t number, std::span<const uint32_t> fields, Visit visit) {
    const CMyUnkPtr<CCommonDatabaseBlockI> block = GetBlock(number, fields);
    RequireFound(block);
    for (uint32_t index = 0; index < block->GetRecordCount(); ++index) {
        const CMyUnkPtr<XJ::CSTRecordI> record = block->GetRecord(index);
        RequireFound(record);
        visit(SRecordPlace{number, index}, *record);
    }
}
