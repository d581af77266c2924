#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "directions/items/route_item.h"
#include "directions/path/path.h"
#include "directions/times/trip_plan.h"

/// What the phrases of an item may tell of, while its texts are written. The summary of a route is written
/// with its last item, though without its stop, its times and the way before it.
struct STextGenContext {
    // kXJNotSupported on a route without items.
    const CRouteItemI& GetItem() const;
    SPathPosition GetItemEnd() const;

    const CPathI& path;
    const CTripPlan& plan;
    const STripPlanSettings& tripSettings;
    const std::vector<CRouteItemI>& items;
    const std::vector<SPathPosition>& itemEnds;
    const std::vector<std::u16string>& landmarkNames;

    size_t item = 0;
    const CDirStopI* stop = nullptr;      ///< where the item departs or arrives; null elsewhere
    std::optional<double> startTime{};    ///< when the item begins, in days of CMyDateTime
    std::optional<double> endTime{};      ///< when it ends
    std::optional<double> milesBefore{};  ///< driven before the item begins
    std::optional<double> miles{};        ///< of the item, without what its stop adds
    double totalMiles = 0.0;
    std::optional<double> seconds{};  ///< of driving the item
    double totalSeconds = 0.0;
};

/// Of which element of the network an attribute is told.
struct STokenOrigin {
    enum class Place : uint8_t { natural, begin, end, custom, systemKey };

    Place place = Place::natural;  ///< of the item; natural is the road on which its maneuver ends
    uint32_t custom = CRecognitionData::kOwnGroup;  ///< the number of a custom origin
    DataKey systemKey{};
    bool isPrevious = false;  ///< the element before
    bool isJunction = false;  ///< the junction there, not the street
};

/// Texts that a word of a phrase lends to another phrase, by their numbers. None past the last one.
using CLngTokenStringReaderI = std::vector<std::u16string>;

struct SMeasure;

/// What a text has taken so far. A few phrases that refer to each other can ask for one without end.
class CTextEffort {
public:
    /// Counts pieces and letters. kXJNotSupported for more than any text needs.
    void Add(size_t amount) {
        constexpr size_t kMax = 100'000;
        amount_ += amount;
        if (amount_ > kMax) [[unlikely]]
            Fail();
    }

private:
    [[noreturn]] static void Fail();

    size_t amount_ = 0;
};

/// What a piece of a phrase is written for.
struct STokenRequest {
    // For a phrase that a word lends texts to, and for the format of a measure.
    STokenRequest With(const CLngTokenStringReaderI& lent) const {
        return {.context = context, .effort = effort, .maneuver = maneuver, .strings = &lent};
    }
    STokenRequest With(const SMeasure& measured) const {
        return {.context = context, .effort = effort, .maneuver = maneuver, .measure = &measured};
    }

    const STextGenContext& context;
    // These it may change.
    CTextEffort& effort;
    std::optional<ManeuverType>& maneuver;  ///< what the text so far has said that the item is
    STokenOrigin origin{};
    const CLngTokenStringReaderI* strings = nullptr;
    const SMeasure* measure = nullptr;  ///< a distance or a duration, for the words of its format
};

/// A compiled piece of a phrase. It keeps nothing of the route, so that it serves all of them.
class CLngTokenI {
public:
    virtual ~CLngTokenI() = default;

    /// Appends its text. Answers whether it is a value, taken from data, as against words of the phrase
    /// itself: words that stand in a group with values vanish when all these values are empty.
    ///
    /// A piece is written once for each time that it stands in a phrase, since turns note what they say in
    /// the request.
    virtual bool Evaluate(const STokenRequest& request, std::u16string& text) const = 0;
};

using CLngTokenPtr = std::shared_ptr<const CLngTokenI>;

/// Ends the directions, for a word such as "#Restriction" that its item has nothing for.
[[noreturn]] void FailUnfit(std::u16string_view word);

/// The text of a phrase. `maneuver` holds what the lines before have said that the item is, see
/// STokenRequest.
std::u16string GenerateString(const CLngTokenI& phrase, const STextGenContext& context,
                              std::optional<ManeuverType>& maneuver);
