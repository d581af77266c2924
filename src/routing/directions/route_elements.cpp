/*
 * Translates between the numbers by which directions know elements and the directed edges of the
 * network's levels. A street is described by its level, its record and whether it is followed
 * along its line, so the way back from an edge asks its level for all three.
 */
#include "routing/directions/route_elements.h"

CRouteDSSourceConvertor::Edge CRouteDSSourceConvertor::GetEdge(uint32_t street) const {
    const SDirNetElement& element = numbers_.GetElement(street);
    CNetworkLevelI& level = network_.GetLevel(element.level);
    return {level, level.GetRecordEdge(element.number, element.isAlong)};
}

std::optional<SDirNetElement> CRouteDSSourceConvertor::FindUpperStreet(const SDirNetElement& street) const {
    if (street.kind != SDirNetElement::Kind::street) return std::nullopt;
    CNetworkLevelI& level = network_.GetLevel(street.level);
    const auto covered = level.MapToUpperLevel(level.GetRecordEdge(street.number, street.isAlong));
    if (!covered) return std::nullopt;
    CNetworkLevelI& upper = network_.GetLevel(street.level + 1);
    // The upper street may run against the lower one, so its direction is read from the covering
    // edge. The map between levels counts in percent, elements in fractions: 25 to 50 becomes 0.25
    // to 0.5.
    return SDirNetElement{.isAlong = !upper.IsAgainstStreet(covered->edge),
                          .level = upper.GetLevelIndex(),
                          .number = upper.GetEdgeRecord(covered->edge),
                          .from = covered->from / 100,
                          .to = covered->to / 100};
}

uint32_t CRouteDSSourceConvertor::FindStreet(const Edge& edge) {
    return numbers_.GetIndex({.isAlong = !edge.level.IsAgainstStreet(edge.number),
                              .level = edge.level.GetLevelIndex(),
                              .number = edge.level.GetEdgeRecord(edge.number)});
}

uint32_t CRouteDSSourceConvertor::FindJunction(const CNetworkLevelI& level, uint32_t junction) {
    return numbers_.GetIndex(
        {.kind = SDirNetElement::Kind::junction, .level = level.GetLevelIndex(), .number = junction});
}
