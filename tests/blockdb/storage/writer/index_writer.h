#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "blockdb/storage/writer/container_writer.h"

namespace writer {

/// How lists of records are written; the values stand before lists that name their coding.
enum class ListCoding : uint32_t { asNumbers = 0, coded = 1, bits = 2, plain = 4 };

struct IndexForm {
    bool namesRecords = true;  ///< else whole blocks
    bool isExact = true;
    bool isCoded = false;      ///< all numbers, else they are plain
    bool hasWideKeys = false;  ///< coded ones have 64 bits
    uint32_t keyBits = 32;     ///< of plain keys: 16, 32 or 64
    bool hasListOffsets = false;
    /// Lists written as bits all begin with the same record, unless they have offsets.
    ListCoding lists = ListCoding::asNumbers;
    std::optional<uint32_t> claimedKeys{};    ///< what index blocks say that they have
    std::optional<uint32_t> claimedBlocks{};  ///< the index blocks that the file says it has
};

/// The file of an attribute index: which records of a table are filed under each key.
struct AttributeIndex {
    ContainerHeader header{.magic = kAttributeIndexFile};  ///< stored queries name the index by the id
    GUID tableId = kNoGuid;
    GUID encoder = kNoGuid;  ///< the kind of formula that makes keys
    BitWriter encoderParameters{};
    uint32_t blockSize = 256;  ///< the keys that an index block has room for
    std::map<uint64_t, std::vector<uint32_t>> lists{};
    IndexForm form{};
};

std::vector<std::byte> WriteAttributeIndex(const AttributeIndex& index);

/// The index of a field of whole numbers, whose values are the keys, of 32 or 64 bits.
AttributeIndex IndexNumbers(size_t field, const std::vector<int32_t>& values, uint32_t keyBits = 32);

struct StoredQuery {
    std::string formula;
    GUID index;
};

/// The descriptor (".idi") beside a table, which names the files of its indexes.
std::string WriteIndexDescriptor(std::span<const std::string> indexPaths,
                                 std::span<const StoredQuery> queries = {});

}  // namespace writer
