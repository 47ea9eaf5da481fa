#include "TOOLPROJ/Gradient/Editing/ToolEvents.h"

#include "TOOLPROJ/Gradient/Editing/Editor.h"
#include "TOOLPROJ/Gradient/Texts.h"

#include <cstring>

uint8_t HandleCommonToolEvent(uint32_t message, void* params, const char* name, const char* help) {
    switch (message) {
    case kMsgToolAdjustCursor:
        AdjustGradientCursor(static_cast<const ToolPointer*>(params)->point);
        return 1;
    case kMsgShowToolHelp:
        host->ShowHelpText(help, kToolPrompt);
        return 1;
    case kMsgToolShowName:
        host->ShowHelpText(help, kHelpLine);
        host->ShowHelpText("", kSecondLine);
        return 1;
    case kMsgGetToolStatusText: {
        auto& status = *static_cast<ToolStatusText*>(params);
        status.written = int32_t(std::strlen(name)) < status.size;
        if (status.written) std::strcpy(status.text, name);
        return 1;
    }
    }
    return 0;
}

void AnswerToolSelection(ToolSelection& selection, bool isAccepted) {
    selection.accepted = isAccepted;
    if (!isAccepted && !host->IsToolSelectQuiet() && !host->IsMouseStillDown())
        ShowFailure(kTextToolDoesNotApply);
}

void EditObjectAt(ZVFixedPoint point) {
    const ObjectRef object = host->FindObjectAtPoint(host->DocumentToViewPoint(point));
    if (object != kNoObject) StartGradientEdit(object, nullptr);
}
