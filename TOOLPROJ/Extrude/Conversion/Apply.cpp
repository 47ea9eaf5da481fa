#include "TOOLPROJ/Extrude/Conversion/Apply.h"

#include "TOOLPROJ/Extrude/Conversion/Checks.h"
#include "TOOLPROJ/Extrude/Conversion/Drawn.h"
#include "TOOLPROJ/Extrude/Conversion/NewObject.h"
#include "TOOLPROJ/Extrude/Conversion/Outlines.h"
#include "TOOLPROJ/Extrude/Conversion/Solids.h"
#include "TOOLPROJ/Extrude/Record/ExtrudedObject.h"
#include "TOOLPROJ/Extrude/Sessions/EditSession.h"
#include "TOOLPROJ/Extrude/Sessions/SweepSession.h"
#include "TOOLPROJ/Extrude/Sessions/Undo.h"

namespace extrude {
namespace {
Status ReplaceWithExtrudedObject(ObjectRef old, const ExtrudeParameters& parameters) {
    const bool isText = host->GetObjectKind(old) == kObjKindText,
               isGroup = host->GetObjectKind(old) == kObjKindGroup;
    Solid solid;
    if (const Status status = MakeParallelSolid(old, solid)) return status;
    solid.header.view.orientation = parameters.rotation;
    ResetView(solid.header.view);

    UndoableChange change = ChangeNamed(kTextUndoExtrude);
    if (change.Refusal()) return change.Refusal();
    OwnedObject made;
    if (const Status status = CreateExtrudedObject(solid, isText || isGroup ? kNoObject : old, made))
        return status;
    WriteParameters(made.Get(), parameters);
    const FixedRect frame = FrameOf(made.Get());
    ResetView(RecordOf(made.Get())->view, &frame);
    if (Matrix matrix; IsExtrudedUpright(old) && host->GetObjectMatrix(old, &matrix))
        if (const Status status = host->TransformObject(made.Get(), &matrix)) return status;
    return change.End(PutInPlaceOf(old, std::move(made)));
}

Status StartRevolvedExtrusion(ObjectRef object, const ExtrudeParameters& parameters, bool waitsForAxis) {
    if (const int32_t contours = CountContours(object); contours != 1 || host->IsCompositeObject(object)) {
        ShowExtrudeAlert(contours > 0 ? kTextRevolvedComposite : kTextRevolvedObject);
        return kNoError;
    }
    const bool isSweep = parameters.style == kSweep;
    const RevolutionParameters revolution{.axisDistance = 1,
                                          .endAngle = isSweep ? parameters.sweepAngle : 0,
                                          .steps = kUsualSteps,
                                          .isFullCircle = !isSweep || parameters.sweepAngle == kFullTurn};
    const ObjectRef source = host->MakePathCopy(object);
    if (source == kNoObject) return kNoOutline;
    ListenerRef session;
    if (const Status status = StartSweepSession(source, revolution, parameters.rotation, object, &session))
        return status;
    const Status status = RegisterSweepUndo(session);
    if (status == kNoError && !waitsForAxis) FinishSweep(session);
    return status;
}

Status ApplyToExtrudedObject(ObjectRef object, const ExtrudeParameters& parameters) {
    UndoableChange change = ChangeNamed(kTextUndoApply);
    if (change.Refusal()) return change.Refusal();
    if (!CommitUndoData(kUndoParameters, object)) return kOutOfMemory;
    {
        const SolidChange redrawn(object);
        WriteParameters(object, parameters);
    }
    if (!HasEditDatabase(object)) host->CompleteToolAction();
    return change.End();
}
} // namespace

Status ApplyParametersToSelection(ExtrudeParameters parameters, bool isFromPalette) try {
    const ObjectRef object = moduleState.paletteObject;
    if (object == kNoObject || !CheckExtrudable(object, parameters.style)) return kNoError;
    if (IsExtrudedObject(object)) {
        if (const auto color = PlainFillOf(object)) parameters.SetObjectColor(*color);
        return ApplyToExtrudedObject(object, parameters);
    }
    parameters.SetObjectColor(ColorForSolid(object));
    if (parameters.style == kParallel) return ReplaceWithExtrudedObject(object, parameters);
    return StartRevolvedExtrusion(object, parameters, isFromPalette);
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}

void ReportApplyFailure(Status status) {
    const Text reason = status == kTooManyPoints     ? kTextTooManyPoints
                        : status == kTooManyContours ? kTextTooManyContours
                        : status == kNoOutline       ? kTextNoOutline
                                                     : kTextNoMemory;
    host->ReportError(status, LoadResString(kTextApplyAction), LoadResString(reason));
}
} // namespace extrude
