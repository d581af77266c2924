#pragma once

#include <optional>

#include "directions/generator/text_generators.h"
#include "directions/geometry/route_angles.h"

/// The length and the duration of an item, with those of its stop.
struct SItemAmounts {
    bool HasLength() const { return miles > kMillimetreMiles; }
    bool HasTime() const { return seconds > 0.0; }

    double miles;
    double seconds;
};

/// Writes the texts of directions, line by line.
class CItemTexts {
public:
    /// kXJNotSupported for a style without formats for maneuvers or the summary.
    CItemTexts(const STextSetup& setup, CLngTokenFactoryIm& phrases);

    CLngTextI WriteItem(const STextGenContext& context, const SItemAmounts& amounts,
                        bool withStreetNames) const;
    CLngTextI WriteSubItem(const STextGenContext& context) const;
    /// None when the style has no summary.
    std::optional<CLngTextI> WriteSummary(const STextGenContext& context) const;

private:
    void AddStopLines(const STextGenContext& context, const SItemAmounts& amounts, CLngTextI& text) const;
    void AddDriveLines(const STextGenContext& context, const SItemAmounts& amounts, CLngTextI& text) const;

    CDirTextStringGeneratorI maneuver_;
    CDirTextStringGeneratorI stop_;
    CDirTextStringGeneratorI summary_;
    std::optional<CDirTextGeneratorI> summaryText_{};
};
