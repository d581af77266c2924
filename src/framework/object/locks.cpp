#include "framework/object/locks.h"

CStCriticalSec::~CStCriticalSec() {
    while (locks_)
        locks_->Unlock();
}

CStSingleLock::CStSingleLock(CStCriticalSec& section) : section_(&section) {
    section.mutex_.lock();
    next_ = section.locks_;
    section.locks_ = this;
}

void CStSingleLock::Unlock() {
    if (!section_) return;
    CStSingleLock** link = &section_->locks_;
    while (*link != this)
        link = &(*link)->next_;
    *link = next_;
    section_->mutex_.unlock();
    section_ = nullptr;
}
