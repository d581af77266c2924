#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "framework/paths/key_decoder.h"

// Descriptors refer to other files by tagged paths, so that a dataset can be moved as a whole: relative to
// the folder of the descriptor or of the application, or through the registry.
//
//     FLDG:/KTDG:l1\streets.tgi       from the descriptor's folder
//     APDG:/KTDG:..\data\x.prj        from the application's folder
//     KTDG:D:\maps\x.prj              absolute
//     RGDG:Paths\Data/KTDG:net\a.rni  from a folder that the registry names
//     MPDG:Maps:Europe:Folder:x.tgi   a folder found through a map of the registry

/// What tagged paths are relative to.
class CFMoniCntxImpl {
public:
    enum Key : uint32_t {
        registryBase = 0,       ///< a key path that begins with the name of a root
        referringFolder = 1,    ///< of the file that holds the references
        applicationFolder = 2,  ///< without it, the folder of the running program
    };

    /// A context answers what it does not know from its parent.
    explicit CFMoniCntxImpl(std::shared_ptr<const CFMoniCntxImpl> parent = nullptr)
        : parent_(std::move(parent)) {}

    void Set(uint32_t key, std::u16string text) { texts_[key] = std::move(text); }
    std::optional<std::u16string> Lookup(uint32_t key) const;
    std::optional<std::u16string> FindApplicationFolder() const;

private:
    std::map<uint32_t, std::u16string> texts_;
    std::shared_ptr<const CFMoniCntxImpl> parent_;
};

/// Resolves a tagged path. None for anything else, plain paths included, and when a part of it leads nowhere.
std::optional<std::u16string> ResolveTaggedPath(const CFMoniCntxImpl& context, std::u16string_view text);

/// Makes tagged paths of absolute ones and back, in a context of its own.
class CPath2MonkIm {
public:
    explicit CPath2MonkIm(CFMoniCntxImpl context) : context_(std::move(context)) {}

    /// Relative to the referring folder where the file lies in it or beside it, else to the application's;
    /// absolute when neither helps. None for a path that is too long, and for a relative one elsewhere.
    std::optional<std::u16string> MakeTaggedPath(std::u16string_view path) const;
    std::optional<std::u16string> Resolve(std::u16string_view taggedPath) const {
        return ResolveTaggedPath(context_, taggedPath);
    }
    /// Takes plain paths as well; a relative one counts from the referring folder.
    std::u16string ResolveAny(std::u16string_view path) const;

private:
    CFMoniCntxImpl context_;
};

/// The file that a descriptor names, relative to its own folder or by a tagged path.
std::u16string ResolveProfilePath(std::u16string_view name, std::u16string_view descriptorPath);

/// Answers file names: tagged paths resolved, plain ones as they are.
class CKeyDecoderMonkImpl : public CKeyDecoderI {
public:
    explicit CKeyDecoderMonkImpl(CFMoniCntxImpl context) : context_(std::move(context)) {}

    bool Decode(std::u16string_view key, std::span<char16_t> output) override;

private:
    CFMoniCntxImpl context_;
};
