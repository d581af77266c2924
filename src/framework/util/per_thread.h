#pragma once

#include <type_traits>
#include <utility>

#include "framework/util/at_end.h"

/// What `make`, a lambda, answers: made when the calling thread first comes here, and kept until it ends.
/// Static objects and atexit functions may still work when that of the main thread has gone. They get a new
/// one, where a thread_local object would be used after its end.
template <class Make>
requires std::is_empty_v<Make>  // each lambda has a type of its own
auto& PerThread(Make make) {
    struct Kept {  // as pointers of ICU refuse to be made by new
        std::invoke_result_t<Make> value;
    };
    thread_local constinit Kept* kept = nullptr;
    if (!kept) {
        kept = new Kept{make()};
        thread_local const CAtEnd end([] { delete std::exchange(kept, nullptr); });
    }
    return kept->value;
}
