#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace writer {

/// A sign at the end of a street, for who drives from there into another one.
struct Sign {
    struct Street {
        uint32_t record = 0;
        bool isReversed = false;  ///< driven against the street as its record stores it
    };

    std::string exit;
    Street street;
    Street next;
    std::string town{};       ///< to which it points
    std::string road{};       ///< that one comes to
    std::string direction{};  ///< of the road
};

/// Puts up signs in the folder of a dataset, as its XML descriptor tells it. Its directions read them out
/// where they name the street after a turn: "Turn right onto West Road at Exit 5 to York by A1 North".
void AddSigns(const std::filesystem::path& folder, const std::vector<Sign>& signs);

}  // namespace writer
