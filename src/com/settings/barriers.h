#pragma once

#include <memory>

#include "com/object.h"
#include "com/router/shared_router.h"

namespace com {

class NetBarrier final : public ComObject<ktclass::NetBarrier, E_FAIL, IKTNetBarrier> {
public:
    HRESULT get_ID(int32_t* value) override { return Give(id_, value); }
    HRESULT put_ID(int32_t value) override { return Take(value, id_); }
    HRESULT get_Point(IKTRouterPoint** value) override { return Give(point_, value); }
    HRESULT put_Point(IKTRouterPoint* value) override { return Take(value, point_); }

private:
    int32_t id_ = 0;
    ComPtr<IKTRouterPoint> point_{};
};

class NetBarriersCollection final
    : public ComObject<ktclass::NetBarriersCollection, E_FAIL, IKTNetBarriersCollection> {
public:
    explicit NetBarriersCollection(std::shared_ptr<SharedRouter> router) : router_(std::move(router)) {}

    /// Puts the barrier on the nearest street, whatever restrictions there are. Later changes to the host's
    /// object have no effect.
    HRESULT Add(IKTNetBarrier* barrier) override;
    HRESULT Remove(int32_t id) override;
    HRESULT Clear() override;

private:
    std::shared_ptr<SharedRouter> router_;
};

}  // namespace com
