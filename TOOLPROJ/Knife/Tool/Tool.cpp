// The module's entry, and the events of its toolbox tool.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Knife/Tool/Options.h"
#include "TOOLPROJ/Knife/Tool/Texts.h"
#include "TOOLPROJ/Knife/Tool/Walk.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <cstring>
#include <new>

namespace knife {

namespace {

constexpr OwnerCode kToolGroupUtilities = FourCC("utl2");
constexpr int32_t kToolBitmap = 1816, kToolCursor = 1830;
constexpr int32_t kHelpArea = 3; // of the status line
constexpr int32_t kTrackingKnife = 8;
constexpr int16_t kDeepestEditSession = 2;
constexpr Status kQuietFailure = 1820; // the host ends a change with it when nothing is left to tell

void Refuse(TextId why) {
    host->ShowAlert(LoadResString(why), LoadResString(kTextOK), "", "");
}

Status TrackAndCut(ShortPoint viewPoint) try {
    const bool cutsAll = ReadKnifeSettings().cutAllObjects;
    Stroke stroke;
    if (const Status status = TrackKnifeStroke(viewPoint, stroke)) return status;
    if (cutsAll) {
        host->DeselectAll();
        return CutLayerObjects(stroke);
    }
    if (host->CountMembers(kSelection) == 0) {
        Refuse(kTextNothingSelected);
        return kNoError;
    }
    const OnExit deselect(host->DeselectAll);
    return CutSelectedObjects(stroke);
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}

// A stroke is one change: when any object fails, all are as they were.
Status CutInOneChange(ShortPoint viewPoint) {
    const OnExit resume([token = host->SuspendUpdates(nullptr)] { host->ResumeUpdates(token, nullptr); });
    UndoableChange change(LoadResString(kTextUndo), LoadResString(kTextRedo));
    return change.Refusal() ? change.Refusal() : change.End(TrackAndCut(viewPoint));
}

void RunKnife(ShortPoint viewPoint) {
    if (host->GetPaintEditDocument()) return Refuse(kTextPaintMode);
    if (host->GetEditSessionLevel() > kDeepestEditSession) return Refuse(kTextEditSession);
    const Status status = CutInOneChange(viewPoint);
    const char* const why =
        status == kTooManyCrossings ? LoadResString(kTextTangled).GetResString() : nullptr;
    if (status != kNoError && status != kQuietFailure)
        host->ReportError(status, LoadResString(kTextAction), why);
}

void SetKnifeCursor() {
    SetCursor(LoadCursorA(moduleInstance, MAKEINTRESOURCEA(kToolCursor)));
}

void GiveStatusText(ToolStatusText& request) {
    const char* const text = LoadResString(kTextStatus);
    const size_t length = std::strlen(text);
    if (std::cmp_greater_equal(length, request.size)) return;
    std::memcpy(request.text, text, length + 1);
    request.written = 1;
}

uint8_t KnifeToolEvent(ListenerRef, void*, uint32_t event, void* params) {
    switch (event) {
    case kMsgToolOptions:
        ShowKnifeOptions();
        return 1;
    case kMsgToolAdjustCursor:
        SetKnifeCursor();
        return 1;
    case kMsgToolMouseDown: {
        const ReplacedValue toolEventState(hostGlobals->trackingKind, kTrackingKnife);
        RunKnife(host->DocumentToViewPoint(static_cast<ToolPointer*>(params)->point));
        host->CompleteToolAction();
        return 1;
    }
    case kMsgShowToolHelp:
        host->ShowHelpText(LoadResString(kTextHelp), kHelpArea);
        return 1;
    case kMsgGetToolStatusText:
        GiveStatusText(*static_cast<ToolStatusText*>(params));
        return 1;
    default:
        return 0;
    }
}

Status RegisterKnifeTool() {
    const Status status = host->AddToolboxTool(host->FindToolIndex(kToolCodeKnife), 0, kToolGroupUtilities,
                                               kToolBitmap, 0, KnifeToolEvent);
    return status != kNoError ? status : InstallKnifeSettings();
}

} // namespace

} // namespace knife

int32_t DispatchToolCall() {
    return currentCall->message == kMsgInstall ? knife::RegisterKnifeTool() : 0;
}
