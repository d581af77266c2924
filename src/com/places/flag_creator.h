#pragma once

#include <atomic>
#include <memory>

#include "com/object.h"
#include "com/router/shared_router.h"
#include "routing/places/flag_creator.h"

namespace com {

class FlagCreator final : public ComObject<ktclass::FlagCreator, S_FALSE, IKTFlagCreator2> {
public:
    explicit FlagCreator(std::shared_ptr<SharedRouter> router) : router_(std::move(router)) {}

    HRESULT CreateFlag(IKTRouterPoint* point, IKTFlag** flag) override;
    HRESULT CreateFlagWithBearing(IKTRouterPoint* point, double bearing, double tolerance, double* found,
                                  IKTFlag** flag) override {
        return CreateFlagWithBearingAndSpeed(point, bearing, tolerance, 0, 0, found, flag);
    }
    HRESULT CreateFlagWithBearingAndSpeed(IKTRouterPoint* point, double bearing, double tolerance,
                                          double milesPerHour, double milliseconds, double* found,
                                          IKTFlag** flag) override;
    HRESULT get_SearchDistance(double* value) override { return Give(searchMiles_, value); }
    HRESULT put_SearchDistance(double value) override { return Take(value, searchMiles_); }

private:
    /// Flags are only put where the router's restrictions allow it at present.
    CRtFlagCreatorContextI MakeContext(IKTRouterPoint& point, CRouterI& router) const;

    std::shared_ptr<SharedRouter> router_;
    std::atomic<double> searchMiles_ = CRtFlagCreatorContextI::kUsualMiles;
};

}  // namespace com
