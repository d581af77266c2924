#pragma once

#include <mutex>

class CStSingleLock;

/// A lock that its thread may take again. It may be destroyed while locks of this thread still hold it, as
/// happens when an object guards its own last release; those locks then do nothing when they end.
class CStCriticalSec {
public:
    CStCriticalSec() = default;
    CStCriticalSec(const CStCriticalSec&) = delete;
    CStCriticalSec& operator=(const CStCriticalSec&) = delete;
    ~CStCriticalSec();

private:
    friend class CStSingleLock;

    std::recursive_mutex mutex_;
    CStSingleLock* locks_ = nullptr;  ///< of the thread that holds the mutex, the newest first
};

/// Holds a critical section until it ends or is told to.
class CStSingleLock {
public:
    explicit CStSingleLock(CStCriticalSec& section);
    CStSingleLock(const CStSingleLock&) = delete;
    CStSingleLock& operator=(const CStSingleLock&) = delete;
    ~CStSingleLock() { Unlock(); }

    void Unlock();

private:
    CStCriticalSec* section_;  ///< null once it is unlocked
    CStSingleLock* next_;

    friend class CStCriticalSec;
};

#pragma GCC visibility push(default)

/// For users of the library: holds a mutex of theirs for as long as it lives.
class Mutex {
public:
    explicit Mutex(std::recursive_mutex* mutex);
    Mutex(const Mutex&) = delete;
    Mutex& operator=(const Mutex&) = delete;
    ~Mutex();

private:
    std::recursive_mutex* mutex_;
};

#pragma GCC visibility pop
