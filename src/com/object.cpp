#include "com/object.h"

#include "com/registration.h"

namespace com {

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
    return id ? com::GetProgID(clsid_, id) : E_INVALIDARG;
}

}  // namespace com
