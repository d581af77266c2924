/*
 * Locks in the constructor and unlocks in the destructor, so the mutex must outlive the object.
 */
#include "platform/mutex.h"

Mutex::Mutex(std::recursive_mutex* mutex) : mutex_(mutex) {
    mutex_->lock();
}

Mutex::~Mutex() {
    mutex_->unlock();
}
