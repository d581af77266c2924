#include "directions/settings/vocabulary.h"

#include <algorithm>

#include "directions/settings/word_table.h"

bool ReadWord(std::u16string_view word, ResourceKey& value) {
    using enum ResourceKey;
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
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, InstructionGroup& value) {
    using enum InstructionGroup;
    static constexpr Word<InstructionGroup> kWords[] = {
        {u"General", general}, {u"FirstRoad", firstRoad}, {u"Depart", depart},       {u"Arrive", arrive},
        {u"Header", header},   {u"Footer", footer},       {u"OtherRoad", otherRoad}, {u"Door", door},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, InstructionType& value) {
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
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, ManeuverType& value) {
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
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, RoadClass& value) {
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
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, SourceType& value) {
    static constexpr Word<SourceType> kWords[] = {
        {u"eSTWalkways", SourceType::walkway},
        {u"eSTElevations", SourceType::elevation},
        {u"eSTDoors", SourceType::door},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, RecognizerType& value) {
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
    return FindWord(kWords, word, value);
}

namespace {

constexpr Word<RecognizerParam> kRecognizerParams[] = {
    {u"FactClassChange", RecognizerParam::factClassChange},
    {u"ClassValue", RecognizerParam::classValue},
    {u"FactConnectionRoad", RecognizerParam::factConnectionRoad},
    {u"FactIntersection", RecognizerParam::factIntersection},
    {u"DistanceThreshold", RecognizerParam::distanceThreshold},
    {u"DepartTowardThreshold", RecognizerParam::departTowardThreshold},
    {u"ConnectionThreshold", RecognizerParam::connectionThreshold},
    {u"RoundaboutThreshold", RecognizerParam::roundaboutThreshold},
    {u"Origin", RecognizerParam::origin},
    {u"BuildingNameAttribute", RecognizerParam::buildingNameAttribute},
    {u"ClosePointsThreshold", RecognizerParam::closePointsThreshold},
};

}  // namespace

bool ReadWord(std::u16string_view word, RecognizerParam& value) {
    return FindWord(kRecognizerParams, word, value);
}

std::u16string_view GetWord(RecognizerParam value) {
    return std::ranges::find(kRecognizerParams, value, &Word<RecognizerParam>::value)->name;
}

bool ReadWord(std::u16string_view word, ConflictAction& value) {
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
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, EvaluatorType& value) {
    static constexpr Word<EvaluatorType> kWords[] = {
        {u"eETSingle", EvaluatorType::single},
        {u"eETMultiple", EvaluatorType::multiple},
        {u"eETStop", EvaluatorType::stop},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, LandmarkRecognizerType& value) {
    static constexpr Word<LandmarkRecognizerType> kWords[] = {
        {u"eLRTGuidance", LandmarkRecognizerType::guidance},
        {u"eLRTPassage", LandmarkRecognizerType::passage},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, TokenType& value) {
    static constexpr Word<TokenType> kWords[] = {
        {u"eTTSystem", TokenType::system},
        {u"eTTSector", TokenType::sector},
        {u"eTTSelect", TokenType::select},
        {u"eTTPosition", TokenType::position},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, TokenFeed& value) {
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
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, TokenParam& value) {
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
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, TokenResourceKey& value) {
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
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, SectorSpan& value) {
    static constexpr Word<SectorSpan> kWords[] = {
        {u"eSSTRange", SectorSpan::range},
        {u"eSSTNone", SectorSpan::none},
        {u"eSSTOther", SectorSpan::other},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, ForkSide& value) {
    static constexpr Word<ForkSide> kWords[] = {
        {u"eCVTForkSideCenter", ForkSide::center},
        {u"eCVTForkSideLeft", ForkSide::left},
        {u"eCVTForkSideRight", ForkSide::right},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, LandmarkPosition& value) {
    using enum LandmarkPosition;
    static constexpr Word<LandmarkPosition> kWords[] = {
        {u"eCVTLandmarkSideLeft", sideLeft},
        {u"eCVTLandmarkSideRight", sideRight},
        {u"eCVTLandmarkFarCornerLeft", farCornerLeft},
        {u"eCVTLandmarkFarCornerRight", farCornerRight},
        {u"eCVTLandmarkNearCornerLeft", nearCornerLeft},
        {u"eCVTLandmarkNearCornerRight", nearCornerRight},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, DoorTransition& value) {
    static constexpr Word<DoorTransition> kWords[] = {
        {u"eDTTEnter", DoorTransition::enter},
        {u"eDTTExit", DoorTransition::exit},
        {u"eDTTPass", DoorTransition::pass},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, ElevationCourse& value) {
    static constexpr Word<ElevationCourse> kWords[] = {
        {u"eECUp", ElevationCourse::up},
        {u"eECDown", ElevationCourse::down},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, DistanceUnit& value) {
    using enum DistanceUnit;
    static constexpr Word<DistanceUnit> kWords[] = {
        {u"Mile", mile}, {u"Kilometer", kilometer}, {u"Meter", meter}, {u"NauticalMile", nauticalMile},
        {u"Yard", yard}, {u"Foot", foot},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, TimeUnit& value) {
    using enum TimeUnit;
    static constexpr Word<TimeUnit> kWords[] = {
        {u"Second", second}, {u"Minute", minute}, {u"Hour", hour},
        {u"Day", day},       {u"Month", month},   {u"Year", year},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, RangeParam& value) {
    static constexpr Word<RangeParam> kWords[] = {
        {u"DisplayUnit", RangeParam::displayUnit},
        {u"Threshold", RangeParam::threshold},
        {u"DecimalPlaces", RangeParam::decimalPlaces},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, UnitForm& value) {
    static constexpr Word<UnitForm> kWords[] = {
        {u"Singular", UnitForm::singular},
        {u"Plural", UnitForm::plural},
        {u"Neutral", UnitForm::neutral},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, ItemGroup& value) {
    static constexpr Word<ItemGroup> kWords[] = {
        {u"Maneuver", ItemGroup::maneuver},
        {u"Stop", ItemGroup::stop},
        {u"Summary", ItemGroup::summary},
    };
    return FindWord(kWords, word, value);
}

bool ReadWord(std::u16string_view word, YesNo& value) {
    static constexpr Word<YesNo> kWords[] = {{u"yes", YesNo::yes}, {u"no", YesNo::no}};
    return FindWord(kWords, word, value);
}
