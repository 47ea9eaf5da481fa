// Flow chains: path texts through which one text runs. The last member is an overflow object.
#pragma once

#include "TOOLPROJ/pathtext/Objects/Undo.h"

namespace pathtext {

LinkRef FindChainLink(ObjectRef object);
void NewChainLink(const Members& members); // without undo

// The members that a link's record names, unchecked.
Members FlowChainRecordOf(LinkRef link);

// The path texts of an object's chain, none when it has no chain; or else the object alone.
Members FlowChainOf(ObjectRef object);
Members MembersWith(ObjectRef object);

// Puts chains in place of others, and sets the flags of their members. Lists of less than two are no chains.
void Rechain(std::vector<Members> before, std::vector<Members> after);

bool IsOverflowObject(ObjectRef object);

// -1 for none.
ObjectRef PreviousChainObject(ObjectRef object);
ObjectRef NextChainObject(ObjectRef object);
ObjectRef NextMemberWithText(ObjectRef object);
ObjectRef NewOverflowObject(ObjectRef source);

// The characters of the members before an object.
int32_t ChainOffsetOf(ObjectRef object);

// The pieces of the members that lie between two positions, counted from an object's first character.
struct ChainRange {
    ObjectRef object;
    int32_t first, end;
};
std::vector<ChainRange> RangesOfChain(ObjectRef object, int32_t first, int32_t end);

// Moves the characters from an index on to the front of another text.
bool MoveTailToNext(int32_t start, ObjectRef object, ObjectRef next);

// The same into the next member; a chain is begun if need be.
bool OverflowAt(int32_t index, ObjectRef object);

// Takes back characters whose centres lie within the room that is left. False when none came.
bool PullFromNextInChain(ObjectRef object, double room);

// Drops members that don't belong, and sees to it that the chain ends in an overflow object.
void RepairChain(ObjectRef object);

// Lets the text of a's chain go on in b, or in the chain that b begins.
bool JoinFlowChain(ObjectRef a, ObjectRef b);

// The suite.
void AddCurveFlowSuite();
void ClearCurveFlowSuite();
void RestoreCurveFlowSuite();

// Waits for a click on the object into which the text is to flow on.
void StartFlowTracker(ObjectRef source);

// Starts that when the point of the page lies on the object's overflow mark.
bool ClickOnOverflowMark(ObjectRef object, ZVFixedPoint point);

} // namespace pathtext
