// What the module's tools have in common.
#pragma once

#include "Core/API/ZVTOOL.h"

// InputGlobals.dragConstraint.
constexpr int32_t kToSquare = 2, kToDirection = 3;

// Help, name, cursor. Answers 0 for other events.
uint8_t HandleCommonToolEvent(uint32_t message, void* params, const char* name, const char* help);

// Tells the host, and the user, whether the tool can be chosen.
void AnswerToolSelection(ToolSelection& selection, bool isAccepted);

// Edits the object under the pointer, if there is one.
void EditObjectAt(ZVFixedPoint point);
