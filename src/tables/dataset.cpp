/*
 * Picks the reader for a dataset by the extension of its descriptor, in any letter case; the
 * content plays no part in the choice.
 */
#include "tables/dataset.h"

#include "framework/object/error.h"
#include "framework/paths/path_functions.h"
#include "framework/text/compare.h"

NetworkFileKind GetNetworkFileKind(std::u16string_view path) {
    const std::u16string_view extension = GetExtension(path);
    if (StrEqualNoCase(extension, u".rni")) return NetworkFileKind::ini;
    return StrEqualNoCase(extension, u".rs") ? NetworkFileKind::xml : NetworkFileKind::other;
}

SNetworkDataset OpenNetworkDataset(const std::u16string& path) {
    const NetworkFileKind kind = GetNetworkFileKind(path);
    // Past this check the kind is ini or xml, so the choice below needs no third case.
    Require(kind != NetworkFileKind::other, kXJUnspecified, path,
            u"Datasets are opened by their descriptors, which are files of the kinds .rs and .rni");
    return kind == NetworkFileKind::ini ? OpenIniNetworkDataset(path) : OpenXmlNetworkDataset(path);
}
