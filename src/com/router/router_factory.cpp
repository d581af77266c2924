/*
 * Opens a network and hands it to the host as a new Router. Both ways in check their pointers,
 * make the paths absolute and end in OpenRouter. They differ in the configuration: one is told
 * where it is, the other looks for it with FindConfiguration. When opening fails, ComGuard turns
 * the exception into a result and the host's pointer stays null.
 */
#include "com/router/router_factory.h"

#include "com/router/router.h"
#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/paths/path_functions.h"
#include "platform/installation.h"
#include "platform/paths.h"

namespace com {

namespace {

std::u16string FindConfiguration(std::u16string_view network) {
    // Comes first, so that a wrong network path is reported as such and not as a missing
    // configuration.
    RequireExisting(network);
    // For roads.net this is roads.xml in the same folder. It wins over the routing.xml of the
    // installation, which serves networks that have no file of their own.
    std::u16string beside = ReplaceExtension(network, u".xml");
    if (platform::Exists(beside)) return beside;
    const std::optional<platform::Installation> installation = platform::CurrentInstallation();
    if (!installation) return beside;  // missing, but the router first tells of a path that is no network
    return CombinePath(CombinePath(installation->folder, u"routing"), u"routing.xml");
}

/// The host may go to another folder while the router reads its files.
std::u16string MakeAbsolute(const char16_t* path, std::u16string_view what) {
    // Reads the first character, so path must not be null; both callers see to that.
    Require(*path != u'\0', kXJFileNotFound, what, u"The path is empty");
    const std::optional<std::string> native = platform::ToNative(path);
    return native ? platform::FromNative(*native) : path;
}

// Each call builds a SharedRouter of its own, so two routers on one network share neither settings
// nor the limit to one thread.
ComPtr<Router> OpenRouter(const std::u16string& network, const std::u16string& configuration) {
    return Make<Router>(
        AtPlace(network, [&] { return std::make_shared<SharedRouter>(network, configuration); }));
}

}  // namespace

HRESULT RouterFactory::CreateRouter(const char16_t* network, IKTRouter** router) {
    if (!router) return E_POINTER;
    *router = nullptr;
    if (!network) return E_INVALIDARG;
    return ComGuard([&] {
        // Made absolute before the lookup, so that network and configuration are sought from the
        // same folder.
        const std::u16string file = MakeAbsolute(network, u"Network");
        *router = OpenRouter(file, FindConfiguration(file)).Detach();
        return S_OK;
    });
}

HRESULT RouterFactory::CreateRouterWithConfiguration(const char16_t* network, const char16_t* configuration,
                                                     IKTRouter** router) {
    if (!router) return E_POINTER;
    *router = nullptr;
    if (!network || !configuration) return E_INVALIDARG;
    return ComGuard([&] {
        *router = OpenRouter(MakeAbsolute(network, u"Network"), MakeAbsolute(configuration, u"Configuration"))
                      .Detach();
        return S_OK;
    });
}

}  // namespace com
