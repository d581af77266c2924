#include "tables/dataset.h"

#include <algorithm>

#include "framework/object/error.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"

NetworkFileKind GetNetworkFileKind(std::u16string_view path) {
    const std::u16string_view extension = GetExtension(path);
    if (StrEqualNoCase(extension, u".rni")) return NetworkFileKind::ini;
    return StrEqualNoCase(extension, u".rs") ? NetworkFileKind::xml : NetworkFileKind::other;
}

std::shared_ptr<const SNetworkDataset> CNetworkDatasetCache::Open(std::u16string_view path,
                                                                  IniFields fields) {
    const NetworkFileKind kind = GetNetworkFileKind(path);
    if (kind == NetworkFileKind::other) ThrowXJException(kXJUnspecified);
    const auto known = std::ranges::find_if(entries_, [&](const Entry& entry) {
        return StrEqualNoCase(entry.path, path) && (kind == NetworkFileKind::xml || entry.fields == fields);
    });
    if (known != entries_.end()) return known->dataset;

    const std::u16string file(path);
    auto dataset = std::make_shared<const SNetworkDataset>(
        kind == NetworkFileKind::ini ? OpenIniNetworkDataset(file, fields) : OpenXmlNetworkDataset(file));
    entries_.push_back({file, fields, dataset});
    return dataset;
}
