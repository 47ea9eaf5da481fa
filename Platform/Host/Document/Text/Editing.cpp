#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"

namespace {
struct EndedEditing {
    EditingPlace place;
};
} // namespace

Status DrawActiveText() {
    return EndEditing(true);
}

void LeaveTextEditing() {
    const bool wasEditing = hostGlobals->currentView && hostGlobals->currentView->text;
    EndEditing(true);
    DropBegunText();
    if (wasEditing) SendNotification(kNotifySelectionChanged, nullptr);
}

static void BeginTextEdit(TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text) return;
    text->selectionStart = text->selectionEnd = 0;
    text->caretState = 0;
}

void SaveTextEditing(TextEditingState* state) {
    *state = EditingNow().state;
}

// The text may have been written back meanwhile, when another one was edited.
void RestoreTextEditing(const TextEditingState* state) {
    if (hostGlobals->currentView->editedObject == state->object) return;
    EndEditing(true);
    if (state->object == kNoObject || !EditText(state->object)) return;
    TextRecord& text = *hostGlobals->currentView->text;
    text.selectionStart = std::min(state->selectionStart, text.length);
    text.selectionEnd = std::min(state->selectionEnd, text.length);
}

static uint8_t IsTextEditBusy() {
    return 0;
}

static TextRecord* NewTextRecord(ShortRect frame) {
    return NewRecord({frame.top << 16, frame.left << 16, frame.bottom << 16, frame.right << 16});
}

static ObjectRef LoadTextObject(ObjectRef object, TextRecord* text) {
    return IsTextObject(object) && LoadText(*text, object) ? object : kNoObject;
}

static void DrawTextRecord(TextRecord* text, ObjectRef object) {
    InvalidateObject(object, 0);
    StoreText(*text, object);
    InvalidateObject(object, 0);
}

bool EditText(ObjectRef object) {
    ViewRecord* view = hostGlobals->currentView;
    if (!view) return false;
    if (view->editedObject == object && view->text) return true;
    EndEditing(true);
    OwnedRecord text = RecordOf(object);
    if (!text) return false;
    RelayoutText(text.get());
    view->text = AnyBlock::At(text.release());
    view->editedObject = object;
    StartTextEditor();
    return true;
}

bool StoreEditedText() {
    const ViewRecord* view = hostGlobals->currentView;
    if (!view || !view->text || view->editedObject == kNoObject) return true;
    LayOutIfDue();
    InvalidateEditedText();
    if (!IsEqual(FrameOf(*view->text), TextFrameOf(view->editedObject))) ScheduleRepelUpdate();
    return StoreText(*view->text, view->editedObject);
}

void InvalidateEditedText() {
    const ViewRecord* view = hostGlobals->currentView;
    if (view && view->text) InvalidateObject(view->editedObject, true);
}

EditingPlace EditingNow() {
    const ViewRecord& view = *hostGlobals->currentView;
    if (!view.text) return {{view.editedObject, nullptr, 0, 0}, nullptr};
    return {{view.editedObject, view.text, view.text->selectionStart, view.text->selectionEnd},
            ChosenStyle(*view.text)};
}

EditingPlace EditingLeft() {
    return State<EndedEditing>().place;
}

Status EndEditing(bool keeps) {
    ViewRecord* view = hostGlobals->currentView;
    if (!view || !view->text) return kNoError;
    LayOutIfDue();
    const ObjectRef object = view->editedObject;
    EditingPlace& left = State<EndedEditing>().place = EditingNow();
    left.state.text = nullptr;
    if (hostGlobals->textDrawMode != kTextDrawSilent) InvalidateEditedText();
    StopTextEditor();
    OwnedRecord text(view->text);
    view->text = nullptr;
    view->editedObject = kNoObject;
    if (!keeps || object == kNoObject) return kNoError;
    if (text->fitsWidth) ScheduleRepelUpdate();
    const bool isShown = hostGlobals->textDrawMode != kTextDrawSilent;
    if (isShown) InvalidateObject(object, 0);
    const bool stored = StoreText(*text, object);
    if (isShown) InvalidateObject(object, 0);
    return stored ? kNoError : kOutOfMemory;
}

void EndTrackers() {
    // One may end by beginning another, as the axis of a solid does; some never stop.
    constexpr int kMostRounds = 3;
    for (int round = 0; round < kMostRounds && !RunningTrackers().empty(); ++round)
        TellTrackers(kMsgTrackerEnd, nullptr);
    LeaveTextEditing();
}

void EndEditingIn(const Object& object, bool keeps) {
    const ViewRecord* view = hostGlobals->currentView;
    const Object* edited = view && view->text ? FindObject(view->editedObject) : nullptr;
    if (edited && IsInside(*edited, object)) EndEditing(keeps);
}

EditedFrame::EditedFrame() : object(kNoObject), before{} {
    const ViewRecord* view = hostGlobals->currentView;
    if (!view || !view->text || view->editedObject == kNoObject) return;
    object = view->editedObject;
    GetObjectLocalBounds(object, &before);
}

EditedFrame::~EditedFrame() {
    const ViewRecord* view = hostGlobals->currentView;
    if (object == kNoObject || !view->text || !(view->editedObject == object)) return;
    FixedRect after;
    GetObjectLocalBounds(object, &after);
    FixedRect moved = before;
    OffsetFixedRect(&moved, after.left - before.left, after.top - before.top);
    // The text may have grown since it was loaded; a move leaves its size alone.
    FixedRect frame = IsEqual(moved, after) ? FrameOf(*view->text) : TextFrameOf(object);
    if (IsEqual(moved, after)) OffsetFixedRect(&frame, after.left - before.left, after.top - before.top);
    SetFrame(*view->text, frame);
}

CurrentText::CurrentText(ObjectRef object) : text(GetFrameTextRecord(object)) {
    if (text) return;
    own = RecordOf(object);
    text = own.get();
}

void ChangeText(ObjectRef object, const std::function<void(TextRecord&)>& change) {
    const CurrentText text(object);
    if (!text) return;
    const int32_t start = text->selectionStart, end = text->selectionEnd;
    text->selectionStart = 0;
    text->selectionEnd = text->length;
    change(*text);
    text->selectionStart = start;
    text->selectionEnd = end;
    RelayoutText(&*text);
    if (text.IsEdited())
        InvalidateObject(object, false);
    else
        DrawTextRecord(&*text, object);
}

void StyleText(ObjectRef object, const std::function<void(TextRecord&)>& change) {
    StyleOverflowBehind(object, change);
    ChangeText(object, change);
}

void StyleOverflowBehind(ObjectRef frame, const std::function<void(TextRecord&)>& change) {
    const ObjectRef overflow = OverflowBehind(frame);
    const CurrentText text(overflow);
    if (!text || text->length == 0) return;
    text->selectionStart = 0;
    text->selectionEnd = text->length;
    change(*text);
    StoreText(*text, overflow); // it is laid out when a frame has room for it
}

TextRecord* GivenOrEdited(TextRecord* text) {
    if (text || !hostGlobals->currentView) return text;
    return hostGlobals->currentView->text;
}

void DisposeTextRecord(TextRecord* text) {
    FreeRecord(text);
}

void BuildEditing(TextProcs& procs) {
    procs.DrawActiveText = DrawActiveText;
    procs.LeaveTextEditing = LeaveTextEditing;
    procs.BeginTextEdit = BeginTextEdit;
    procs.SaveTextEditing = SaveTextEditing;
    procs.RestoreTextEditing = RestoreTextEditing;
    procs.IsTextEditBusy = IsTextEditBusy;
    procs.NewTextRecord = NewTextRecord;
    procs.DisposeTextRecord = DisposeTextRecord;
    procs.LoadTextObject = LoadTextObject;
    procs.DrawTextRecord = DrawTextRecord;
}
