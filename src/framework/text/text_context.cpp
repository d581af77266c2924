#include "framework/text/text_context.h"

#include <array>
#include <memory>

#include <unicode/uloc.h>

#include "platform/locale.h"

namespace {

using LocalePart = int32_t (*)(const char*, char*, int32_t, UErrorCode*);

std::string PartOf(const char* locale, LocalePart part, UErrorCode& status) {
    std::array<char, ULOC_FULLNAME_CAPACITY> text{};
    part(locale, text.data(), static_cast<int32_t>(text.size()), &status);
    return text.data();
}

/// A converter that writes "?" for what it cannot express.
UConverter* OpenConverter(const char* name, UErrorCode& status) {
    UConverter* converter = ucnv_open(name, &status);
    if (U_SUCCESS(status)) ucnv_setSubstChars(converter, "?", 1, &status);
    if (status == U_ILLEGAL_ARGUMENT_ERROR)
        status = U_ZERO_ERROR;  // a code page of wider units keeps its own
    return converter;
}

std::unique_ptr<SThreadTextContext> MakeContext() {
    UErrorCode status = U_ZERO_ERROR;
    const char* locale = uloc_getDefault();
    auto context = std::make_unique<SThreadTextContext>();
    context->localeName = PartOf(locale, uloc_getName, status);
    context->language = PartOf(locale, uloc_getLanguage, status);
    context->country = PartOf(locale, uloc_getCountry, status);
    context->variant = PartOf(locale, uloc_getVariant, status);
    context->codePageName = DefaultCodePageName(locale);
    context->utf8Converter.adoptInstead(OpenConverter("UTF-8", status));
    context->codePageConverter.adoptInstead(OpenConverter(context->codePageName.c_str(), status));
    context->numberFormat.adoptInstead(
        unum_open(UNUM_DECIMAL, nullptr, 0, WithLatinDigits(context->localeName).c_str(), nullptr, &status));
    return U_SUCCESS(status) ? std::move(context) : nullptr;
}

}  // namespace

SThreadTextContext* GetThreadLocaleContext() {
    thread_local std::unique_ptr<SThreadTextContext> context;
    if (!context) context = MakeContext();
    return context.get();
}

UConverter* GetThreadConverter() {
    SThreadTextContext* context = GetThreadLocaleContext();
    return context ? context->codePageConverter.getAlias() : nullptr;
}

std::optional<SThreadLocaleNames> GetThreadLocaleNames() {
    const SThreadTextContext* context = GetThreadLocaleContext();
    if (!context) return std::nullopt;
    // Locale and code page names are plain ASCII.
    const auto widen = [](const std::string& name) { return std::u16string(name.begin(), name.end()); };
    return SThreadLocaleNames{widen(context->localeName), widen(context->language), widen(context->country),
                              widen(context->variant), widen(context->codePageName)};
}

std::string DefaultCodePageName(const char* locale) {
    if (const auto codePage = platform::AnsiCodePage(locale)) {
        const std::string name = "windows-" + std::to_string(*codePage);
        UErrorCode status = U_ZERO_ERROR;
        const icu::LocalUConverterPointer test(ucnv_open(name.c_str(), &status));
        if (U_SUCCESS(status)) return name;
    }
    return "windows-1252";
}

std::string WithLatinDigits(const std::string& localeName) {
    std::array<char, ULOC_FULLNAME_CAPACITY> name{};
    localeName.copy(name.data(), name.size() - 1);
    UErrorCode status = U_ZERO_ERROR;
    uloc_setKeywordValue("numbers", "latn", name.data(), static_cast<int32_t>(name.size()), &status);
    return U_SUCCESS(status) ? name.data() : localeName;
}
