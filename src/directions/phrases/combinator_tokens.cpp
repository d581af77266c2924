/*
 * Builds the words that combine other tokens of a phrase or bring in texts from outside it.
 * Constructors refuse parameters that do not fit. Each token appends to a text that may already
 * have content, so it remembers the size at its start and judges by growth whether its parameters
 * said something.
 */
#include <unicode/uchar.h>

#include "directions/phrases/keywords.h"
#include "framework/object/error.h"

namespace {

using Parameters = std::vector<CLngTokenPtr>;

/// "#Select(NAME, {unnamed road})": the first of its parameters that says something.
class CLngTokenVariant final : public CLngTokenI {
public:
    explicit CLngTokenVariant(const STokenCreateArgs& args) : variants_(args.parameters) {
        if (variants_.empty()) ThrowNotSupportedException();
    }

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        const size_t start = text.size();
        for (const CLngTokenPtr& variant : variants_) {
            variant->Evaluate(request, text);
            // Growth is all that counts, so even a single blank ends the search.
            if (text.size() > start) break;
        }
        return true;
    }

private:
    Parameters variants_;
};

/// "#FirstUpper(NAME)": its parameters, beginning with a capital letter.
class CLngTokenUpperFirst final : public CLngTokenI {
public:
    explicit CLngTokenUpperFirst(const STokenCreateArgs& args) : parts_(args.parameters) {
        if (parts_.empty()) ThrowNotSupportedException();
    }

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        const size_t start = text.size();
        for (const CLngTokenPtr& part : parts_)
            part->Evaluate(request, text);
        // The test keeps this from reading past the end when the parts wrote nothing. One code
        // unit is replaced by one, so the length stays.
        if (text.size() > start) text[start] = static_cast<char16_t>(u_toupper(text[start]));
        return true;
    }

private:
    Parameters parts_;
};

/// "#String(2)": a text that the word around the phrase lends to it.
class CLngTokenStringParam final : public CLngTokenI {
public:
    explicit CLngTokenStringParam(const STokenCreateArgs& args) {
        if (!args.number) ThrowNotSupportedException();
        number_ = static_cast<uint32_t>(*args.number);
    }

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        if (!request.strings) ThrowNotSupportedException();
        // Numbers count from 0, so "#String(2)" is the third text. One beyond the list adds
        // nothing.
        if (number_ < request.strings->size()) text += (*request.strings)[number_];
        return true;
    }

private:
    uint32_t number_ = 0;
};

/// "#IsEmpty(NAME, {unnamed}, {named})", perhaps without the last one.
class CLngTokenIsEmpty final : public CLngTokenI {
public:
    explicit CLngTokenIsEmpty(const STokenCreateArgs& args) : parameters_(args.parameters) {
        if (parameters_.size() != 2 && parameters_.size() != 3) ThrowNotSupportedException();
    }

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        const size_t start = text.size();
        parameters_[0]->Evaluate(request, text);
        // The first parameter only decides. If it wrote nothing, the second is used, otherwise the
        // third; with two parameters, 2 is out of range and nothing is written.
        const size_t chosen = text.size() == start ? 1 : 2;
        // Takes back what the test wrote, leaving the text before it untouched.
        text.resize(start);
        if (chosen < parameters_.size()) parameters_[chosen]->Evaluate(request, text);
        return true;
    }

private:
    Parameters parameters_;
};

constexpr STokenKeyword kWords[] = {
    {u"Select", CreateWord<CLngTokenVariant>},
    {u"FirstUpper", CreateWord<CLngTokenUpperFirst>},
    {u"String", CreateWord<CLngTokenStringParam>},
    {u"IsEmpty", CreateWord<CLngTokenIsEmpty>},
};

}  // namespace

// With constinit, this compiles only if it is set up before any code runs, so other globals can
// use it while they are being initialized.
constinit const TokenKeywords kCombinatorWords = kWords;
