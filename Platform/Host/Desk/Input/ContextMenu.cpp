// The right button in the view: the menu of the tool, of a text that is edited, or of the object there.
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Desk/Commands/Reach.h"
#include "Platform/Host/Desk/Input/ViewInput.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"

namespace {
constexpr const char* kOwnCommands[] = {"Edit > Cut", "Edit > Copy", "Edit > Paste", "Edit > Duplicate",
                                        "Edit > Delete"};

// What owners offer changes an object, so they aren't asked for a locked one.
MenuRef MenuFor(ObjectRef object) {
    const MenuRef menu = CreateMenuItem("", 0, 0);
    for (const char* path : kOwnCommands) {
        const MenuRef command = FindMenuAt(path), item = CreateMenuItem("", 0, 0);
        UpdateMenu(command);
        *FindMenu(item) = *FindMenu(command);
        InsertMenuItem(menu, item, 0);
    }
    ObjectMenu added{menu, object};
    if (!IsObjectLocked(object)) SendObjectMessage(object, kMsgAddObjectMenuItems, &added);
    return menu;
}

// Owners hear of their items as a notification, or else as of any command.
void Run(MenuRef chosen) {
    const MenuItem item = *FindMenu(chosen);
    ObjectMenuCommand notice{item.owner, item.command, 0};
    if (!item.run) SendNotification(kNotifyObjectMenuCommand, &notice);
    if (!notice.handled) ChooseMenuCommand(chosen);
}

void PopUp(ObjectRef object, const ShortPoint& viewPoint) {
    const MenuRef menu = MenuFor(object);
    if (const MenuRef chosen = PopUpMenuAt(menu, &viewPoint)) Run(chosen);
    DisposeMenu(menu);
}
} // namespace

void ShowContextMenu(int16_t modifiers) {
    ToolPointer pointer = PointerEvent(true);
    SpellCheckParams inText{pointer.h, pointer.v, modifiers};
    if (SendToolMessage(GetCurrentTool(), kMsgToolContextClick, &pointer) ||
        SendToolEvent(kMsgSpellCheckText, &inText))
        return;
    const ObjectRef object = IsWithinReach(pointer.object) ? pointer.object : kNoObject;
    ObjectContextClick click{0, pointer.viewPoint, object};
    if (!IsObjectLocked(object)) SendObjectMessage(object, kMsgObjectContextClick, &click);
    if (click.handled) return;
    const bool isEdited = object == hostGlobals->currentView->editedObject;
    if (object != kNoObject && !isEdited && !IsMemberOf(kSelection, object)) SelectObjects({object});
    PopUp(object, pointer.viewPoint);
}

void BuildContextMenu(MenuProcs& procs) {
    procs.ShowEditorContextMenu = [](const ShortPoint* viewPoint, int16_t, ObjectRef text) {
        PopUp(text, *viewPoint);
    };
}
