#pragma once

#include <exception>
#include <string_view>
#include <utility>

/// Throws the exception that is being handled again, with `place` as its source if it tells developers none.
/// Refused memory, files that failed and stops by the host stay exceptions of these kinds.
[[noreturn]] void RethrowAt(std::u16string_view place);

/// Runs what reads a file, or works at another place that developers can look at, so that failures name it.
template <class Body>
decltype(auto) AtPlace(std::u16string_view place, Body&& body) {
    try {
        return std::forward<Body>(body)();
    } catch (const std::exception&) {
        RethrowAt(place);
    }
}
