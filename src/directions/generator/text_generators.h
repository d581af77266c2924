#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "directions/generator/directions.h"
#include "directions/phrases/token_factory.h"

// The formats of a style: phrases that the directions use beside those of the items themselves.

/// A format of a group, with the tag of the line that it writes.
struct STextFormat {
    ResourceKey key;
    TextTag tag;
};

/// Adds what a phrase writes to a text as a line, unless it is empty.
void AddLine(const CLngTokenI& phrase, TextTag tag, const STextGenContext& context, CLngTextI& text);

/// Writes single formats.
class CDirTextStringGeneratorI {
public:
    /// Leaves out the formats that the group or the language lacks. kXJNotSupported for one that cannot be
    /// read.
    CDirTextStringGeneratorI(const std::map<ResourceKey, std::u16string>& group,
                             std::span<const STextFormat> formats, CLngTokenFactoryIm& phrases);

    /// Does nothing without such a format.
    void Add(ResourceKey key, const STextGenContext& context, CLngTextI& text) const;

private:
    struct Line {
        CLngTokenPtr phrase;
        TextTag tag;
    };

    std::map<ResourceKey, Line> lines_{};
};

/// Writes a format of several lines.
class CDirTextGeneratorI {
public:
    /// Lines are separated by a backslash and an "n" in the text. kXJNotSupported for one that cannot be
    /// read.
    CDirTextGeneratorI(std::u16string_view text, CLngTokenFactoryIm& phrases);

    CLngTextI Generate(const STextGenContext& context) const;

private:
    std::vector<CLngTokenPtr> lines_{};
};
