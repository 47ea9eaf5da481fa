// New Image from Selection: the selected pixels as a paint object of their own, over where they are.
#include "TOOLPROJ/brushwork/Frame/ContextCommands.h"
#include "TOOLPROJ/brushwork/Select/SelectionChange.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"

#include <cmath>

namespace {
ObjectRef GetPaintObjectRef() {
    const VariableRef variable = host->FindModuleVariable(kPaintObjectVariable, 0);
    const int32_t value = variable ? host->GetVariableValue(variable) : 0;
    return value ? ObjectRef{value} : kNoObject;
}

// An unknown resolution is a pixel a point.
double PixelsToPoints(int32_t pixels, Fixed resolution) {
    return resolution > 0 ? pixels * 72.0 * kFixedOne / resolution : pixels;
}

Fixed ToFixed(double points) {
    return Fixed(std::clamp<double>(points * kFixedOne, INT32_MIN, INT32_MAX));
}

FixedRect PlaceOver(const FixedRect& painted, const ShortRect& selection, const ImageDoc& image) {
    const double top =
        double(painted.top) / kFixedOne + std::trunc(PixelsToPoints(selection.top, image.vResolution));
    const double left =
        double(painted.left) / kFixedOne + std::trunc(PixelsToPoints(selection.left, image.hResolution));
    return {ToFixed(top), ToFixed(left), ToFixed(top + PixelsToPoints(image.height, image.vResolution)),
            ToFixed(left + PixelsToPoints(image.width, image.hResolution))};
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
    FixedRect bounds;
    host->GetObjectPlacedBounds(painted, &bounds);
    bounds = PlaceOver(bounds, paint.Info().selectionBounds, *image);

    Status status = kNoError;
    if (paint.session->IsSelectionFloating(paint.document))
        status = RunPaintChange(
            paint, [&](AnyBlock* step) { return paint.session->CopyFloatingForImage(paint.document, step); });
    if (status) return status;
    host->PrepareNewPaintObject();
    if (image->hasColorTable) status = host->ConvertImageTable(image);
    ObjectRef object;
    if (!status) status = objects->NewPaintObjectWithImage(&bounds, image, &object);
    if (status) return status;
    image = nullptr;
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
