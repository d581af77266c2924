/*
 * Keeps a registry in memory as a tree of nodes, each with sorted maps of child keys and values
 * that ignore case. Callers start from one of the fixed roots and hold nodes by shared pointer, so
 * a node outlives its removal from the tree while somebody still has it. Opening, creating and
 * deleting keys share one walk along the path. The public functions that read or change nodes take
 * a single lock for their whole duration.
 */
#include "platform/registry.h"

#include <algorithm>
#include <array>
#include <map>
#include <mutex>

#include <unicode/unorm2.h>
#include <unicode/ustring.h>

namespace platform {
inline namespace kt {
namespace {

// Orders names for the maps; two names are the same key when neither sorts before the other.
// is_transparent lets find take a view without building a string.
struct IgnoringCase {
    using is_transparent = void;
    bool operator()(std::u16string_view a, std::u16string_view b) const {
        UErrorCode status = U_ZERO_ERROR;
        return u_strCaseCompare(a.data(), static_cast<int32_t>(a.size()), b.data(),
                                static_cast<int32_t>(b.size()), U_COMPARE_IGNORE_CASE, &status) < 0;
    }
};

// Guards the maps of all nodes. It is not recursive, so code that holds it must not call a public
// function that locks.
std::mutex registryLock;

/// Takes the first name off a path.
std::u16string_view NextName(std::u16string_view& path) {
    // Leading backslashes are skipped, so "\A\\B" gives "A", then "B", then an empty name for the
    // end.
    path.remove_prefix(std::min(path.find_first_not_of(u'\\'), path.size()));
    const std::u16string_view name = path.substr(0, path.find(u'\\'));
    path.remove_prefix(name.size());
    return name;
}

}  // namespace

// The level is the distance from the root, 0 for the root itself. It is set once on creation and
// limits how deep Walk may build.
struct RegistryNode {
    size_t level = 0;
    std::map<std::u16string, RegistryKey, IgnoringCase> keys;
    std::map<std::u16string, RegistryValue, IgnoringCase> values;
};

namespace {

enum class Missing { fail, create };

// Follows the path name by name; the caller must hold the lock. A null key stays null, and an
// empty path gives the key itself. With Missing::create, a node at level 511 may still get a
// child, one at level 512 may not. Keys made before that limit is met stay in the tree.
RegistryKey Walk(RegistryKey key, std::u16string_view path, Missing missing) {
    while (key) {
        const std::u16string_view name = NextName(path);
        if (name.empty()) break;
        const auto found = key->keys.find(name);
        if (found != key->keys.end())
            key = RegistryKey(found->second);
        else if (missing == Missing::create && key->level < kMaxRegistryLevels)
            key =
                key->keys.emplace(name, std::make_shared<RegistryNode>(RegistryNode{key->level + 1, {}, {}}))
                    .first->second;
        else
            key = nullptr;
    }
    return key;
}

template <class Map>
std::vector<std::u16string> NamesOf(const Map& map) {
    // The names are copied in the map's order, so a caller can go through them after the lock is
    // released while the tree changes.
    std::vector<std::u16string> names;
    names.reserve(map.size());
    for (const auto& [name, entry] : map)
        names.push_back(name);
    return names;
}

}  // namespace

RegistryKey GetRegistryRoot(RegistryRoot root) {
    // Made on first use and never destroyed, so the roots remain usable during the program's
    // shutdown. The enum's value is the index, so a new root needs another element here.
    static const auto& roots = *new std::array<RegistryKey, 5>{
        std::make_shared<RegistryNode>(), std::make_shared<RegistryNode>(), std::make_shared<RegistryNode>(),
        std::make_shared<RegistryNode>(), std::make_shared<RegistryNode>()};
    return roots[static_cast<size_t>(root)];
}

RegistryKey OpenRegistryKey(const RegistryKey& parent, std::u16string_view path) {
    const std::lock_guard lock(registryLock);
    return Walk(parent, path, Missing::fail);
}

RegistryKey CreateRegistryKey(const RegistryKey& parent, std::u16string_view path) {
    const std::lock_guard lock(registryLock);
    return Walk(parent, path, Missing::create);
}

bool DeleteRegistryTree(const RegistryKey& parent, std::u16string_view path) {
    const std::lock_guard lock(registryLock);
    // Splits off the last name: "A\B" leaves the owner path "A\" and the name "B". Without a
    // backslash rfind gives npos, and adding 1 wraps to 0, which takes the whole text.
    const std::u16string_view name = path.substr(path.rfind(u'\\') + 1);
    path.remove_suffix(name.size());
    const RegistryKey owner = Walk(parent, path, Missing::fail);
    if (!owner) return false;
    // Walk never makes a key with an empty name, so an empty path or one that ends in a backslash
    // finds nothing and deletes nothing.
    const auto key = owner->keys.find(name);
    if (key == owner->keys.end()) return false;
    owner->keys.erase(key);
    return true;
}

std::optional<RegistryValue> GetRegistryValue(const RegistryKey& key, std::u16string_view name) {
    const std::lock_guard lock(registryLock);
    // The key must not be null here, nor in the value and list functions below. The result is a
    // copy and stays valid after the lock is released.
    const auto value = key->values.find(name);
    return value == key->values.end() ? std::nullopt : std::optional(value->second);
}

void SetRegistryValue(const RegistryKey& key, std::u16string_view name, RegistryValue value) {
    const std::lock_guard lock(registryLock);
    // Replacing the content in place keeps the first spelling: setting "COUNT" where "Count"
    // exists leaves the name "Count".
    const auto present = key->values.find(name);
    if (present != key->values.end())
        present->second = std::move(value);
    else
        key->values.emplace(name, std::move(value));
}

bool DeleteRegistryValue(const RegistryKey& key, std::u16string_view name) {
    const std::lock_guard lock(registryLock);
    const auto value = key->values.find(name);
    if (value == key->values.end()) return false;
    key->values.erase(value);
    return true;
}

std::vector<std::u16string> ListRegistryKeys(const RegistryKey& key) {
    const std::lock_guard lock(registryLock);
    return NamesOf(key->keys);
}

std::vector<std::u16string> ListRegistryValues(const RegistryKey& key) {
    const std::lock_guard lock(registryLock);
    return NamesOf(key->values);
}

}  // namespace kt
}  // namespace platform
