#include "blockdb/index/attribute_index.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/util/truncate.h"
#include "values/types/conversion.h"

CKTIndexImpl2::CKTIndexImpl2(std::unique_ptr<CCompStream> stream, CKTLLDatabaseXI& database,
                             size_t decodedRecords)
    : file_(std::move(stream), database, decodedRecords),
      valuesAreKeys_(file_.GetEncoder().GetText() == CEncFormula::kInput) {}

bool CKTIndexImpl2::IsExact() const {
    // An index that names whole blocks says nothing about their single records, nor does one that files 256
    // keys together, see CKTIndIDCrackerI.
    const SAttrIndexFormat& format = file_.GetFormat();
    return format.Has(SAttrIndexFormat::kIsExact) && format.Has(SAttrIndexFormat::kNamesRecords) &&
           format.blockSize > 1;
}

/// Keys are whole numbers: 5.7 has the same key as 5, and a null value the same as 0. With keys of 32 bits,
/// -1 has the same as 4294967295.
bool CKTIndexImpl2::HasOwnKey(const CRDataType& value) const {
    if (value.IsNull()) return false;
    const std::optional<double> number = ValueToDouble(value);
    if (!number) return true;
    const bool fits = file_.GetFormat().HasKeysOf64Bits() || (*number >= 0 && *number < 0x1p31);
    return fits && *number == static_cast<double>(TruncateTo<int64_t>(*number));
}

std::optional<SIndexHits> CKTIndexImpl2::Evaluate(ClauseKind clause, std::span<const CRDataType> values) {
    if (clause != ClauseKind::equal) return std::nullopt;
    std::vector<uint64_t> keys;
    for (const CRDataType& value : values)
        if (!file_.GetEncoder().AddKeys(value, keys)) return std::nullopt;
    return Find(std::move(keys), IsExact() && std::ranges::all_of(values, [&](const CRDataType& value) {
                                     return HasOwnKey(value);
                                 }));
}

std::optional<SIndexHits> CKTIndexImpl2::Evaluate(const CEncFormula::ParameterSource& parameters) {
    bool isExact = IsExact();
    std::optional<std::vector<uint64_t>> keys = file_.GetEncoder().CalcKeys([&](std::u16string_view name) {
        std::optional<CRDataType> value = parameters ? parameters(name) : std::nullopt;
        isExact = isExact && value && HasOwnKey(*value);
        return value;
    });
    return keys ? Find(std::move(*keys), isExact) : std::nullopt;
}

std::optional<SIndexHits> CKTIndexImpl2::Find(std::vector<uint64_t> keys, bool isExact) {
    // In ascending order, so that no index block is decoded twice.
    std::ranges::sort(keys);
    keys.erase(std::unique(keys.begin(), keys.end()), keys.end());
    std::vector<SRecordPlace> places;
    const bool isRead = TryRun([&] {
        for (const uint64_t key : keys) {
            const std::span<const SRecordPlace> found = file_.Find(key);
            places.insert(places.end(), found.begin(), found.end());
        }
    });
    isDamaged_ |= !isRead;
    if (!isRead) return std::nullopt;
    std::ranges::sort(places);
    places.erase(std::unique(places.begin(), places.end()), places.end());

    SIndexHits hits{.blocks = {}, .isExact = isExact};
    const bool namesRecords = file_.GetFormat().Has(SAttrIndexFormat::kNamesRecords);
    for (const SRecordPlace& place : places) {
        if (namesRecords)
            hits.blocks.AddRecord(place.block, place.index);
        else
            hits.blocks.AddBlock(place.block);
    }
    return hits;
}

std::optional<std::span<const SRecordPlace>> CKTIndexImpl2::FindRecords(int32_t number) {
    // Records without a value are filed under 0, and high numbers may be filed under negative ones.
    if (number <= 0 || !IsExact()) return std::nullopt;
    auto key = static_cast<uint64_t>(number);
    // A search for a route looks up a great many numbers of edges, mostly by themselves.
    if (!valuesAreKeys_) {
        keys_.clear();
        if (!file_.GetEncoder().AddKeys(number, keys_) || keys_.size() != 1) return std::nullopt;
        key = keys_.front();
    }
    std::span<const SRecordPlace> records;
    const bool isRead = TryRun([&] { records = file_.Find(key); });
    isDamaged_ |= !isRead;
    return isRead ? std::optional(records) : std::nullopt;
}
