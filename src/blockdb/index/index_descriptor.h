#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/guid.h"

/// A condition with parameters that an index of the database can answer.
struct CKTSQDesc {
    std::u16string formula;
    GUID indexId;
};

/// The index descriptor of a database: an XML file that names the files of its attribute indexes.
struct CIDIDesc {
    std::vector<std::u16string> indexPaths;
    std::vector<CKTSQDesc> storedQueries;

    /// Throws when the file cannot be read or lacks something that it must have.
    static CIDIDesc Load(std::u16string_view path);
};
