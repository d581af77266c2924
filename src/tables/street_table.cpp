/*
 * Presents a block database as a table whose fields are formulas over the stored ones.
 * FindOrMakeRequest turns a list of field numbers into a shared request that says which database
 * fields to read; Block and Record then evaluate the formulas when a value is asked for. Searches
 * by place narrow down the blocks with the shape index where there is one, and QueryRecords leaves
 * the test of single records to a CStreetRecordBrowser. The table keeps its fields, recent
 * requests and the indexes, which are loaded at first use.
 */
#include "tables/street_table.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "blockdb/index/query_processor.h"
#include "framework/paths/path_functions.h"
#include "framework/util/block_cache.h"
#include "framework/util/ref_count_cache.h"
#include "framework/util/truncate.h"
#include "projections/map_projections.h"
#include "tables/record_search.h"
#include "values/types/conversion.h"

namespace {

/// An index of the database may name whole blocks, or records with other numbers, too. The records of such
/// blocks are sorted by their numbers, once.
class CCommonDBKTFieldIndex : public CCommonDBFieldIndexI {
public:
    /// The index belongs to the table.
    CCommonDBKTFieldIndex(CMyUnkPtr<CCommonDatabaseI> table, uint32_t field, CKTIndexI& index)
        : table_(std::move(table)), field_(field), index_(index), sorted_(cache_, table_->GetBlockCount()) {}

    // Takes the records straight from the index if it can name them. Otherwise an equality search
    // names blocks, and AddRecords picks the matching records out of them. That result lies in
    // places_, so it holds only until the next call. None means that the index could answer
    // neither way, which differs from an empty result.
    std::optional<std::span<const SRecordPlace>> FindRecords(int32_t number) override {
        if (const auto records = index_.FindRecords(number)) return records;
        const CRDataType value(number);
        const std::optional<SIndexHits> hits = index_.Evaluate(ClauseKind::equal, {&value, 1});
        if (!hits) return std::nullopt;
        places_.clear();
        for (size_t i = 0; i < hits->blocks.GetCount(); ++i)
            AddRecords(hits->blocks[i].blockId, number);
        return places_;
    }
    // Leaves places_ alone, so a result that lies there stays readable.
    void ReleaseCaches() override { sorted_.Clear(); }

private:
    /// Neighbours with the same number. There may be millions, as equal records take no bits.
    struct Run {
        // Compares in the order of the members, number first and then first. Sort orders the runs
        // by this, and the binary search in AddRecords depends on it.
        friend auto operator<=>(const Run&, const Run&) = default;

        int32_t number;
        uint32_t first;
        // One past the last record of the run.
        uint32_t end;
    };

    void AddRecords(uint32_t block, int32_t number) {
        const std::vector<Run>& runs = sorted_.Look(block, [&] { return Sort(block); });
        // Runs of one number stand together, ordered by their first record. With {7,0,3} and
        // {7,5,6}, a search for 7 adds the records 0, 1, 2 and 5 of the block.
        auto run = std::ranges::lower_bound(runs, number, {}, &Run::number);
        for (; run != runs.end() && run->number == number; ++run)
            for (uint32_t index = run->first; index < run->end; ++index)
                places_.push_back({block, index});
    }

    std::vector<Run> Sort(uint32_t block) {
        std::vector<Run> runs;
        table_->VisitBlock(block, {&field_, 1}, [&](SRecordPlace place, XJ::CSTRecordI& record) {
            const CRDataType* value = record.GetValue(0);
            if (value && value->IsNull()) return;
            // Integers may be stored as decimals or texts, of which indexes make the same keys.
            const std::optional<double> stored = value ? FormulaNumber(*value) : std::nullopt;
            // Skipping the record would make an unreadable number look like one that is not there.
            if (!stored) table_->ThrowUnreadable(field_);
            const auto number = TruncateTo<int32_t>(*stored);
            // A number with a fraction or beyond 32 bits cannot equal any number asked for: 12.5
            // becomes 12, which differs, and the record is left out.
            if (number != *stored) return;
            // A run goes on only with the same number in the very next record. The numbers 7, 7,
            // 9, 7 give {7,0,2}, {9,2,3} and {7,3,4}. A new run starts empty, and the line after
            // this condition extends it by the record.
            if (runs.empty() || runs.back().number != number || runs.back().end != place.index)
                runs.push_back({number, place.index, place.index});
            ++runs.back().end;
        });
        std::ranges::sort(runs);
        return runs;
    }

    /// Enough for ten million rows in no order. Where the rows of each street lie all over a larger table,
    /// they would be sorted anew for each.
    static constexpr size_t kSortedBytes = size_t{128} << 20;

    // Holding the table keeps index_ valid, which is a plain reference into it.
    CMyUnkPtr<CCommonDatabaseI> table_;
    uint32_t field_;
    CKTIndexI& index_;
    // Has to be declared before sorted_, whose constructor takes it.
    CBlockCache cache_{kSortedBytes};
    CBlockTable<std::vector<Run>> sorted_;
    std::vector<SRecordPlace> places_;  ///< found last
};

}  // namespace

namespace street_table {

// Shared by the table and the requests that read it, so a request can outlive its place in the
// table's list.
struct SField {
    CAttField description;
    CFormulaFieldI value;
};

/// A list of fields that are read together, and what they need of the database. Records keep the list alive,
/// and with it the fields.
struct SRequest {
    struct SComputedField {
        std::shared_ptr<SField> field;
        std::vector<uint32_t> inputs;  ///< the positions in the database's records of what it reads
    };

    std::vector<uint32_t> numbers;
    std::vector<SComputedField> fields;
    std::vector<uint32_t> databaseFields;  ///< each once
};

namespace {

/// A record of the database, seen through the fields of a table.
class Record : public XJ::CSTRecordI {
public:
    // One slot a field, so that evaluating one field leaves the values of the others in place.
    explicit Record(std::shared_ptr<const SRequest> request)
        : request_(std::move(request)), values_(request_->fields.size()) {}

    void SetSource(CMyUnkPtr<XJ::CSTRecordI> source) { source_ = std::move(source); }

    uint32_t GetFieldCount() const override { return static_cast<uint32_t>(values_.size()); }
    const CRDataType* GetValue(uint32_t position) override {
        if (position >= values_.size()) return nullptr;
        const SRequest::SComputedField& field = request_->fields[position];
        // Needs a source. Block::GetRecord hands out no record without one.
        return field.field->value.Evaluate(*source_, field.inputs, values_[position]);
    }

private:
    std::shared_ptr<const SRequest> request_;
    CMyUnkPtr<XJ::CSTRecordI> source_;
    std::vector<CRDataType> values_;
};

class Block : public CCommonDatabaseBlockI {
public:
    Block(std::shared_ptr<const SRequest> request, CMyUnkPtr<CKTRecSetI> records)
        : request_(std::move(request)), records_(std::move(records)) {}

    uint32_t GetRecordCount() const override { return records_->GetRecordCount(); }
    // Reuses a spare record if there is one, and otherwise makes one and adds it to the spares.
    // The index goes to the database unchanged, as records of a block are numbered alike on both
    // sides.
    CMyUnkPtr<XJ::CSTRecordI> GetRecord(uint32_t index) override {
        CMyUnkPtr<Record> record = spare_.TakeSpare();
        if (record) {
            record->SetSource({});  // so that the database can use its own record again
        } else {
            record = MakeCounted<Record>(request_);
            spare_.Add(record);
        }
        CMyUnkPtr<XJ::CSTRecordI> source = records_->GetRecord(index);
        // The record without a source stays behind in spare_ and gets one when it is next used.
        if (!source) return {};
        record->SetSource(std::move(source));
        return record;
    }

private:
    static constexpr size_t kSpareRecords = 3;

    std::shared_ptr<const SRequest> request_;
    CMyUnkPtr<CKTRecSetI> records_;
    CRefCountCache<Record> spare_{kSpareRecords};
};

// Returns null if any number is not a field of the table. The same field may be asked for twice
// and then has two entries.
std::shared_ptr<const SRequest> MakeRequest(std::span<const uint32_t> numbers,
                                            std::span<const std::shared_ptr<SField>> fields) {
    auto request = std::make_shared<SRequest>();
    request->numbers.assign(numbers.begin(), numbers.end());
    for (const uint32_t number : numbers) {
        if (number >= fields.size()) return nullptr;
        SRequest::SComputedField& field =
            request->fields.emplace_back(SRequest::SComputedField{fields[number], {}});
        // Database fields that several formulas read are fetched once. If the first formula reads
        // field 4 and the second reads 2 and 4, databaseFields becomes {4, 2}, and the inputs are
        // {0} and {1, 0}.
        for (const uint32_t input : field.field->value.GetFields())
            field.inputs.push_back(AddOnce(request->databaseFields, input));
    }
    return request;
}

}  // namespace

}  // namespace street_table

using namespace street_table;

CCommonDbKTBaseImp::CCommonDbKTBaseImp(CMyUnkPtr<CKTBlockSetI> blocks) : blocks_(std::move(blocks)) {}

CCommonDbKTBaseImp::~CCommonDbKTBaseImp() = default;

// A field gets the count so far as its number, so the order of the calls decides how callers
// address the fields. The type has to be taken from the value before it is moved away.
void CCommonDbKTBaseImp::AddField(std::u16string_view name, CFormulaFieldI value) {
    CAttField description{CMyString(name), GetFieldCount(), value.GetFieldType()};
    fields_.push_back(std::make_shared<SField>(SField{std::move(description), std::move(value)}));
}

void CCommonDbKTBaseImp::AddFields(std::vector<SDerivedField> fields) {
    for (SDerivedField& field : fields)
        AddField(field.name, std::move(field.value));
}

std::optional<CAttField> CCommonDbKTBaseImp::GetFieldInfo(uint32_t field) const {
    return field < fields_.size() ? std::optional(fields_[field]->description) : std::nullopt;
}

uint32_t CCommonDbKTBaseImp::GetBlockCount() const {
    return GetDatabase().GetRecords().GetBlockCount();
}

bool CCommonDbKTBaseImp::IsBlockValid(uint32_t block) const {
    return block < GetBlockCount();
}

// Null for unknown fields, and also when the block or its record set cannot be made, as records is
// then still empty after TryRun.
CMyUnkPtr<CCommonDatabaseBlockI> CCommonDbKTBaseImp::GetBlock(uint32_t block,
                                                              std::span<const uint32_t> fields) {
    const std::shared_ptr<const SRequest> request = FindOrMakeRequest(fields);
    CMyUnkPtr<CCommonDatabaseBlockI> records;
    if (request)
        TryRun([&] {
            records = MakeCounted<Block>(request,
                                         blocks_->GetBlock(block)->CreateRecordSet(request->databaseFields));
        });
    return records;
}

std::shared_ptr<const SRequest> CCommonDbKTBaseImp::FindOrMakeRequest(std::span<const uint32_t> fields) {
    constexpr size_t kMaxRequests = 16;
    // The order of the fields counts: {1, 2} and {2, 1} are different requests, because positions
    // in the records follow it.
    const auto known = std::ranges::find_if(
        requests_, [&](const auto& request) { return std::ranges::equal(request->numbers, fields); });
    if (known != requests_.end()) return *known;

    std::shared_ptr<const SRequest> request = MakeRequest(fields, fields_);
    if (!request) return nullptr;
    // Drops the request that was added first, however often it is used. Blocks and records that
    // still need it hold it themselves.
    if (requests_.size() == kMaxRequests) requests_.erase(requests_.begin());
    return requests_.emplace_back(std::move(request));
}

void CCommonDbKTBaseImp::ReleaseCaches() {
    blocks_->ClearCache();
    GetDatabase().ReleaseCaches();
    for (const std::shared_ptr<SField>& field : fields_)
        field->value.Reset();
}

uint32_t CCommonDbKTBaseImp::GetRecordCount() const {
    return GetDatabase().GetRecords().GetRecordCount();
}

std::optional<uint32_t> CCommonDbKTBaseImp::MakeRecordID(SRecordPlace place) const {
    return GetDatabase().GetRecords().MakeId(place);
}

std::optional<SRecordPlace> CCommonDbKTBaseImp::CrackRecordID(uint32_t id) const {
    return GetDatabase().GetRecords().Crack(id);
}

// A position counts through all records, while an ID is the database's own number for a record.
// The two must not be mixed: FindRecord takes a position, CrackRecordID an ID.
std::optional<uint32_t> CCommonDbKTBaseImp::PositionToRecordID(uint32_t position) const {
    return GetDatabase().GetRecords().RecordNumberToId(position);
}

std::optional<SRecordPlace> CCommonDbKTBaseImp::FindRecord(uint32_t position) const {
    return GetDatabase().GetRecords().FindRecord(position);
}

std::optional<uint32_t> CCommonDbKTBaseImp::RecordIDToPosition(uint32_t id) const {
    return GetDatabase().GetRecords().IdToRecordNumber(id);
}

// Reads the numbers as the base class does, then looks into the stored columns behind the field.
// If one of them gives no value for any record, the whole result is dropped.
SBlockNumbers CCommonDbKTBaseImp::ReadNumbers(uint32_t block, uint32_t field) {
    SBlockNumbers read = CCommonDatabaseI::ReadNumbers(block, field);
    const size_t count = read.numbers.size();
    if (count == 0) return read;
    // Once damage has shown, a column has no values. That must not pass for streets without any.
    const std::vector<uint32_t>& sources = fields_[field]->value.GetFields();
    const CMyUnkPtr<CKTRecSetI> records = blocks_->GetBlock(block)->CreateRecordSet(sources);
    for (uint32_t position = 0; position < sources.size(); ++position) {
        uint32_t index = 0;
        // Stops at the first value, so an intact column usually costs one record. A stored null is
        // a value too, only a missing pointer is not; a column full of nulls therefore passes.
        while (index < count && !records->GetRecord(index)->GetValue(position))
            ++index;
        if (index == count) return {};
    }
    return read;
}

// Collects the points of all shapes in a block in one list. The entry in ends tells where the
// points of a record stop, and gaps tells where a new part starts within a record.
SBlockLines CCommonDbKTBaseImp::ReadLines(uint32_t block, uint32_t field) {
    const std::optional<CKTShapeInfo> info = GetShapeInfo(field);
    // Also makes sure that the field exists and is a shape, which the accesses to fields_ below
    // rely on.
    RequireFound(info);
    const CMyUnkPtr<CKTBlockI> stored = blocks_->GetBlock(block);
    const uint32_t source = fields_[field]->value.GetFields().front();
    CBlockShape32I* shapes = nullptr;
    TryRun([&] { shapes = stored->GetColumns().GetShapes(stored->GetHeader().GetFields()[source]); });
    SBlockLines lines;
    CBlockShape32I::Decoded decoded;
    const auto addPoints = [&](uint32_t index) {
        if (!shapes || shapes->IsNull(index)) return;
        const auto [points, partEnds] = shapes->GetGeometry(index, decoded);
        // Has to run before the points are added, as it counts from their present number. After 10
        // earlier points, a shape with part ends 2 and 5 gives a gap at 12, and its record ends at
        // 15.
        for (size_t part = 1; part < partEnds.size(); ++part)
            lines.gaps.push_back(static_cast<uint32_t>(lines.points.size()) + partEnds[part - 1]);
        for (const SPoint32 point : points)
            lines.points.push_back(info->grid.Place(point.x, point.y));
    };
    for (uint32_t index = 0; index < stored->GetRecordCount(); ++index) {
        // A failure concerns a single record. It still gets its entry in ends, equal to the one
        // before if it added no points, so that ends stays aligned with the record numbers.
        TryRun([&] { addPoints(index); });
        lines.ends.push_back(static_cast<uint32_t>(lines.points.size()));
    }
    return lines;
}

std::optional<CKTShapeInfo> CCommonDbKTBaseImp::GetShapeInfo(uint32_t field) const {
    if (field >= fields_.size() || !fields_[field]->description.type.IsShape()) return std::nullopt;
    // The database knows the shape under the number of the stored field that the formula reads,
    // which can differ from the field's number in this table.
    return GetDatabase().GetShapeInfo(fields_[field]->value.GetFields().front());
}

std::optional<SGeoExtent> CCommonDbKTBaseImp::GetFieldExtent(uint32_t field) const {
    const std::optional<CKTShapeInfo> shapes = GetShapeInfo(field);
    return shapes ? std::optional(shapes->grid.Place(shapes->extent)) : std::nullopt;
}

std::optional<SGeoExtent> CCommonDbKTBaseImp::GetBlockExtent(uint32_t block, uint32_t field) const {
    const std::optional<CKTShapeInfo> shapes = GetShapeInfo(field);
    if (!shapes || !shapes->index) return std::nullopt;
    const std::optional<CKTSpIndexI::Entry> entry = shapes->index->GetBlockExtent(block);
    // Besides a missing entry, any state other than extent gives none, as the entry then has no
    // rectangle to place.
    if (!entry || entry->state != CKTSpIndexI::State::extent) return std::nullopt;
    return shapes->grid.Place(entry->extent);
}

// Finds blocks that may hold shapes in the rectangle; their records still need a test of their
// own. None if the field is no shape or a side is not a number.
std::optional<CKTBrowsedBlocks> CCommonDbKTBaseImp::FindBlocks(uint32_t field,
                                                               const SGeoExtent& rectangle) const {
    const std::optional<CKTShapeInfo> shapes = GetShapeInfo(field);
    const std::array sides{rectangle.left, rectangle.top, rectangle.right, rectangle.bottom};
    if (!shapes || std::ranges::any_of(sides, [](double side) { return std::isnan(side); }))
        return std::nullopt;
    // Nothing can be ruled out without an index.
    if (!shapes->index) return GetDatabase().GetAllBlocks();
    // Sides are rounded outwards by up to one cell, and cut off where cells end.
    const SShapeGrid& grid = shapes->grid;
    const auto cell = [&](double place, double origin) {
        // Widened to 64 bits so that adding 1 to the largest cell cannot overflow. With an origin
        // of 0 and a scale of 0.5, a left side of 10.3 gives cell 20, and a right side of 12.3
        // gives 24 + 1 = 25.
        return int64_t{TruncateTo<int32_t>((place - origin) / grid.scale)};
    };
    return shapes->index->Search({.minX = cell(rectangle.left, grid.origin.x),
                                  .minY = cell(rectangle.bottom, grid.origin.y),
                                  .maxX = cell(rectangle.right, grid.origin.x) + 1,
                                  .maxY = cell(rectangle.top, grid.origin.y) + 1});
}

std::optional<std::vector<uint32_t>> CCommonDbKTBaseImp::BrowseBlocksInRect(uint32_t field,
                                                                            const SGeoExtent& rectangle) {
    const std::optional<CKTBrowsedBlocks> found = FindBlocks(field, rectangle);
    if (!found) return std::nullopt;
    std::vector<uint32_t> blocks;
    for (size_t i = 0; i < found->GetCount(); ++i)
        blocks.push_back((*found)[i].blockId);
    return blocks;
}

CKTDB2CommonDBWrapExt::CKTDB2CommonDBWrapExt(CMyUnkPtr<CKTBlockSetI> blocks,
                                             std::vector<SDerivedField> fields)
    : CCommonDbKTBaseImp(std::move(blocks)) {
    AddFields(std::move(fields));
}

// The database's fields come first and in its own order, so they have the same numbers in both.
// GetFieldIndex depends on this when it passes a field number of the table on to the indexes.
CKTDB2CommonDBWrap::CKTDB2CommonDBWrap(CMyUnkPtr<CKTBlockSetI> blocks, std::vector<SDerivedField> described)
    : CCommonDbKTBaseImp(std::move(blocks)) {
    for (const CAttField& field : GetDatabase().GetFields())
        AddField(field.name, ShowField(field));
    AddFields(std::move(described));
}

// Narrows the search in two steps, first to blocks by place and then by the filter, and lets the
// browser test the shapes of the records. Returns null if any step fails.
CMyUnkPtr<CCommonRecordIDBrowserI> CKTDB2CommonDBWrap::QueryRecords(const SRecordSearch& search) {
    CMyUnkPtr<CCommonRecordIDBrowserI> found;
    TryRun([&] {
        CStreetRecordBrowser::Regions regions = MakeRegions(search);
        std::optional<CKTBrowsedBlocks> blocks;
        if (!regions.empty()) {
            SGeoExtent extent;
            for (const std::unique_ptr<CSearchRegionI>& region : regions) {
                const SGeoExtent& part = region->GetExtent();
                // One rectangle around all regions is enough to choose blocks. Extents from 0 to 1
                // and from 5 to 6 are searched as 0 to 6, and the browser drops the records that
                // lie between them.
                ExtendBounds(extent,
                             std::array{SGeoPoint{part.left, part.top}, SGeoPoint{part.right, part.bottom}});
            }
            blocks = FindBlocks(search.shapeField, extent);
            RequireFound(blocks);
        }
        const auto select = [&]() -> CKTFltrBlockIDBrowser {
            if (search.filter.empty())
                return CKTFltrBlockIDBrowser(blocks ? std::move(*blocks) : GetDatabase().GetAllBlocks());
            // Blocks found by place are handed along as a limit; a null pointer stands for a
            // search without one.
            return CKTQueryProcessorI(GetDatabase(), GetIndexes())
                .Query(search.filter, blocks_, blocks ? &*blocks : nullptr);
        };
        found = MakeCounted<CStreetRecordBrowser>(CMyUnkPtr<CCommonDatabaseI>(this), select(),
                                                  std::move(regions), search.shapeField);
    });
    return found;
}

CMyUnkPtr<CCommonDBFieldIndexI> CKTDB2CommonDBWrap::GetFieldIndex(uint32_t field) {
    CKTIndexI* index = GetIndexes().FindFieldIndex(field);
    if (!index) return {};
    return MakeCounted<CCommonDBKTFieldIndex>(CMyUnkPtr<CCommonDatabaseI>(this), field, *index);
}

void CKTDB2CommonDBWrap::ReleaseCaches() {
    CCommonDbKTBaseImp::ReleaseCaches();
    // Indexes that were not needed yet are not loaded for this. The object itself stays, because
    // field indexes that were handed out refer into it.
    if (indexes_) indexes_->ReleaseDamaged();
}

// Loads the indexes at the first call, from the file beside the database that has the same name
// but the extension .idi, and returns the same object from then on.
const CKTIndexesI& CKTDB2CommonDBWrap::GetIndexes() {
    if (!indexes_)
        indexes_ = CKTIndexesI::Load(GetDatabase(), ReplaceExtension(GetDatabase().GetPath(), u".idi"));
    return *indexes_;
}

// Gives the number of units of 1/1,100,000 degree or 1/16,000 mile in the given unit, whose factor
// is in radians or metres. A degree gives 1,100,000, a metre about 9.94.
double ComputeKTUnit(const SCSUnitInfo& unit) {
    constexpr double kPerDegree = 1'100'000;
    constexpr double kPerMile = 16'000;
    return unit.kind == SCSUnitInfo::angular ? unit.factor / kRadiansPerDegree * kPerDegree
                                             : unit.factor / kMetresPerMile * kPerMile;
}

// Shows a stored field as it is, except that shapes go through a convertor of their units; other
// types get none.
CFormulaFieldI ShowField(const CAttField& field) {
    return CFormulaFieldFactory::Convert(
        field, field.type.IsShape() ? std::make_unique<CShapeUnitsConvertor>(field.type) : nullptr);
}
