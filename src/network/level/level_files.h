#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Finds the files of a level, which have the name of its topology file. Each lies beside it or in another
/// folder.
class LevelFiles {
public:
    explicit LevelFiles(std::u16string topology, std::u16string_view otherFolder = {});

    /// The topology file, or where it should lie when there is none.
    std::u16string GetTopology() const;
    /// None when there is no such file. `suffix` goes between the level's name and the extension.
    std::optional<std::u16string> Find(std::u16string_view extension, std::u16string_view suffix = {}) const;
    /// The weights file, in its newer form if there is one.
    std::optional<std::u16string> FindWeights(std::u16string_view suffix = {}) const;

private:
    std::optional<std::u16string> Locate(std::u16string path) const;

    std::u16string topology_;
    std::u16string otherFolder_;
};
