#include "Platform/Host/Desk/Input/ViewInput.h"

#include "Core/API/Drawing.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Commands/Typing.h"
#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Desk/Input/Arrow.h"
#include "Platform/Host/Desk/Paint/PaintTools.h"
#include "Platform/Host/Desk/Paint/SelectionEdges.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Views/DragMarks.h"
#include "Platform/Host/Document/Views/Tracking.h"
#include "Platform/Host/Document/Views/ViewPress.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/DeferredCalls.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {
bool IsArrow(ListenerRef tool) {
    return GetToolRecord(tool)->code == kArrow;
}

bool IsPaintTool(ListenerRef tool) {
    return IsToolOfKind(tool, kPaintTool);
}

// The trackers of the tool's own module come after the tool: it may start one with this very press, and some
// take presses only to leave them to their tool.
bool OfferPress(ListenerRef tool, ToolPointer pointer) {
    TrackerPoint press{pointer.point, pointer.modifiers};
    std::vector<ListenerRef> asked;
    const auto takes = [&](ListenerRef tracker) {
        if (!IsTrackerRunning(tracker) || std::ranges::count(asked, tracker)) return false;
        asked.push_back(tracker);
        return SendToolMessage(tracker, kMsgTrackerMouseDown, &press);
    };
    const auto takesFirst = [&](ListenerRef tracker) {
        return ModuleOfListener(tracker) != ModuleOfListener(tool) && takes(tracker);
    };
    return std::ranges::any_of(RunningTrackers(), takesFirst) ||
           SendToolMessage(tool, kMsgToolMouseDown, &pointer) ||
           std::ranges::any_of(RunningTrackers(), takes);
}

struct LatestDoubleClick {
    std::optional<DWORD> time;
    ShortPoint viewPoint;
};

// A press right after a double click, in the same place.
bool OfferThirdPress(ListenerRef tool, ToolPointer pointer) {
    const LatestDoubleClick latest = std::exchange(State<LatestDoubleClick>(), {});
    return latest.time && GetTickCount() - *latest.time <= GetDoubleClickTime() &&
           ViewPointsNear(latest.viewPoint, pointer.viewPoint) &&
           SendToolMessage(tool, kMsgToolClickSelectAll, &pointer);
}

// Find opens texts while the arrow is chosen. A press on one goes on editing it.
void TakeTextToolIntoOpenText(const ToolPointer& pointer) {
    const ViewRecord* view = hostGlobals->currentView;
    if (!IsArrow(GetCurrentTool()) || !view || !view->text || !IsOnEditedText(pointer.point)) return;
    const Object* shown = FindObject(view->editedObject);
    while (shown && shown->group) shown = shown->group;
    if (shown && (pointer.object == kNoObject || pointer.object == shown->reference))
        SelectTool(FindToolboxTool(kTextTool));
}

void Press() {
    ForgetTyping();
    const ToolPointer pointer = PointerEvent(true);
    if (IsPressExplained(pointer)) return;
    TakeTextToolIntoOpenText(pointer);
    const ListenerRef tool = GetCurrentTool();
    const bool isArrow = IsArrow(tool);
    SetTrackingOrigin(&pointer.point);
    const ViewPress press;
    if (OfferThirdPress(tool, pointer) || OfferPress(tool, pointer)) return;
    if (IsPaintTool(tool)) PressPaintTool(FindPictureAtPoint(pointer.viewPoint), pointer.modifiers);
    if (isArrow) PressArrow(pointer);
}

// For a tool that makes nothing of it, the second press is one like the first.
void PressAgain() {
    const ListenerRef tool = GetCurrentTool();
    ToolPointer pointer = PointerEvent(true);
    if (IsPressExplained(pointer)) return;
    TrackerPoint press{pointer.point, pointer.modifiers};
    EditObjectParams edit{pointer.object};
    State<LatestDoubleClick>() = {GetTickCount(), pointer.viewPoint};
    if (OfferToTrackers(kMsgTrackerDoubleClick, &press) ||
        SendToolMessage(tool, kMsgToolDoubleClick, &pointer) || SendToolMessage(tool, kMsgEditObject, &edit))
        return;
    IsArrow(tool) ? OpenForEditing(pointer) : Press();
}

void Move() {
    const ListenerRef tool = GetCurrentTool();
    ToolPointer pointer = PointerEvent(IsArrow(tool));
    TrackerPoint place{pointer.point, pointer.modifiers};
    SendToolMessage(tool, kMsgToolPointerMoved, &pointer);
    SetStandardCursor(); // unless somebody has another one
    if (OfferToTrackers(kMsgTrackerAdjustCursor, &place) ||
        SendToolMessage(tool, kMsgToolAdjustCursor, &pointer))
        return;
    if (IsPaintTool(tool)) MovePaintTool(pointer.modifiers);
    if (IsArrow(tool)) SendObjectMessage(pointer.object, kMsgSetObjectCursor, &pointer.object);
}

// What the palettes have last been told of.
struct ShownInPalettes {
    std::vector<ObjectRef> selected;
    EditStamp stamp{};
    ObjectRef edited = kNoObject;
    int32_t caret = 0, selectionEnd = 0;
    bool arePensMeant = false; // by palettes that give colours
    bool operator==(const ShownInPalettes&) const = default;
};

// They hear of each act that changed something, undo and redo among them, so that no command needs to tell
// them.
void UpdatePalettes() {
    ShownInPalettes now{
        .selected = SelectedObjects(), .stamp = GetEditStamp(), .arePensMeant = IsPenColorTarget()};
    if (const ViewRecord* view = hostGlobals->currentView; view && view->text) {
        now.edited = view->editedObject;
        now.caret = view->text->selectionStart;
        now.selectionEnd = view->text->selectionEnd;
    }
    if (now == State<ShownInPalettes>()) return;
    State<ShownInPalettes>() = std::move(now);
    for (const int16_t module : LoadedModules()) CallTool(module, nullptr, kMsgUpdatePalette, nullptr);
}

struct ShownInRulers {
    FixedRect place{};
};

// They measure the edited text or what is selected.
void UpdateRulers() {
    const ObjectRef edited = hostGlobals->currentView ? hostGlobals->currentView->editedObject : kNoObject;
    FixedRect place{};
    GetObjectPlacedBounds(edited == kNoObject ? kSelection : edited, &place);
    if (!IsEqual(std::exchange(State<ShownInRulers>().place, place), place))
        SendNotification(kNotifyRulerRefresh, nullptr);
}

// By a tool, which may have drawn over the page what painting would take away.
bool IsViewInUse() {
    return (GetKeyState(VK_LBUTTON) < 0 && !HasDragMarks()) || hostGlobals->currentView->settings->context;
}

// The text editor draws nothing but what painting asks it for, so that letters typed in a row need no
// painting between them. Escape ends it, and shortcuts may do anything.
bool IsForTextEditor(UINT message, WPARAM key) {
    const bool isKey = message == WM_KEYDOWN || message == WM_KEYUP;
    const ViewRecord* view = hostGlobals->currentView;
    return (message == WM_CHAR || (isKey && key != VK_ESCAPE && !IsShortcut(key))) && view && view->text &&
           RunningTrackers().size() == 1;
}

void Settle() {
    RunDeferredCalls();
    GiveUpUnnamedAttributes();
    LeaveWaitCursor();
    UpdatePalettes();
    UpdateRulers();
    if (IsViewInUse()) RefreshDocumentViews(1);
}
} // namespace

void PaintForPicture() {
    if (!IsViewInUse()) RefreshDocumentViews(1);
}

ToolPointer PointerEvent(bool findsObject) {
    ToolPointer pointer{};
    pointer.point = PointerOnPage();
    pointer.h = pointer.point.h;
    pointer.v = pointer.point.v;
    pointer.modifiers = ModifiersNow();
    GetMouseViewPoint(&pointer.viewPoint);
    pointer.object = findsObject ? FindObjectAtPoint(pointer.viewPoint) : kNoObject;
    return pointer;
}

bool TakeMouseMessage(UINT message, WPARAM buttons) {
    if (message == WM_LBUTTONDOWN) Press();
    if (message == WM_LBUTTONDBLCLK) PressAgain();
    if (message == WM_RBUTTONDOWN) ShowContextMenu(ModifiersNow());
    // Who follows a drag has read its moves already.
    if (message == WM_MOUSEMOVE && !(buttons & MK_LBUTTON)) Move();
    return message >= WM_MOUSEFIRST && message <= WM_MOUSELAST;
}

bool TakeViewInput(UINT message, WPARAM wParam) {
    if (message == WM_CLOSE) {
        CloseFrontDocument();
        return true;
    }
    const bool isInput = (message >= WM_KEYFIRST && message <= WM_KEYLAST) ||
                         (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST);
    if (!isInput) return false;
    // Tools change what they have drawn there.
    if (!IsForTextEditor(message, wParam)) RefreshDocumentViews(1);
    if (!TakeMouseMessage(message, wParam) && !TakeKeyMessage(message, wParam)) return false;
    Settle();
    return true;
}

void Idle() {
    MarchSelectionEdges();
    Settle();
    if (HasActiveDocument()) SendToolEvent(kMsgIdle, nullptr);
}
