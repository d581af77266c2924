#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "directions/generator/directions.h"
#include "directions/network/dir_setup.h"
#include "directions/network/directions_network.h"
#include "directions/network/locale.h"
#include "directions/settings/config.h"
#include "framework/object/progress.h"
#include "framework/object/ui_context.h"
#include "framework/text/text_context.h"

/// Writes driving directions for the routes of one network.
class CDirGeneratorI {
public:
    /// The directions begin with the default style and the language of the calling thread. They also write
    /// numbers and times as this thread does, whichever one asks for them. What is handed in must outlive
    /// this. CNotSupportedException when the thread has no language.
    CDirGeneratorI(CDirConfigI& configuration, CDirectionsNetworkI& network,
                   const CDataSourceCollection& sources);
    ~CDirGeneratorI();

    DistanceUnit GetLengthUnits() const { return unit_; }
    /// False, and everything as it was, when the style does not know the unit.
    bool SetLengthUnits(DistanceUnit unit);
    const CDirLocaleI& GetLocale() const { return locale_; }
    /// Takes the language that suits best, else the default one. False when its phrases cannot be read.
    bool SetLocale(const CDirLocaleI& locale);
    void SetOutputMode(OutputMode mode) { mode_ = mode; }

    /// The attributes of the network have changed.
    void MarkNetworkChanged();

    /// `tripSettings` are the hours of the driver. After an exception, other paths can still be tried.
    CDirectionsI Generate(const CPathI& path, const STripPlanSettings& tripSettings, CGenericBrkI& breaker,
                          XJ::CProgressIndI* progress = nullptr);

private:
    struct Compiled;

    /// That of the thread that made this, or the default one: directions in another language are better than
    /// none.
    void ChooseLanguage();
    /// False for null.
    bool UseLanguage(const CDirConfigResourceI* language, const CDirLocaleI& wanted);
    void SetUpNetwork();
    void Compile(bool isTripPlanned);

    CDirConfigI& configuration_;
    CDirectionsNetworkI& network_;
    const CDataSourceCollection& sources_;
    const std::unique_ptr<SThreadTextContext> textContext_;  ///< as that of the thread that made this
    OutputMode mode_ = OutputMode::brief;
    DistanceUnit unit_ = DistanceUnit::mile;
    const CDirConfigStyleI& style_;
    const CDirConfigResourceI* language_ = nullptr;  ///< null as long as none can be read
    CDirLocaleI locale_{};
    /// The locale for the names of streets, which belong to one country, while phrases may serve several.
    CDirLocaleI streetLocale_{};
    bool isNetworkSetUp_ = false;  ///< for the present locale
    /// For the present language, unit and network; null when one of them has changed. Compiled anew when trip
    /// planning is switched on or off.
    std::unique_ptr<Compiled> compiled_;
};
