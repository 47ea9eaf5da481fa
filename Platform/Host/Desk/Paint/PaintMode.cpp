#include "Platform/Host/Desk/Paint/PaintMode.h"

#include "Core/API/ToolRequests.h"
#include "Platform/Host/Desk/Paint/ChannelsPalette.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/WholePictures.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Views/Device.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Toolbox.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <algorithm>

namespace {
void Store(const Affine& affine, double* matrix) {
    const double values[9] = {affine.hh, affine.hv, 0, affine.vh, affine.vv, 0, affine.h, affine.v, 1};
    std::copy_n(values, 9, matrix);
}

// The whole pixels around an area that a matrix maps.
ShortRect Around(const double* matrix, const PixelRect& area) {
    const auto near = [](double place) { return int16_t(std::clamp<double>(place, INT16_MIN, INT16_MAX)); };
    ShortRect box{INT16_MAX, INT16_MAX, INT16_MIN, INT16_MIN};
    for (const double v : {area.top, area.bottom})
        for (const double h : {area.left, area.right}) {
            const double x = h * matrix[0] + v * matrix[3] + matrix[6],
                         y = h * matrix[1] + v * matrix[4] + matrix[7];
            box = {std::min(box.top, near(y - 1)), std::min(box.left, near(x - 1)),
                   std::max(box.bottom, near(y + 2)), std::max(box.right, near(x + 2))};
        }
    return box;
}

// When a brush chooses another picture than the selected one: Export Image and others take what is selected.
void MoveSelectionTo(ObjectRef picture) {
    const Object* outermost = FindObject(picture);
    while (outermost->group) outermost = outermost->group;
    if (!SelectedObjects().empty() && !outermost->IsSelected()) SelectObjects({outermost->reference});
}

// Modules and palettes learn which object is painted on, if any.
void Announce(ObjectRef object) {
    int16_t isOn = object != kNoObject;
    SetVariableValue(NewModuleVariable(kPaintObjectVariable, 0, 0), isOn ? object.value : 0);
    TellPaintModule(kMsgPaintOutlineEnable, &isOn);
    UpdateChannelsPalette();
}
} // namespace

void TellPaintModule(uint32_t message, void* params) {
    const int16_t module = FindToolIndex(kPaintModule);
    if (module > 0) CallTool(module, nullptr, message, params);
}

void TellPaintTool(uint32_t message) {
    const PaintDocument* edited = FindPaintDocument(GetPaintEditDocument());
    const ListenerRef tool = GetCurrentTool();
    if (!IsToolOfKind(tool, kPaintTool)) return;
    PaintToolImage image{0, edited ? edited->info.mode : kRgbMode};
    SendToolMessage(tool, message, &image);
}

DocumentRef StartPainting(ObjectRef object) {
    if (!PaintContentsOf(object) || IsObjectEditLocked(object)) return {};
    StopPainting();
    const DocumentRef document = OpenPicture(object);
    if (!document) return {};
    MoveSelectionTo(object);
    EditPaintDocument(document);
    MeasurePaintView();
    TellPaintTool(kMsgPaintImageModeChanged);
    Announce(object);
    InvalidateObject(object, false); // its pixels show as they are now
    return document;
}

void StopPainting() {
    const DocumentRef document = GetPaintEditDocument();
    const PaintDocument* edited = FindPaintDocument(document);
    if (!edited) return;
    const ObjectRef object = edited->object;
    PutDownFloat(document);
    ClosePicture(document);
    TellPaintTool(kMsgPaintImageModeChanged);
    Announce(kNoObject);
    if (!(object == kNoObject)) InvalidateObject(object, false);
}

ShortRect PixelsInView(const ImageDocInfo& info, const PixelRect& area) {
    return Around(info.documentToView, area);
}

ShortRect PixelsInSight(const ImageDocInfo& info) {
    ShortRect view;
    GetViewRect(&view);
    return Around(info.viewToDocument, {view.top, view.left, view.bottom, view.right});
}

void MeasurePaintView() {
    PaintDocument* edited = FindPaintDocument(GetPaintEditDocument());
    const Object* object = edited ? FindObject(edited->object) : nullptr;
    if (!object || edited->info.width == 0 || edited->info.height == 0) return;
    const FixedRect frame = LocalBounds(*object);
    const double left = ToPoints(frame.left), top = ToPoints(frame.top);
    const Affine toFrame{(ToPoints(frame.right) - left) / edited->info.width,  0,    0,
                         (ToPoints(frame.bottom) - top) / edited->info.height, left, top};
    const std::optional<Matrix> matrix = PlacedMatrix(*object);
    const Affine toPage = Compose(matrix ? ToAffine(*matrix) : Affine{}, toFrame);
    const Affine toView = Compose(ToDevice(CurrentView().settings), toPage);
    Store(toView, edited->info.documentToView);
    Store(Inverse(toView).value_or(Affine{}), edited->info.viewToDocument);
}
