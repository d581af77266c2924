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
            return true;
        });
}

/// "#Intersection(NAME)": an attribute of the junction, not of the street.
CLngTokenPtr MakeIntersection(const STokenCreateArgs& args) {
    if (args.parameters.empty()) args.FailParameters();
    return MakeToken(
        [parameter = args.parameters.front()](const STokenRequest& request, std::u16string& text) {
            STokenRequest there = request;
            there.origin.isJunction = true;
            return parameter->Evaluate(there, text);
        });
}

/// "#Door(NAME)": an attribute of a door that the route passes.
CLngTokenPtr MakeDoor(const STokenCreateArgs& args) {
    return MakeOriginToken(args, {.place = Place::systemKey, .systemKey = DataKey::doorJunction});
}

constexpr STokenKeyword kWords[] = {{u"Intersection", MakeIntersection}, {u"Door", MakeDoor}};

}  // namespace

TokenKeywords GetPlaceWords() {
    return kWords;
}

CLngTokenPtr MakePositionWord(const STokenCreateArgs& args) {
    return MakeOriginToken(args, ReadTokenOrigin(args));
}
