#pragma once

#include <optional>

#include "directions/generator/text_generators.h"

/// Writes the texts of directions, line by line.
class CItemTexts {
public:
    /// CNotSupportedException for a style without formats for maneuvers or the summary.
    CItemTexts(const STextSetup& setup, CLngTokenFactoryIm& phrases);

    /// `miles` and `seconds` are those of the item with what its stop adds.
    CLngTextI WriteItem(const STextGenContext& context, double miles, double seconds,
                        bool withStreetNames) const;
    CLngTextI WriteSubItem(const STextGenContext& context) const;
    /// None when the style has no summary. That of a planned trip may differ.
    std::optional<CLngTextI> WriteSummary(const STextGenContext& context, bool isPlanned) const;

private:
    struct Amounts {
        bool hasLength;
        bool hasTime;
    };
    void AddStopLines(const STextGenContext& context, Amounts amounts, CLngTextI& text) const;
    void AddDriveLines(const STextGenContext& context, Amounts amounts, CLngTextI& text) const;

    CDirTextStringGeneratorI maneuver_;
    CDirTextStringGeneratorI stop_;
    CDirTextStringGeneratorI summary_;
    std::optional<CDirTextGeneratorI> summaryText_{};
    std::optional<CDirTextGeneratorI> tripText_{};
};
