/*
 * Makes the words that combine other parts of a phrase. Each Make function checks its arguments
 * once, while the phrase is compiled, and returns a token whose lambda keeps copies of the
 * compiled parameters. Evaluation appends to a text that may already hold earlier parts, so the
 * lambdas that look back at their own output remember the size at entry and touch nothing before
 * it.
 */
#include <unicode/locid.h>
#include <unicode/stringoptions.h>
#include <unicode/unistr.h>

#include "directions/phrases/token_lists.h"
#include "framework/object/error.h"
#include "platform/utf8.h"

namespace {

/// "#Select(NAME, {unnamed road})": the first of its parameters that is not empty.
CLngTokenPtr MakeSelect(const STokenCreateArgs& args) {
    if (args.parameters.empty()) args.FailParameters();
    return MakeToken([variants = args.parameters](const STokenRequest& request, std::u16string& text) {
        const size_t start = text.size();
        for (const CLngTokenPtr& variant : variants) {
            variant->Evaluate(request, text);
            // Growth is the test for "not empty": with 5 units written before, a variant that
            // leaves the size at 5 yields to the next.
            if (text.size() > start) break;
        }
    });
}

/// "#FirstUpper(NAME)": its parameters, beginning with a capital letter of the language.
CLngTokenPtr MakeFirstUpper(const STokenCreateArgs& args) {
    if (args.parameters.empty()) args.FailParameters();
    icu::Locale language(platform::ToUtf8(args.setup.language.id).c_str());
    if (language.isBogus()) language = icu::Locale::getRoot();  // ICU would take that of the process
    return MakeToken([parts = args.parameters, language](const STokenRequest& request, std::u16string& text) {
        const size_t start = text.size();
        for (const CLngTokenPtr& part : parts)
            part->Evaluate(request, text);
        // Without U_TITLECASE_NO_LOWERCASE "US 101" would become "Us 101". Without
        // U_TITLECASE_NO_BREAK_ADJUSTMENT a text that begins with a bracket would get its capital
        // further in.
        constexpr uint32_t kFirstLetterOnly =
            U_TITLECASE_WHOLE_STRING | U_TITLECASE_NO_BREAK_ADJUSTMENT | U_TITLECASE_NO_LOWERCASE;
        icu::UnicodeString written(text.data() + start, static_cast<int32_t>(text.size() - start));
        written.toTitle(nullptr, language, kFirstLetterOnly);
        // The capital form can be longer, as "ß" becomes "Ss", so the tail is replaced rather than
        // overwritten.
        text.replace(start, text.npos, written.getBuffer(), static_cast<size_t>(written.length()));
    });
}

/// "#String(2)": one of the texts that a word such as "#CrossNames" passes to this phrase.
CLngTokenPtr MakeString(const STokenCreateArgs& args) {
    // This call must not return, as the number is dereferenced below.
    if (!args.number) args.FailParameters();
    return MakeToken(
        [number = static_cast<uint32_t>(*args.number)](const STokenRequest& request, std::u16string& text) {
            if (!request.strings) FailUnfit(u"#String");
            // Counts from 0: with two strings, "#String(1)" writes the second and "#String(2)"
            // nothing.
            if (number < request.strings->size()) text += (*request.strings)[number];
        });
}

/// "#IsEmpty(NAME, {unnamed}, {named})", perhaps without the last one.
CLngTokenPtr MakeIsEmpty(const STokenCreateArgs& args) {
    if (args.parameters.size() != 2 && args.parameters.size() != 3) args.FailParameters();
    return MakeToken([parameters = args.parameters](const STokenRequest& request, std::u16string& text) {
        const size_t start = text.size();
        parameters[0]->Evaluate(request, text);
        const size_t chosen = text.size() == start ? 1 : 2;
        // The first parameter is only a test, so its output is removed before the chosen one is
        // written. With two parameters and a test that is not empty, `chosen` is 2 and nothing
        // follows.
        text.resize(start);
        if (chosen < parameters.size()) parameters[chosen]->Evaluate(request, text);
    });
}

constexpr STokenKeyword kWords[] = {
    {u"Select", MakeSelect},
    {u"FirstUpper", MakeFirstUpper},
    {u"String", MakeString},
    {u"IsEmpty", MakeIsEmpty},
};

}  // namespace

TokenKeywords GetCombinatorWords() {
    return kWords;
}
