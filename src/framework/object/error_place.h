#pragma once

#include <exception>
#include <string_view>
#include <utility>

/// Rethrows the exception that is being handled, with `place` as its source if it has none. Refused memory,
/// files that failed and stops by the host stay exceptions of these kinds.
[[noreturn]] void RethrowAt(std::u16string_view place);

/// Runs a step that reads a file or works at another place that developers know. Its failures then name this
/// place.
template <class Body>
decltype(auto) AtPlace(std::u16string_view place, Body&& body) {
    try {
        return std::forward<Body>(body)();
    } catch (const std::exception&) {
        RethrowAt(place);
    }
}
