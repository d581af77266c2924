#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "directions/network/attribute.h"
#include "projections/distance.h"

/// Numbers of elements that are computed when somebody first asks for them.
class CAttributeEvalFloat final : public CAttributeEvalI {
public:
    using Compute = std::function<double(uint32_t element)>;

    explicit CAttributeEvalFloat(Compute compute) : compute_(std::move(compute)) {}

    double GetDouble(uint32_t element) override;
    /// Halves go away from zero.
    int32_t GetLong(uint32_t element) override;
    std::u16string_view GetString(uint32_t element) override;
    void SetDouble(uint32_t element, double value) override;
    void Bind(const CPathI&) override { Reset(); }
    void Reset() override;

private:
    Compute compute_;
    std::vector<double> values_{};  ///< by element
    std::vector<bool> areKnown_{};
    std::vector<std::u16string> texts_{};
};

// Directions are in degrees clockwise from north, below 360; -1 where there is none.

enum class ElementEnd : uint8_t { from, to };

/// The direction in which a street leaves its start, or in which it leads back from its end. `stored` has it
/// for whole streets and may be null, as may `shapes`.
class CAzimuthAttrEvaluator final : public CAttributeEvalI {
public:
    CAzimuthAttrEvaluator(std::shared_ptr<CAttributeEvalI> stored, std::shared_ptr<CAttributeEvalI> shapes,
                          const CPrjDistance& distance, ElementEnd end)
        : stored_(std::move(stored)), shapes_(std::move(shapes)), distance_(distance), end_(end) {}

    double GetDouble(uint32_t element) override;
    int32_t GetLong(uint32_t element) override { return static_cast<int32_t>(GetDouble(element)); }
    void Bind(const CPathI& path) override { path_ = &path; }
    void Reset() override { path_ = nullptr; }

private:
    double MeasureShape(uint32_t element) const;

    std::shared_ptr<CAttributeEvalI> stored_;
    std::shared_ptr<CAttributeEvalI> shapes_;
    CPrjDistance distance_;
    ElementEnd end_;
    const CPathI* path_ = nullptr;
};

/// How far a way turns from one azimuth, back into where it comes from, to the one in which it goes on: 0 is
/// straight on, 90 to the right. `otherwise` when one of them is missing.
double GetTurn(double back, double ahead, double otherwise);
