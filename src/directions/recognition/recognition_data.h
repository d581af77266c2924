#pragma once

#include <cstdint>
#include <optional>
#include <type_traits>
#include <vector>

/// What a recognizer finds out about a situation. MergeRecognitionData says what remains of it where conflict
/// rules make one result of two.
enum class DataKey : uint32_t {
    forkSide = 2,         ///< a ForkSide
    maneuverEnd = 4,      ///< the junction where a maneuver ends
    stopInfo = 5,         ///< a sum of StopInfo
    relatedElement = 6,   ///< an element or a junction, as each recognizer says
    sequenceEnd = 7,      ///< where a sequence ends, such as a roundabout
    restrictedBy = 8,     ///< the element with which a result begins that cut this one short
    restriction = 11,     ///< the attribute of a restriction that the route violates
    recognizerKind = 13,  ///< a RecognizerKind
    doorAction = 14,      ///< a sum of DoorTransition
    firstDoorAction = 15,
    angle = 16,        ///< in degrees
    roadClass = 17,    ///< of an elevation
    secondStart = 18,  ///< the element where a merged result began
    isTurningArc = 19,
    department = 20,
    destination = 21,  ///< the element to which the situation leads
    isElevation = 22,
    doorJunction = 23,  ///< an element of the network
    startBearing = 24,  ///< of the route, in degrees clockwise from north
    departKind = 25,    ///< a DepartKind
    landmarkPosition = 26,
    landmarkName = 27,   ///< a number in the list of landmark names
    landmarkTable = 28,  ///< the number of its source
    landmarkFeature = 29,
    landmarkElement = 30,
    landmarkIndex = 31,  ///< among the landmarks that an element passes
    elevationCourse = 32,
    closeDistance = 33,  ///< in miles, within which angles are measured
    isLastRoad = 34,
    timeZoneShift = 35,  ///< in days
    isAtLegEnd = 36,
    sharpestTurn = 37,   ///< the junction of it, inside an intersection
    angleJunction = 38,  ///< where the route turns by `angle`
};

enum class StopInfo : uint32_t {
    depart = 1,
    arrive = 2,
    header = 8,
    footer = 16,
    routeStart = depart | header,
    routeEnd = arrive | footer,
};
enum class DepartKind : uint32_t { start = 1, continuation = 2 };
enum class RecognizerKind : uint32_t { simple = 1, sequence, uTurn, complex, turningArc, fork };

/// Values by their keys, in groups: a result's own ones are in kOwnGroup, those of results that were merged
/// into it in others.
class CRecognitionData {
public:
    static constexpr uint32_t kOwnGroup = 0xFFFFFFFF;

    bool IsEmpty() const { return entries_.empty(); }
    std::optional<double> GetDouble(DataKey key, uint32_t group = kOwnGroup) const;
    std::optional<uint32_t> GetUInt32(DataKey key, uint32_t group = kOwnGroup) const;
    void Set(DataKey key, double value, uint32_t group = kOwnGroup);
    template <class Word>
    requires std::is_enum_v<Word>
    void Set(DataKey key, Word value) { Set(key, static_cast<double>(value)); }

    void SetAngle(double degrees, uint32_t junction) {
        Set(DataKey::angle, degrees);
        Set(DataKey::angleJunction, junction);
    }
    /// None where it was measured at another junction.
    std::optional<double> GetAngleAt(uint32_t junction) const {
        return GetUInt32(DataKey::angleJunction) == junction ? GetDouble(DataKey::angle) : std::nullopt;
    }

    friend bool operator==(const CRecognitionData&, const CRecognitionData&) = default;

private:
    friend CRecognitionData MergeRecognitionData(CRecognitionData first, const CRecognitionData& second,
                                                 uint32_t group);
    struct Entry {
        uint32_t group;
        DataKey key;
        double value;

        friend bool operator==(const Entry&, const Entry&) = default;
    };

    std::vector<Entry> entries_;  ///< a handful, by group and key
};

/// The values of two results that become one, mostly those of the first. Values of the second result that the
/// first has, too, can be kept in `group`. All other groups stay; where both results have a value there, the
/// first one's counts.
CRecognitionData MergeRecognitionData(CRecognitionData first, const CRecognitionData& second,
                                      uint32_t group = CRecognitionData::kOwnGroup);
