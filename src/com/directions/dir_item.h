#pragma once

#include "com/object.h"
#include "directions/generator/directions.h"

namespace com {

/// A line of directions.
class DirItem final : public ComObject<ktclass::DirItem, S_FALSE, IKTDirItem> {
public:
    explicit DirItem(CDirItemI item) : item_(std::move(item)) {}

    /// What there is to do, without the lengths, times and hints for the drive after it.
    HRESULT get_Text(BSTR* text) override;
    HRESULT get_Length(double* length) override { return Give(item_.length, length); }
    HRESULT get_Time(double* minutes) override { return Give(item_.fullMinutes, minutes); }
    HRESULT get_DriveText(BSTR* text) override;
    /// E_FAIL for an event without an item to belong to, and for a passage.
    HRESULT get_Type(int32_t* type) override;
    HRESULT get_LegIndex(int32_t* index) override;
    HRESULT get_Shape(IKTPointsCollection** points) override;
    HRESULT get_Envelope(IKTRouterEnvelope** envelope) override;
    HRESULT get_EndRoadName(BSTR* name) override { return GiveText(item_.endRoadName, name); }
    HRESULT get_TurnAngle(double* degrees) override { return Give(item_.turnAngle, degrees); }
    HRESULT get_Direction(int32_t* sector) override;

private:
    CDirItemI item_;
    // Made when they are first asked for.
    KeptObject<IKTPointsCollection> shape_{};
    KeptObject<IKTRouterEnvelope> envelope_{};
};

}  // namespace com
