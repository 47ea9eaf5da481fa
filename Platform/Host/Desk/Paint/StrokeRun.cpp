#include "Platform/Host/Desk/Paint/StrokeRun.h"

#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {
constexpr double kRounding = 1e-6;
StrokeRun* underWay = nullptr;

// Which part of a movement leads a pixel away from the step before it; more than 1 when none does. Thin lines
// are a pixel further in the next row or column, so that they get no corners.
double PartToNextStep(const StrokePoint& step, const StrokePoint& from, const StrokePoint& to, bool isThin) {
    const double down = to.v - from.v, right = to.h - from.h, v = from.v - step.v, h = from.h - step.h;
    if (isThin) {
        const auto part = [](double gone, double way) {
            return way == 0 ? HUGE_VAL : (std::copysign(1, way) - gone) / way;
        };
        return std::min(part(v, down), part(h, right));
    }
    const double square = down * down + right * right, along = v * down + h * right;
    const double missing = std::max(1 - v * v - h * h, 0.0);
    return square == 0 ? HUGE_VAL : (std::sqrt(along * along + square * missing) - along) / square;
}

bool AreInOnePixel(const StrokePoint& a, const StrokePoint& b) {
    const auto pixel = [](double place) { return std::floor(place + kRounding); };
    return pixel(a.v) == pixel(b.v) && pixel(a.h) == pixel(b.h);
}
} // namespace

StrokeRun::StrokeRun(DocumentRef reference, FilterEntry entry, void* toolData, BrushRef brush)
    : PluginRun(reference, entry) {
    data = toolData;
    TakeBrush(brush);
    underWay = this;
}

StrokeRun::~StrokeRun() {
    underWay = nullptr;
}

void StrokeRun::TakeBrush(BrushRef brush) {
    const void* table = nullptr;
    const BasicSuite& broker = *GetBasicSuite();
    if (!brush || broker.AcquireSuite("ZV Brush Suite", 1, &table) != kNoError) {
        brushPixels = {255};
        extension.brushRect = {0, 0, 1, 1};
        extension.brushSpacing = 1;
    } else {
        const BrushSuite& brushes = *static_cast<const BrushSuite*>(table);
        BrushInfo info;
        brushes.GetBrushInfo(brush, &info);
        const Channel& shape = *FindChannel(brushes.GetBrushChannel(brush));
        brushPixels.resize(size_t(shape.Height()) * size_t(shape.Width()));
        shape.Read(shape.Bounds(), brushPixels.data(), shape.Width(), 1);
        extension.brushRect = info.bounds;
        extension.brushHotSpotV = int16_t(info.bounds.bottom / 2);
        extension.brushHotSpotH = int16_t(info.bounds.right / 2);
        extension.brushAntiAliased = info.kind == kBrushKindComputed || info.antiAlias;
        const int32_t diameter = std::max(info.bounds.bottom, info.bounds.right);
        extension.brushSpacing = std::max(diameter * info.spacing / 100, 1);
        broker.ReleaseSuite("ZV Brush Suite", 1);
    }
    extension.brushData = brushPixels.data();
    extension.brushRowBytes = extension.brushRect.right;
}

Status StrokeRun::Run(ReplacedPixels& replaced) {
    Status status = Send(kFilterSelectorPrepare);
    if (status == kNoError) status = Send(kFilterSelectorStart);
    if (status == kNoError) {
        if (StrokePoint pressed; GetPointerPosition(extension.documentRef, &pressed)) SetPointer(pressed);
        status = Send(kPaintSelectorStrokeBegin);
        if (status == kNoError) {
            status = FollowPointer();
            // Brings what is still pending onto the image, and frees the tool's buffers.
            const Status end = Send(kPaintSelectorStrokeEnd);
            if (status == kNoError) status = end;
        }
    }
    Send(kFilterSelectorFinish);
    if (status == kNoError) replaced = pixels.Keep(record.autoMask);
    return status;
}

// Steps whenever the pointer has got a pixel further, however many movements that takes, and in place while
// it rests.
Status StrokeRun::FollowPointer() {
    const DocumentRef painted = extension.documentRef;
    StrokePoint from, to;
    if (!GetPointerPosition(painted, &from)) return kNoError;
    StrokePoint step = from;
    const bool isThin = extension.brushSpacing <= 1;
    Status status = Send(kPaintSelectorStrokeStep);
    const auto stepTo = [&](const StrokePoint& point) {
        SetPointer(step = point);
        status = Send(kPaintSelectorStrokeStep);
    };
    while (status == kNoError && IsMouseStillDown() && GetPointerPosition(painted, &to)) {
        if (to.v == from.v && to.h == from.h) stepTo({step.v, step.h, to.pressure});
        while (status == kNoError) {
            const double part = PartToNextStep(step, from, to, isThin);
            if (part > 1 + kRounding) break;
            from = {std::lerp(from.v, to.v, part), std::lerp(from.h, to.h, part),
                    std::lerp(from.pressure, to.pressure, part)};
            stepTo(from);
        }
        from = to;
    }
    // In an enlarged view it's seen whether a line reaches the pixel where it was let go.
    if (status == kNoError && isThin && !AreInOnePixel(step, from)) stepTo(from);
    return status;
}

void StrokeRun::SetPointer(const StrokePoint& point) {
    const ShortPoint origin = record.isFloating ? record.floatCoord : ShortPoint{};
    extension.pointerV = Fixed(std::lround((point.v - origin.v) * kFixedOne));
    extension.pointerH = Fixed(std::lround((point.h - origin.h) * kFixedOne));
    // 0 would say that there is no pen.
    extension.pressure = Fixed(std::ceil(std::clamp(point.pressure, 0.0, 1.0) * kFixedOne));
}

Status StrokeRun::SetFilterProc(FilterEntry driven) {
    pixels.Restart();
    Status status = kNoError;
    for (const ShortRect& rect : WorkRects(kTileSide)) {
        BeginRect(driven, rect);
        for (bool isDone = false; !isDone;) status = ProcessRect(driven, &isDone);
        if (status != kNoError) break;
    }
    RedrawLater(record.filterRect);
    return status;
}

void StrokeRun::PreviewInvalidate() {
    pixels.Restart();
    RedrawLater(record.filterRect);
}

void StrokeRun::TakeRedrawRequest() {
    if (!extension.redrawFlag) RedrawLater(std::exchange(extension.redrawRect, {}));
}

void StrokeRun::RedrawLater(const ShortRect& rect) {
    if (rect.top >= rect.bottom || rect.left >= rect.right) return;
    PaintSession().InvalidatePaintRect(extension.documentRef, &rect);
    isRedrawPending = true;
}

void StrokeRun::Show() {
    if (!std::exchange(isRedrawPending, false)) return;
    ReplacedPixels painted = pixels.Preview(record.autoMask);
    pixels.Exchange(painted);
    RefreshDocumentWindow();
    pixels.Exchange(painted);
}

bool IsStrokeUnderWay() {
    return underWay;
}

void ShowStroke() {
    if (underWay) underWay->Show();
}
