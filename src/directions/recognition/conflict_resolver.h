#pragma once

#include <map>
#include <optional>
#include <tuple>
#include <vector>

#include "directions/network/directions_network.h"
#include "directions/recognition/recognition_result.h"
#include "directions/settings/identifiers.h"
#include "directions/settings/settings.h"
#include "framework/object/ui_context.h"

/// Decides which results remain where several meet, by the conflicts of a style.
class CConflictResolver {
public:
    /// Adds the names that conflicts give to new results to `recognizers`, and those of their origins to
    /// `origins`. kXJNotSupported for a network without lengths, which must outlive this.
    CConflictResolver(const std::vector<CDirConfigConflictI>& conflicts, const CDirectionsNetworkI& network,
                      CIdentifiersCache& recognizers, CIdentifiersCache& origins);

    /// Takes results in the order of the route.
    std::vector<CRecognitionResult> Resolve(std::vector<CRecognitionResult> results,
                                            CGenericBrkI& breaker) const;

private:
    struct Conflict {
        std::tuple<uint32_t, uint32_t, size_t> GetKey() const { return {primary, secondary, order}; }

        uint32_t primary;
        uint32_t secondary;
        size_t order;  ///< among those of its priority
        ConflictAction action;
        std::optional<uint32_t> result;  ///< the recognizer of what the action makes
        uint32_t origin;                 ///< the group that keeps values of the secondary
        std::optional<double> miles;     ///< how far apart the two may begin; none for any distance
    };
    using Conflicts = std::vector<Conflict>;  ///< by their keys
    struct Record;

    static void ResolveFor(Record& primary, std::vector<Record>& records, const Conflicts& conflicts);
    static void Meet(Record& primary, Record& secondary, const Conflicts& conflicts);

    const CDirectionsNetworkI& network_;
    uint32_t length_;
    std::map<int32_t, Conflicts> conflicts_{};  ///< by priority
};
