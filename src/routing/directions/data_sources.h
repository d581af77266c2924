#pragma once

#include <string_view>
#include <vector>

#include "directions/network/dir_setup.h"
#include "tables/descriptors/directions_descriptor.h"

// Tables of features along the streets, such as signs, for the texts of directions. A dataset need not have
// any.

/// The "exits" and the "signposts" of some landmarks, without those that cannot be opened.
CDataSourceCollection OpenDataSources(const CDirDataDescriptor& directions,
                                      const std::vector<SLandmark>& landmarks);

/// The tables of an ini dataset, which lists them in a separate file:
///
///     [GenInfo]
///     DataSourceNum=1
///     [DataSource1]
///     ID=signposts
///     Database=signs.tgx
///     DatabaseUnit=1100000
///     Index=signs.tgi    and the two fields may be missing
///     ShapeFld=SHAPE
///     LabelFld=EXIT
///
/// None at all when one of them cannot be opened.
CDataSourceCollection OpenIniDataSources(std::u16string_view datasetPath);
