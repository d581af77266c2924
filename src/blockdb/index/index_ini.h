#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// An index whose keys are made of the values of one field.
struct CFldIndexDesc {
    std::u16string path;
    uint32_t encoder;
    uint32_t field;
    bool isSeparated;  ///< every word of a text is a key of its own
};

/// The index descriptor of a database of the first generation: the section "Index" of an ini file.
///
///     Field2Path=name.kti
///     Field2Encoder=5
///     Field2Separated=1
///
/// Other keys name indexes whose keys nobody can make; they are passed over.
struct CIndexIniDesc {
    std::vector<CFldIndexDesc> fieldIndexes;

    /// Throws when an index lacks something that it must have. A missing file lists nothing.
    static CIndexIniDesc Load(std::u16string_view path);
};
