/*
 * Opens, reads, writes and deletes registry keys, and moves paths under the KELU key to the place
 * of the current installation. Operations that take a key path go through WithRedirect, which asks
 * RedirectKeyPath for that place and runs the platform's function there. Values are read and
 * written on the key already held and need no redirection of their own. A missing key is a null
 * handle, which the operations turn into false, none or an empty list.
 */
#include "framework/paths/registry_key.h"

#include "framework/text/compare.h"
#include "platform/installation.h"

namespace {

constexpr size_t kMaxKeyUnits = 255;

/// Whether a path lies at or below a key.
bool IsBelow(std::u16string_view path, std::u16string_view key) {
    // The unit behind the key has to be a separator: "SOFTWARE\KELU2" begins with "SOFTWARE\KELU"
    // but does not lie below it.
    return StrBeginsNoCase(path, key) && (path.size() == key.size() || path[key.size()] == u'\\');
}

/// Runs an operation on a path below a key, where the current installation has it. What fails for the machine
/// is tried for the user.
template <class Operation>
auto WithRedirect(const platform::RegistryKey& parent, std::u16string_view path, Operation operation) {
    using Result = decltype(operation(parent, path));
    // Result{} is a null key or false, so callers see the same answer as from an operation that
    // failed.
    if (!parent || path.size() > kMaxKeyUnits) return Result{};
    const std::optional<std::u16string> redirected = RedirectKeyPath(path);
    if (!redirected) return operation(parent, path);
    // The inserted name makes the path longer, so the limit is checked again.
    if (redirected->size() > kMaxKeyUnits) return Result{};
    Result result = operation(parent, *redirected);
    // Only the machine's root itself leads on to the user; with another parent the first result
    // stands. Creating follows the same rule: where the machine gives no key, it is created for
    // the user.
    if (result || parent != platform::GetRegistryRoot(platform::RegistryRoot::localMachine)) return result;
    return operation(platform::GetRegistryRoot(platform::RegistryRoot::currentUser), *redirected);
}

// The stored type has to match exactly: a number asked for as text gives none, just like a missing
// value.
template <class Value>
std::optional<Value> Get(const platform::RegistryKey& key, std::u16string_view name) {
    const auto value = key ? platform::GetRegistryValue(key, name) : std::nullopt;
    const Value* typed = value ? std::get_if<Value>(&*value) : nullptr;
    return typed ? std::optional(*typed) : std::nullopt;
}

bool Set(const platform::RegistryKey& key, std::u16string_view name, platform::RegistryValue value) {
    if (key) platform::SetRegistryValue(key, name, std::move(value));
    return key != nullptr;
}

}  // namespace

std::optional<std::u16string> RedirectKeyPath(std::u16string_view path) {
    const std::u16string_view base = path.starts_with(u'\\') ? u"\\SOFTWARE\\KELU" : u"SOFTWARE\\KELU";
    const std::optional<platform::Installation> installation = platform::CurrentInstallation();
    if (!installation || !IsBelow(path, base)) return std::nullopt;
    const std::u16string name = installation->product + installation->version;
    // With product "Map" and version "7", "SOFTWARE\KELU\Paths" becomes
    // "SOFTWARE\KELU\Map7\Paths". The front is cut from the path itself, which keeps the caller's
    // spelling and a leading "\".
    std::u16string redirected(path.substr(0, base.size()));
    redirected.append(u"\\").append(name);
    // A path that already leads below the installation's name is left alone, or the name would be
    // inserted twice.
    if (name.empty() || IsBelow(path, redirected)) return std::nullopt;
    return redirected.append(path.substr(base.size()));
}

bool CNxRegKeyIm::OpenKeyPath(std::u16string_view path) {
    // Dropped first, so that a failed call leaves no key open rather than the former one.
    key_ = nullptr;
    const size_t slash = path.find(u'\\');
    // The name of a root alone opens nothing; a "\" has to follow it.
    if (slash == path.npos) return false;
    for (const auto& [name, root] : platform::kRegistryRoots)
        if (StrEqualNoCase(path.substr(0, slash), name))
            key_ = WithRedirect(platform::GetRegistryRoot(root), path.substr(slash + 1),
                                platform::OpenRegistryKey);
    return IsOpen();
}

bool CNxRegKeyIm::SetString(std::u16string_view name, std::u16string_view text) {
    return Set(key_, name, std::u16string(text));
}
bool CNxRegKeyIm::SetBinary(std::u16string_view name, std::vector<std::byte> data) {
    return Set(key_, name, std::move(data));
}
bool CNxRegKeyIm::SetDword(std::u16string_view name, uint32_t number) {
    return Set(key_, name, number);
}

std::optional<std::u16string> CNxRegKeyIm::GetString(std::u16string_view name) const {
    return Get<std::u16string>(key_, name);
}
std::optional<std::vector<std::byte>> CNxRegKeyIm::GetBinary(std::u16string_view name) const {
    return Get<std::vector<std::byte>>(key_, name);
}
std::optional<uint32_t> CNxRegKeyIm::GetDword(std::u16string_view name) const {
    return Get<uint32_t>(key_, name);
}
bool CNxRegKeyIm::DeleteValue(std::u16string_view name) {
    return key_ && platform::DeleteRegistryValue(key_, name);
}

std::vector<std::u16string> CNxRegKeyIm::EnumSubKeys() const {
    return key_ ? platform::ListRegistryKeys(key_) : std::vector<std::u16string>();
}
std::vector<std::u16string> CNxRegKeyIm::EnumValues() const {
    return key_ ? platform::ListRegistryValues(key_) : std::vector<std::u16string>();
}

std::optional<CNxRegKeyIm> CNxRegKeyIm::CreateSubKey(std::u16string_view path) {
    platform::RegistryKey key = WithRedirect(key_, path, platform::CreateRegistryKey);
    return key ? std::optional(CNxRegKeyIm(std::move(key))) : std::nullopt;
}
std::optional<CNxRegKeyIm> CNxRegKeyIm::OpenSubKey(std::u16string_view path) const {
    platform::RegistryKey key = WithRedirect(key_, path, platform::OpenRegistryKey);
    return key ? std::optional(CNxRegKeyIm(std::move(key))) : std::nullopt;
}

bool CNxRegKeyIm::DeleteSubKey(std::u16string_view path) {
    return WithRedirect(key_, path, [](const platform::RegistryKey& parent, std::u16string_view name) {
        // Opened to look for sub-keys, since DeleteRegistryTree would take them along.
        const platform::RegistryKey key = platform::OpenRegistryKey(parent, name);
        return key && platform::ListRegistryKeys(key).empty() && platform::DeleteRegistryTree(parent, name);
    });
}
bool CNxRegKeyIm::DeleteSubKeyTree(std::u16string_view path) {
    return WithRedirect(key_, path, platform::DeleteRegistryTree);
}
