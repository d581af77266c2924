#pragma once

#include <cstddef>
#include <memory>
#include <string>
#include <vector>

#include "blockdb/storage/database/block_set.h"
#include "blockdb/storage/database/database.h"
#include "blockdb/storage/streams/byte_source.h"

/// A file in memory that counts how often it is read.
class CountingSource final : public ByteSource {
public:
    CountingSource(std::vector<std::byte> bytes, int& reads) : bytes_(std::move(bytes)), reads_(reads) {}

    size_t ReadAt(uint64_t position, std::span<std::byte> bytes) override {
        ++reads_;
        return MakeMemorySource(bytes_)->ReadAt(position, bytes);
    }
    uint64_t GetLength() const override { return bytes_.size(); }
    std::u16string_view GetPath() const override { return u"C:\\streets.tgx"; }

private:
    std::vector<std::byte> bytes_;
    int& reads_;
};

/// Opens a database from its bytes, which the caller keeps. Failures are thrown.
CMyUnkPtr<CKTLLDatabaseXI> OpenTable(const std::vector<std::byte>& file,
                                     CKTLLDatabaseXI::Options options = {});

/// A value as text, "null", or the points of a shape: "1,2 3,4 | 5,6".
std::string Show(const CRDataType* value);

/// The values of one record, the fields separated by "; ".
std::string ShowRecord(CKTBlockI& block, uint32_t index);
