#pragma once

#include "com/object.h"

namespace com {

/// What a route amounts to.
struct SRouteTotals {
    double miles = 0;
    double driveSeconds = 0;
    double tripSeconds = 0;  ///< with stays and rests
};

/// The answer to a solve. It has no items and no texts, as the engine writes no directions yet.
class DrivingDirections final : public ComObject<ktclass::DrivingDirections, S_FALSE, IKTDirections> {
public:
    /// Lengths are told in a KTLengthUnit.
    DrivingDirections(const SRouteTotals& totals, int32_t lengthUnit)
        : totals_(totals), lengthUnit_(lengthUnit) {}

    HRESULT get_TotalLength(double* length) override;
    HRESULT get_TotalTime(DATE* time) override;
    HRESULT get_DriveTime(DATE* time) override;
    HRESULT get_Text(BSTR* text) override { return text ? E_FAIL : E_POINTER; }
    HRESULT get_Envelope(IKTRouterEnvelope** envelope) override { return Refuse(envelope); }
    HRESULT get_Count(int32_t* count) override { return Give(0, count); }
    HRESULT get_Item(int32_t /*index*/, IKTDirItem** item) override { return Refuse(item, E_INVALIDARG); }

private:
    SRouteTotals totals_;
    int32_t lengthUnit_;
};

}  // namespace com
