/*
 * Evaluates the parameters of a word as if they stood at another place of the route or spoke of
 * its junction. Each token changes a copy of the request and hands that to its parameters, so that
 * the words behind it still see the old origin. The place and the junction flag are set by
 * different tokens and can be nested in either order.
 */
#include "directions/phrases/keywords.h"
#include "directions/phrases/token_origin.h"
#include "framework/object/error.h"

namespace {

using Place = STokenOrigin::Place;

/// "#AtEnd(NAME)": its parameters, told of another place.
class COriginPositionToken final : public CLngTokenI {
public:
    COriginPositionToken(const STokenCreateArgs& args, const STokenOrigin& origin)
        : parameters_(args.parameters), origin_(origin) {}

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        STokenRequest there = request;
        // A natural place keeps the origin that an enclosing word has set. Any other replaces it
        // as a whole, with its junction flag, which is why the next line takes that flag from the
        // request again.
        if (origin_.place != Place::natural) there.origin = origin_;
        there.origin.isJunction = request.origin.isJunction;  // which only "#Intersection" decides
        for (const CLngTokenPtr& parameter : parameters_)
            parameter->Evaluate(there, text);
        return true;
    }

private:
    std::vector<CLngTokenPtr> parameters_;
    STokenOrigin origin_;
};

/// "#Intersection(NAME)": its parameter, told of the junction and not of the street.
class CIntersectionToken final : public CLngTokenI {
public:
    explicit CIntersectionToken(const STokenCreateArgs& args) {
        // Reading the front of an empty list is undefined, so a word without parameters is refused
        // while the phrase is compiled. Further parameters are ignored.
        if (args.parameters.empty()) ThrowNotSupportedException();
        parameter_ = args.parameters.front();
    }

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        STokenRequest there = request;
        there.origin.isJunction = true;
        return parameter_->Evaluate(there, text);
    }

private:
    CLngTokenPtr parameter_;
};

/// "#Door(NAME)": told of a door that the route passes.
CLngTokenPtr CreateDoorToken(const STokenCreateArgs& args) {
    const STokenOrigin door{.place = Place::systemKey, .systemKey = DataKey::doorJunction};
    return std::make_shared<COriginPositionToken>(args, door);
}

constexpr STokenKeyword kWords[] = {
    {u"Intersection", CreateWord<CIntersectionToken>},
    {u"Door", CreateDoorToken},
};

}  // namespace

// Being initialized at compile time, the list can be read by initializers of other static objects,
// whatever their order.
constinit const TokenKeywords kOriginWords = kWords;

CLngTokenPtr CreateOriginPositionToken(const STokenCreateArgs& args) {
    return std::make_shared<COriginPositionToken>(args,
                                                  ReadTokenOrigin(*args.configured, args.setup.origins));
}
