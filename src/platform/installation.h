#pragma once

#include <optional>
#include <string>

namespace platform {

/// The installation of the mapping application that this process belongs to.
struct Installation {
    std::u16string product;  ///< together with the version the name of its registry key
    std::u16string version;
    std::u16string folder;
};

/// None until a host names one.
std::optional<Installation> CurrentInstallation();
void SetCurrentInstallation(std::optional<Installation> installation);

}  // namespace platform
