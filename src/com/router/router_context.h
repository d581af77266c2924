#pragma once

#include "com/ktrouter.h"
#include "framework/object/ui_context.h"

namespace com {

/// Asks a host whether a search goes on. It hears nothing of the progress.
class CRouterUICntx final : public CW32UICntxNull {
public:
    /// Without a sink the search runs to its end.
    explicit CRouterUICntx(IKTProgressSink* sink) : breaker_(sink) {}

    CGenericBrkI& GetBreaker() override { return breaker_; }

private:
    class CRouterBreaker final : public CGenericBrkI {
    public:
        explicit CRouterBreaker(IKTProgressSink* sink) : sink_(sink) {}

        bool ShouldStop() override {
            // The search asks again on its way out, when the host may have changed its mind.
            if (hasStopped_ || !sink_) return hasStopped_;
            VARIANT_BOOL goesOn = VARIANT_TRUE;
            hasStopped_ = sink_->GoOn(&goesOn) >= 0 && goesOn == VARIANT_FALSE;
            return hasStopped_;
        }

    private:
        ComPtr<IKTProgressSink> sink_;
        bool hasStopped_ = false;
    };

    CRouterBreaker breaker_;
};

}  // namespace com
