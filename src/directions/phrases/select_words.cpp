/*
 * Chooses a phrase by a number that belongs to an item and writes it. The base class asks its
 * subclass for the number, looks up the case that the style has for it, passes on the maneuver of
 * that case and evaluates its phrase. The subclasses differ in the source of the number: the
 * item's recorded data, or a fork that is recognized on the spot. MakeSelectWord picks between
 * them by the feed that the style gives the word.
 */
#include "directions/phrases/phrase_choice.h"
#include "directions/phrases/token_lists.h"
#include "directions/phrases/told_maneuver.h"
#include "directions/recognition/fork.h"
#include "framework/object/error.h"

namespace {

/// Writes the phrase that a style has for a value.
class CSelectTokenBase : public CLngTokenI {
public:
    // The configuration is kept by reference and must outlive the token. It is also declared
    // before phrases_, which is built from its cases.
    explicit CSelectTokenBase(const STokenCreateArgs& args)
        : configured_(*args.configured), phrases_(configured_.cases, args.factory) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const final {
        constexpr int32_t kNoValue = -1;  // may have a case, too
        const CRouteItemI& item = request.context.GetItem();
        const std::optional<uint32_t> value = GetValue(item);
        // An item without a value looks for the case -1, so a style can have a phrase for it.
        const CDirConfigCaseI* found = configured_.FindCase(value ? static_cast<int32_t>(*value) : kNoValue);
        if (found && found->maneuver) SetItemManeuverType(request.maneuver, *found->maneuver);
        // The phrase is found by the position of the case in configured_.cases, so `found` must
        // point into that list and not to a copy. Without a case nothing is written and the answer
        // is true.
        return phrases_.Evaluate(found, request, text);
    }

private:
    virtual std::optional<uint32_t> GetValue(const CRouteItemI& item) const = 0;

    const CDirConfigTokenI& configured_;
    CSelectCaseTable phrases_;
};

/// Chooses by a value that the recognizer of the item found.
class CRecordedValueToken final : public CSelectTokenBase {
public:
    CRecordedValueToken(const STokenCreateArgs& args, DataKey key) : CSelectTokenBase(args), key_(key) {}

private:
    std::optional<uint32_t> GetValue(const CRouteItemI& item) const override {
        // Only a landmark position fails, and only when the item has no data at all. If other data
        // is there but this key is missing, the item just has no value.
        if (key_ == DataKey::landmarkPosition && item.data.IsEmpty()) FailUnfit(u"eTFTLandmarkPosition");
        return item.data.GetUInt32(key_);
    }

    DataKey key_;
};

/// Chooses by the branch that the route takes at a fork.
class CForkActionToken final : public CSelectTokenBase {
public:
    explicit CForkActionToken(const STokenCreateArgs& args) : CSelectTokenBase(args) {
        CDirectionsNetworkI& network = args.setup.network;
        if (args.factory.FindAttribute(u"TURNANGLE")) forks_ = std::make_unique<CForkRecognize>(network);
    }

private:
    std::optional<uint32_t> GetValue(const CRouteItemI& item) const override {
        const uint32_t element = item.position.element;
        // A side that was recorded with the item takes precedence, and the network is asked only
        // without one.
        if (const auto found = item.data.GetUInt32(DataKey::forkSide)) return found;
        // A fork lies between two elements, so for element 5 the pair is 4 and 5. Element 0 has
        // none before it, and the subtraction would wrap.
        const auto side = forks_ && element > 0 ? forks_->Recognize(element - 1, element) : std::nullopt;
        return side ? std::optional(static_cast<uint32_t>(*side)) : std::nullopt;
    }

    std::unique_ptr<CForkRecognize> forks_{};  ///< null on a network without turn angles
};

}  // namespace

CLngTokenPtr MakeSelectWord(const STokenCreateArgs& args) {
    switch (args.configured->feed) {
        case TokenFeed::forkSide: return std::make_shared<const CForkActionToken>(args);
        case TokenFeed::landmarkPosition:
            return std::make_shared<const CRecordedValueToken>(args, DataKey::landmarkPosition);
        case TokenFeed::roadClass:
            return std::make_shared<const CRecordedValueToken>(args, DataKey::roadClass);
        case TokenFeed::doorTransition:
            return std::make_shared<const CRecordedValueToken>(args, DataKey::doorAction);
        case TokenFeed::elevationCourse:
            return std::make_shared<const CRecordedValueToken>(args, DataKey::elevationCourse);
        default: ThrowNotSupportedException();
    }
}
