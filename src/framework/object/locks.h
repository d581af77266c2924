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
