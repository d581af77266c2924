#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "directions/bench/drawn_network.h"
#include "directions/recognition/recognizer_set.h"

namespace bench {

// Recognizers of a style, with the facts that they use.
extern const CDirConfigRecognizerI kTurn;    ///< where the name of the road changes
extern const CDirConfigRecognizerI kCross;   ///< an event at each intersection
extern const CDirConfigRecognizerI kDouble;  ///< two turns at most two miles apart
extern const CDirConfigRecognizerI kStop;
extern const CDirConfigRecognizerI kDepart;  ///< heads for ramps within a mile
extern const CDirConfigRecognizerI kCircle;  ///< a roundabout
extern const CDirConfigRecognizerI kFork;
extern const CDirConfigRecognizerI kUTurn;  ///< over at most two miles, or a roundabout of four
extern const CDirConfigRecognizerI kBan;
extern const CDirConfigRecognizerI kLink;   ///< streets that only serve to turn
extern const CDirConfigRecognizerI kInner;  ///< inside an intersection
extern const CDirConfigRecognizerI kDoor;   ///< of a BUILDING
extern const CDirConfigRecognizerI kSteps;
extern const CDirConfigRecognizerI kArc;
extern const CDirConfigRecognizerI kZone;

/// Recognizers on a drawn town.
class RecognizerBench {
public:
    RecognizerBench(DrawnNetwork& town, const std::vector<CDirConfigRecognizerI>& recognition)
        : RecognizerBench(town, recognition, town) {}
    /// The same, but they ask another network, which has the same streets under the same numbers.
    RecognizerBench(DrawnNetwork& town, const std::vector<CDirConfigRecognizerI>& recognition,
                    CDirectionsNetworkI& network);

    /// What they find on a route, one result after the other:
    ///
    ///     "A: stop=start; B-C: double road=BC angle=45 then angle=45 until=CD; E: stop=end"
    ///
    /// A place within a street is the street with a fraction, such as "AB.5". Then come the kind of the
    /// result if it has one, its values, and those for the second of two turns.
    std::string Find(std::string_view route, double from = 0.0, double to = 1.0);
    /// On the town's path as it is.
    std::string FindOnPath(bool withEvents = true);

private:
    std::string Describe(const CRecognitionResult& result) const;
    std::string DescribePlace(SPathPosition place) const;
    std::string DescribeStreet(uint32_t element) const;

    DrawnNetwork& town_;
    CDirectionsNetworkI& network_;
    CFactsAccessI facts_;
    CIdentifiersCache names_{};
    CIdentifiersCache origins_{};
    CRecognizerColl recognizers_;
};

}  // namespace bench
