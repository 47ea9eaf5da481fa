// Texts round objects, inside shapes, and with slanted margins.
#pragma once

#include "TOOLPROJ/textkit/Chains/Frames.h"

namespace textkit {

// The first object is the text. Inside a shape it may be alone: then the shape is its frame's own.
void PerformWrap(int16_t mode, bool recordsUndo, const std::vector<ObjectRef>& objects);

// Of a text, or with -1 of the selected text and shape.
void WrapInside(bool recordsUndo, ObjectRef text);

void RemoveTextWrap(ObjectRef text, bool recordsUndo);
void RemoveWrapShape(ObjectRef object, TextRecord& text);
void FinishWrapCommand();

// kMsgWrapObject and kMsgRewrapObjects
void WrapObject(const WrapObjectParams& params);
void RewrapObjects(const RewrapObjectsParams& params);

void RewrapFromLink(LinkRef link);
void ScheduleRewrap(ObjectRef text);

// Keeps a text with its chain, its wrap link and its place in the drawing order, within an open change.
void RecordWrapUndo(ObjectRef text);

// Objects that repel text.
bool IsRepelling(ObjectRef object);
std::optional<StandoffRecord> ReadStandoffs(ObjectRef object);

// Makes it repel with these stand-offs, or no longer; and records the state before for undo.
Status SetRepelling(ObjectRef object, const std::optional<StandoffRecord>& standoffs);
Status RecordRepelUndo(ObjectRef object);

Status RepelObjects(); // the selected ones
Status RemoveWrap(ObjectRef object);
void RunRepelOptions();

// Slanted margins.
void RunSlantMargin();
void RescaleSlant(const ShortRect& oldFrame);
Fixed SlantLineOffset(TextExtension& extension, SlantLineParams& line);
FixedRect UnslantFrame(const TextExtension& extension, FixedRect frame, bool isVertical);

} // namespace textkit
