// The Remote Mover leaves each press to the host, which moves the selection from wherever it is pressed.
#include "TOOLPROJ/brushwork/Brushes/Palette.h"
#include "TOOLPROJ/brushwork/Frame/Tools.h"

static uint8_t RemoteMoverHandler(ListenerRef tool, void*, uint32_t message, void* params) {
    constexpr int32_t kMoveSelectionText = 18062;
    switch (message) {
    case kMsgToolSelect:
        ClearBrushesPalette();
        return 1;
    case kMsgShowToolHelp:
        host->ShowHelpText(LoadResString(kRemoteMover.texts.name), kToolPrompt);
        return 1;
    case kMsgPaintSetCursor:
        host->SetModuleCursor(moduleInstance, kRemoteMover.resource);
        host->ShowHelpText(LoadResString(kMoveSelectionText), kHelpLine);
        return 1;
    case kMsgPaintModifierDown:
    case kMsgPaintModifierUp:
        return static_cast<PaintModifier*>(params)->key == kCodeShift;
    case kMsgToolContextClick:
    case kMsgGetToolStatusText:
        return HandleCommonEvent(tool, message, params);
    }
    return 0;
}

const PaintTool kRemoteMover{.code = FourCC("movr"),
                             .id = 16100,
                             .resource = 5300,
                             .shortcut = 'v',
                             .texts = kRemoteMoverTexts,
                             .traits = kHasNoPropertyList,
                             .handler = RemoteMoverHandler};
