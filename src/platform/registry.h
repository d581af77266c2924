#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace platform {
inline namespace kt {

// The registry of this process: a tree of keys with typed values, empty until somebody fills it. Names ignore
// case and keep their spelling. Paths have `\` between names. Any thread may use it.

/// How deep keys may lie below a root.
inline constexpr size_t kMaxRegistryLevels = 512;

enum class RegistryRoot { classesRoot, currentUser, localMachine, users, currentConfig };

struct NamedRegistryRoot {
    std::u16string_view name;
    RegistryRoot root;
};
inline constexpr NamedRegistryRoot kRegistryRoots[] = {
    {u"HKEY_CLASSES_ROOT", RegistryRoot::classesRoot},
    {u"HKEY_CURRENT_CONFIG", RegistryRoot::currentConfig},
    {u"HKEY_CURRENT_USER", RegistryRoot::currentUser},
    {u"HKEY_LOCAL_MACHINE", RegistryRoot::localMachine},
    {u"HKEY_USERS", RegistryRoot::users},
};

using RegistryValue = std::variant<std::u16string, std::vector<std::byte>, uint32_t>;

struct RegistryNode;
/// An open key; null for none. A key that is deleted meanwhile stays usable and leads nowhere.
using RegistryKey = std::shared_ptr<RegistryNode>;

RegistryKey GetRegistryRoot(RegistryRoot root);
RegistryKey OpenRegistryKey(const RegistryKey& parent, std::u16string_view path);
/// Opens a key, with all keys on the way, or makes it. Null for one that would lie too deep.
RegistryKey CreateRegistryKey(const RegistryKey& parent, std::u16string_view path);
/// Deletes a key and all below it. False when there is none.
bool DeleteRegistryTree(const RegistryKey& parent, std::u16string_view path);

std::optional<RegistryValue> GetRegistryValue(const RegistryKey& key, std::u16string_view name);
void SetRegistryValue(const RegistryKey& key, std::u16string_view name, RegistryValue value);
bool DeleteRegistryValue(const RegistryKey& key, std::u16string_view name);

std::vector<std::u16string> ListRegistryKeys(const RegistryKey& key);
std::vector<std::u16string> ListRegistryValues(const RegistryKey& key);

}  // namespace kt
}  // namespace platform
