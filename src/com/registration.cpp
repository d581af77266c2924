#include "com/registration.h"

#include <dlfcn.h>

#include "com/guard.h"
#include "com/ktrouter.h"
#include "platform/paths.h"
#include "platform/registry.h"

// What stands in the registry for a class:
//
//     <ProgID>                     its description
//         CLSID                    {...}
//     <ProgID>.1                   the same
//     CLSID
//         {...}                    its description
//             ProgID               <ProgID>.1
//             VersionIndependentProgID
//             InprocServer32       the component's file
//                 ThreadingModel

namespace com {

namespace {

struct SRegisteredClass {
    GUID clsid;
    std::u16string_view progID;
    std::u16string_view description = progID;
    std::u16string_view threadingModel = u"Apartment";
};

constexpr SRegisteredClass kClasses[] = {
    {ktclass::Point::clsid, u"keluDataSourcesFile.KTRouterPoint"},
    {ktclass::NetBarrier::clsid, u"keluDataSourcesFile.KTNetBarrier"},
    {ktclass::Stop::clsid, u"keluDataSourcesFile.KTStop"},
    {ktclass::StopsCollection::clsid, u"keluDataSourcesFile.KTStopsCollection"},
    {ktclass::RouterFactory::clsid, u"keluDataSourcesFile.KTRouterFactory"},
    {ktclass::Restriction::clsid, u"KTRouter.Restriction", u"KTRouter Restriction Class", u"both"},
    {ktclass::KTDTInput::clsid, u"keluDataSourcesFile.KTDTInput"},
};

std::u16string FormatGuid(const GUID& id) {
    std::u16string text = u"{";
    const auto append = [&](uint32_t value, int digits) {
        while (digits-- > 0)
            text += u"0123456789ABCDEF"[value >> 4 * digits & 15];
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

std::u16string GetClassKey(const GUID& clsid) {
    return u"CLSID\\" + FormatGuid(clsid);
}

platform::RegistryKey GetRoot() {
    return platform::GetRegistryRoot(platform::RegistryRoot::classesRoot);
}

void Write(const std::u16string& path, std::u16string_view value, std::u16string_view name = {}) {
    platform::SetRegistryValue(platform::CreateRegistryKey(GetRoot(), path), name, std::u16string(value));
}

std::u16string GetModulePath() {
    Dl_info module{};
    dladdr(reinterpret_cast<void*>(&RegisterClasses), &module);
    return platform::FromNative(module.dli_fname);
}

}  // namespace

HRESULT RegisterClasses() {
    return ComGuard([] {
        const std::u16string module = GetModulePath();
        for (const SRegisteredClass& registered : kClasses) {
            const std::u16string name(registered.progID);
            const std::u16string versioned = name + u".1";
            for (const std::u16string& id : {versioned, name}) {
                Write(id, registered.description);
                Write(id + u"\\CLSID", FormatGuid(registered.clsid));
            }
            const std::u16string key = GetClassKey(registered.clsid);
            platform::DeleteRegistryTree(GetRoot(), key);
            Write(key, registered.description);
            Write(key + u"\\ProgID", versioned);
            Write(key + u"\\VersionIndependentProgID", name);
            Write(key + u"\\InprocServer32", module);
            Write(key + u"\\InprocServer32", registered.threadingModel, u"ThreadingModel");
        }
        return S_OK;
    });
}

HRESULT UnregisterClasses() {
    return ComGuard([] {
        for (const SRegisteredClass& registered : kClasses) {
            const std::u16string name(registered.progID);
            for (const std::u16string& key : {name + u".1", name, GetClassKey(registered.clsid)})
                platform::DeleteRegistryTree(GetRoot(), key);
        }
        return S_OK;
    });
}

HRESULT GetProgID(const GUID& clsid, BSTR* id) {
    return ComGuard([&] {
        *id = nullptr;
        const platform::RegistryKey key =
            platform::OpenRegistryKey(GetRoot(), GetClassKey(clsid) + u"\\ProgID");
        if (!key) return REGDB_E_CLASSNOTREG;
        const std::optional<platform::RegistryValue> value = platform::GetRegistryValue(key, u"");
        const std::u16string* const text = value ? std::get_if<std::u16string>(&*value) : nullptr;
        if (!text) return REGDB_E_CLASSNOTREG;
        *id = AllocBstr(*text);
        return *id ? S_OK : E_OUTOFMEMORY;
    });
}

}  // namespace com
