#include "platform/local_time.h"

#include <ctime>

namespace platform {

int64_t LocalSecondsNow() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    if (!localtime_r(&now, &local)) return now;
    return int64_t{now} + local.tm_gmtoff;
}

}  // namespace platform
