#pragma once

#include <cstdint>
#include <string_view>

/// The smallest parts of a phrase.
struct Lexeme {
    enum class Kind : uint8_t {
        error,
        blank,
        end,
        literal,  ///< text between braces
        identifier,
        open,
        close,
        comma,
        at,
        hash,
        number,
        dot,
    };

    Kind kind;
    std::u16string_view text;  ///< of a literal without its braces, of an identifier and a number
    std::u16string_view rest;  ///< of the phrase, from the lexeme on
};

/// Takes the next lexeme from the front of a phrase.
Lexeme TakeLexeme(std::u16string_view& phrase);
