#pragma once

#include <cstddef>
#include <utility>

#include "framework/files/core_file.h"
#include "framework/util/little_endian.h"

// Bytes and numbers that must be there.
void ReadBytesOrThrow(XJ::CCoreLoadArcI& source, void* buffer, uint32_t count);

template <class Number>
Number ReadOrThrow(XJ::CCoreLoadArcI& source) {
    std::byte bytes[sizeof(Number)];
    ReadBytesOrThrow(source, bytes, sizeof bytes);
    return LoadLittle<Number>(bytes);
}
template <class Number>
void WriteNumber(XJ::CCoreSaveArcI& target, Number value) {
    std::byte bytes[sizeof(Number)];
    StoreLittle(bytes, value);
    target.Write(bytes, sizeof bytes);
}

/// Reads a text that is stored behind the 32-bit count of its bytes: UTF-8 when it begins with the byte-order
/// mark, else code page 1252. Throws when the text is not all there.
CMyString ReadTextToString(XJ::CCoreLoadArcI& source);
