/*
 * Holds what a thread's text operations follow: locale names, number symbols and a code-page
 * converter, which MakeContext builds from one ICU locale name. Lookups go through
 * GetThreadLocaleContext, which prefers a context that was swapped in and otherwise makes the
 * thread's own on first use. CThreadContextSwap only borrows the context it puts in place.
 */
#include "framework/text/text_context.h"

#include <array>
#include <utility>

#include <unicode/uloc.h>
#include <unicode/unum.h>

#include "framework/util/per_thread.h"
#include "platform/icu_text.h"
#include "platform/locale.h"

namespace {

using LocalePart = int32_t (*)(const char*, char*, int32_t, UErrorCode*);

std::string PartOf(const char* locale, LocalePart part) {
    return platform::WrittenByIcu<std::string>(
        [&](char* text, int32_t room, UErrorCode* status) { return part(locale, text, room, status); });
}

SNumberSymbols ReadNumberSymbols(const std::string& localeName, UErrorCode& status) {
    const icu::LocalUNumberFormatPointer format(
        unum_open(UNUM_DECIMAL, nullptr, 0, WithLatinDigits(localeName).c_str(), nullptr, &status));
    // The empty symbols do not get into use, as MakeContext sees the same status and drops the
    // context.
    if (U_FAILURE(status)) return {};
    const auto symbol = [&](UNumberFormatSymbol kind) {
        return platform::WrittenByIcu([&](char16_t* text, int32_t room, UErrorCode* error) {
            return unum_getSymbol(format.getAlias(), kind, text, room, error);
        });
    };
    // The order must follow the fields of SNumberSymbols; all are strings, so a mix-up would
    // compile.
    return {symbol(UNUM_DECIMAL_SEPARATOR_SYMBOL), symbol(UNUM_PLUS_SIGN_SYMBOL),
            symbol(UNUM_MINUS_SIGN_SYMBOL),        symbol(UNUM_EXPONENTIAL_SYMBOL),
            symbol(UNUM_INFINITY_SYMBOL),          symbol(UNUM_NAN_SYMBOL)};
}

/// The ICU name of a locale's ANSI code page; "windows-1252" when it has none that ICU knows.
std::string DefaultCodePageName(const char* locale) {
    if (const auto codePage = platform::AnsiCodePage(locale)) {
        std::string name = "windows-" + std::to_string(*codePage);
        // Opened as a trial, since a locale may have a code page for which ICU has no converter.
        // 1251 is tried as "windows-1251".
        if (OpenConverter(name.c_str()).isValid()) return name;
    }
    return "windows-1252";
}

std::unique_ptr<SThreadTextContext> MakeContext(const char* locale) {
    UErrorCode status = U_ZERO_ERROR;
    auto context = std::make_unique<SThreadTextContext>();
    context->localeName = PartOf(locale, uloc_getName);
    context->language = PartOf(locale, uloc_getLanguage);
    context->country = PartOf(locale, uloc_getCountry);
    context->codePageName = DefaultCodePageName(locale);
    context->codePageConverter = OpenConverter(context->codePageName.c_str());
    context->numbers = ReadNumberSymbols(context->localeName, status);
    // The status tells only about the number symbols, so the converter is checked on its own.
    return U_SUCCESS(status) && context->codePageConverter.isValid() ? std::move(context) : nullptr;
}

struct ThreadContexts {
    std::unique_ptr<SThreadTextContext> own;
    SThreadTextContext* other = nullptr;  ///< takes the place of the own one unless it is null
};

ThreadContexts& GetContexts() {
    return PerThread([] { return ThreadContexts(); });
}

}  // namespace

SThreadTextContext* GetThreadLocaleContext() {
    ThreadContexts& contexts = GetContexts();
    if (contexts.other) return contexts.other;
    // The default locale is read only while there is no own context; later changes of it do not
    // reach one already made. After a failure the pointer stays null and the next call tries
    // again.
    if (!contexts.own) contexts.own = MakeContext(uloc_getDefault());
    return contexts.own.get();
}

std::unique_ptr<SThreadTextContext> CopyThreadContext() {
    const SThreadTextContext* context = GetThreadLocaleContext();
    // Built anew from the locale's name, so the copy has its own converter and may go to another
    // thread. While a swap lasts, the swapped-in context is the one copied.
    return context ? MakeContext(context->localeName.c_str()) : nullptr;
}

// Remembers the context that was in place, so swaps can nest if they end in reverse order. The
// context must outlive the swap, and both ends must run on one thread, as each changes the calling
// thread's entry.
CThreadContextSwap::CThreadContextSwap(SThreadTextContext* context)
    : before_(std::exchange(GetContexts().other, context)) {}

CThreadContextSwap::~CThreadContextSwap() {
    GetContexts().other = before_;
}

UConverter* GetThreadConverter() {
    SThreadTextContext* context = GetThreadLocaleContext();
    return context ? context->codePageConverter.getAlias() : nullptr;
}

icu::LocalUConverterPointer OpenConverter(const char* name) {
    UErrorCode status = U_ZERO_ERROR;
    icu::LocalUConverterPointer converter(ucnv_open(name, &status));
    // A status of its own lets the converter be used even if the substitute is refused.
    UErrorCode refused = U_ZERO_ERROR;  // code pages of wider units keep their own substitute
    if (converter.isValid()) ucnv_setSubstChars(converter.getAlias(), "?", 1, &refused);
    return converter;
}

std::string WithLatinDigits(const std::string& localeName) {
    std::array<char, ULOC_FULLNAME_CAPACITY> name{};
    // One unit less than the buffer, as copy writes no terminator and the zero behind the name
    // must remain.
    localeName.copy(name.data(), name.size() - 1);
    UErrorCode status = U_ZERO_ERROR;
    // Edits the name in place: "de_DE" becomes "de_DE@numbers=latn". If that fails, the name is
    // returned as it came.
    uloc_setKeywordValue("numbers", "latn", name.data(), static_cast<int32_t>(name.size()), &status);
    return U_SUCCESS(status) ? name.data() : localeName;
}
