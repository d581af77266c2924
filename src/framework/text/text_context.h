#pragma once

#include <memory>
#include <string>

#include <unicode/ucnv.h>

/// How a locale writes numbers. The digits are 0 to 9 in every locale: numbers that the engine writes are
/// read again by itself and by ini files.
struct SNumberSymbols {
    std::u16string decimal;
    std::u16string plus;
    std::u16string minus;
    std::u16string exponent;
    std::u16string infinity;
    std::u16string notANumber;
};

/// What a thread's text operations follow: ICU's default locale as it was at the thread's first text
/// operation, the Windows ANSI code page of that locale, and the ICU objects made for both.
struct SThreadTextContext {
    std::string localeName;  ///< ICU's full name, such as "en_US"
    std::string language;
    std::string country;
    std::string codePageName;  ///< such as "windows-1252"
    icu::LocalUConverterPointer codePageConverter;
    SNumberSymbols numbers;
};

/// The context that the calling thread's texts follow now: its own, made on first use and valid until the
/// thread ends, unless another one has taken its place. Null when ICU cannot make it; text operations then
/// answer the failure value that each one names.
SThreadTextContext* GetThreadLocaleContext();

/// A context like the one that the calling thread's texts follow. Null when ICU cannot make it.
std::unique_ptr<SThreadTextContext> CopyThreadContext();

/// While one exists, the calling thread's texts follow another context, or its own again for null. No two
/// threads may use one context at once, as ICU's converters allow only one.
class CThreadContextSwap {
public:
    explicit CThreadContextSwap(SThreadTextContext* context);
    ~CThreadContextSwap();
    CThreadContextSwap(const CThreadContextSwap&) = delete;
    CThreadContextSwap& operator=(const CThreadContextSwap&) = delete;

private:
    SThreadTextContext* before_;
};

/// The calling thread's code-page converter, null without a context.
UConverter* GetThreadConverter();

/// A converter that writes "?" for what its code page cannot express; null when ICU does not know the name.
icu::LocalUConverterPointer OpenConverter(const char* name);

/// The locale's name, asking ICU for the digits 0 to 9.
std::string WithLatinDigits(const std::string& localeName);
