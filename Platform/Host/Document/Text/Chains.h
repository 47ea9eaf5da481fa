// What the host does for chains of frames, and tells the module that owns them. Without that module frames
// keep the text they have.
#pragma once

#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Model.h"

#include <span>

// Cheap, and true for frames of chains alone.
bool IsChainFrame(const Object& object);
bool IsOverflowFrame(ObjectRef frame);
ObjectRef OverflowBehind(ObjectRef frame); // of the last frame of a chain; -1 for others

// Before objects change: text may move between their frames and the others of their chains, so undo keeps
// all.
void KeepChainsOf(const std::vector<ObjectRef>& objects);

// The frames of an object's texts, those of its members too, before it is resized; and afterwards.
struct TextFrame {
    ObjectRef text;
    FixedRect frame;
};
std::vector<TextFrame> TextFramesIn(const Object& object);
void ReportResizedTexts(const std::vector<TextFrame>& before);

// A text has other insets: in a chain it takes what has room between them.
void ReportNewInsets(ObjectRef text);

// What undo brings back may have been kept while the chain didn't flow: it flows again when all is undone.
void FlowAfterUndo(ObjectRef frame);

// Copied frames make chains among themselves, with copies of their overflow.
void RenewCopiedChains(std::span<const ObjectPair> pairs);

// The overflow frames of the chains in a group become members too, so that they are saved with it. In what
// was read they are taken out again, and chains that lost frames are mended.
void PackOverflowFrames(Object& group);
void UnpackChains(Object& object);

// Before a layer is deleted: its objects whose story has frames on other layers go first, and leave their
// text to those. Nothing can be undone after that, since undo would put text back into frames that are gone.
void HandOnStoriesOf(const Layer& layer);

void RebuildChainsAfterReading();

// For the document's window alone. True when the press was on a bar's tab.
void DrawFlowBars(const Page& page, const FixedRect& area);
bool PressFlowBar(ShortPoint viewPoint);

// The link that ties a text to what it wraps round or lies in; -1 for none.
LinkRef WrapLinkOf(ObjectRef text);

// The text goes along with the shape from now on; what finds no room there isn't seen. Undo keeps nothing of
// it.
void WrapInsideShape(ObjectRef text, ObjectRef shape);

// The pieces of a split object keep texts away as it did.
void PassOnStandOff(ObjectRef object, std::span<const ObjectRef> pieces);

// As a part of the open change, in which the group goes. Members that have a stand-off of their own keep it.
void PassOnStandOffToMembers(const Object& group);

// Has texts wrapped anew round the objects that repel them, when the present call of the host has ended.
void ScheduleRepelUpdate();
// A text that was read may have left behind what its lines run round: then that leaves them, too.
void NoteReadWrap(const Object& text);
// Those that keep away from this text do so from its letters, which have changed.
void TellRepelledTexts(ObjectRef text);
// The same at once, if it is due, for what is to be seen while a dialog is open.
void UpdateRepelledTextsNow();
// All of them, as if nothing were known of earlier wraps. It changes nothing, or a change was missed: tests
// look.
void WrapTextsAnew();
