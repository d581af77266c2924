#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "costs/calendar/time_domain_rows.h"
#include "costs/weights/weights.h"
#include "framework/util/block_cache.h"
#include "framework/util/error_report.h"
#include "values/records/record_reader.h"

/// A table with the numbers that streets or turns have of a weight at certain times (".rdc"). Its fields:
///
///     EID, Level     the street or the turn, and its level
///     Start, Stop    the time, see time_domain_code.h
///     Value          the number, unless there is a field with the name of the weight
class CTDTableReader {
public:
    /// Throws CArchiveException when EID, Level, Start or Stop is missing, and kXJMissing when EID has no
    /// index.
    CTDTableReader(const std::u16string& path, std::u16string_view weight);

    bool HasNumbers() const { return number_.has_value(); }
    /// In the order of the index. Rows without a number do not count; one that cannot be read takes all rows
    /// of the element with it.
    std::vector<TimeDomainRow> ReadRows(uint32_t element, uint32_t level);
    void ReleaseCaches();

private:
    std::u16string weight_;
    CReportOnce report_{};
    CRouteDSTable records_;
    std::optional<uint32_t> number_{};  ///< its position in the records
    CMyUnkPtr<CCommonDBFieldIndexI> index_;
    TimeDomainSets times_;
};

/// Finds the numbers that the edges or the turns of a level have at a local time.
class CTDEvaluator {
public:
    /// `elements` counts streets or turns. Those whose number of `hasRows` is 0 or missing have no rows;
    /// without such a weight all may have some. The cache must outlive the evaluator.
    CTDEvaluator(std::shared_ptr<CTDTableReader> table, uint32_t level, uint32_t elements, bool areStreets,
                 CWeightsEvalI hasRows, CBlockCache& cache);

    bool IsTimed(uint32_t element) { return !GetRows(element).empty(); }
    TimeDomainValue Evaluate(uint32_t element, std::chrono::local_seconds time) {
        return EvaluateTimeDomainRows(GetRows(element), time);
    }
    void ReleaseCaches() { groups_.Clear(); }

private:
    static constexpr uint32_t kElementsPerGroup = 64;

    /// The rows of neighbouring elements.
    struct Group {
        std::array<uint32_t, kElementsPerGroup + 1> firstRows{};  ///< and last the number of rows
        std::vector<TimeDomainRow> rows{};

        size_t GetByteCount() const { return sizeof *this + rows.capacity() * sizeof rows[0]; }
    };
    std::span<const TimeDomainRow> GetRows(uint32_t element);
    Group ReadGroup(uint32_t group);
    bool MayHaveRows(uint32_t element) const;

    std::shared_ptr<CTDTableReader> table_;
    uint32_t level_;
    uint32_t elements_;
    bool areStreets_;
    CWeightsEvalI hasRows_;
    CBlockTable<Group> groups_;
};
