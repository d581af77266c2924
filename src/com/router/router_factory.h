#pragma once

#include "com/object.h"

namespace com {

/// Opens datasets. Every router has its own.
class RouterFactory final : public ComObject<ktclass::RouterFactory, E_FAIL, IKTRouterFactory> {
public:
    /// The directions settings lie beside the dataset, or in the folder of the installation.
    HRESULT CreateRouter(const char16_t* network, IKTRouter** router) override;
    HRESULT CreateRouterWithConfiguration(const char16_t* network, const char16_t* configuration,
                                          IKTRouter** router) override;
};

}  // namespace com
