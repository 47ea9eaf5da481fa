// The text that is edited in the current view.
#pragma once

#include "Platform/Host/Text/Records.h"

// Makes a text object the edited one; one that was edited goes back into its object first. False when the
// object is no text or there is no memory.
bool EditText(ObjectRef object);

// Ends the editing; the text goes back into its object when `keeps`.
Status EndEditing(bool keeps);

// The record that a module means: null stands for the edited text.
TextRecord* GivenOrEdited(TextRecord* text);

void BuildEditing(TextProcs& procs);
void BuildTextChanges(TextProcs& procs);
void BuildTextPositions(TextProcs& procs);
void BuildTextObjects(TextProcs& procs);
void BuildTextBrackets(TextProcs& procs);
void BuildTextTool(TextProcs& procs);
void BuildStyleBrackets(TypeStyleProcs& procs);
void BuildTextFlow(TextProcs& procs);
void BuildTextDisplay(TextProcs& procs);
void BuildTextStyles(TypeStyleProcs& procs);
void BuildNamedStyles(TypeStyleProcs& procs);
