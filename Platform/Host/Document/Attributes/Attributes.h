// Attributes as the host keeps them. The host's own code reads them through this; it makes them with
// host->...
#pragma once

#include "Core/API/HostProcs.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

struct Attribute {
    uint32_t kind = 0; // as in Fills.h
    std::vector<uint8_t> data;
    std::string name;
    // Of line styles only.
    std::optional<DashRecord> dash;
    std::vector<uint8_t> startArrow, endArrow;
    // Of object styles only.
    std::unique_ptr<ObjectStyleRecord> style;
    int32_t uses = 0;
};

// Null for none and for one that is gone.
Attribute* FindAttribute(AttributeRef reference);

// Gives it a reference and one use. Plain ones that are alike become one.
AttributeRef AddAttribute(Attribute attribute);

// When a document is closed and its objects are gone.
void FreeStylesOf(struct Document& document);

// What makes a line style, without its uses.
Attribute CopyLineStyle(const Attribute& style);

// As the user gives a fill or a pen: to all members of a group or the selection. Of a text, the letters get a
// module's fill and the frame a plain colour.
void GivePaint(ObjectRef object, AttributeRef paint, bool forPen);

// The user applies a paint. Who edits something may take it for that; otherwise it is for the selection, as a
// part of the open change.
bool IsTakenByEditor(EditorFillParams paint);
Status PaintSelection(const EditorFillParams& paint);

// What IsPenColorTarget answers.
void SetPenColorTarget(bool isPen);

// The parts that BuildAttributes puts together.
void BuildColors(ColorProcs& procs);
void BuildFills(AttributeProcs& procs);
void BuildLineStyles(AttributeProcs& procs);
void BuildObjectAttributes(AttributeProcs& procs);
void BuildCurrentPaint(AttributeProcs& procs);
void BuildObjectStyles(AttributeProcs& procs);
void BuildPopups(AttributeProcs& procs);
