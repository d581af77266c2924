/*
 * Pairs the words of the directions settings with enumerators, one table for each enumeration. The
 * argument of an overload is never read: its type alone picks the table, so ReadWord and ListWords
 * can pass `Value()` even where 0 is no enumerator. ReadWord walks a table from the top until a
 * word matches, GetWord goes the other way from value to word, and ListWords joins the words in
 * table order. The tables are constant and share no state, so the calls need no particular order.
 */
#include "directions/settings/vocabulary.h"

// Some words differ from their enumerators: CumulLength stands for cumulativeLength and AltNames
// for otherNames. Looking up "OtherNames" therefore finds nothing.
WordTable<ResourceKey> GetWords(ResourceKey) {
    using enum ResourceKey;
    // The array must be static. The returned span only points at it, and would dangle after the
    // return if the array lived on the stack.
    static constexpr Word<ResourceKey> kWords[] = {
        {u"Drive", drive},
        {u"Length", length},
        {u"Time", time},
        {u"ETA", eta},
        {u"CumulLength", cumulativeLength},
        {u"TravelTime", travelTime},
        {u"General", general},
        {u"StayTime", stayTime},
        {u"FullTime", fullTime},
        {u"WaitTime", waitTime},
        {u"ViolationTime", violationTime},
        {u"Branch", branch},
        {u"Toward", toward},
        {u"CrossStreet", crossStreet},
        {u"Exit", exit},
        {u"Street", street},
        {u"AltNames", otherNames},
        {u"DayHeader", dayHeader},
        {u"DayStart", dayStart},
        {u"DayEnd", dayEnd},
        {u"RestBreak", restBreak},
        {u"AfterBreak", afterBreak},
    };
    return kWords;
}

// General is a word of two tables: it gives 0 here but 6 as a ResourceKey. The type of the
// variable passed to ReadWord decides which is meant.
WordTable<InstructionGroup> GetWords(InstructionGroup) {
    using enum InstructionGroup;
    static constexpr Word<InstructionGroup> kWords[] = {
        {u"General", general}, {u"FirstRoad", firstRoad}, {u"Depart", depart},       {u"Arrive", arrive},
        {u"Header", header},   {u"Footer", footer},       {u"OtherRoad", otherRoad}, {u"Door", door},
    };
    return kWords;
}

// Rows pair by name and not by place: eITElevation comes before eITPassage, though their numbers
// are 14 and 13. The prefix is part of the word, so "Turn" alone is not found.
WordTable<InstructionType> GetWords(InstructionType) {
    using enum InstructionType;
    static constexpr Word<InstructionType> kWords[] = {
        {u"eITTurn", turn},
        {u"eITUTurn", uTurn},
        {u"eITFerry", ferry},
        {u"eITHeader", header},
        {u"eITFooter", footer},
        {u"eITDepart", depart},
        {u"eITArrive", arrive},
        {u"eITFork", fork},
        {u"eITRamp", ramp},
        {u"eITEvent", event},
        {u"eITRoundabout", roundabout},
        {u"eITComplex", complex},
        {u"eITElevation", elevation},
        {u"eITPassage", passage},
    };
    return kWords;
}

// A row's place must not be taken for its value. Row 0 holds unknown, which is 1, and stairs (31),
// escalator (30) and elevator (29) stand in falling order.
WordTable<ManeuverType> GetWords(ManeuverType) {
    using enum ManeuverType;
    static constexpr Word<ManeuverType> kWords[] = {
        {u"keluDMTUnknown", unknown},
        {u"keluDMTStop", stop},
        {u"keluDMTStraight", straight},
        {u"keluDMTBearLeft", bearLeft},
        {u"keluDMTBearRight", bearRight},
        {u"keluDMTTurnLeft", turnLeft},
        {u"keluDMTTurnRight", turnRight},
        {u"keluDMTSharpLeft", sharpLeft},
        {u"keluDMTSharpRight", sharpRight},
        {u"keluDMTUTurn", uTurn},
        {u"keluDMTFerry", ferry},
        {u"keluDMTRoundabout", roundabout},
        {u"keluDMTHighwayMerge", highwayMerge},
        {u"keluDMTHighwayExit", highwayExit},
        {u"keluDMTHighwayChange", highwayChange},
        {u"keluDMTForkCenter", forkCenter},
        {u"keluDMTForkLeft", forkLeft},
        {u"keluDMTForkRight", forkRight},
        {u"keluDMTDepart", depart},
        {u"keluDMTTripItem", tripItem},
        {u"keluDMTRampRight", rampRight},
        {u"keluDMTRampLeft", rampLeft},
        {u"keluDMTTurnLeftRight", turnLeftRight},
        {u"keluDMTTurnRightLeft", turnRightLeft},
        {u"keluDMTTurnRightRight", turnRightRight},
        {u"keluDMTTurnLeftLeft", turnLeftLeft},
        {u"keluDMTPedestrianRamp", pedestrianRamp},
        {u"keluDMTStairs", stairs},
        {u"keluDMTEscalator", escalator},
        {u"keluDMTElevator", elevator},
        {u"keluDMTPassage", passage},
    };
    return kWords;
}

// The enumeration comes from tables/road_class.h. A class added there has no word until it gets a
// row here, and GetWord needs that row.
WordTable<RoadClass> GetWords(RoadClass) {
    using enum RoadClass;
    static constexpr Word<RoadClass> kWords[] = {
        {u"keluRCUnknown", unknown},
        {u"keluRCRamp", ramp},
        {u"keluRCFerry", ferry},
        {u"keluRCHighway", highway},
        {u"keluRCStreet", street},
        {u"keluRCRoundabout", roundabout},
        {u"keluRCMajorRoad", majorRoad},
        {u"keluRCWalkway", walkway},
        {u"keluRCTurningArc", turningArc},
        {u"keluRCStairs", stairs},
        {u"keluRCEscalator", escalator},
        {u"keluRCElevator", elevator},
        {u"keluRCPedestrianRamp", pedestrianRamp},
    };
    return kWords;
}

// street and unknown have no row, so ReadWord never yields them. GetWord must not be asked for
// them either, since it takes for granted that its search finds a row.
WordTable<SourceType> GetWords(SourceType) {
    static constexpr Word<SourceType> kWords[] = {
        {u"eSTWalkways", SourceType::walkway},
        {u"eSTElevations", SourceType::elevation},
        {u"eSTDoors", SourceType::door},
    };
    return kWords;
}

// The rows follow the numbers, from eRTSimple at 0 to eRTIntersection at 14. The prefix keeps
// apart words that end alike: eRTFork gives 3 here, while eITFork gives 7 as an InstructionType.
WordTable<RecognizerType> GetWords(RecognizerType) {
    using enum RecognizerType;
    static constexpr Word<RecognizerType> kWords[] = {
        {u"eRTSimple", simple},
        {u"eRTStop", stop},
        {u"eRTSequence", sequence},
        {u"eRTFork", fork},
        {u"eRTUTurn", uTurn},
        {u"eRTEvent", event},
        {u"eRTRestrictionViolation", restrictionViolation},
        {u"eRTComplex", complex},
        {u"eRTAreaPassage", areaPassage},
        {u"eRTElevation", elevation},
        {u"eRTTurningArc", turningArc},
        {u"eRTDepart", depart},
        {u"eRTTimeZone", timeZone},
        {u"eRTManeuver", maneuver},
        {u"eRTIntersection", intersection},
    };
    return kWords;
}

// These words have no prefix, so one may stand in another table too: Origin gives 9 here and 107
// as a TokenParam. A caller has to know which kind of parameter it reads before it chooses the
// type.
WordTable<RecognizerParam> GetWords(RecognizerParam) {
    using enum RecognizerParam;
    static constexpr Word<RecognizerParam> kWords[] = {
        {u"FactClassChange", factClassChange},
        {u"ClassValue", classValue},
        {u"FactConnectionRoad", factConnectionRoad},
        {u"FactIntersection", factIntersection},
        {u"DistanceThreshold", distanceThreshold},
        {u"DepartTowardThreshold", departTowardThreshold},
        {u"ConnectionThreshold", connectionThreshold},
        {u"RoundaboutThreshold", roundaboutThreshold},
        {u"Origin", origin},
        {u"BuildingNameAttribute", buildingNameAttribute},
        {u"ClosePointsThreshold", closePointsThreshold},
    };
    return kWords;
}

// Words must be compared whole here. eCATMerge is also the beginning of eCATMergeBeginning and
// eCATMergeEnding, and its row comes first, so a match on the beginning alone would read both of
// them as merge.
WordTable<ConflictAction> GetWords(ConflictAction) {
    using enum ConflictAction;
    static constexpr Word<ConflictAction> kWords[] = {
        {u"eCATRestrictBeginning", restrictBeginning},
        {u"eCATRestrict", restrict},
        {u"eCATExtend", extend},
        {u"eCATMerge", merge},
        {u"eCATRestrictContinuation", restrictContinuation},
        {u"eCATAbsorb", absorb},
        {u"eCATReplacePrimary", replacePrimary},
        {u"eCATReplaceSecondary", replaceSecondary},
        {u"eCATMergeBeginning", mergeBeginning},
        {u"eCATMergeEnding", mergeEnding},
    };
    return kWords;
}

// An unknown word does not fall back to eETSingle, though single is 0. Whatever the caller's
// variable held before stays in force.
WordTable<EvaluatorType> GetWords(EvaluatorType) {
    static constexpr Word<EvaluatorType> kWords[] = {
        {u"eETSingle", EvaluatorType::single},
        {u"eETMultiple", EvaluatorType::multiple},
        {u"eETStop", EvaluatorType::stop},
    };
    return kWords;
}

// The ending Passage occurs with other prefixes as well: eLRTPassage gives 1, eITPassage 13 and
// keluDMTPassage 32.
WordTable<LandmarkRecognizerType> GetWords(LandmarkRecognizerType) {
    static constexpr Word<LandmarkRecognizerType> kWords[] = {
        {u"eLRTGuidance", LandmarkRecognizerType::guidance},
        {u"eLRTPassage", LandmarkRecognizerType::passage},
    };
    return kWords;
}

// The rows do not follow the numbers: eTTSystem comes first but is 2, while eTTSector is 0. Since
// no word and no value occurs twice, reordering the rows would change only the text made by
// ListWords.
WordTable<TokenType> GetWords(TokenType) {
    static constexpr Word<TokenType> kWords[] = {
        {u"eTTSystem", TokenType::system},
        {u"eTTSector", TokenType::sector},
        {u"eTTSelect", TokenType::select},
        {u"eTTPosition", TokenType::position},
    };
    return kWords;
}

// position, the zero of the type, has no row, so it cannot come from ReadWord and must not go to
// GetWord. The word for roadClass is eTFTClassValue, not one formed from the enumerator.
WordTable<TokenFeed> GetWords(TokenFeed) {
    using enum TokenFeed;
    static constexpr Word<TokenFeed> kWords[] = {
        {u"eTFTAzimuth", azimuth},
        {u"eTFTTurnAngle", turnAngle},
        {u"eTFTForkSide", forkSide},
        {u"eTFTLandmarkPosition", landmarkPosition},
        {u"eTFTClassValue", roadClass},
        {u"eTFTDoorTransition", doorTransition},
        {u"eTFTElevationCourse", elevationCourse},
    };
    return kWords;
}

// Threshold gives 105 here but 1 as a RangeParam, so the two types must not be swapped when a
// parameter is read.
WordTable<TokenParam> GetWords(TokenParam) {
    using enum TokenParam;
    static constexpr Word<TokenParam> kWords[] = {
        {u"SignIDAttribute", signIdAttribute},
        {u"IndirectAttributes", indirectAttributes},
        {u"MaxDistance", maxDistance},
        {u"DataSource", dataSource},
        {u"Threshold", threshold},
        {u"AttributeName", attributeName},
        {u"Origin", origin},
        {u"Position", position},
        {u"ElementType", elementType},
        {u"SystemKey", systemKey},
    };
    return kWords;
}

// left, right and none are written as the letters L, R and N. A small "l" is accepted too, but
// "Left" is unknown. single has no row, so GetWord must not be given it.
WordTable<TokenResourceKey> GetWords(TokenResourceKey) {
    using enum TokenResourceKey;
    static constexpr Word<TokenResourceKey> kWords[] = {
        {u"L", left},
        {u"R", right},
        {u"N", none},
        {u"BelowThreshold", belowThreshold},
        {u"Standard", standard},
        {u"SideLeft", sideLeft},
        {u"SideRight", sideRight},
    };
    return kWords;
}

// none is a value of its own, 1. The zero of the type is range, so a zeroed SectorSpan does not
// mean none.
WordTable<SectorSpan> GetWords(SectorSpan) {
    static constexpr Word<SectorSpan> kWords[] = {
        {u"eSSTRange", SectorSpan::range},
        {u"eSSTNone", SectorSpan::none},
        {u"eSSTOther", SectorSpan::other},
    };
    return kWords;
}

// These numbers do not match those of TokenResourceKey throughout. left and right are 1 and 2 in
// both, but a cast would turn center, 0, into single.
WordTable<ForkSide> GetWords(ForkSide) {
    static constexpr Word<ForkSide> kWords[] = {
        {u"eCVTForkSideCenter", ForkSide::center},
        {u"eCVTForkSideLeft", ForkSide::left},
        {u"eCVTForkSideRight", ForkSide::right},
    };
    return kWords;
}

// `Value()` is 0 for this type, which is no position. That does no harm when it only picks the
// table, but GetWord has no row to find for a zeroed position.
WordTable<LandmarkPosition> GetWords(LandmarkPosition) {
    using enum LandmarkPosition;
    static constexpr Word<LandmarkPosition> kWords[] = {
        {u"eCVTLandmarkSideLeft", sideLeft},
        {u"eCVTLandmarkSideRight", sideRight},
        {u"eCVTLandmarkFarCornerLeft", farCornerLeft},
        {u"eCVTLandmarkFarCornerRight", farCornerRight},
        {u"eCVTLandmarkNearCornerLeft", nearCornerLeft},
        {u"eCVTLandmarkNearCornerRight", nearCornerRight},
    };
    return kWords;
}

// The rows hold the single values 1, 2 and 4. A combination such as 3, enter with exit, has no row
// and must be split before GetWord is asked for words.
WordTable<DoorTransition> GetWords(DoorTransition) {
    static constexpr Word<DoorTransition> kWords[] = {
        {u"eDTTEnter", DoorTransition::enter},
        {u"eDTTExit", DoorTransition::exit},
        {u"eDTTPass", DoorTransition::pass},
    };
    return kWords;
}

// up is 1 and down is 2. A zeroed course is neither and has no word.
WordTable<ElevationCourse> GetWords(ElevationCourse) {
    static constexpr Word<ElevationCourse> kWords[] = {
        {u"eECUp", ElevationCourse::up},
        {u"eECDown", ElevationCourse::down},
    };
    return kWords;
}

// Going by row instead of by value would mix up units: counted from 0, NauticalMile is in row 3
// but has the number 5, and Foot is in row 5 but has the number 3.
WordTable<DistanceUnit> GetWords(DistanceUnit) {
    using enum DistanceUnit;
    static constexpr Word<DistanceUnit> kWords[] = {
        {u"Mile", mile}, {u"Kilometer", kilometer}, {u"Meter", meter}, {u"NauticalMile", nauticalMile},
        {u"Yard", yard}, {u"Foot", foot},
    };
    return kWords;
}

// The words are singular only: "hour" is read as 2, while "Hours" is unknown.
WordTable<TimeUnit> GetWords(TimeUnit) {
    using enum TimeUnit;
    static constexpr Word<TimeUnit> kWords[] = {
        {u"Second", second}, {u"Minute", minute}, {u"Hour", hour},
        {u"Day", day},       {u"Month", month},   {u"Year", year},
    };
    return kWords;
}

// The word names the parameter only. Its value is not read or checked here.
WordTable<RangeParam> GetWords(RangeParam) {
    static constexpr Word<RangeParam> kWords[] = {
        {u"DisplayUnit", RangeParam::displayUnit},
        {u"Threshold", RangeParam::threshold},
        {u"DecimalPlaces", RangeParam::decimalPlaces},
    };
    return kWords;
}

// Singular is 0, so a zeroed form means singular and not neutral, which is 2.
WordTable<UnitForm> GetWords(UnitForm) {
    static constexpr Word<UnitForm> kWords[] = {
        {u"Singular", UnitForm::singular},
        {u"Plural", UnitForm::plural},
        {u"Neutral", UnitForm::neutral},
    };
    return kWords;
}

// Summary stands last but is 0, so a zeroed group means summary, not the maneuver of the first
// row.
WordTable<ItemGroup> GetWords(ItemGroup) {
    static constexpr Word<ItemGroup> kWords[] = {
        {u"Maneuver", ItemGroup::maneuver},
        {u"Stop", ItemGroup::stop},
        {u"Summary", ItemGroup::summary},
    };
    return kWords;
}

// Other spellings, such as "true" or "1", are unknown. Only the result of ReadWord tells an
// unknown word from a plain "no" if the variable started as no.
WordTable<YesNo> GetWords(YesNo) {
    static constexpr Word<YesNo> kWords[] = {{u"yes", YesNo::yes}, {u"no", YesNo::no}};
    return kWords;
}
