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

// Where a dataset keeps what directions need. An empty name stands for a field that the dataset does not
// have.

/// The parts of a street's name, in the order in which they are said.
enum class NamePartKey : uint32_t { prefix, preType, name, type, suffix, direction };

/// The fields of streets' records that directions read. They are the same on all levels.
struct CDirSourceSetupI {
    using NameFields = std::array<std::u16string, 6>;  ///< by NamePartKey

    std::vector<NameFields> names{};
    std::u16string shield{};      ///< the number on the road's shield, or all of it
    std::u16string shieldType{};  ///< what stands before it
    std::u16string crossAdminBorder{};
    // The direction of the street, such as "N", when it is driven as its record stores it, and when against
    // that.
    std::u16string directionAlong{};
    std::u16string directionAgainst{};
};

/// A table of signs. A sign stands at the end of a street and points along others that follow. It has a row
/// for each street, numbered by the field Sequence, in some tables from 0 and in others from 1.
struct CSignPostsI {
    /// Finds out how the rows are numbered. kXJMissing when it cannot be read.
    explicit CSignPostsI(CMyUnkPtr<CCommonDatabaseI> signs);

    CMyUnkPtr<CCommonDatabaseI> table;
    bool isNumberedFromOne = false;
    uint32_t maxSequence = 0;  ///< of a table that is numbered from 1
};

/// A table from which landmarks of one type are taken. The table may hold others, too.
struct CLandmarksSetupI {
    LandmarkRecognizerType type;
    std::shared_ptr<CLandmarkTable> table;
};

/// A table of features along the streets, such as signs.
struct CCustomDataSourceI {
    std::u16string name;
    CMyUnkPtr<CCommonDatabaseI> table;
    std::optional<uint32_t> shapeField{};
    std::optional<uint32_t> labelField{};  ///< the text that names a feature
};
struct CDataSourceCollection {
    /// Ignores letter case; null without such a source.
    const CCustomDataSourceI* FindByName(std::u16string_view name) const;

    std::vector<CCustomDataSourceI> sources{};
};

struct CDirSetupI {
    std::u16string lengthAttribute{};
    std::u16string timeAttribute{};
    CDirSourceSetupI streets{};
    std::shared_ptr<const CSignPostsI> signPosts{};        ///< null without any
    std::shared_ptr<CRoadSplitsTableAccess> roadSplits{};  ///< null without any
    std::vector<CLandmarksSetupI> landmarks{};
    CDataSourceCollection sources{};  ///< what phrases write of signs and exits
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
