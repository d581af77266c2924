/*
 * Looks for each file of a level first in the folder of its topology file, then under the same
 * name in the other folder, if one is given.
 */
#include "network/level/level_files.h"

#include "framework/paths/path_functions.h"
#include "platform/file_status.h"

LevelFiles::LevelFiles(std::u16string topology, std::u16string_view otherFolder)
    : topology_(std::move(topology)), otherFolder_(otherFolder) {}

std::u16string LevelFiles::GetTopology() const {
    return Locate(topology_).value_or(topology_);
}

std::optional<std::u16string> LevelFiles::Find(std::u16string_view extension,
                                               std::u16string_view suffix) const {
    std::u16string name(GetFileTitle(topology_));
    return Locate(CombinePath(GetFolder(topology_), name.append(suffix).append(extension)));
}

// Both folders are searched for .wt2 before .wtc has its turn, so a .wt2 in the other folder wins
// over a .wtc beside the topology.
std::optional<std::u16string> LevelFiles::FindWeights(std::u16string_view suffix) const {
    std::optional<std::u16string> path = Find(u".wt2", suffix);
    return path ? path : Find(u".wtc", suffix);
}

std::optional<std::u16string> LevelFiles::Locate(std::u16string path) const {
    if (GetFileStatus(path)) return path;
    if (otherFolder_.empty()) return std::nullopt;
    std::u16string other = CombinePath(otherFolder_, GetFileName(path));
    if (GetFileStatus(other)) return other;
    return std::nullopt;
}
