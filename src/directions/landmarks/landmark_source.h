#pragma once

#include <string>

#include "directions/settings/vocabulary.h"
#include "values/records/common_database.h"

/// Where landmarks of one kind are found.
struct CLandmarkSourceI {
    LandmarkRecognizerType type = LandmarkRecognizerType::guidance;
    /// Features that are looked for near the route. Empty when attributes of the network name the landmarks.
    CMyUnkPtr<CCommonDatabaseI> features{};
    std::u16string nameField{};
    std::u16string levelField{};  ///< compared with the attribute LEVEL of the route's streets; may be empty
    double miles = 0.0;           ///< how near they must be; 0: as the style says
};
