#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "blockdb/storage/streams/code_page_text.h"
#include "framework/files/core_file.h"
#include "values/types/field_type.h"
#include "values/types/value.h"

// The front of an xBase table:
//
//      0  version
//      4  count of records, 32 bits
//      8  bytes before the first record, 16 bits
//     32  the fields, 32 bytes each: the name with its terminator in 11 bytes, the type letter, and at 16 the
//         length and the count of decimals, one byte each
//         0x0D behind the last field
//
// Records follow one another: a byte that marks the deleted ones with "*", then the text of each field.

struct SxBaseFieldDesc {
    std::u16string name;
    char letter = 'C';
    uint32_t offset = 0;  ///< in a record
    uint32_t length = 0;
    uint32_t decimals = 0;

    /// CNotSupportedException for a field that has no type.
    CDFieldType GetFieldType() const;
};

struct SxBaseHeader {
    uint32_t recordCount = 0;
    uint32_t dataOffset = 0;
    uint32_t recordLength = 0;
    std::vector<SxBaseFieldDesc> fields;
    CCodePageConv codePage{};  ///< of all texts

    /// CArchiveException for a malformed file.
    static SxBaseHeader Read(CCoreFileI& file);
};

/// Reads the text of a field, without the blanks around it, as a value of its type. A number that this cannot
/// hold gets another one. Numbers and dates may be left out, and a day that does not exist is none.
CRDataType ReadFieldText(const CDFieldType& type, std::u16string_view text);
