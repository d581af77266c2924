#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <string_view>
#include <vector>

#include "costs/layers/layered_file.h"
#include "costs/timetables/time_domain_table.h"
#include "costs/timetables/time_evaluator.h"
#include "costs/timetables/time_zone_converter.h"
#include "tables/descriptors/network_descriptor.h"

/// The edges or the turns of a level.
struct STimedElements {
    uint32_t level;
    STimeDomain::Element kind;
    uint32_t count;                         ///< of streets or turns
    const CNetWeightsCollectionI& weights;  ///< those that the level stores, at least
    const CTimeZoneConverter* zones;        ///< null: local time is universal time
};

/// Finds out which numbers weights have at a time, from the tables (".rdc") and the layered files (".rdt")
/// that a dataset lists.
class CRtEvaluatorFactory {
public:
    /// Throws when one of them cannot be opened. The cache must outlive the factory.
    CRtEvaluatorFactory(const std::vector<STimeDomain>& domains, CBlockCache& cache);
    CRtEvaluatorFactory(const CRtEvaluatorFactory&) = delete;
    CRtEvaluatorFactory& operator=(const CRtEvaluatorFactory&) = delete;

    /// Empty when a weight has no such numbers. The factory and the time zones must outlive the evaluator.
    CTDWeightsEvalI CreateEvaluator(std::u16string_view weight, const STimedElements& elements);
    /// Whether an evaluator was wanted for any of the times that a dataset lists for a weight.
    bool IsRead(std::u16string_view weight) const;
    void ReleaseCaches();

private:
    /// What a time domain names: a table or a file.
    struct Source {
        STimeDomain domain;
        std::shared_ptr<CTDTableReader> table;
        std::shared_ptr<CRdtReader> file;
        bool isRead = false;
    };

    CTDWeightsEvalI CreateTableEvaluator(const Source& source, const STimedElements& elements);

    CBlockCache& cache_;
    std::vector<Source> sources_;  ///< tables first
    std::deque<CTDEvaluator> tableEvaluators_;
};
