#include "framework/paths/moniker.h"

#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"
#include "framework/text/utf16.h"

namespace {

constexpr std::u16string_view kFromReferrer = u"FLDG:/KTDG:";
constexpr std::u16string_view kFromApplication = u"APDG:/KTDG:";
constexpr std::u16string_view kPlain = u"KTDG:";

/// What is left of a folder behind a base that it begins with.
std::optional<std::u16string_view> Behind(std::u16string_view folder, std::u16string_view base) {
    if (!StrBeginsNoCase(folder, base)) return std::nullopt;
    return folder.substr(base.size());
}

/// A folder without its last name. None for a root.
std::optional<std::u16string_view> ParentOf(std::u16string_view folder) {
    const std::u16string_view root = GetPathRoot(folder);
    if (root.empty() || root.size() == folder.size()) return std::nullopt;
    return GetFolder(folder);
}

/// The path as seen from a folder: in it, in one below it, or in a folder beside it.
std::optional<std::u16string> RelativeTo(std::u16string_view base, std::u16string_view path) {
    const std::u16string baseFolder = WithTrailingBackslash(NormalizeSlashes(base));
    const std::u16string_view folder = GetFolder(path);
    if (const auto below = Behind(folder, baseFolder))
        return std::u16string(path.substr(folder.size() - below->size()));

    const auto baseParent = ParentOf(baseFolder);
    const auto parent = ParentOf(folder);
    const auto beside = baseParent && parent ? Behind(*parent, *baseParent) : std::nullopt;
    if (!beside) return std::nullopt;
    return std::u16string(u"..\\").append(path.substr(baseParent->size()));
}

}  // namespace

std::optional<std::u16string> CFMoniCntxImpl::Lookup(uint32_t key) const {
    const auto text = texts_.find(key);
    if (text != texts_.end()) return text->second;
    return parent_ ? parent_->Lookup(key) : std::nullopt;
}

std::optional<std::u16string> CFMoniCntxImpl::FindApplicationFolder() const {
    std::optional<std::u16string> folder = Lookup(applicationFolder);
    return folder ? folder : GetApplicationFolder();
}

std::optional<std::u16string> CPath2MonkIm::MakeTaggedPath(std::u16string_view plainPath) const {
    const std::u16string path = NormalizeSlashes(plainPath);
    if (path.size() > kMaxPathUnits) return std::nullopt;
    const auto tagged = [](std::u16string_view tags, std::u16string_view rest) {
        return std::u16string(tags).append(rest);
    };
    if (const auto folder = context_.Lookup(CFMoniCntxImpl::referringFolder))
        if (const auto relative = RelativeTo(*folder, path)) return tagged(kFromReferrer, *relative);
    const auto application = context_.FindApplicationFolder();
    if (!application) return std::nullopt;
    if (const auto relative = RelativeTo(*application, path)) return tagged(kFromApplication, *relative);
    return GetPathRoot(path).empty() ? std::nullopt : std::optional(tagged(kPlain, path));
}

std::u16string CPath2MonkIm::ResolveAny(std::u16string_view path) const {
    if (const auto resolved = Resolve(path)) return *resolved;
    std::u16string plain = NormalizeSlashes(path);
    const auto folder = context_.Lookup(CFMoniCntxImpl::referringFolder);
    // "\maps\a.tgi" has no drive, and yet counts from the root.
    const bool isFromRoot = plain.starts_with(u'\\') && !plain.starts_with(u"\\\\");
    if (!folder || isFromRoot || !GetPathRoot(plain).empty()) return plain;
    return CombineRelativePath(WithoutTrailingBackslash(NormalizeSlashes(*folder)), plain);
}

std::u16string ResolveProfilePath(std::u16string_view name, std::u16string_view descriptorPath) {
    CFMoniCntxImpl context;
    context.Set(CFMoniCntxImpl::referringFolder, std::u16string(GetFolder(descriptorPath)));
    return CPath2MonkIm(std::move(context)).ResolveAny(name);
}

bool CKeyDecoderMonkImpl::Decode(std::u16string_view key, std::span<char16_t> output) {
    const std::u16string path = ResolveTaggedPath(context_, key).value_or(std::u16string(key));
    if (path.size() >= output.size()) return false;
    StrCopyBounded(output, path);
    return true;
}
