/*
 * Reports where the route begins to violate a restriction. The factory gathers the network
 * attributes that are marked as restrictions, and the recognizer compares the elements on both
 * sides of a junction, so that a stretch under one restriction gives a single result at its start.
 */
#include "directions/recognition/recognizer.h"

namespace {

class CRestrictionRecognizer final : public CRecognizerI {
public:
    CRestrictionRecognizer(const CDirectionsNetworkI& network, std::vector<uint32_t> restrictions)
        : network_(network), restrictions_(std::move(restrictions)) {}

    void Recognize(uint32_t junction, Results& results) override {
        if (junction == GetElementCount()) return;
        const SPathPosition place{junction, 0.0};
        // Elements with the values 0, 1, 1, 0, 1 give results at junctions 1 and 4. At junction 0
        // a violation counts as beginning, and a stop on the way does not make it begin anew.
        for (const uint32_t restriction : restrictions_)
            if (IsRestricted(junction, restriction) &&
                (junction == 0 || !IsRestricted(junction - 1, restriction)))
                AddResult(results, place, place, LegIndex(junction)).Set(DataKey::restriction, restriction);
    }

private:
    bool IsRestricted(uint32_t element, uint32_t restriction) const {
        return network_.GetLong(element, restriction) == 1;
    }

    const CDirectionsNetworkI& network_;
    std::vector<uint32_t> restrictions_;  ///< attributes
};

}  // namespace

RecognizerPtr CreateRestrictionRecognizer(const SRecognizerSetup& setup) {
    const CNetworkAttributeColl& attributes = setup.network.GetAttributes();
    std::vector<uint32_t> restrictions;
    for (uint32_t attribute = 0; attribute < attributes.GetCount(); ++attribute)
        if (attributes[attribute].isRestriction) restrictions.push_back(attribute);
    if (restrictions.empty()) return nullptr;
    return std::make_unique<CRestrictionRecognizer>(setup.network, std::move(restrictions));
}
