// Undo for texts. A record keeps a whole text with the other frames of its chain, and exchanges it with the
// present one; so one record serves whatever happens to the text until the next.
#pragma once

#include "Core/API/Undo.h"

#include <functional>

// Before a change of an object's text. It goes into the open change, or is one of its own.
void KeepText(ObjectRef object);

// The same for operations that modules also use to build texts: only within a change, and not while a module
// says that it works for its own purposes.
void KeepTextOfChange(ObjectRef object);

// What follows the frame of a text is undone with the change that the frame comes of, also when a text is
// laid out only after that. When anything else has happened since, the work isn't recorded.
void FollowTextChange(const std::function<void()>& work);

// A text that the user has begun is no change yet: its making is recorded with the first thing done to it.
void NoteBegunText(ObjectRef object);
void DropBegunText(); // when nothing was done to it

// Operations that modules get too: Core/API/Undo.h tells what they do.
ListenerRef RecordTextStyleChange(const CharacterChange* change);

void BuildTextUndo(UndoProcs& procs);
