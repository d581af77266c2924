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
constexpr int32_t kMaxRounds = 1000;
constexpr int32_t kLongestPart = 100;

/// Compares the costs that a change would touch. Where one is NaN, nothing is shorter.
bool IsShorter(double changed, double present) {
    constexpr double kMinGain = 1e-6;  // less may be rounding
    return changed < present * (1 - kMinGain);
}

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
        if (stops_ < 4) return order_;
        std::vector<uint32_t> best = order_;
        MeasureSteps();
        length_ = std::accumulate(steps_.begin(), steps_.end(), 0.0);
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
            if (limit < kMaxRounds) limit = round + kPatience;
        }
        order_ = std::move(best);
        MeasureSteps();
        // Neighbours only where no single stop is left to be moved, as they take longer.
        do
            RemoveDetours();
        while (MoveStops(1) || MoveStops(3));
        return order_;
    }

private:
    /// Reverses the order of the stops from one position to another.
    struct Move {
        int32_t from;
        int32_t to;
        double change;  ///< of the length
    };

    const float* Row(uint32_t stop) const { return &costs_[size_t{stop} * order_.size()]; }

    void MeasureSteps() {
        steps_.clear();
        for (size_t i = 1; i < order_.size(); ++i)
            steps_.push_back(Row(order_[i - 1])[order_[i]]);
    }

    /// Stops that were moved in the round `lastFree` or later may only make the way shorter than ever.
    std::optional<Move> FindMove(int32_t lastFree) const {
        std::optional<Move> best;
        double leastChange = length_;
        const uint32_t* order = order_.data();
        const float* steps = steps_.data();
        for (int32_t from = 1; from <= stops_ - 3; ++from) {
            const uint32_t first = order[from];
            const float* costsOfFirst = Row(first);
            const float* costsBefore = Row(order[from - 1]);
            const bool isFirstFree = lastMoved_[first] < lastFree;
            const int32_t end = std::min(from + kLongestPart - 1, stops_ - 2);
            for (int32_t to = from + 1; to <= end; ++to) {
                const uint32_t last = order[to];
                const uint32_t next = order[to + 1];
                const float change = costsBefore[last] + costsOfFirst[next] - steps[from - 1] - steps[to];
                if (change >= leastChange) continue;
                if (!isFirstFree && lastMoved_[last] >= lastFree && length_ + change >= bestLength_) continue;
                leastChange = change;
                best = Move{from, to, change};
            }
        }
        return best;
    }

    void Apply(const Move& move, int32_t round) {
        lastMoved_[order_[move.from]] = lastMoved_[order_[move.to]] = round;
        Reverse(move.from, move.to);
        length_ += move.change;
    }

    void Reverse(int32_t from, int32_t to) {
        std::reverse(order_.begin() + from, order_.begin() + to + 1);
        std::reverse(steps_.begin() + from, steps_.begin() + to);
        steps_[from - 1] = Row(order_[from - 1])[order_[from]];
        steps_[to] = Row(order_[to])[order_[to + 1]];
    }

    /// Reverses parts of any length for as long as that makes the way shorter. The rounds look at short parts
    /// only, and are too few to move each of thousands of stops.
    void RemoveDetours() {
        for (bool hasChanged = true; hasChanged;) {
            hasChanged = false;
            for (int32_t from = 1; from <= stops_ - 3; ++from)
                for (int32_t to = from + 1; to <= stops_ - 2; ++to) {
                    const double present = double{steps_[from - 1]} + steps_[to];
                    const double reversed =
                        double{Row(order_[from - 1])[order_[to]]} + Row(order_[from])[order_[to + 1]];
                    if (!IsShorter(reversed, present)) continue;
                    Reverse(from, to);
                    hasChanged = true;
                }
        }
    }

    /// Moves each stop that makes the way shorter elsewhere, or so many neighbours together: often, no single
    /// reversal does. Answers whether there were any.
    bool MoveStops(int32_t mostNeighbours) {
        bool hasMoved = false;
        for (int32_t from = 1; from <= stops_ - 2; ++from)
            for (int32_t end = from + 1; end < std::min(from + 1 + mostNeighbours, stops_); ++end)
                hasMoved |= MovePart(from, end);
        return hasMoved;
    }

    /// Moves the stops from one position up to another to the first place where they make the way shorter,
    /// perhaps the other way round. False when there is none.
    bool MovePart(int32_t from, int32_t end) {
        const float* costsOfFirst = Row(order_[from]);
        const float* costsOfLast = Row(order_[end - 1]);
        const double direct = Row(order_[from - 1])[order_[end]];
        const double present = double{steps_[from - 1]} + steps_[end - 1];
        for (int32_t next = 1; next < stops_; ++next) {
            if (next >= from && next <= end) continue;
            const uint32_t before = order_[next - 1];
            const uint32_t after = order_[next];
            const double asNow = double{costsOfFirst[before]} + costsOfLast[after];
            const double turned = double{costsOfLast[before]} + costsOfFirst[after];
            if (!IsShorter(direct + std::min(asNow, turned), present + steps_[next - 1])) continue;
            const auto order = order_.begin();
            if (turned < asNow) std::reverse(order + from, order + end);
            std::rotate(order + std::min(from, next), order + (next < from ? from : end),
                        order + std::max(end, next));
            MeasureSteps();
            return true;
        }
        return false;
    }

    int32_t stops_;
    std::vector<float> costs_;
    std::vector<uint32_t> order_;
    std::vector<float> steps_{};        ///< the cost from each position to the next
    std::vector<int32_t> lastMoved_{};  ///< round in which each stop was an end of a move
    double length_ = 0.0;
    double bestLength_ = 0.0;
};

}  // namespace

std::vector<uint32_t> OptimizeStopOrder(uint32_t stops,
                                        const std::function<double(uint32_t, uint32_t)>& distance) {
    Require(uint64_t{stops} * stops * sizeof(float) <= std::numeric_limits<uint32_t>::max(), kXJUnspecified,
            {}, u"There are too many stops to put them in order");
    return OrderSearch(stops, distance).Run();
}
