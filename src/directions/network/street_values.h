#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "directions/network/computed_numbers.h"
#include "directions/network/network_attributes.h"
#include "values/records/record_reader.h"

// Attributes that come from the records of streets. The sources must outlive them.

/// The lines of streets as far as they are driven, from where they are entered. They lie around the first
/// stop: so those beyond the seam of a map go on from those before it.
class CShapeAttrEvaluator final : public CAttributeEvalI {
public:
    explicit CShapeAttrEvaluator(const SAttributeSources& sources);

    const CDirShapeI* GetShape(uint32_t element) override;
    void Bind(const CPathI& path) override;
    void Reset() override;

private:
    CDirShapeI ReadLine(uint32_t element);

    const CNetworkIDConvertor& elements_;
    const CPrjDistance& lineMeasure_;
    std::vector<CRouteDSTable> levels_{};  ///< with their shapes as the only field
    std::optional<SGeoPoint> start_{};
    CCachedValues<CDirShapeI> lines_{};
};

/// The texts that streets have in a field. When a street is driven against the direction of its record, the
/// field `against` counts, which may be the same one.
class CFieldValueAttrEvaluator final : public CAttributeEvalI {
public:
    using Replacements = std::map<std::u16string, std::u16string>;

    /// kXJNotSupported when the lowest level lacks a field. Streets of others then have no text.
    CFieldValueAttrEvaluator(const SAttributeSources& sources, std::u16string_view along,
                             std::u16string_view against, const Replacements& replacements = {});

    std::u16string_view GetString(uint32_t element) override;
    void Bind(const CPathI&) override { Reset(); }
    void Reset() override;

private:
    struct Level {
        CRouteDSTable records;
        // Positions of the fields.
        uint32_t along;
        uint32_t against;
    };

    std::u16string ReadText(uint32_t element);

    const CNetworkIDConvertor& elements_;
    std::vector<Level> levels_{};
    Replacements replacements_;
    CCachedValues<std::u16string> texts_{};
};
