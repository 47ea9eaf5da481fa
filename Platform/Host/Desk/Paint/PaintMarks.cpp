// What the view shows in paint mode beside the image's own pixels.
#include "Core/API/HostServices.h"
#include "Platform/Host/Desk/Paint/Build.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Desk/Paint/PaintTools.h"
#include "Platform/Host/Desk/Paint/Selection.h"
#include "Platform/Host/Desk/Paint/SelectionEdges.h"
#include "Platform/Host/Desk/Paint/StrokeRun.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Views/Additions.h"
#include "Platform/Host/Document/Views/PictureSource.h"
#include "Platform/Host/Document/Views/ShownChannels.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
// The image as it will be once what floats is put down.
void ShowFloat(const PaintDocument& document, RgbImage& shown) {
    const ImageDocInfo& info = document.info;
    const int32_t top = info.floatPosition.v - info.image->area.top,
                  left = info.floatPosition.h - info.image->area.left;
    const PixelRect part =
        Intersect({top, left, top + info.floatHeight, left + info.floatWidth},
                  {shown.top, shown.left, shown.top + shown.height, shown.left + shown.width});
    ImageRef copy;
    if (IsEmpty(part) || DuplicateImageDoc(info.image, &copy) != kNoError) return;
    const HeldImage held(copy);
    LiftedPixels lifted = LiftedFrom(document);
    for (LiftedPlane& plane : lifted.planes) plane.live = copy->channels[plane.index].channel;
    PutDown(lifted, info.floatPosition);

    const RgbImage together = SourceOf(copy, HiddenColors(info.image), false).read(part);
    const std::vector<uint8_t> selected = Pixels(
        *SelectedShape(document), {part.top - top, part.left - left, part.bottom - top, part.right - left});
    for (size_t from = 0; from < selected.size(); ++from) {
        if (!selected[from]) continue;
        const size_t y = size_t(part.top - shown.top) + from / size_t(together.width),
                     x = size_t(part.left - shown.left) + from % size_t(together.width),
                     to = y * size_t(shown.width) + x;
        std::copy_n(&together.pixels[from * 3], 3, &shown.pixels[to * 3]);
        if (!shown.opacity.empty())
            shown.opacity[to] = together.opacity.empty() ? 255 : together.opacity[from];
    }
}

void LayOnChequers(RgbImage& shown) {
    constexpr size_t kSide = 8;
    for (size_t i = 0, width = size_t(shown.width); i < shown.opacity.size(); ++i) {
        const int32_t ground = ((size_t(shown.top) + i / width) / kSide +
                                (size_t(shown.left) + i % width) / kSide) %
                                       2
                                   ? 204
                                   : 255,
                      opacity = shown.opacity[i];
        for (size_t c = 0; c < 3; ++c)
            shown.pixels[i * 3 + c] =
                uint8_t((shown.pixels[i * 3 + c] * opacity + ground * (255 - opacity)) / 255);
    }
    shown.opacity.clear();
}

PathPoint Through(const double* matrix, double h, double v) {
    return {h * matrix[0] + v * matrix[3] + matrix[6], h * matrix[1] + v * matrix[4] + matrix[7]};
}

// The part of an area of the view that pixels of the image may lie in.
PixelRect InView(const ImageDocInfo& info, const ShortRect& pixels, const RECT& area) {
    const ShortRect box = PixelsInView(info, {pixels.top, pixels.left, pixels.bottom, pixels.right});
    return Intersect({box.top, box.left, box.bottom, box.right},
                     {area.top, area.left, area.bottom, area.right});
}

// The pixel of the image under one of the view.
POINT PixelUnder(const ImageDocInfo& info, int32_t x, int32_t y) {
    const PathPoint point = Through(info.viewToDocument, x + 0.5, y + 0.5);
    return {LONG(std::floor(std::clamp<double>(point.x, -1, info.width))),
            LONG(std::floor(std::clamp<double>(point.y, -1, info.height)))};
}

// It shows once there is room between its lines.
void DrawGrid(HDC context, const ImageDocInfo& info, const RECT& area) {
    constexpr double kLeastPixelSide = 4;
    if (std::hypot(info.documentToView[0], info.documentToView[1]) < kLeastPixelSide) return;
    const PixelRect box = InView(info, info.imageRect, area);
    for (int32_t y = box.top; y < box.bottom; ++y)
        for (int32_t x = box.left; x < box.right; ++x) {
            const POINT pixel = PixelUnder(info, x, y), before = PixelUnder(info, x - 1, y - 1);
            const bool isInside =
                pixel.x >= 0 && pixel.y >= 0 && pixel.x < info.width && pixel.y < info.height;
            if (isInside && (pixel.x != before.x || pixel.y != before.y))
                SetPixel(context, x, y, RGB(192, 192, 192));
        }
}

// What floats, and a chequered ground under all when that is asked for.
void ShowFloatAndTransparency(ImageRef image, RgbImage& shown) {
    const PaintDocument* edited = FindPaintDocument(GetPaintEditDocument());
    if (!edited || edited->info.image != image || shown.pixels.empty()) return;
    if (edited->info.selectionKind == kSelectionFloating) ShowFloat(*edited, shown);
    // Only a window has it, not what is exported.
    if (edited->info.transparencyPreview && hostGlobals->currentView->showsMarks) LayOnChequers(shown);
}

// The edges of the selection, and the grid of fat bits, in an area of the view.
void DrawMarks(HDC context, const RECT& area) {
    const PaintDocument* edited = FindPaintDocument(GetPaintEditDocument());
    if (!edited) return;
    MeasurePaintView();
    if (edited->info.fatBits) DrawGrid(context, edited->info, area);
    if (edited->info.edgesShown && edited->info.selectionKind != kSelectionNone)
        DrawSelectionEdges(context, *edited, area);
}

struct PaintMarks : ViewAddition {
    void BeforeDrawing() override { ShowStroke(); }
    void AddToImage(ImageRef image, RgbImage& shown) override { ShowFloatAndTransparency(image, shown); }
    void BeforePainting() override {
        HideBrushOutline();
        ExchangePreview();
    }
    void DrawAboveHandles(HDC context, const RECT& area) override { DrawMarks(context, area); }
    void AfterPainting() override {
        ExchangePreview();
        ShowBrushOutline();
    }
} paintMarks;
} // namespace

void BuildPaintMarks() {
    AddToViews(paintMarks);
}
