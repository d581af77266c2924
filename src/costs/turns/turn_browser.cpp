#include "costs/turns/turn_browser.h"

#include <limits>

namespace {

constexpr float kTolerance = 0.0001F;  // percent

}  // namespace

CCTBrowserI::State CCTBrowserI::Advance(uint32_t edge) {
    return AdvanceTo(edge, IsForward() ? 0.0F : 100.0F);
}

CCTBrowserI::State CCTBrowserI::AdvanceTo(uint32_t edge, float position) {
    if (turn_.edges.empty()) return State::differs;
    if (IsComplete()) return State::complete;
    // The parts of the turn on this edge follow each other towards `position`, and distances count from
    // there:
    //
    //     position ·-- driven --·--- taken ---·--- taken ---· where the search left the edge
    //
    // Only when they reach it can the search have driven the rest of the turn before.
    const auto distanceTo = [&](float end) { return IsForward() ? end - position : position - end; };
    float taken = std::numeric_limits<float>::infinity();  // the distance to the parts taken
    for (; !IsComplete() && turn_.edges[next_] == edge; next_ += step_) {
        if (turn_.parts.empty()) {
            taken = 0;
            continue;
        }
        const STurnPart& part = turn_.parts[next_];
        const float near = distanceTo(IsForward() ? part.start : part.end);
        const float far = distanceTo(IsForward() ? part.end : part.start);
        if (near > taken + kTolerance) break;  // the turn goes round and comes to the edge again
        if (near < -kTolerance) {
            if (far <= kTolerance) break;  // the search did not come here
            next_ += step_;
            return IsComplete() ? State::complete : State::differs;
        }
        taken = near;
    }
    if (IsComplete()) return State::complete;
    return taken <= kTolerance ? State::goesOn : State::differs;
}

bool CCTBrowserI::StartAt(uint32_t edge, TurnOrder order) {
    step_ = turn_.order == order ? size_t{1} : ~size_t{0};
    next_ = step_ == 1 ? 0 : turn_.edges.size() - 1;
    while (!IsComplete() && turn_.edges[next_] != edge)
        next_ += step_;
    return !IsComplete();
}

bool CCTBrowserI::GoDown() {
    if (turn_.lowerTurn == kNoTurn) return false;
    id_ = turn_.lowerTurn;
    turn_ = file_->GetComplexTurn(--level_, id_);
    return true;
}
