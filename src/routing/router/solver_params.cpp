/*
 * Reads three numbers for each level of a dataset, from its parsed descriptor if it has one, or
 * else as profile strings from `descriptor`. The answer has one entry per level, in the dataset's
 * order.
 */
#include "routing/router/solver_params.h"

#include "framework/paths/ini_file.h"
#include "framework/text/number_text.h"
#include "platform/number.h"

std::vector<SSolverLevelParams> ReadSolverParams(const SNetworkDataset& dataset,
                                                 const std::u16string& descriptor) {
    std::vector<SSolverLevelParams> levels(dataset.levels.size());
    for (size_t level = 0; level < levels.size(); ++level) {
        const auto read = [&](std::u16string_view name, uint32_t& number) {
            std::u16string text;
            if (!dataset.descriptor) {
                // Sections count from 1 and levels from 0, so level 0 is read from Level1.
                const std::u16string section = u"Level" + Int64ToText(level + 1, false);
                text = GetProfileString(section, name, descriptor);
            } else if (const std::u16string* value =
                           FindParameter(dataset.descriptor->levels[level].parameters, name)) {
                text = *value;
            }
            // A missing or empty number leaves the field as the struct begins.
            if (!text.empty()) number = platform::ParseUInt32(text);
        };
        read(u"AreaMin", levels[level].areaMin);
        read(u"AreaMax", levels[level].areaMax);
        read(u"ExitsMin", levels[level].exitsMin);
    }
    return levels;
}
