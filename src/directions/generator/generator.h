#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "directions/generator/directions.h"
#include "directions/network/dir_setup.h"
#include "directions/network/directions_network.h"
#include "directions/network/locale.h"
#include "directions/settings/config.h"
#include "framework/object/progress.h"
#include "framework/object/ui_context.h"

/// How much directions tell.
enum class OutputMode : uint32_t {
    all = 0,
    ordinary = 1,
    brief = 2,          ///< without lines for street names
    withoutShapes = 4,  ///< but with events
    summary = 5,        ///< no items
};

/// Writes driving directions for the routes of one network.
class CDirGeneratorI {
public:
    /// The directions begin with the default style and the language of the calling thread. What is handed in
    /// must outlive this. CNotSupportedException for settings that cannot be used.
    CDirGeneratorI(CDirConfigI& configuration, CDirectionsNetworkI& network,
                   const CDataSourceCollection& sources);
    ~CDirGeneratorI();

    DistanceUnit GetLengthUnits() const;
    /// False, and everything as it was, when the style does not know the unit.
    bool SetLengthUnits(DistanceUnit unit);
    const CDirLocaleI& GetLocale() const;
    /// Takes the language that suits best, else the default one. False when its phrases cannot be read.
    bool SetLocale(const CDirLocaleI& locale);
    std::u16string_view GetCurrentStyleId() const;
    bool SelectStyleById(std::u16string_view id);
    OutputMode GetOutputMode() const;
    void SetOutputMode(OutputMode mode);
    /// Callers may change them between routes.
    STripPlanSettings& GetTripPlanSettings();

    /// The attributes of the network have changed.
    void MarkNetworkChanged();

    /// None when the host wants to stop. Throws what keeps it from an answer; the next path may do better.
    std::optional<CDirectionsI> Generate(const CPathI& path, CGenericBrkI& breaker,
                                         XJ::CProgressIndI* progress = nullptr);

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};
