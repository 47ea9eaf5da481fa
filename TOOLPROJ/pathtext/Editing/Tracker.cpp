// The events of the editor and of the tool.
#include "Core/API/ObjectMessages.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Editing/Styling.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"

#include <cstring>

namespace pathtext {

namespace {
bool TakeKey(const TrackerKey& key) {
    if (key.character <= 0 || key.modifiers & kAlternateKey) return false;
    HandleCurveTextKey(uint8_t(key.character), key.modifiers);
    return true;
}

bool ShowMenuOnText(const SpellCheckParams& params) {
    const ObjectRef object = ToolState().editedObject;
    const ZVFixedPoint point{params.v, params.h};
    if (!HitTestText(object, point)) return false;
    ObjectContextClick click{0, host->DocumentToViewPoint(point), object};
    host->SendObjectMessage(object, kMsgObjectContextClick, &click);
    if (!click.handled) host->ShowEditorContextMenu(&click.viewPoint, params.modifiers, object);
    return true;
}

void GetSelectionCenter(SelectionCenterParams& params) {
    const CurveText text = EditedText();
    const auto [first, end] = OwnSelection();
    FixedRect bounds = text[first].encBox;
    for (int32_t i = first + 1; i < end; ++i) bounds = United(bounds, text[i].encBox);
    bounds = Moved(bounds, text->refOrigin);
    host->GetRectCenter(&bounds, &params.center);
    params.known = 1;
}

void HitTest(EditorHitTest& params) {
    const ObjectRef object = ToolState().editedObject;
    if (!HitTestText(object, host->ViewToDocumentPoint(params.viewPoint))) return;
    params.hit = 1;
    params.object = object;
}

bool TakeEditorMessage(uint32_t message, void* params) {
    switch (message) {
    case kMsgIdle:
        BlinkCaret();
        return true;
    case kMsgTrackerKey:
        return TakeKey(As<TrackerKey>(params));
    case kMsgTrackerDoubleClick:
        return DoubleClick(As<TrackerPoint>(params).point, kNoObject);
    case kMsgTrackerEnd:
        FinishCurveTextEditing(false);
        return true;
    case kMsgSpellCheckText:
        return ShowMenuOnText(As<SpellCheckParams>(params));
    case kMsgApplyTextStyle:
        ApplyTextStyleMessage(As<ApplyTextStyleParams>(params));
        return true;
    case kMsgEditorSetFill:
        ApplyFillMessage(As<EditorFillParams>(params));
        return true;
    case kMsgEditorSetLineStyle:
        if (params) ApplyLineStyleMessage(As<EditorLineStyleParams>(params));
        return params;
    case kMsgEditorSelectAll:
        SelectWholeChain();
        return true;
    case kMsgSelectedText:
        ExchangeSelectedText(As<ObjectTextParams>(params));
        return true;
    case kMsgEditorCutCopy:
        return As<EditorClipboardParams>(params).cuts ? CutCurveText() : CopyCurveText();
    case kMsgEditorPaste:
        PasteCurveText(); // taken even when it fails: objects aren't pasted into a text
        return true;
    default:
        return TakeCompositionMessage(message, params);
    }
}

// These change nothing, and may come while the view is painted.
bool AnswerQuestion(uint32_t message, void* params) {
    switch (message) {
    case kMsgTrackerRedraw:
        RedrawEditHighlight();
        return true;
    case kMsgEditorGetSelectionCenter:
        GetSelectionCenter(As<SelectionCenterParams>(params));
        return true;
    case kMsgEditorHitTest:
        HitTest(As<EditorHitTest>(params));
        return true;
    case kMsgQueryTextEditor:
        if (As<QueryTextEditorParams>(params).code == kToolCodePathtext)
            As<QueryTextEditorParams>(params).isActive = 1;
        return true;
    case kMsgGetTextSelectionStyle:
        ReportSelectionStyle(As<TextSelectionStyleParams>(params));
        return true;
    case kMsgUpdateCutCopy:
        host->SetMenuItemEnabled(As<EditMenuItem>(params).cutCopyItem, !SelectedRanges().empty());
        return true;
    case kMsgUpdatePaste:
        host->SetMenuItemEnabled(As<EditMenuItem>(params).item, host->CanPasteClipboard(nullptr, nullptr));
        return true;
    default:
        return false;
    }
}

void GiveStatusText(ToolStatusText& request) {
    const std::string_view text = LoadResString(kTextStatus).GetResString();
    request.written = std::cmp_less(text.size(), request.size);
    if (request.written) std::memcpy(request.text, text.data(), text.size() + 1);
}
} // namespace

uint8_t CurveEditTrackerProc(ListenerRef tracker, void*, uint32_t message, void* params) {
    if (message == kMsgHandlerInit || message == kMsgHandlerDispose) return 0;
    FollowUndo();
    if (!ToolState().edit || Edit().tracker != tracker) return 0;
    if (AnswerQuestion(message, params)) return 1;
    if (!TakeEditorMessage(message, params)) return 0;
    DrawEditHighlight();
    return 1;
}

uint8_t CurveTextToolProc(ListenerRef, void*, uint32_t message, void* params) {
    if (message == kMsgHandlerInit || message == kMsgHandlerDispose) return 0;
    FollowUndo();
    switch (message) {
    case kMsgToolAdjustCursor:
        return AdjustToolCursor(As<ToolPointer>(params).point);
    case kMsgToolMouseDown:
        ToolMouse(As<ToolPointer>(params).point);
        return 1;
    case kMsgToolDeselect:
        if (ToolState().edit) FinishCurveTextEditing();
        return 1;
    case kMsgEditObject:
        return DoubleClick(PointerOnPage(), As<EditObjectParams>(params).object);
    case kMsgToolClickSelectAll:
        return ToolState().edit && SelectWordOrAll(As<ToolPointer>(params).point, true);
    case kMsgShowToolHelp:
        host->ShowHelpText(LoadResString(kTextHelp), kToolPrompt);
        return 1;
    case kMsgToolShowName:
        host->ShowHelpText(LoadResString(kTextHelp), kHelpLine);
        host->ShowHelpText("", kSecondLine);
        return 1;
    case kMsgGetToolStatusText:
        GiveStatusText(As<ToolStatusText>(params));
        return 1;
    default:
        return message == kMsgGetTextSelectionStyle;
    }
}

} // namespace pathtext
