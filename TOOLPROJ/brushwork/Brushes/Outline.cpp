#include "TOOLPROJ/brushwork/Brushes/Outline.h"

#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/brushwork/Brushes/BrushList.h"
#include "TOOLPROJ/brushwork/Brushes/Matrix3.h"
#include "TOOLPROJ/brushwork/Frame/Pointer.h"
#include "TOOLPROJ/kits/raster/Bits.h"

#include <cmath>
#include <optional>
#include <vector>

namespace {
constexpr int32_t kBlankCursorId = 3331;
constexpr Status kOutlineTooBig = -111, kOutlineTooSmall = -222;
constexpr int32_t kLeastSide = 6, kMostSide = 150;
constexpr DWORD kMoveMilliseconds = 20;

struct Outline {
    // What it was built for.
    BrushRef brush;
    Matrix3 matrix{};

    Status code = kNoError;
    SIZE size{};
    std::vector<uint8_t> bits;
    HCURSOR cursor;

    int32_t RowBytes() const { return (size.cx + 31) / 32 * 4; }
};

struct {
    Outline outline;
    bool enabled = false;
    std::optional<POINT> drawnAt;             // its top left corner in the view
    std::optional<ZVFixedPoint> lastPosition; // while it is shown there, in whichever way
    DWORD lastTick = 0;
} state;

void BuildOutlineCursor(Outline& outline) {
    const int32_t width = GetSystemMetrics(SM_CXCURSOR), height = GetSystemMetrics(SM_CYCURSOR);
    if (outline.size.cx > width || outline.size.cy > height) return;
    std::vector<uint8_t> kept(size_t(width * height / 8), 0xFF), inverted(kept.size());
    CopyBitRows(outline.size.cy, outline.size.cx, outline.bits.data(), outline.RowBytes(), 0, inverted.data(),
                width / 8, 0);
    outline.cursor = CreateCursor(hostGlobals->hostInstance, outline.size.cx / 2, outline.size.cy / 2, width,
                                  height, kept.data(), inverted.data());
}

Status BuildBrushOutline(Outline& outline) {
    const AcquiredBrushes brushes;
    if (!brushes || !outline.brush) return kNotAvailable;
    const ChannelRef shape = brushes->GetBrushChannel(outline.brush);
    const PixelRect all = BoundsOf(shape);
    const double width = all.right, height = all.bottom;
    DoublePoint corners[] = {{0, 0}, {width, 0}, {width, height}, {0, height}};
    TransformPointsByMatrix(outline.matrix, corners);
    const DoubleRect bounds = ComputePointsBounds(corners);
    const double across = std::ceil(bounds.right - bounds.left), down = std::ceil(bounds.bottom - bounds.top);
    if (std::min(across, down) < kLeastSide) return kOutlineTooSmall;
    if (std::max(across, down) > kMostSide) return kOutlineTooBig;

    const SIZE size = outline.size = {LONG(across), LONG(down)};
    std::vector<uint8_t> pixels(size_t(Area(all))), shown(size_t(size.cx * size.cy));
    if (const Status status = ReadPixels(shape, all, {pixels.data(), all.right})) return status;
    ResamplePlaneByMatrix({pixels.data(), all.right}, {all.right, all.bottom},
                          InvertMatrix3(TranslateMatrix3(outline.matrix, -bounds.left, -bounds.top)),
                          {shown.data(), size.cx}, size);
    const int32_t rowBytes = outline.RowBytes();
    std::vector<uint8_t> dense(size_t(rowBytes * size.cy));
    PackBitRows(size.cy, size.cx, shown.data(), size.cx, dense.data(), rowBytes);
    InvertBitRows(size.cy, size.cx, dense.data(), rowBytes, 0);
    outline.bits.resize(dense.size());
    OutlineBitMask(size.cy, size.cx, dense.data(), outline.bits.data(), rowBytes, rowBytes);
    BuildOutlineCursor(outline);
    return kNoError;
}

void Invert(POINT place) {
    Outline& outline = state.outline;
    const PixelRect all{0, 0, outline.size.cy, outline.size.cx};
    const PSPixelMap map{1, all, kBitmapMode, outline.RowBytes(), 0, 0, outline.bits.data()};
    const ShortRect rect = Narrow(Moved(all, place.y, place.x));
    const ObjectDrawProcs& view = *hostGlobals->currentView->objectProcs;
    host->XorImageMapToDC(&map, &all, view.BeginViewDrawing(), &rect);
    view.EndViewDrawing();
}

bool IsOutlineOfPresentBrush(const Matrix3& toView) {
    return state.outline.brush == GetBrush(ModuleData().currentBrush) && state.outline.matrix == toView;
}

void MakeOutline(const Matrix3& toView) {
    DisposeBrushOutline();
    Outline& outline = state.outline;
    outline.brush = GetBrush(ModuleData().currentBrush);
    outline.matrix = toView;
    outline.code = WithMemory([&] { return BuildBrushOutline(outline); });
}

// What the pointer is instead of an outline that can't be shown; 0 when it can.
int16_t StandInFor(const Outline& outline) {
    if (!outline.code) return 0;
    return outline.code == kOutlineTooSmall ? kPaintCursorPrecise : kPaintCursorTool;
}

void DrawIntoView(const Outline& outline, ZVFixedPoint point) {
    const DoublePoint middle =
        TransformPointByMatrix({double(point.h) / kFixedOne, double(point.v) / kFixedOne}, outline.matrix);
    state.drawnAt = {LONG(std::floor(middle.x + 0.5)) - outline.size.cx / 2,
                     LONG(std::floor(middle.y + 0.5)) - outline.size.cy / 2};
    Invert(*state.drawnAt);
}

void PlaceOutline(ZVFixedPoint point) {
    state.lastPosition = point;
    ModuleData().cursorOverride = StandInFor(state.outline);
    if (!state.outline.code && !state.outline.cursor) DrawIntoView(state.outline, point);
}

// Others set theirs between two moves.
void SetOutlineCursor(const Outline& outline) {
    if (outline.code) return;
    if (outline.cursor)
        SetCursor(outline.cursor);
    else
        host->SetModuleCursor(moduleInstance, kBlankCursorId);
}

// It stays where it is shown already, and doesn't follow each small step of a fast hand.
bool IsMoveDue(ZVFixedPoint point) {
    const DWORD now = GetTickCount();
    const bool hasWaited = now - state.lastTick > kMoveMilliseconds;
    if (hasWaited) state.lastTick = now;
    const auto& last = state.lastPosition;
    return !last || (hasWaited && (last->v != point.v || last->h != point.h));
}

// The point is in pixels of the image.
void DrawBrushOutline(const ImageDocInfo& info, ZVFixedPoint point, bool forced) {
    const bool isMoveDue = IsMoveDue(point);
    if (!state.enabled) return;
    const Matrix3 toView = std::to_array(info.documentToView);
    const bool isPresent = IsOutlineOfPresentBrush(toView);
    if (!isPresent || isMoveDue || forced) EraseOutlineIfDrawn();
    if (!isPresent) MakeOutline(toView);
    if (!state.lastPosition) PlaceOutline(point);
    SetOutlineCursor(state.outline);
}

ZVFixedPoint ViewPointToDocument(const ImageDocInfo& info, ShortPoint viewPoint) {
    const DoublePoint point = TransformPointByMatrix({double(viewPoint.h), double(viewPoint.v)},
                                                     std::to_array(info.viewToDocument));
    const auto fixed = [](double place) {
        return Fixed(std::clamp<double>(place * kFixedOne, INT32_MIN, INT32_MAX));
    };
    return {fixed(point.y), fixed(point.x)};
}

ZVFixedPoint MousePoint(const ImageDocInfo& info) {
    ShortPoint mouse;
    host->GetMouseViewPoint(&mouse);
    return ViewPointToDocument(info, mouse);
}

bool IsPointInImage(const ImageDocInfo& info, ZVFixedPoint point) {
    return Contains(info.imageRect, point.v >> 16, point.h >> 16);
}

// Null unless the pointer is the outline.
const ImageDocInfo* OutlinedImage() {
    return GetPaintCursorKind() == kPaintCursorBrush ? EditedImageInfo() : nullptr;
}
} // namespace

void EraseOutlineIfDrawn() {
    if (state.drawnAt) Invert(*state.drawnAt);
    ResetOutlineState();
}

void EraseBrushOutline() {
    if (state.drawnAt) EraseOutlineIfDrawn();
}

void RedrawBrushOutline() {
    if (const ImageDocInfo* info = OutlinedImage()) DrawBrushOutline(*info, MousePoint(*info), false);
}

// This also finds out when an outline that couldn't be shown can be again.
void ShowOutlineAtMouse(PaintOutlinePoint& request) {
    const ImageDocInfo* info = EditedImageInfo();
    if (ModuleData().paintCursorKind != kPaintCursorBrush || !info) return;
    request = {MousePoint(*info), 1};
    DrawBrushOutline(*info, request.point, false);
}

void ShowBrushOutlineAt(ZVFixedPoint documentPoint) {
    const ImageDocInfo* info = OutlinedImage();
    if (!info) return;
    const ZVFixedPoint point = ViewPointToDocument(*info, host->DocumentToViewPoint(documentPoint));
    if (IsPointInImage(*info, point)) DrawBrushOutline(*info, point, true);
}

void SetOutlineEnabled(bool on) {
    EraseOutlineIfDrawn();
    state.enabled = on;
    RedrawBrushOutline();
}

void ResetOutlineState() {
    state.drawnAt.reset();
    state.lastPosition.reset();
}

void DisposeBrushOutline() {
    if (state.outline.cursor) DestroyCursor(state.outline.cursor);
    state.outline = {};
    ResetOutlineState();
}
