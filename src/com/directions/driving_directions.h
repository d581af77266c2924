#pragma once

#include <vector>

#include "com/directions/dir_item.h"

namespace com {

/// The answer to a solve.
class DrivingDirections final : public ComObject<ktclass::DrivingDirections, S_FALSE, IKTDirections> {
public:
    explicit DrivingDirections(CDirectionsI directions);

    HRESULT get_TotalLength(double* length) override { return Give(directions_.totalLength, length); }
    HRESULT get_TotalTime(DATE* time) override;
    HRESULT get_DriveTime(DATE* time) override;
    /// E_FAIL when the style writes no summary.
    HRESULT get_Text(BSTR* text) override;
    HRESULT get_Envelope(IKTRouterEnvelope** envelope) override;
    HRESULT get_Count(int32_t* count) override { return Give(static_cast<int32_t>(items_.size()), count); }
    HRESULT get_Item(int32_t index, IKTDirItem** item) override;

private:
    CDirectionsI directions_;  ///< their items have become objects
    std::vector<ComPtr<IKTDirItem>> items_{};
    KeptObject<IKTRouterEnvelope> envelope_{};  ///< made when it is first asked for
};

}  // namespace com
