/*
 * Turns a driver's preference into functions that multiply the cost of an edge. GetInclination
 * first maps it to -1 to 1. PreferRoadGroups then uses speed factors per road group from a table
 * read from a text file, while PreferFlagged works out one factor for all flagged edges. Functions
 * that look up edge values keep a reference to the level, which must outlive them.
 */
#include "routing/costs/preferences.h"

#include <algorithm>
#include <span>

#include "framework/files/text_file.h"
#include "framework/object/error.h"
#include "framework/text/number_text.h"
#include "framework/text/utf16.h"
#include "network/level/network_level.h"
#include "platform/number.h"

namespace {

constexpr size_t kMaxUnits = 255;  ///< of a line; the rest is not read

void RequireNumbers(bool areThere) {
    Require(areThere, kXJInvalidContent, {}, u"This table of preferences lacks some of its numbers");
}

/// The numbers of a line, which blanks separate.
std::vector<double> ReadNumbers(CStStdioFile& file) {
    CMyString line;
    RequireNumbers(file.ReadString(line) && !line.IsEmpty());
    std::u16string_view text = line.View().substr(0, kMaxUnits);
    std::vector<double> numbers;
    for (std::u16string_view number; NextToken(text, u" ", number);)
        numbers.push_back(ParseDoubleAnySeparator(number));
    return numbers;
}

/// From -1 for the strongest dislike to 1.
double GetInclination(float preference) {
    // NaN fails both comparisons and is refused too. Of the values let through, 0 gives -1, 50
    // gives 0 and 75 gives 0.5.
    Require(preference >= 0.0F && preference <= 100.0F, kXJUnspecified, {},
            u"Road preferences go from 0 to 100");
    return preference / 50.0 - 1.0;
}

}  // namespace

CPreferenceCoefTable::CPreferenceCoefTable(std::u16string_view path) : path_(path) {
    CStStdioFile file(path);
    CMyString line;
    RequireNumbers(file.ReadString(line));
    const int32_t count = platform::ParseInt32(line);
    RequireNumbers(count > 0 && file.ReadString(line));
    const std::vector<double> bases = ReadNumbers(file);
    RequireNumbers(file.ReadString(line));
    const std::vector<double> sensitivities = ReadNumbers(file);
    // Surplus numbers are ignored: a count of 3 with 5 bases and 4 sensitivities makes 3 groups.
    RequireNumbers(static_cast<size_t>(count) <= std::min(bases.size(), sensitivities.size()));
    for (size_t group = 0; group < static_cast<size_t>(count); ++group)
        groups_.push_back({bases[group], sensitivities[group]});
}

std::vector<float> CPreferenceCoefTable::GetFactors(float preference) const {
    constexpr double kSlowest = 0.33F;
    constexpr double kFastest = 3.0;
    const double inclination = GetInclination(preference);
    std::vector<float> factors;
    for (const Group& group : groups_) {
        const double share = std::clamp(group.sensitivity * inclination, -1.0, 1.0);
        // The share covers part of the way from the base to one of the limits. With base 1 and
        // sensitivity 1, preference 75 gives 2 * 0.5 + 1 = 2, and 25 gives 0.67 * -0.5 + 1 =
        // 0.665. A negative sensitivity turns the effect round.
        const double reach = share > 0 ? kFastest - group.base : group.base - kSlowest;
        factors.push_back(static_cast<float>(reach * share + group.base));
    }
    return factors;
}

CWeightCorrI PreferRoadGroups(const CPreferenceCoefTable& table, float preference, CNetworkLevelI& level) {
    // Comes before the search for the weight, so a preference out of range throws on every level.
    std::vector<float> factors = table.GetFactors(preference);
    const std::optional<uint32_t> weight = level.GetWeights().FindWeight(u"RoadGroup");
    if (!weight) return [](uint32_t) { return 1.0; };
    return [path = table.GetPath(), factors = std::move(factors), weight = *weight, &level](uint32_t edge) {
        const double group = level.GetEdgeValue(edge, weight);
        // The cast below cuts towards zero, so values just above -1 still land on group 0. NaN is
        // refused.
        Require(group > -1 && group < static_cast<double>(factors.size()), kXJNotSupported, path,
                u"It lacks the road group of a street");
        // A speed factor of 2 halves the cost.
        return 1.0 / factors[static_cast<size_t>(group)];
    };
}

CWeightCorrI PreferFlagged(std::u16string_view flag, float preference, CNetworkLevelI& level) {
    const double inclination = GetInclination(preference);
    const std::optional<uint32_t> weight = level.GetWeights().FindWeight(flag);
    if (!weight) ThrowNotSupportedException();
    if (inclination == 0) return [](uint32_t) { return 1.0; };
    // Both sides mirror each other: 0 gives 3, 25 gives 2, 75 gives 1/2 and 100 gives 1/3.
    const auto factor =
        static_cast<float>(inclination < 0 ? 1.0 - 2.0 * inclination : 1.0 / (1.0 + 2.0 * inclination));
    return [factor, weight = *weight, &level](uint32_t edge) {
        return level.GetEdgeValue(edge, weight) == 1.0 ? factor : 1.0;
    };
}
