#include "TOOLPROJ/pixelfx/Select/SelectionChange.h"

Status SelectionChange::Begin() {
    if (!session) return session.status;
    if (!utils) return utils.status;
    Status status = utils->BeginPaintChange(&change);
    if (!status) host->SetUndoTexts(LoadResString(undoText), LoadResString(undoText + 1));
    if (!status) status = utils->NewPaintUndoStep(utils->undoSelection, utils->selectionStepSize, &step);
    if (status) return status;
    const ImageDocInfo& info = *host->GetImageDocInfo(document);
    return hostGlobals->hostServices->channels->NewChannel(info.height, info.width, 8, &mask);
}

Status SelectionChange::Keep() {
    if (const Status status = session->CommitSelectionMask(document, step, mask)) return status;
    mask = {};
    const Status status = utils->CommitPaintChange(change, step);
    step = nullptr;
    change = {};
    return status;
}

SelectionChange::~SelectionChange() {
    if (mask) hostGlobals->hostServices->channels->DisposeChannel(mask);
    if (step) utils->DisposePaintUndoStep(step);
    if (change) utils->CancelPaintChange(change);
}
