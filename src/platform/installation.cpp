/*
 * Shares one installation across the process; a lock guards it and readers get copies.
 */
#include "platform/installation.h"

#include <mutex>
#include <utility>

namespace platform {
namespace {

std::mutex installationLock;

// Never destroyed, so that threads still running at exit can use it. Call with the lock held.
std::optional<Installation>& Current() {
    static auto& installation = *new std::optional<Installation>;
    return installation;
}

}  // namespace

std::optional<Installation> CurrentInstallation() {
    const std::lock_guard lock(installationLock);
    return Current();
}

void SetCurrentInstallation(std::optional<Installation> installation) {
    const std::lock_guard lock(installationLock);
    Current() = std::move(installation);
}

}  // namespace platform
