#pragma once

#include <utility>

/// Does something when a block is left, also when an exception leaves it. The action must not throw.
template <class Action>
class CAtEnd {
public:
    explicit CAtEnd(Action action) : action_(std::move(action)) {}
    CAtEnd(const CAtEnd&) = delete;
    CAtEnd& operator=(const CAtEnd&) = delete;
    ~CAtEnd() { action_(); }

private:
    Action action_;
};
