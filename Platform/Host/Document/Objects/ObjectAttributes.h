// What objects do with attributes.
#pragma once

#include "Core/API/HostProcs.h"

// As the user gives a fill or a pen: to all members of a group or the selection. Of a text, the letters get a
// module's fill and the frame a plain colour.
void GivePaint(ObjectRef object, AttributeRef paint, bool forPen);

// The user applies a paint. Who edits something may take it for that; otherwise it is for the selection, as a
// part of the open change.
bool IsTakenByEditor(EditorFillParams paint);
Status PaintSelection(const EditorFillParams& paint);

// What IsPenColorTarget answers.
void SetPenColorTarget(bool isPen);

// When a document is closed and its objects are gone.
void FreeStylesOf(struct Document& document);
