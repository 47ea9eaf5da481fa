// What objects do with attributes.
#pragma once

#include "Core/API/Attributes.h"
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

// Operations that modules get too: Core/API/Attributes.h tells what they do.
bool SetObjectLineStyle(ObjectRef object, uint32_t kind, const void* data, int32_t size);
bool SetObjectLineStylePart(ObjectRef object, int16_t part, const LineStyleDescription* from);
void GetObjectPenSize(ObjectRef object, Fixed* width, Fixed* height);
void CopyObjectAttributes(ObjectRef source, ObjectRef target);
Status GetObjectTransparency(ObjectRef object, ObjectTransparency* transparency);
AttributeRef GetObjectFill(ObjectRef object);
AttributeRef GetObjectPen(ObjectRef object);
AttributeRef GetObjectLineStyle(ObjectRef object);
bool AssignObjectFill(ObjectRef object, AttributeRef fill);
bool AssignObjectPen(ObjectRef object, AttributeRef pen);
bool AssignObjectLineStyle(ObjectRef object, AttributeRef lineStyle);
bool SetObjectFill(ObjectRef object, uint32_t kind, const void* data, int32_t size, const char* name);
bool SetObjectPen(ObjectRef object, uint32_t kind, const void* data, int32_t size, const char* name);
const LineEndRecord* GetStartArrowhead(ObjectRef object);
const LineEndRecord* GetEndArrowhead(ObjectRef object);
bool GetFillBoxGeometry(ObjectRef object, BoxGeometry* geometry);
bool GetPenBoxGeometry(ObjectRef object, BoxGeometry* geometry);
void SetFillBoxGeometry(ObjectRef object, const BoxGeometry* geometry);
void SetPenBoxGeometry(ObjectRef object, const BoxGeometry* geometry);
