#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "network/writer/dataset_writer.h"
#include "routing/directions/route_network.h"
#include "support/temporary_folder.h"

/// A network as directions see it.
class Town {
public:
    /// The one of nine junctions, with its fast roads above it.
    Town();
    explicit Town(const std::vector<writer::NumberedNetwork>& levels);

    /// Chooses attributes by their names. They stay until the next call.
    void Configure(const std::vector<std::u16string>& attributes, const CDirSetupI& setup = kSetup);
    /// A route along streets of one level, the first and the last of them maybe in part.
    CPathI& Drive(const std::vector<SDirNetElement>& streets);
    double GetNumber(std::u16string_view attribute, uint32_t element) const {
        return view->GetDouble(element, view->FindAttribute(attribute).value());
    }
    /// The records of streets, with a "-" before those that are driven against their record.
    std::string Describe(const std::vector<uint32_t>& streets) const;

    static inline const CDirSetupI kSetup{
        .lengthAttribute = u"Length", .timeAttribute = u"Time", .streets = {.names = {{u"", u"", u"NAME"}}}};

    const TemporaryFolder folder{};
    std::unique_ptr<CStreetsNetDataSourceI> network{};
    std::unique_ptr<CNetworkRoadGroupCalcI> roadGroups{};
    std::unique_ptr<CRouteDSNetwork> view{};

private:
    CDirConfigNetworkI settings_{};
    CPathI path_{};
};
