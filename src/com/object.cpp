#include "com/object.h"

#include "platform/registry.h"

namespace com {

namespace {

std::u16string FormatGuid(const GUID& id) {
    constexpr char16_t kDigits[] = u"0123456789ABCDEF";
    std::u16string text = u"{";
    const auto append = [&](uint32_t value, int digits) {
        while (digits-- > 0)
            text += kDigits[value >> 4 * digits & 15];
    };
    append(id.data1, 8);
    text += u'-';
    append(id.data2, 4);
    text += u'-';
    append(id.data3, 4);
    text += u'-';
    for (size_t i = 0; i < id.data4.size(); ++i) {
        if (i == 2) text += u'-';
        append(id.data4[i], 2);
    }
    return text + u'}';
}

}  // namespace

uint32_t ClassIDTearOff::Release() {
    const uint32_t left = --references_;
    if (left == 0) delete this;
    return left;
}

HRESULT ClassIDTearOff::get_CLSID(GUID* id) {
    if (!id) return E_INVALIDARG;
    *id = clsid_;
    return S_OK;
}

HRESULT ClassIDTearOff::get_ProgID(BSTR* id) {
    if (!id) return E_INVALIDARG;
    return ComGuard([&] {
        const platform::RegistryKey key =
            platform::OpenRegistryKey(platform::GetRegistryRoot(platform::RegistryRoot::classesRoot),
                                      u"CLSID\\" + FormatGuid(clsid_) + u"\\ProgID");
        const std::optional<platform::RegistryValue> value =
            key ? platform::GetRegistryValue(key, u"") : std::nullopt;
        const std::u16string* const text = value ? std::get_if<std::u16string>(&*value) : nullptr;
        return text ? GiveText(*text, id) : REGDB_E_CLASSNOTREG;
    });
}

}  // namespace com
