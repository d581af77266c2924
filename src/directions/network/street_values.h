#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "directions/network/computed_numbers.h"
#include "directions/network/network_attributes.h"
#include "directions/network/record_reader.h"

// Attributes that come from the records of streets. The sources must outlive them.

/// A field of the records of one level.
struct SLevelField {
    CRouteDSTable records;
    uint32_t position;
};

/// The lines of streets as far as they are driven, from where they are entered.
class CShapeAttrEvaluator final : public CAttributeEvalI {
public:
    explicit CShapeAttrEvaluator(const SAttributeSources& sources);

    const CDirShapeI* GetShape(uint32_t element) override;
    void Bind(const CPathI&) override { Reset(); }
    void Reset() override;

private:
    CDirShapeI ReadLine(uint32_t element);

    const CNetworkIDConvertor& elements_;
    const CPrjDistance& distance_;
    std::vector<SLevelField> levels_{};
    CCachedValues<CDirShapeI> lines_{};
};

/// The texts that streets have in a field.
class CFieldValueAttrEvaluator final : public CAttributeEvalI {
public:
    /// CNotSupportedException for a table without the field.
    CFieldValueAttrEvaluator(const SAttributeSources& sources, std::u16string_view field);

    std::u16string_view GetString(uint32_t element) override;
    void Bind(const CPathI&) override { Reset(); }
    void Reset() override;

private:
    std::u16string ReadText(uint32_t element);

    const CNetworkIDConvertor& elements_;
    std::vector<SLevelField> levels_{};
    CCachedValues<std::u16string> texts_{};
};
