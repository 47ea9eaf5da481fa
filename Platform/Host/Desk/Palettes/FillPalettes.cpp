// The palettes of the modules that own a kind of fill, and dragging a fill out of a palette onto an object.
#include "Platform/Host/Desk/Commands/Desk.h"
#include "Platform/Host/Desk/Palettes/Palettes.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Windows/User.h"

#include <cstring>
#include <map>

namespace {
constexpr int16_t kFillsAndPens = 2; // the category of an owner
constexpr int32_t kPalettesMenu = 1250;

struct FillPalettes {
    std::map<OwnerCode, HWND> windows;
};

HWND MakeFillPalette(OwnerCode owner, const std::string& title) {
    FillPaletteParams palette{};
    host->CallTool(host->FindToolIndex(owner), nullptr, kMsgFillGetPalette, &palette);
    if (!palette.procedure) return {};
    const HWND window =
        CreateDialogParamA(palette.instance, MAKEINTRESOURCEA(WORD(palette.dialogId)),
                           hostGlobals->mainWindow, reinterpret_cast<DLGPROC>(palette.procedure), 0);
    if (!window) return {};
    RECT inside;
    GetClientRect(window, &inside);
    SetWindowLongA(window, GWL_STYLE, GetWindowLongA(window, GWL_STYLE) | LONG(WS_CAPTION | WS_SYSMENU));
    SetWindowTextA(window, title.c_str());
    host->SetWindowSize(window, inside.right, inside.bottom);
    return window;
}

// It opens with the current fill, unless it has a selection to follow.
void ShowFillPalette(const MenuItem& command) {
    HWND& window = State<FillPalettes>().windows[command.owner];
    if (!IsWindow(window)) window = MakeFillPalette(command.owner, command.PlainText());
    const AttributeRef fill = host->IsPenColorTarget() ? host->GetCurrentPen() : host->GetCurrentFill();
    if (host->CountMembers(kSelection) == 0) SendMessageA(window, kPaletteTakeFill, WPARAM(fill.value), 0);
    host->ReleaseAttribute(fill);
    host->ShowPaletteWindow(window);
}

Status RegisterFillOwner(int16_t category, const FillOwnerRecord* owner) {
    if (category != kFillsAndPens) return kNoError;
    const MenuRef command = host->CreateMenuItem(owner->description, owner->owner, 0);
    FindMenu(command)->run = ShowFillPalette;
    host->AddCommandToMenu(kPalettesMenu, command);
    return kNoError;
}

// A tracker may take a plain colour for itself.
bool OfferColor(const FillDrag& drag, ShortPoint viewPoint) {
    if (drag.owner != kFillColor) return false;
    TrackerColorDropParams drop{viewPoint, kFillColor, {}, false};
    std::memcpy(&drop.color, drag.fill, sizeof drop.color);
    OfferToTrackers(kMsgTrackerColorDrop, &drop);
    return drop.wasTaken;
}

void BeginFillDrag(const FillDrag* drag) {
    ShortPoint point;
    while (host->IsMouseStillDown()) host->GetMouseViewPoint(&point);
    host->GetMouseViewPoint(&point);
    ShortRect view;
    host->GetViewRect(&view);
    if (!host->PointInRect(point, &view) || OfferColor(*drag, point)) return;
    const ObjectRef object = host->FindObjectAtPoint(point);
    if (object == kNoObject || host->IsObjectEditLocked(object)) return;
    EndTrackers();
    const bool forPen = host->IsPenColorTarget();
    const AttributeRef paint = host->NewFill(drag->owner, drag->fill, drag->size, drag->name);
    ObjectList* const list = host->NewObjectList();
    host->AddToObjectList(list, object);
    Change(forPen ? "Pen Ink" : "Fill Ink", [&] {
        host->ApplyObjectOperation(forPen ? kOperationPen : kOperationFill, list);
        GivePaint(object, paint, forPen);
    });
    host->DisposeObjectList(list);
    host->ReleaseAttribute(paint);
}
} // namespace

void BuildFillPalettes(HostProcs& procs) {
    procs.RegisterFillOwner = RegisterFillOwner;
    procs.BeginFillDrag = BeginFillDrag;
}
