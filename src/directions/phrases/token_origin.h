#pragma once

#include <cstdint>
#include <optional>

#include "directions/network/directions_network.h"
#include "directions/phrases/token_args.h"

// How a style names the place to which a word refers: by Place, or by what a recognizer has found.
enum class OriginPosition : uint8_t { current, previous };
enum class OriginElement : uint8_t { street, junction };
WordTable<STokenOrigin::Place> GetWords(STokenOrigin::Place);
WordTable<OriginPosition> GetWords(OriginPosition);
WordTable<OriginElement> GetWords(OriginElement);
WordTable<DataKey> GetWords(DataKey);

/// The element of the network to which the origin of a request refers. None for a place before the first
/// element or behind the last one.
std::optional<uint32_t> FindOriginElement(CDirectionsNetworkI& network, const STokenRequest& request);

/// Reads the origin that a style gives to a word. kXJNotSupported with its name when there is none.
STokenOrigin ReadTokenOrigin(const STokenCreateArgs& args);
