#include "routing/order/stop_order.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <optional>

#include "framework/object/error.h"

// A tabu search: each round reverses the part of the way that shortens it most, or lengthens it least. Stops
// that were moved lately stay where they are for a while, so that the search leaves a way that no single
// reversal makes shorter.

namespace {

constexpr int32_t kPatience = 100;  ///< rounds without a new best way
constexpr int32_t kMostRounds = 1000;
constexpr int32_t kLongestPart = 100;

class OrderSearch {
public:
    OrderSearch(uint32_t stops, const std::function<double(uint32_t, uint32_t)>& distance)
        : stops_(static_cast<int32_t>(stops)), costs_(size_t{stops} * stops), order_(stops) {
        for (uint32_t from = 0; from < stops; ++from)
            for (uint32_t to = from + 1; to < stops; ++to)
                costs_[size_t{from} * stops + to] = costs_[size_t{to} * stops + from] =
                    static_cast<float>(distance(from, to));
        std::iota(order_.begin(), order_.end(), 0);
    }

    std::vector<uint32_t> Run() {
        std::vector<uint32_t> best = order_;
        if (stops_ < 4) return best;
        for (int32_t i = 0; i + 1 < stops_; ++i)
            length_ += Row(order_[static_cast<size_t>(i)])[order_[static_cast<size_t>(i) + 1]];
        bestLength_ = length_;
        const int32_t tenure = stops_ / 2;
        lastMoved_.assign(order_.size(), -tenure);
        int32_t limit = kPatience;
        for (int32_t round = 1; round < limit; ++round) {
            const std::optional<Move> move = FindMove(round - tenure);
            if (!move) continue;
            Apply(*move, round);
            if (length_ >= bestLength_) continue;
            best = order_;
            bestLength_ = length_;
            if (limit < kMostRounds) limit = round + kPatience;
        }
        RemoveDetours(best);
        return best;
    }

private:
    /// Reverses the order of the stops from one position to another.
    struct Move {
        int32_t from;
        int32_t to;
        double change;  ///< of the length
    };

    const float* Row(uint32_t stop) const { return &costs_[size_t{stop} * order_.size()]; }

    /// Stops that were moved in the round `lastFree` or later may only make the way shorter than ever.
    std::optional<Move> FindMove(int32_t lastFree) const {
        std::optional<Move> best;
        double leastChange = length_;
        const uint32_t* order = order_.data();
        for (int32_t from = 1; from <= stops_ - 3; ++from) {
            const uint32_t first = order[from];
            const float* costsOfFirst = Row(first);
            const float* costsBefore = Row(order[from - 1]);
            const bool isFirstFree = lastMoved_[first] < lastFree;
            const int32_t end = std::min(from + kLongestPart - 1, stops_ - 2);
            for (int32_t to = from + 1; to <= end; ++to) {
                const uint32_t last = order[to];
                const uint32_t next = order[to + 1];
                const float change =
                    costsBefore[last] + costsOfFirst[next] - costsBefore[first] - Row(last)[next];
                if (change >= leastChange) continue;
                if (!isFirstFree && lastMoved_[last] >= lastFree && length_ + change >= bestLength_) continue;
                leastChange = change;
                best = Move{from, to, change};
            }
        }
        return best;
    }

    void Apply(const Move& move, int32_t round) {
        const auto begin = order_.begin();
        lastMoved_[begin[move.from]] = lastMoved_[begin[move.to]] = round;
        std::reverse(begin + move.from, begin + move.to + 1);
        length_ += move.change;
    }

    /// Reverses parts of any length for as long as that makes the way shorter. The rounds look at short parts
    /// only, and are too few to move each of thousands of stops.
    void RemoveDetours(std::vector<uint32_t>& order) const {
        constexpr double kLeastGain = 1e-6;  // of the costs that change; less may be rounding
        const auto cost = [&](int32_t from, int32_t to) -> double { return Row(order[from])[order[to]]; };
        for (bool hasChanged = true; hasChanged;) {
            hasChanged = false;
            for (int32_t from = 1; from <= stops_ - 3; ++from)
                for (int32_t to = from + 1; to <= stops_ - 2; ++to) {
                    const double present = cost(from - 1, from) + cost(to, to + 1);
                    const double reversed = cost(from - 1, to) + cost(from, to + 1);
                    if (reversed >= present * (1 - kLeastGain)) continue;
                    std::reverse(order.begin() + from, order.begin() + to + 1);
                    hasChanged = true;
                }
        }
    }

    int32_t stops_;
    std::vector<float> costs_;
    std::vector<uint32_t> order_;
    std::vector<int32_t> lastMoved_{};  ///< round in which each stop was an end of a move
    double length_ = 0.0;
    double bestLength_ = 0.0;
};

}  // namespace

std::vector<uint32_t> OptimizeStopOrder(uint32_t stops,
                                        const std::function<double(uint32_t, uint32_t)>& distance) {
    Require(uint64_t{stops} * stops * sizeof(float) <= std::numeric_limits<uint32_t>::max());
    return OrderSearch(stops, distance).Run();
}
