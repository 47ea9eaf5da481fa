// New Image from Selection: the selected pixels as a paint object of their own, over where they are.
#include "TOOLPROJ/brushwork/Frame/ContextCommands.h"
#include "TOOLPROJ/brushwork/Select/SelectionChange.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <algorithm>

namespace {
ObjectRef GetPaintObjectRef() {
    const VariableRef variable = host->FindModuleVariable(kPaintObjectVariable, 0);
    const int32_t value = variable ? host->GetVariableValue(variable) : 0;
    return value ? ObjectRef{value} : kNoObject;
}

// The part of an object's frame in which the selected pixels lie.
FixedRect FrameOfSelection(ObjectRef painted, const ImageDocInfo& info) {
    FixedRect whole;
    host->GetObjectLocalBounds(painted, &whole);
    const auto part = [](Fixed from, Fixed to, int32_t pixel, int32_t count) {
        return Fixed(from + (int64_t(to) - from) * pixel / count);
    };
    const ShortRect& selected = info.selectionBounds;
    return {part(whole.top, whole.bottom, selected.top, info.height),
            part(whole.left, whole.right, selected.left, info.width),
            part(whole.top, whole.bottom, selected.bottom, info.height),
            part(whole.left, whole.right, selected.right, info.width)};
}

Status MakeNewImage(const PaintContext& paint) {
    const AcquiredSuite<PaintObjectSuite> objects("KTR ZV Paint Object Suite");
    if (!objects) return objects.status;
    const ObjectRef painted = GetPaintObjectRef();
    if (painted == kNoObject) return kNotAvailable;

    paint.Info().imageFromSelection = true;
    ImageRef image;
    if (const Status status = paint.session->GetPaintImage(paint.document, &image)) return status;
    const OnExit dispose([&] {
        if (image) hostGlobals->hostServices->imageDocs->DisposeImageDoc(image);
    });
    const FixedRect frame = FrameOfSelection(painted, paint.Info());
    Matrix matrix;
    const bool isTransformed = host->GetObjectMatrix(painted, &matrix);

    Status status = kNoError;
    if (paint.session->IsSelectionFloating(paint.document))
        status = RunPaintChange(
            paint, [&](AnyBlock* step) { return paint.session->CopyFloatingForImage(paint.document, step); });
    if (status) return status;
    host->PrepareNewPaintObject();
    if (image->hasColorTable) status = host->ConvertImageTable(image);
    ObjectRef object;
    if (!status) status = objects->NewPaintObjectWithImage(&frame, image, &object);
    if (status) return status;
    image = nullptr;
    if (isTransformed) host->SetObjectMatrix(object, &matrix);
    host->InvalidateObject(object, true);
    hostGlobals->hostServices->documents->NotifyObjectPlaced(object);
    host->RecordObjectCreation(object);
    host->DeselectAll();
    host->AddToSelection(object);
    return kNoError;
}
} // namespace

bool CanMakeNewImage(const ImageDocInfo& info) {
    const ObjectRef object = GetPaintObjectRef();
    if (info.isMask || object == kNoObject) return false;
    if (hostGlobals->hostServices->attributes->GetMaskObject(object) != kNoObject) return false;
    return std::all_of(info.channels, info.channels + info.image->channelCount,
                       [](const ImageInfoChannel& channel) { return channel.targeted; });
}

Status NewImageFromSelection() {
    constexpr int32_t kUndoNewImage = 18097;
    UndoableChange change(LoadResString(kUndoNewImage), LoadResString(kUndoNewImage + 1));
    return change.Refusal() ? change.Refusal() : change.End(WithEditedDocument(MakeNewImage));
}
