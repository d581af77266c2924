#pragma once

#include "com/object.h"
#include "framework/util/geo_extent.h"

namespace com {

class Envelope final : public ComObject<ktclass::Envelope, S_FALSE, IKTRouterEnvelope> {
public:
    explicit Envelope(const SGeoExtent& extent) : extent_(extent) {}

    HRESULT get_Top(double* value) override { return Give(extent_.top, value); }
    HRESULT put_Top(double value) override { return Take(value, extent_.top); }
    HRESULT get_Bottom(double* value) override { return Give(extent_.bottom, value); }
    HRESULT put_Bottom(double value) override { return Take(value, extent_.bottom); }
    HRESULT get_Left(double* value) override { return Give(extent_.left, value); }
    HRESULT put_Left(double value) override { return Take(value, extent_.left); }
    HRESULT get_Right(double* value) override { return Give(extent_.right, value); }
    HRESULT put_Right(double value) override { return Take(value, extent_.right); }

private:
    SGeoExtent extent_;
};

}  // namespace com
