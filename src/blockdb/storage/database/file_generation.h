#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

#include "blockdb/storage/database/block_directory.h"
#include "blockdb/storage/database/field_header.h"
#include "blockdb/storage/database/spatial_index.h"
#include "blockdb/storage/streams/comp_stream.h"

/// What is read of a database file when it is opened.
struct SDatabaseFront {
    GUID id = kNoGuid;
    CCfHeaderI header{};
    SDirectoryPlace directory{};
};

/// What sets a generation of database files apart, except for the forms of codecs and field formats. All
/// other code is the same for both generations.
///
///                    first generation               second generation
///     file           a few words, then the blocks   a container with sections, a code page and an id
///     columns        known by number                known by ids
///     fields         often several in a column      mostly one in a column
///     spatial file   the extents of the blocks      a container with an index for each shape field
struct SFileGeneration {
    uint32_t version;  ///< the second word of a file
    /// `objectIdName`, if any, becomes the field of object ids. See CKTLLDatabaseXI::Options for `unit`.
    SDatabaseFront (*readFront)(CCompStream& stream, std::u16string_view objectIdName, double unit);
    /// The stream must outlive the file.
    CSpatialFile (*readSpatialFile)(CCompStream& stream, const SDatabaseFront& front,
                                    const CKtBlockInfoI& blocks);
    bool needsSpatialFile;  ///< a database with shapes does not open without it
    uint32_t idsPerBlock;   ///< object ids set aside for each block; 0: ids are the numbers of records
};

extern const SFileGeneration kFirstGeneration;
extern const SFileGeneration kSecondGeneration;

/// CNotSupportedException when the file is of neither.
const SFileGeneration& FindGeneration(CCompStream& stream);
