/*
 * Reads an xBase file in blocks of up to 1000 records and searches it by visiting them. The
 * constructor reads the header and fixes the block size, on which all record ids depend. GetBlock
 * loads whole records and passes them to a Block, which keeps just the bytes of the requested
 * fields and decodes them when a record is asked for. A search collects the places of records in a
 * list. Failed reads and unusable conditions end in an empty pointer, not in an exception.
 */
#include "tables/xbase/xbase_table.h"

#include <algorithm>
#include <utility>

#include "framework/object/error.h"
#include "tables/record_list.h"
#include "values/expressions/rec_test.h"
#include "values/records/value_record.h"

/// The bytes of some fields of records, turned into values as they are asked for.
class CxBaseCommonDatabase::Block : public CCommonDatabaseBlockI {
public:
    // Packs the requested fields without gaps, in the order of the request, so that the caller's
    // buffer is no longer needed afterwards. If only a field of 5 bytes at offset 11 is wanted,
    // each record shrinks to 5 bytes and record 3 starts at byte 15.
    Block(CMyUnkPtr<CxBaseCommonDatabase> table, std::span<const std::byte> bytes,
          std::span<const uint32_t> fields)
        : table_(std::move(table)), fields_(fields.begin(), fields.end()) {
        for (const uint32_t field : fields_)
            bytesPerRecord_ += GetField(field).length;
        const size_t length = table_->header_.recordLength;
        bytes_.reserve(bytes.size() / length * bytesPerRecord_);
        for (; bytes.size() >= length; bytes = bytes.subspan(length))
            for (const uint32_t field : fields_) {
                const auto value = bytes.subspan(GetField(field).offset, GetField(field).length);
                bytes_.insert(bytes_.end(), value.begin(), value.end());
            }
    }

    uint32_t GetRecordCount() const override {
        // The divisor is never zero: GetBlock refuses an empty list of fields, and the header
        // refuses fields without length.
        return static_cast<uint32_t>(bytes_.size() / bytesPerRecord_);
    }
    CMyUnkPtr<XJ::CSTRecordI> GetRecord(uint32_t index) override {
        if (index >= GetRecordCount()) return {};
        std::span<const std::byte> rest = std::span(bytes_).subspan(index * bytesPerRecord_);
        // Values follow the order of the request, so a position in the record is not a field
        // number. FindRecords relies on this.
        std::vector<CRDataType> values;
        for (const uint32_t field : fields_) {
            values.push_back(ReadValue(rest.first(GetField(field).length), field));
            rest = rest.subspan(GetField(field).length);
        }
        return MakeCounted<CValueRecord>(std::move(values));
    }

private:
    const SxBaseFieldDesc& GetField(uint32_t field) const { return table_->header_.fields[field]; }
    CRDataType ReadValue(std::span<const std::byte> bytes, uint32_t field) const {
        constexpr std::byte kBlank{0x20};
        while (!bytes.empty() && bytes.front() == kBlank)
            bytes = bytes.subspan(1);
        std::u16string text = table_->header_.codePage.ToUtf16(bytes);
        // If nothing but blanks was there, the search gives npos, and npos + 1 is 0, which leaves
        // an empty text.
        text.resize(text.find_last_not_of(u' ') + 1);
        return ReadFieldText(table_->fields_[field].type, text);
    }

    // Keeps the table alive as long as the block, which reads the header and the field types
    // through it.
    CMyUnkPtr<CxBaseCommonDatabase> table_;
    std::vector<uint32_t> fields_;
    size_t bytesPerRecord_ = 0;
    std::vector<std::byte> bytes_;
};

// The header is read through file_, which therefore has to stay declared before header_.
CxBaseCommonDatabase::CxBaseCommonDatabase(CMyUnkPtr<CCachedFile> file)
    : file_(std::move(file)), header_(SxBaseHeader::Read(*file_)) {
    constexpr uint32_t kMaxPerBlock = 1000;
    // Without records the block size would be 0, and GetBlockCount would divide by it.
    if (header_.recordCount == 0) ThrowNotSupportedException();
    // 2500 records make blocks of 1000, 1000 and 500; 300 records make a single one.
    recordsPerBlock_ = std::min(header_.recordCount, kMaxPerBlock);
    // GetFieldCount grows with the list and so numbers the fields 0, 1, 2. One field without a
    // type keeps the whole table from opening.
    for (const SxBaseFieldDesc& field : header_.fields)
        fields_.push_back({CMyString(field.name), GetFieldCount(), field.GetFieldType()});
}

std::optional<CAttField> CxBaseCommonDatabase::GetFieldInfo(uint32_t field) const {
    return field < fields_.size() ? std::optional(fields_[field]) : std::nullopt;
}

CMyUnkPtr<CCommonDatabaseBlockI> CxBaseCommonDatabase::GetBlock(uint32_t block,
                                                                std::span<const uint32_t> fields) {
    const auto isMissing = [&](uint32_t field) { return field >= fields_.size(); };
    if (!IsBlockValid(block) || fields.empty() || std::ranges::any_of(fields, isMissing)) return {};
    const uint32_t first = block * recordsPerBlock_;
    // The last block may be shorter: of 2500 records, block 2 starts at 2000 and has 500. The
    // check of the block above keeps this difference from wrapping round.
    const uint32_t count = std::min(recordsPerBlock_, header_.recordCount - first);
    const uint32_t start = header_.dataOffset + first * header_.recordLength;
    CMyUnkPtr<CCommonDatabaseBlockI> result;
    // A failed seek or a short read leaves the result empty, just like an invalid request.
    TryRun([&] {
        file_->Seek(static_cast<int32_t>(start), SeekFrom::begin);
        std::vector<std::byte> bytes(size_t{count} * header_.recordLength);
        RequireWellFormed(file_->Read(bytes.data(), static_cast<uint32_t>(bytes.size())) == bytes.size());
        result = MakeCounted<Block>(CMyUnkPtr<CxBaseCommonDatabase>(this), bytes, fields);
    });
    return result;
}

CMyUnkPtr<CCommonRecordIDBrowserI> CxBaseCommonDatabase::QueryRecords(const SRecordSearch& search) {
    // A search by place is turned down rather than answered with all records.
    if (search.rectangle || search.shape) return {};
    CMyUnkPtr<CCommonRecordIDBrowserI> found;
    TryRun([&] {
        found = MakeCounted<CRecordList>(search.filter.empty() ? ListRecords() : FindRecords(search.filter));
    });
    return found;
}

std::vector<SRecordPlace> CxBaseCommonDatabase::ListRecords() const {
    std::vector<SRecordPlace> records;
    for (uint32_t id = 0; id < header_.recordCount; ++id)
        records.push_back(*CrackRecordID(id));
    return records;
}

std::vector<SRecordPlace> CxBaseCommonDatabase::FindRecords(std::u16string_view filter) {
    CRecTest test;
    std::vector<uint32_t> used;
    // Collects the fields that the condition names and answers with their positions in that list.
    // These match the positions in the visited records, so names must be resolved before the visit
    // starts.
    const auto positionOf = [&](std::u16string_view name) -> std::optional<uint32_t> {
        const std::optional<uint32_t> field = FindField(name);
        if (!field) return std::nullopt;
        used.push_back(*field);
        return static_cast<uint32_t>(used.size() - 1);
    };
    RequireFound(test.Prepare(filter, true) && test.ResolveFieldNames(positionOf));

    std::vector<SRecordPlace> found;
    VisitRecords(used, [&](SRecordPlace place, XJ::CSTRecordI& record) {
        // A record for which the condition has no result ends the whole search; it does not count
        // as one that fails the condition.
        const std::optional<bool> isMet = test.Test(record);
        RequireFound(isMet);
        if (*isMet) found.push_back(place);
    });
    return found;
}
