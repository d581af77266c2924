/*
 * Writes a small dataset to a temporary folder and opens a view of it as directions use it. The
 * constructor opens the streets first, then the road groups that need them, and Configure builds
 * the view over both. Drive then hands a route to that view.
 */
#include "routing/directions/town.h"

#include "directions/network/locale.h"
#include "network/writer/levels.h"
#include "tables/descriptors/directions_descriptor.h"

Town::Town()
    : Town({writer::NumberNetwork(writer::MakeNine(), writer::kNineLayout),
            writer::NumberNetwork(writer::MakeUpperNine(), writer::kNineLayout)}) {}

Town::Town(const std::vector<writer::NumberedNetwork>& levels) {
    writer::WriteDataset(folder.Native(), levels);
    const std::u16string dataset = folder.Path("city.rs");
    network = std::make_unique<CStreetsNetDataSourceI>(SNetworkOptions{.path = dataset});
    roadGroups = std::make_unique<CNetworkRoadGroupCalcI>(
        *network, CDirDataDescriptor(CDescriptorReader(dataset)).GetRoadGroupConditions());
    Configure(
        {u"NAME", u"ALT_NAME", u"LENGTH", u"TIME", u"SHAPE", u"ROADGROUP", u"FROMVALENCY", u"TOVALENCY"});
}

void Town::Configure(const std::vector<std::u16string>& attributes, const CDirSetupI& setup) {
    settings_ = {};
    for (const std::u16string& name : attributes)
        settings_.attributes.push_back({.name = name});
    // The new view starts without a route and replaces the old one. Drive therefore has to follow,
    // and pointers into the old view must not be used any more.
    view = std::make_unique<CRouteDSNetwork>(*network, *roadGroups, CDirSetupLocaleIm{.everywhere = setup});
    view->SetConfiguration(settings_, {});
}

CPathI& Town::Drive(const std::vector<SDirNetElement>& streets) {
    // Overwrites the path that an earlier call returned by reference.
    path_ = {};
    for (const SDirNetElement& street : streets)
        path_.elements.push_back({.street = street});
    view->SetPath(path_);
    return path_;
}

std::string Town::Describe(const std::vector<uint32_t>& streets) const {
    std::string text;
    for (const uint32_t street : streets) {
        const SDirNetElement element = view->GetElement(street);
        // The minus is text and not the sign of a number, so street 0 against its record reads
        // "-0".
        text += (text.empty() ? "" : " ") + std::string(element.isAlong ? "" : "-") +
                std::to_string(element.number);
    }
    return text;
}
