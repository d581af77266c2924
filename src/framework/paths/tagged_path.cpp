/*
 * Resolves tagged paths segment by segment, from left to right. ResolveTaggedPath finds the tag in
 * kResolvers and hands its function the body and the path found so far; the result is where the
 * next segment starts. The context supplies the folders and the registry base, and the registry
 * tags read through CNxRegKeyIm. A segment that finds nothing ends the whole resolution with none,
 * so no half-resolved path gets out.
 */
#include <algorithm>
#include <array>

#include "framework/object/error.h"
#include "framework/paths/moniker.h"
#include "framework/paths/path_functions.h"
#include "framework/paths/registry_key.h"
#include "framework/text/utf16.h"

// A tagged path is a chain of segments "TAGG:body" joined by "/". Each one goes on from the result of the
// segment before it.

namespace {

using Text = std::u16string_view;
using Result = std::optional<std::u16string>;

/// A folder of the registry in front of what a segment found there.
std::u16string Behind(Text previous, Text found) {
    std::u16string path(previous);
    if (!path.empty() && !path.ends_with(u'\\')) path += u'\\';
    path.append(found);
    return std::u16string(WithoutTrailingBackslash(path));
}

// At the front of a chain the body counts as it is, which lets absolute paths through. Behind a
// folder, each leading "..\" of the body leaves one folder of it.
Result ResolvePlain(const CFMoniCntxImpl&, Text body, Text previous) {
    if (previous.empty()) return std::u16string(body);
    return CombineRelativePath(WithoutTrailingBackslash(previous), body);
}

// A folder can only begin a chain, because it would discard what was found before it.
Result ResolveFolder(Result folder, Text previous) {
    if (!folder || !previous.empty()) return std::nullopt;
    return std::u16string(WithoutTrailingBackslash(NormalizeSlashes(*folder)));
}

Result ResolveReferrer(const CFMoniCntxImpl& context, Text, Text previous) {
    return ResolveFolder(context.Lookup(CFMoniCntxImpl::referringFolder), previous);
}

Result ResolveApplication(const CFMoniCntxImpl& context, Text, Text previous) {
    return ResolveFolder(context.FindApplicationFolder(), previous);
}

Result ResolveRegistryValue(const CFMoniCntxImpl& context, Text body, Text previous) {
    const Result base = context.Lookup(CFMoniCntxImpl::registryBase);
    if (!base) return std::nullopt;
    // Joined without a separator, so the base has to end in "\" unless the body begins with one.
    // The last "\" parts key and value: "Paths\Data" reads the value "Data" of the key "Paths"
    // below the base.
    const std::u16string path = *base + std::u16string(body);
    const size_t name = path.rfind(u'\\');
    CNxRegKeyIm key;
    if (name == path.npos || !key.OpenKeyPath(Text(path).substr(0, name))) return std::nullopt;
    const Result value = key.GetString(Text(path).substr(name + 1));
    return value ? Result(Behind(previous, *value)) : std::nullopt;
}

/// The entries of a registry map lead to one another until one holds the value that is asked for. With a file
/// name, an entry may also send just that file elsewhere, or keep it.
Result FollowMap(const CNxRegKeyIm& map, std::u16string entry, Text valueName, std::u16string file) {
    // Ends the search with none when entries lead round in a circle.
    constexpr int kMaxSteps = 1025;
    for (int step = 0; step < kMaxSteps; ++step) {
        // Entries are opened from the map, not from the entry before.
        const std::optional<CNxRegKeyIm> key = map.OpenSubKey(entry);
        if (!key) return std::nullopt;
        // An exclusion outranks both redirections. Its presence as a text value is enough,
        // whatever it says.
        const bool isKept = !file.empty() && key->GetString(u"ExcludeFileMap:" + file);
        const Result toFile = isKept || file.empty() ? std::nullopt : key->GetString(u"MapToFile:" + file);
        const Result to = isKept ? std::nullopt : key->GetString(u"MapTo");
        if (toFile) {
            // The value reads "entry:file", and both are required. If "MapToFile:x.tgi" of Europe
            // holds "Asia:y.tgi", the search goes on in Asia for y.tgi, and the folder "D:\asia"
            // there gives "D:\asia\y.tgi".
            Text rest = *toFile;
            Text nextEntry;
            Text nextFile;
            if (!NextToken(rest, u":", nextEntry) || !NextToken(rest, u":", nextFile)) return std::nullopt;
            entry = nextEntry;
            file = nextFile;
        } else if (to) {
            entry = *to;
        } else {
            Result folder = key->GetString(valueName);
            if (!folder || file.empty()) return folder;
            return CombinePath(*folder, file);
        }
    }
    return std::nullopt;
}

Result ResolveRegistryMap(const CFMoniCntxImpl& context, Text body, Text previous) {
    const Result base = context.Lookup(CFMoniCntxImpl::registryBase);
    std::array<Text, 3> names;  // of the map, its entry and the value
    for (Text& name : names)
        if (!base || !NextToken(body, u":", name)) return std::nullopt;
    Text file;
    // The file is optional, so the answer is not checked.
    NextToken(body, u":", file);
    CNxRegKeyIm map;
    if (!map.OpenKeyPath(CombinePath(*base, names[0]))) return std::nullopt;
    const Result found = FollowMap(map, std::u16string(names[1]), names[2], std::u16string(file));
    return found ? Result(Behind(previous, *found)) : std::nullopt;
}

struct Resolver {
    Text tag;
    Result (*resolve)(const CFMoniCntxImpl& context, Text body, Text previous);
};
// The lookup compares four units at most, so a longer tag would never be found.
constexpr auto kResolvers = std::to_array<Resolver>({
    {u"KTDG", ResolvePlain},
    {u"FLDG", ResolveReferrer},
    {u"APDG", ResolveApplication},
    {u"RGDG", ResolveRegistryValue},
    {u"MPDG", ResolveRegistryMap},
});

}  // namespace

std::optional<std::u16string> ResolveTaggedPath(const CFMoniCntxImpl& context, std::u16string_view text) {
    constexpr size_t kTagUnits = 4;
    std::u16string path;
    // With the referring folder "D:\maps\", "FLDG:/KTDG:l1\streets.tgi" first gives "D:\maps" from
    // an empty body, then "D:\maps\l1\streets.tgi". A "/" ends the segment, so no body can contain
    // one.
    for (size_t end = 0; end != text.npos;) {
        const size_t colon = text.find(u':');
        if (colon == text.npos) return std::nullopt;
        const auto resolver =
            std::ranges::find(kResolvers, text.substr(0, std::min(colon, kTagUnits)), &Resolver::tag);
        if (resolver == kResolvers.end()) return std::nullopt;

        const Text segment = text.substr(colon + 1);
        end = segment.find(u'/');
        const Result result = resolver->resolve(context, segment.substr(0, end), path);
        if (!result) return std::nullopt;
        // Texts from the registry may hold "/", but the next segment looks for "\" when it leaves
        // folders.
        path = NormalizeSlashes(*result);
        if (end != text.npos) text = segment.substr(end + 1);
    }
    return path;
}
