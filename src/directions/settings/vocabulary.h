/*
 * Fixes the numbers behind the settings' words and declares, for each enumeration, the GetWords
 * overload through which the templates of word_table.h reach its words. An enumerator without a
 * written number counts on from the one before it, so one inserted in the middle shifts those that
 * follow, up to the next written number. A few enumerators have no word, among them
 * SourceType::street and TokenFeed::position, and these must not be passed to GetWord.
 */
#pragma once

#include <cstdint>

#include "directions/settings/word_table.h"
#include "tables/road_class.h"

// What the words of the directions settings stand for. The numbers are seen by hosts and by the rules of the
// settings themselves.

/// What a phrase of an instruction or of a group of items is for.
enum class ResourceKey : uint32_t {
    drive = 0,
    length = 1,
    time = 2,
    eta = 3,
    cumulativeLength = 4,
    travelTime = 5,
    general = 6,
    stayTime = 7,
    fullTime = 8,
    waitTime = 9,
    violationTime = 10,
    // No key has the number 11. Without the written 12, branch would slip into that place.
    branch = 12,
    toward = 13,
    crossStreet = 14,
    exit = 15,
    street = 16,
    otherNames = 17,
    dayStart = 18,
    dayEnd = 19,
    restBreak = 20,
    afterBreak = 21,
    dayHeader = 22,
};

// Numbered from 0 by order alone, so general is 0 and door is 7. Moving a line changes the
// numbers.
enum class InstructionGroup : uint32_t {
    general,
    firstRoad,
    depart,
    arrive,
    header,
    footer,
    otherRoad,
    door
};

enum class InstructionType : uint32_t {
    turn = 0,
    uTurn = 1,
    ferry = 2,
    header = 3,
    footer = 4,
    depart = 5,
    arrive = 6,
    fork = 7,
    ramp = 8,
    event = 9,
    roundabout = 10,
    complex = 11,
    // 12 is skipped, so a loop over the numbers 0 to 14 meets one that is no enumerator.
    passage = 13,
    elevation = 14,
};

// Starts at 1, so a zeroed ManeuverType is not unknown but no enumerator at all.
enum class ManeuverType : uint32_t {
    unknown = 1,
    stop,
    straight,
    bearLeft,
    bearRight,
    turnLeft,
    turnRight,
    sharpLeft,
    sharpRight,
    uTurn,
    ferry,
    roundabout,
    highwayMerge,
    highwayExit,
    highwayChange,
    forkCenter,
    forkLeft,
    forkRight,
    depart,
    tripItem,
    // The number is written out because 21 is skipped. The rest count on from here, from rampLeft
    // at 23 to passage at 32.
    rampRight = 22,
    rampLeft,
    turnLeftRight,
    turnRightLeft,
    turnRightRight,
    turnLeftLeft,
    pedestrianRamp,
    elevator,
    escalator,
    stairs,
    passage,
};

/// What a driver or a pedestrian moves on, as the attribute SOURCE_TYPE tells it.
enum class SourceType : int32_t { unknown = -1, street, walkway, elevation, door };

enum class RecognizerType : uint32_t {
    simple,
    stop,
    sequence,
    fork,
    uTurn,
    event,
    restrictionViolation,
    complex,
    areaPassage,
    elevation,
    turningArc,
    depart,
    timeZone,
    maneuver,
    intersection,
};

// Counts from 1 to 11, so 0 is no parameter.
enum class RecognizerParam : uint32_t {
    factClassChange = 1,
    classValue,
    factConnectionRoad,
    factIntersection,
    distanceThreshold,
    departTowardThreshold,
    connectionThreshold,
    roundaboutThreshold,
    origin,
    buildingNameAttribute,
    closePointsThreshold,
};

enum class ConflictAction : uint32_t {
    restrictBeginning,
    restrict,
    extend,
    merge,
    restrictContinuation,
    absorb,
    replacePrimary,
    replaceSecondary,
    mergeBeginning,
    mergeEnding,
};

enum class EvaluatorType : uint32_t { single, multiple, stop };
enum class LandmarkRecognizerType : uint32_t { guidance, passage };

enum class TokenType : uint32_t { sector, select, system, position };

/// What a token chooses its text by.
enum class TokenFeed : uint32_t {
    // The zero of the type, and the one feed without a word.
    position = 0,
    azimuth = 1,
    turnAngle = 2,
    forkSide = 3,
    landmarkPosition = 4,
    roadClass = 5,
    doorTransition = 6,
    elevationCourse = 7,
};

enum class TokenParam : uint32_t {
    // The others count on from 101, up to systemKey at 110. This keeps them clear of the numbers
    // of RecognizerParam, 1 to 11.
    signIdAttribute = 101,
    indirectAttributes,
    maxDistance,
    dataSource,
    threshold,
    attributeName,
    origin,
    position,
    elementType,
    systemKey,
};
enum class TokenResourceKey : uint32_t {
    single = 0,  ///< of a word that has no others
    left,
    right,
    none,
    belowThreshold,
    standard,
    sideLeft,
    sideRight,
};

enum class SectorSpan : uint32_t { range, none, other };

enum class ForkSide : uint32_t { center, left, right };
// Counts from 1 to 6, with left before right in each pair, so 0 is no position.
enum class LandmarkPosition : uint32_t {
    sideLeft = 1,
    sideRight,
    farCornerLeft,
    farCornerRight,
    nearCornerLeft,
    nearCornerRight,
};
// Each value is a bit of its own, so several fit in one number: enter with pass gives 5. A scoped
// enumeration has no built-in `|`, so combining them takes casts.
enum class DoorTransition : uint32_t { enter = 1, exit = 2, pass = 4 };
enum class ElevationCourse : uint32_t { up = 1, down = 2 };

enum class DistanceUnit : uint32_t { mile, kilometer, meter, foot, yard, nauticalMile };
enum class TimeUnit : uint32_t { second, minute, hour, day, month, year };
enum class RangeParam : uint32_t { displayUnit, threshold, decimalPlaces };
enum class UnitForm : uint32_t { singular, plural, neutral };
enum class ItemGroup : uint32_t { summary, maneuver, stop };
// no is 0 and yes is 1, so a cast to bool keeps the meaning.
enum class YesNo : uint32_t { no, yes };

// The words for the values of each enumeration.
WordTable<ResourceKey> GetWords(ResourceKey);
// The templates of word_table.h find these overloads by the type of the argument when they are
// instantiated, though that header does not declare them. An overload must therefore stay in the
// namespace of its enumeration.
WordTable<InstructionGroup> GetWords(InstructionGroup);
WordTable<InstructionType> GetWords(InstructionType);
WordTable<ManeuverType> GetWords(ManeuverType);
WordTable<RoadClass> GetWords(RoadClass);
WordTable<SourceType> GetWords(SourceType);
WordTable<RecognizerType> GetWords(RecognizerType);
WordTable<RecognizerParam> GetWords(RecognizerParam);
WordTable<ConflictAction> GetWords(ConflictAction);
WordTable<EvaluatorType> GetWords(EvaluatorType);
WordTable<LandmarkRecognizerType> GetWords(LandmarkRecognizerType);
WordTable<TokenType> GetWords(TokenType);
WordTable<TokenFeed> GetWords(TokenFeed);
WordTable<TokenParam> GetWords(TokenParam);
WordTable<TokenResourceKey> GetWords(TokenResourceKey);
WordTable<SectorSpan> GetWords(SectorSpan);
WordTable<ForkSide> GetWords(ForkSide);
WordTable<LandmarkPosition> GetWords(LandmarkPosition);
WordTable<DoorTransition> GetWords(DoorTransition);
WordTable<ElevationCourse> GetWords(ElevationCourse);
WordTable<DistanceUnit> GetWords(DistanceUnit);
WordTable<TimeUnit> GetWords(TimeUnit);
WordTable<RangeParam> GetWords(RangeParam);
WordTable<UnitForm> GetWords(UnitForm);
WordTable<ItemGroup> GetWords(ItemGroup);
// A new enumeration needs an overload like these. Without one, ReadWord, ListWords and GetWord do
// not compile for it.
WordTable<YesNo> GetWords(YesNo);
