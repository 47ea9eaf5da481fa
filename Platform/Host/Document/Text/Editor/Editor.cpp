#include "Platform/Host/Document/Text/Editor/Editor.h"

#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {
struct Editors {
    std::map<int32_t, ListenerRef> trackers; // by document
    EditingPlace toResume;
    std::shared_ptr<const TextStyle> resumedStyle; // which the text names but doesn't hold
    AttributeRef chosen[3]; // the latest fill, frame colour and line, which the style to type in may name
};

template <class Params> Params& As(void* params) {
    return *static_cast<Params*>(params);
}

TextRecord& Edited() {
    return *hostGlobals->currentView->text;
}

bool HasSelection() {
    return Edited().selectionStart != Edited().selectionEnd;
}

void SelectAndTell(int32_t start, int32_t end) {
    SetTextSelection(start, end, nullptr);
    hostGlobals->selectionAnchor = start; // the caret is at the end
    SendNotification(kNotifySelectionChanged, nullptr);
}

void CutOrCopy(bool cuts) {
    CopyTextSelection(nullptr);
    if (cuts && HasSelection()) ChangeEditedText("Cut", [](TextRecord& text) { DeleteSelectedText(&text); });
}

void Paste() {
    if (CanPasteClipboard(nullptr, nullptr))
        ChangeEditedText("Paste", [](TextRecord& text) { PasteIntoTextRecord(&text); });
}

// Takes over the caller's reference of the attribute.
void Apply(const char* name, size_t part, AttributeRef attribute) {
    constexpr uint32_t kMasks[] = {kCharFill, kApplyFrameColor, kApplyFrameLine};
    TextStyle style{};
    style.fill = style.frameColor = style.frameLineStyle = attribute;
    const auto apply = [&](TextRecord& text) {
        kMasks[part] == kApplyFrameColor ? SetLetterPen(text, attribute)
                                         : SetTextStyle(kMasks[part], &style, 0, &text);
    };
    StyleEditedText(name, apply);
    ReleaseAttribute(std::exchange(State<Editors>().chosen[part], attribute));
}

void SetFill(EditorFillParams& params) {
    const AttributeRef fill =
        params.kind ? NewFill(params.kind, params.data, params.size, params.name) : AttributeRef{};
    params.which ? Apply("Pen Ink", 1, fill) : Apply("Fill Ink", 0, fill);
    params.unhandled = 0;
}

// The part that isn't named stays as the first selected character has it.
void SetLineStyle(EditorLineStyleParams& params) {
    constexpr int32_t kDashChange = 3;
    const PenRecord thin{kFixedOne, kFixedOne, 0, 0, 0, 0, 0, 0};
    const Attribute* former = FindAttribute(TypingStyle(Edited()).frameLineStyle);
    Attribute line = former ? CopyLineStyle(*former) : Attribute();
    const bool setsDash = params.change == kDashChange;
    if (setsDash)
        line.dash = params.dash ? std::optional(*static_cast<const DashRecord*>(params.dash)) : std::nullopt;
    if (!setsDash || !former) {
        const auto* pen = static_cast<const uint8_t*>(params.pen && !setsDash ? params.pen : &thin);
        line.kind = setsDash || params.kind ? kFillColor : kFillNone;
        line.data.assign(pen, pen + sizeof(PenRecord));
    }
    Apply("Pen Stroke", 2, line.kind ? AddAttribute(std::move(line)) : AttributeRef{});
    params.unhandled = 0;
}

bool HitTest(EditorHitTest& params) {
    if (!IsOnEditedText(ViewToDocumentPoint(params.viewPoint))) return false;
    params.hit = 1;
    params.object = hostGlobals->currentView->editedObject;
    return true;
}

bool OfferCorrectionsInEditedText(const SpellCheckParams& params) {
    const ZVFixedPoint point{params.v, params.h};
    return IsOnEditedText(point) && OfferCorrections(point);
}

// The commands of the Edit menu; false for other messages.
bool TakeCommand(uint32_t message, void* params) {
    if (message == kMsgUpdateCutCopy)
        SetMenuItemEnabled(As<EditMenuItem>(params).cutCopyItem, HasSelection());
    else if (message == kMsgUpdatePaste)
        SetMenuItemEnabled(As<EditMenuItem>(params).item, CanPasteClipboard(nullptr, nullptr));
    else if (message == kMsgEditorCutCopy)
        CutOrCopy(As<EditorClipboardParams>(params).cuts);
    else if (message == kMsgEditorPaste)
        Paste();
    else if (message == kMsgEditorSelectAll)
        SelectAndTell(0, Edited().length);
    else if (message == kMsgEditorSetFill)
        SetFill(As<EditorFillParams>(params));
    else if (message == kMsgEditorSetLineStyle && params)
        SetLineStyle(As<EditorLineStyleParams>(params));
    else
        return false;
    return true;
}

uint8_t TakeEditorEvent(ListenerRef, void*, uint32_t message, void* params) {
    const ViewRecord* view = hostGlobals->currentView;
    if (!view || !view->text || view->editedObject == kNoObject) return 0;
    switch (message) {
    case kMsgTrackerKey:
        return TakeTextKey(As<TrackerKey>(params));
    case kMsgTrackerMouseDown: // of another tool, or the text tool would have taken it
    case kMsgTrackerEnd:
        FinishTyping();
        return 0;
    case kMsgTrackerToolChanged:
        return As<ToolSelection>(params).tool == FindToolboxTool(kTextTool);
    case kMsgTrackerRedraw:
        DrawTextSelection();
        return 0;
    case kMsgIdle: // what modules have changed meanwhile
        if (!IsEqual(FrameOf(Edited()), TextFrameOf(view->editedObject))) StoreEditedText();
        return 0;
    case kMsgEditorHitTest:
        return HitTest(As<EditorHitTest>(params));
    case kMsgSpellCheckText:
        return OfferCorrectionsInEditedText(As<SpellCheckParams>(params));
    case kMsgQueryTextEditor:
        if (As<QueryTextEditorParams>(params).code != kTextTool) return 0;
        return As<QueryTextEditorParams>(params).isActive = 1;
    case kMsgEditorGetSelectionCenter:
        As<SelectionCenterParams>(params).center = SelectionCentre();
        return uint8_t(As<SelectionCenterParams>(params).known = 1);
    }
    return TakeCommand(message, params) || TakeComposition(message, params);
}

uint8_t Resume(ListenerRef, void*, uint32_t message, void*) {
    if (message != kMsgDeferredCallDue) return 0;
    const auto [state, style] = std::exchange(State<Editors>().toResume, {});
    const Object* object = FindObject(state.object);
    const bool isShown = object && object->header.kind == kObjKindText && LayerOf(*object) &&
                         IsLayerEditable(LayerOf(*object)->number) && object->document == CurrentDocument();
    if (!isShown || GetCurrentTool() != FindToolboxTool(kTextTool) || !EditText(state.object)) return 1;
    SetTextSelection(state.selectionStart, state.selectionEnd, nullptr);
    SetTypingStyle(Edited(), style.get());
    State<Editors>().resumedStyle = style;
    SendNotification(kNotifySelectionChanged, nullptr);
    return 1;
}
} // namespace

void StartTextEditor() {
    ListenerRef& tracker = State<Editors>().trackers[hostGlobals->currentView->document.value];
    if (!tracker) tracker = NewTracker(TakeEditorEvent, 0);
    StartTracker(tracker);
}

void StopTextEditor() {
    EndComposition();
    StopTracker(State<Editors>().trackers[hostGlobals->currentView->document.value]);
}

bool OfferCorrections(ZVFixedPoint point) {
    const int16_t speller = FindToolIndex(kSpeller);
    ShortPoint viewPoint = DocumentToViewPoint(point);
    return speller != -1 && CallTool(speller, nullptr, kMsgSpellCheckText, &viewPoint) == 1;
}

void FinishTyping() {
    const ObjectRef object = hostGlobals->currentView->editedObject;
    const TextRecord* text = hostGlobals->currentView->text;
    // Frames of chains, and those with a shape of their own, are worth having empty.
    const bool isEmpty =
        text && text->length == 0 && !(text->flags & kTextHasExtension) && !FrameRecordOf(object).hasInsets;
    LeaveTextEditing();
    if (!isEmpty || !FindObject(object)) return;
    BeginUndoableChange();
    SetUndoTexts("Undo Delete", "Redo Delete");
    DeleteObject(object);
    EndUndoableChange(kNoError);
}

void ResumeEditingLater(const EditingPlace& place) {
    if (std::exchange(State<Editors>().toResume, place).state.object == kNoObject)
        PostDeferredCall(NewHandler(Resume), nullptr, 0, 0);
}

void StyleEditedText(const std::string& name, const std::function<void(TextRecord&)>& change) {
    if (!HasSelection()) {
        Change(name, [&] {
            RecordTextStyleChange(nullptr);
            change(Edited());
        });
        return;
    }
    const ObjectRef frame = hostGlobals->currentView->editedObject;
    const bool isWhole = Edited().selectionStart == 0 && Edited().selectionEnd == Edited().length &&
                         OverflowBehind(frame) != kNoObject;
    ChangeEditedText(name, [&](TextRecord& text) {
        change(text);
        if (isWhole) StyleOverflowBehind(frame, change);
    });
    // Smaller letters may have found room there again.
    const ViewRecord& view = *hostGlobals->currentView;
    if (isWhole && view.text && view.editedObject == frame) SelectAndTell(0, Edited().length);
}

void ChangeEditedText(const std::string& name, const std::function<void(TextRecord&)>& change) {
    if (BeginUndoableChange() != kNoError) return;
    SetUndoTexts(("Undo " + name).c_str(), ("Redo " + name).c_str());
    KeepText(hostGlobals->currentView->editedObject);
    ChangeAndLayOut(Edited(), change);
    StoreEditedText();
    EndUndoableChange(kNoError);
}
