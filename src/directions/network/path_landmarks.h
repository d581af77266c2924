#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "directions/network/attribute.h"
#include "directions/network/dir_setup.h"
#include "directions/network/landmark_table.h"

/// Landmarks at an element of the path, the most important one first.
struct SLandmarkLists {
    std::vector<std::u16string> names{};
    std::vector<double> positions{};             ///< in fractions of the element
    std::vector<std::u16string> prepositions{};  ///< empty where there is none
    std::vector<int32_t> prepositionElements{};  ///< to which the preposition belongs; -1 for none
};

/// Finds the landmarks of one type along the path, all at once when one is first asked for.
class CLandmarksCache {
public:
    CLandmarksCache(const std::vector<CLandmarksSetupI>& setup, LandmarkRecognizerType type);

    void Bind(const CPathI& path);
    void Reset();
    /// Stays valid until Reset.
    const SLandmarkLists& Find(uint32_t element);

private:
    using ByElement = std::unordered_map<uint32_t, SLandmarkLists>;

    ByElement ReadLandmarks() const;

    LandmarkRecognizerType type_;
    std::vector<std::shared_ptr<CLandmarkTable>> tables_{};
    const CPathI* path_ = nullptr;
    std::optional<ByElement> found_{};
};

/// An attribute with texts of the landmarks at an element, and with their positions. A single value is that
/// of the most important landmark.
class CLandmarksEvaluator final : public CAttributeEvalI {
public:
    using Texts = std::vector<std::u16string> SLandmarkLists::*;

    CLandmarksEvaluator(std::shared_ptr<CLandmarksCache> landmarks, Texts texts)
        : landmarks_(std::move(landmarks)), texts_(texts) {}

    std::u16string_view GetString(uint32_t element) override;
    std::span<const std::u16string> GetStringArray(uint32_t element) override;
    double GetDouble(uint32_t element) override;
    std::span<const double> GetDoubleArray(uint32_t element) override;
    void Bind(const CPathI& path) override { landmarks_->Bind(path); }
    void Reset() override { landmarks_->Reset(); }

private:
    std::shared_ptr<CLandmarksCache> landmarks_;
    Texts texts_;
};
