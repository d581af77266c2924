#pragma once

#include <span>
#include <string_view>

#include "framework/object/counted.h"

/// Answers texts by their keys: the keys of an ini section, or file names as a dataset writes them.
class CKeyDecoderI {
public:
    /// Writes the key's text, terminated, into `output`. False when the key is unknown or the text is empty.
    virtual bool Decode(std::u16string_view key, std::span<char16_t> output) = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CKeyDecoderI() = default;
};
