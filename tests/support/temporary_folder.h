#pragma once

#include <cstddef>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

/// A folder of its own for one test, deleted with everything in it. Its paths are in the engine's form.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    /// The path of a file in the folder. A name with `/` lies in a sub-folder.
    std::u16string Path(std::string_view name) const;
    /// Writes a file, and the sub-folders on its way, and answers its path.
    std::u16string Write(std::string_view name, std::string_view bytes) const;
    std::u16string Write(std::string_view name, std::span<const std::byte> bytes) const;
    std::string Read(std::string_view name) const;
    /// Copies all that another folder holds, over what is here.
    void CopyFrom(const std::filesystem::path& other) const;

    const std::filesystem::path& Native() const { return folder_; }

private:
    std::filesystem::path folder_;
};
