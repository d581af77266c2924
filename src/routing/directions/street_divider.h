#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "directions/path/path.h"
#include "network/source/data_source.h"

/// Takes what a route drives apart into streets of the lowest level, so that directions do not depend on how
/// a dataset divides its streets into levels. A street stays whole when the maps between the levels do not
/// tell its parts.
class CStreetDivider {
public:
    /// `timeWeight` has the travel times by which the route was planned. Both must outlive this.
    CStreetDivider(CStreetsNetDataSourceI& network, std::u16string_view timeWeight)
        : network_(network), timeWeight_(timeWeight) {}

    void Add(const CPathElementI& element);
    /// The last street that was added; there must be one.
    const CPathElementI& GetLast() const { return elements_.back(); }
    /// The path of all that was added, without stops.
    CPathI Finish();

private:
    /// A whole street, and where it lies on the one that is taken apart.
    struct Piece : SCoveredPart {
        SDirNetElement street;
    };

    void Divide(const SDirNetElement& street, double from, double to);
    /// Empty when the pieces that the maps have do not make up the street.
    CULEdgesCollectionI FindPieces(const SDirNetElement& street);
    /// Adds the pieces that an element drives.
    void AddDriven(const CPathElementI& element, uint32_t number);
    /// Spreads the time of an element over its pieces, by how long these usually take.
    void SpreadTime(const CPathElementI& element, std::span<CPathElementI> pieces);
    double GetUsualSeconds(const SDirNetElement& street);

    CStreetsNetDataSourceI& network_;
    std::u16string_view timeWeight_;
    std::vector<CPathElementI> elements_{};
    CUndividedPath undivided_{};
    bool isDivided_ = false;
    std::vector<Piece> pieces_{};  ///< of the street that is being taken apart
};
