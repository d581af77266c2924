#pragma once

#include <span>
#include <string_view>

#include "framework/object/counted.h"
#include "framework/text/utf16.h"

/// Answers texts by their keys: the keys of an ini section, or file names as a dataset writes them.
class CKeyDecoderI {
public:
    /// Writes the key's text, terminated, into `output`. False when the key is unknown or the text is empty.
    virtual bool Decode(std::u16string_view key, std::span<char16_t> output) = 0;
    virtual CMyUnknownI* GetUnknown() = 0;

protected:
    ~CKeyDecoderI() = default;
};

/// Answers every key with itself, for readers that need a decoder where there is nothing to decode.
class COne2OneKeyDecoder : public CKeyDecoderI {
public:
    bool Decode(std::u16string_view key, std::span<char16_t> output) override {
        if (key.size() >= output.size()) return false;
        StrCopyBounded(output, key);
        return true;
    }
};
