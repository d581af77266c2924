#pragma once

#include <mutex>

inline namespace ktplatform {

/// For hosts: holds a mutex of theirs for as long as it lives. The component itself does not use it.
class Mutex {
public:
    explicit Mutex(std::recursive_mutex* mutex);
    Mutex(const Mutex&) = delete;
    Mutex& operator=(const Mutex&) = delete;
    ~Mutex();

private:
    std::recursive_mutex* mutex_;
};

}  // namespace ktplatform
