/*
 * Makes a folder with a unique name, turns names into paths within it, and deletes it at the end.
 */
#include "support/temporary_folder.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <stdexcept>

#include "platform/paths.h"

namespace fs = std::filesystem;

TemporaryFolder::TemporaryFolder() {
    std::string pattern = (fs::temp_directory_path() / "engine-test-XXXXXX").string();
    // Puts the unique name into `pattern` itself, in place of the six X.
    if (!mkdtemp(pattern.data())) throw std::runtime_error("no temporary folder");
    folder_ = pattern;
}

TemporaryFolder::~TemporaryFolder() {
    // A destructor must not throw, so a failed deletion goes unnoticed.
    std::error_code ignored;
    fs::remove_all(folder_, ignored);
}

std::u16string TemporaryFolder::Path(std::string_view name) const {
    return platform::FromNative(folder_ / name);
}

std::u16string TemporaryFolder::Write(std::string_view name, std::string_view bytes) const {
    const fs::path file = folder_ / name;
    fs::create_directories(file.parent_path());
    // The stream closes at the end of this statement, so the bytes are written out before the path
    // is given out.
    std::ofstream(file, std::ios::binary) << bytes;
    return Path(name);
}

std::u16string TemporaryFolder::Write(std::string_view name, std::span<const std::byte> bytes) const {
    return Write(name, {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::string TemporaryFolder::Read(std::string_view name) const {
    std::ifstream file(folder_ / name, std::ios::binary);
    // A file that cannot be opened reads as empty.
    return {std::istreambuf_iterator<char>(file), {}};
}

void TemporaryFolder::CopyFrom(const fs::path& other) const {
    fs::copy(other, folder_, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
}
