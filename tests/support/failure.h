#pragma once

#include "framework/object/error.h"

/// What `run` throws; code 0 when it throws nothing.
template <class Run>
CXJExceptionI GetFailure(Run&& run) {
    try {
        run();
    } catch (const std::exception& caught) {
        return DescribeException(caught);
    }
    return {0};
}
