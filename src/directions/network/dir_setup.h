#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "directions/network/locale.h"
#include "directions/settings/vocabulary.h"
#include "values/records/common_database.h"

class CLandmarkTable;
class CRoadSplitsTableAccess;

// Where a dataset keeps what directions need. Names of fields are empty where there is none.

/// The parts of a street's name, in the order in which they are said.
enum class NamePartKey : uint32_t { prefix, preType, name, type, suffix, direction };

/// How the records of streets tell their names. It is the same on all levels.
struct CDirSourceSetupI {
    using NameFields = std::array<std::u16string, 6>;  ///< by NamePartKey

    std::vector<NameFields> names{};
    std::u16string shield{};      ///< the number on the road's shield, or all of it
    std::u16string shieldType{};  ///< what stands before it
    std::u16string crossAdminBorder{};
    // The direction of the street, for who drives it as its record stores it and the other way.
    std::u16string directionAlong{};
    std::u16string directionAgainst{};
};

/// A table of signs. Each stands on one street and points along the streets that follow: its rows name them
/// by their sequence, which begins with 0 or with 1.
struct CSignPostsI {
    /// Finds out how the table counts. kXJMissing when it cannot be read.
    explicit CSignPostsI(CMyUnkPtr<CCommonDatabaseI> signs);

    CMyUnkPtr<CCommonDatabaseI> table;
    bool isNumberedFromOne = false;
    uint32_t maxSequence = 0;  ///< of a table that is numbered from 1
};

/// A table from which landmarks of one type are taken. It may have others.
struct CLandmarksSetupI {
    LandmarkRecognizerType type;
    std::shared_ptr<CLandmarkTable> table;
};

struct CDirSetupI {
    std::u16string lengthAttribute{};
    std::u16string timeAttribute{};
    CDirSourceSetupI streets{};
    std::shared_ptr<const CSignPostsI> signPosts{};        ///< null without any
    std::shared_ptr<CRoadSplitsTableAccess> roadSplits{};  ///< null without any
    std::vector<CLandmarksSetupI> landmarks{};
};

/// The set-up of a dataset, which may differ by language and country.
struct CDirSetupLocaleIm {
    struct Local {
        std::u16string language;
        std::u16string country;
        CDirSetupI setup;
    };

    /// The one for exactly this language and country, else the one that holds everywhere.
    const CDirSetupI& SelectLocale(const CDirLocaleI& locale) const;

    CDirSetupI everywhere{};
    std::vector<Local> locales{};
};

/// A table of features along the streets, such as signs.
struct CCustomDataSourceI {
    std::u16string name;
    CMyUnkPtr<CCommonDatabaseI> table;
    std::optional<uint32_t> shapeField{};
    std::optional<uint32_t> labelField{};  ///< the text that names a feature
};
struct CDataSourceCollection {
    /// Whatever the letter case; null without such a source.
    const CCustomDataSourceI* FindByName(std::u16string_view name) const;

    std::vector<CCustomDataSourceI> sources{};
};
