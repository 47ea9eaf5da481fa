#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/PaintTools.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Document/Documents/Documents.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"

// What a module writes of a picture has the pixels that float over it, too.
static void AddExportMenuItem(const char* text, OwnerCode owner, int32_t command, int32_t) {
    const MenuRef item = CreateMenuItem(text, owner, command);
    FindMenu(item)->run = [item](const MenuItem& chosen) {
        const FloatInPicture floating(GetPaintEditDocument());
        MenuCommand params{item, chosen.command};
        CallTool(FindToolIndex(chosen.owner), nullptr, kMsgRunMenuCommand, &params);
    };
    InsertMenuItem(MenuAt("Export Image"), item, 0);
}

void BuildPaint(HostProcs& procs) {
    procs.AddExportMenuItem = AddExportMenuItem;
    BuildPaintCommands(procs);
    BuildPaintUtils();
    BuildPaintSession();
    BuildFreeform(procs);
    BuildChannelsPalette();
    BuildBrushes();
    BuildFilterMenu();
    BuildPaintMarks();
    EndBeforeClosing(StopPainting);
    FollowToolChoice([](bool isChosen) {
        if (!isChosen) HideBrushOutline();
        TellPaintTool(isChosen ? kMsgPaintToolActivate : kMsgPaintToolDeactivate);
    });
}
