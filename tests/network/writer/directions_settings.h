#pragma once

#include <string_view>

namespace writer {

/// Directions settings with the smallest style that tells of departures, turns and arrivals.
inline constexpr std::string_view kDirectionsSettings =
    R"x(<Directions><Settings><Style id="Default" default="yes">
 <Facts><Fact id="NameChanged"/></Facts>
 <Recognition>
  <Recognizer id="Stop" type="eRTStop"/>
  <Recognizer id="Turn" type="eRTSimple"><Rule>@NameChanged</Rule></Recognizer>
 </Recognition>
 <ConflictResolver><Conflict primary="Stop" secondary="Turn" action="eCATRestrict" priority="1"/></ConflictResolver>
 <Instructions>
  <Evaluator recognizerId="Stop" type="eETSingle">
   <Instruction type="eITDepart"><Rule>checkKey(keyStopInfo,Depart)</Rule><Resource stringId="sDepart"/></Instruction>
   <Instruction type="eITArrive"><Rule>checkKey(keyStopInfo,Arrive)</Rule><Resource stringId="sArrive"/></Instruction>
  </Evaluator>
  <Evaluator recognizerId="Turn" type="eETSingle">
   <Instruction type="eITTurn"><Resource stringId="sTurn"/></Instruction>
  </Evaluator>
 </Instructions>
 <Tokens><Token id="TurnWord" type="eTTSector" feedType="eTFTTurnAngle">
  <Sector spanType="eSSTRange" from="20" to="160"><Resource stringId="sRight"/></Sector>
  <Sector spanType="eSSTRange" from="200" to="340"><Resource stringId="sLeft"/></Sector>
  <Sector spanType="eSSTNone"><Resource stringId="sOn"/></Sector>
  <Sector spanType="eSSTOther"><Resource stringId="sOn"/></Sector>
 </Token></Tokens>
 <Formatting>
  <Units><Unit id="Mile" baseUnit="Mile" ratio="1"/><Unit id="Kilometer" baseUnit="Mile" ratio="1.60933"/></Units>
  <Groups><Group id="Summary"/><Group id="Maneuver"/></Groups>
 </Formatting>
 <Network><Attributes>
  <Attribute name="NAME"/><Attribute name="ALT_NAME"/><Attribute name="LENGTH"/><Attribute name="TIME"/>
  <Attribute name="SHAPE"/><Attribute name="TURNANGLE"/><Attribute name="ROADGROUP"/>
  <Attribute name="FROMVALENCY"/><Attribute name="TOVALENCY"/>
 </Attributes></Network>
</Style></Settings></Directions>
)x";

/// Its phrases.
inline constexpr std::string_view kDirectionsPhrases =
    R"x(<Directions><Language id="en-US" description="English"><Strings>
 <String id="sDepart">{Start} ({ on } NAME)</String>
 <String id="sArrive">{Arrive} ({ at } #StopName)</String>
 <String id="sTurn">#TurnWord ({ onto } NAME)</String>
 <String id="sRight">{Turn right}</String><String id="sLeft">{Turn left}</String><String id="sOn">{Continue}</String>
</Strings></Language></Directions>
)x";

}  // namespace writer
