// What the toolbox tools that make objects have in common.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/tools/MessageParams.h"

namespace drafting {

// What the data of such a tool begins with. The header's value is the string of its name.
struct DraftingTool {
    ToolHeader header;
    int32_t variant; // which of its family it is
    int32_t unused;
};

// Makes a tool and adds it to a group; 0 without a group. `data` is copied, and `size` bytes are kept.
ListenerRef AddDraftingTool(ListenerRef group, int32_t picture, ListenerProc procedure,
                            const DraftingTool& data, int32_t size = sizeof(DraftingTool));
DraftingTool DescribeTool(OwnerCode code, int16_t objectKind, int32_t name, int32_t variant);

int32_t ToolVariant(ListenerRef tool);
int32_t GetCurrentToolVariant(); // 0 without a tool

// Answers the events about a tool's name, help, status text and cursor; 0 for all others.
uint8_t ServeToolEvent(ListenerRef tool, uint32_t event, void* params, int32_t statusText);

constexpr int32_t kArrowCursor = 1, kCrossCursor = 5, kPointCursor = 6, kMoveCursor = 13;
void SetHostCursor(int32_t cursor);

// Beeps when it isn't.
bool IsCurrentLayerEditable();

// Offers a new object to those who listen. When none refuses it, it is selected and kept for undo.
bool AnnounceNewObject(ObjectRef object);

// Of kind kObjKindTool, hidden or not.
bool IsOwnedBy(ObjectRef object, OwnerCode owner);

// A text whose frame is as high as its lines.
bool IsPlainText(ObjectRef object);

// It goes on in no other frame. In proportion it is scaled with its letters, or a smaller frame would hide
// them; in linked frames and in shapes the words are laid out anew.
bool IsWholeText(ObjectRef object);

FixedRect LocalBoundsOf(ObjectRef object);
FixedRect PlacedBoundsOf(ObjectRef object);

// For kMsgGetObjectTypeName.
void GiveTypeName(void* params, int32_t text);

} // namespace drafting
