#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "directions/items/route_item.h"
#include "directions/path/path.h"
#include "directions/times/trip_plan.h"

/// What the phrases of an item can write about. The summary of a route is written with its last item, but
/// without the item's stop, its times and the way before it.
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
    /// How words such as "#ArriveTime" write the times of the whole route, as chosen at the first of them.
    /// Empty for the usual way.
    std::map<std::u16string, std::u16string>& timeFormats;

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

/// The place of the route whose attribute is written.
struct STokenOrigin {
    enum class Place : uint8_t { natural, begin, end, custom, systemKey };

    Place place = Place::natural;  ///< of the item; natural is the road on which its maneuver ends
    uint32_t custom = CRecognitionData::kOwnGroup;  ///< the number of a custom origin
    DataKey systemKey{};
    bool isPrevious = false;  ///< the element before
    bool isJunction = false;  ///< the junction there, not the street
};

/// Texts that a word passes to another phrase, which writes them with "#String" by their numbers.
using CLngTokenStringReaderI = std::vector<std::u16string>;

struct SMeasure;

/// Ends each part of a text where a request wants it. Texts never contain it.
inline constexpr char16_t kPartEnd = u'\0';

/// Limits the length of a text and the work for it, as a few phrases that refer to each other again and again
/// can ask for a text of any length.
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

/// What a piece of a phrase gets when it writes its text.
struct STokenRequest {
    // For a phrase to which a word passes texts, and for the format of a distance or a duration.
    STokenRequest With(const CLngTokenStringReaderI& lent) const {
        return {.context = context, .effort = effort, .maneuver = maneuver, .strings = &lent};
    }
    STokenRequest With(SMeasure& measured) const {
        return {.context = context, .effort = effort, .maneuver = maneuver, .measure = &measured};
    }

    const STextGenContext& context;
    // A piece may change these two.
    CTextEffort& effort;
    std::optional<ManeuverType>& maneuver;  ///< the type that the text so far gives the item
    STokenOrigin origin{};
    const CLngTokenStringReaderI* strings = nullptr;
    SMeasure* measure = nullptr;  ///< a distance or a duration, for the words of its format
    bool endsParts = false;       ///< by kPartEnd
};

/// A compiled piece of a phrase. It keeps nothing of the route, so that it serves all of them.
class CLngTokenI {
public:
    virtual ~CLngTokenI() = default;

    /// Appends its text. Answers true for a value from data, and false for words of the phrase itself: these
    /// vanish with their group when all values in it are empty.
    ///
    /// Called exactly once for each time that the piece stands in a phrase, as turns note in the request what
    /// they say. Drafts have a note of their own.
    virtual bool Evaluate(const STokenRequest& request, std::u16string& text) const = 0;
};

using CLngTokenPtr = std::shared_ptr<const CLngTokenI>;

/// Throws kXJNotSupported, for a word such as "#Restriction" in the phrase of an item that has no value for
/// it.
[[noreturn]] void FailUnfit(std::u16string_view word);

/// Writes a phrase. `maneuver` is the type that the lines so far give the item, see STokenRequest.
std::u16string GenerateString(const CLngTokenI& phrase, const STextGenContext& context,
                              std::optional<ManeuverType>& maneuver);
