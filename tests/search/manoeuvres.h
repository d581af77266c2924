#pragma once

#include <random>
#include <vector>

#include "network/writer/turn_writer.h"

/// Ways over `least` to four edges, wherever there are any. None turns round on a street.
std::vector<writer::Manoeuvre> MakeManoeuvres(const writer::NumberedNetwork& town, size_t count, size_t least,
                                              std::mt19937& random);

/// The banned turns of a town, which from then on only a turn file can tell.
std::vector<writer::Manoeuvre> TakeBans(writer::NumberedNetwork& town);
