#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <optional>
#include <string_view>

class CNetworkLevelI;

/// Tells whether a level knows what the one below does of the times when streets and turns have other values
/// of a weight. A timetable may have rows of the lower level only: then they must not be of streets that
/// roads above are made of.
class CTimesAbove {
public:
    /// The levels must outlive this.
    CTimesAbove(CNetworkLevelI& upper, CNetworkLevelI& level) : upper_(upper), level_(level) {}

    /// The first question about a weight may have to look at all roads above.
    bool AreKnown(std::u16string_view weight);
    void ReleaseCaches() { answers_.clear(); }

private:
    /// The numbers of a weight on both levels.
    struct Weight {
        friend auto operator<=>(const Weight&, const Weight&) = default;

        std::optional<uint32_t> here;
        std::optional<uint32_t> above;
    };

    bool AreKnownOfEdges(const Weight& weight);
    bool AreKnownOfTurns(const Weight& weight);
    bool MayBeTimed(std::optional<bool> isTimed);

    CNetworkLevelI& upper_;
    CNetworkLevelI& level_;
    std::map<Weight, bool> answers_{};
    bool areAllRead_ = true;  ///< whatever the last answer comes from
};
