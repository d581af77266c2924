#include "platform/installation.h"

#include <mutex>
#include <utility>

namespace platform {
namespace {

std::mutex installationLock;
std::optional<Installation> current;

}  // namespace

std::optional<Installation> CurrentInstallation() {
    const std::lock_guard lock(installationLock);
    return current;
}

void SetCurrentInstallation(std::optional<Installation> installation) {
    const std::lock_guard lock(installationLock);
    current = std::move(installation);
}

}  // namespace platform
