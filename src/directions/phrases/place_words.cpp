#include "directions/phrases/token_lists.h"
#include "directions/phrases/token_origin.h"
#include "framework/object/error.h"

namespace {

using Place = STokenOrigin::Place;

/// Writes its parameters for another place of the route.
CLngTokenPtr MakeOriginToken(const STokenCreateArgs& args, const STokenOrigin& origin) {
    return MakeToken(
        [parameters = args.parameters, origin](const STokenRequest& request, std::u16string& text) {
            STokenRequest there = request;
            if (origin.place != Place::natural) there.origin = origin;
            there.origin.isJunction = request.origin.isJunction;  // which only "#Intersection" decides
            for (const CLngTokenPtr& parameter : parameters)
                parameter->Evaluate(there, text);
        });
}

/// "#Intersection(NAME)": an attribute of the junction, not of the street. It is a value only when its
/// parameter is one.
class CIntersectionToken final : public CLngTokenI {
public:
    explicit CIntersectionToken(const STokenCreateArgs& args) {
        if (args.parameters.empty()) args.FailParameters();
        parameter_ = args.parameters.front();
    }

    bool Evaluate(const STokenRequest& request, std::u16string& text) const override {
        STokenRequest there = request;
        there.origin.isJunction = true;
        return parameter_->Evaluate(there, text);
    }

private:
    CLngTokenPtr parameter_{};
};

/// "#Door(NAME)": an attribute of a door that the route passes.
CLngTokenPtr MakeDoor(const STokenCreateArgs& args) {
    return MakeOriginToken(args, {.place = Place::systemKey, .systemKey = DataKey::doorJunction});
}

constexpr STokenKeyword kWords[] = {{u"Intersection", MakeWord<CIntersectionToken>}, {u"Door", MakeDoor}};

}  // namespace

TokenKeywords GetPlaceWords() {
    return kWords;
}

CLngTokenPtr MakePositionWord(const STokenCreateArgs& args) {
    return MakeOriginToken(args, ReadTokenOrigin(args));
}
