#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/registry.h"

/// A key of the registry, or none. Every operation answers that it failed when there is no key.
///
/// Several installations on one machine keep their settings apart: what lies under "SOFTWARE\KELU" is found
/// below the name of the current installation there, for the machine or else for the user.
class CNxRegKeyIm {
public:
    CNxRegKeyIm() = default;

    /// Opens a path that begins with the full name of a root, such as "HKEY_LOCAL_MACHINE\SOFTWARE\Example".
    bool OpenKeyPath(std::u16string_view path);
    bool IsOpen() const { return key_ != nullptr; }

    bool SetString(std::u16string_view name, std::u16string_view text);
    bool SetBinary(std::u16string_view name, std::vector<std::byte> data);
    bool SetDword(std::u16string_view name, uint32_t number);
    std::optional<std::u16string> GetString(std::u16string_view name) const;
    std::optional<std::vector<std::byte>> GetBinary(std::u16string_view name) const;
    std::optional<uint32_t> GetDword(std::u16string_view name) const;
    bool DeleteValue(std::u16string_view name);

    std::vector<std::u16string> EnumSubKeys() const;
    std::vector<std::u16string> EnumValues() const;

    std::optional<CNxRegKeyIm> CreateSubKey(std::u16string_view path);
    std::optional<CNxRegKeyIm> OpenSubKey(std::u16string_view path) const;
    /// Only a key without sub-keys.
    bool DeleteSubKey(std::u16string_view path);
    bool DeleteSubKeyTree(std::u16string_view path);

private:
    explicit CNxRegKeyIm(platform::RegistryKey key) : key_(std::move(key)) {}

    platform::RegistryKey key_;
};

/// Where the current installation keeps what the path names. None when that is the path itself.
std::optional<std::u16string> RedirectKeyPath(std::u16string_view path);
