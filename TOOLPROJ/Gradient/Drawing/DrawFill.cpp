#include "TOOLPROJ/Gradient/Drawing/DrawFill.h"

#include "TOOLPROJ/Gradient/Drawing/BandPainter.h"
#include "TOOLPROJ/Gradient/Drawing/Bands.h"
#include "TOOLPROJ/Gradient/Drawing/Pixels.h"
#include "TOOLPROJ/Gradient/Texts.h"

#include <new>

namespace {

// What GetOutputMode answers.
enum OutputMode : int32_t { kScreen, kPrinter, kPictureDevice, kInkList, kOtherPictureDevice, kFontList };

// ViewSettings.drawMode.
constexpr int32_t kPreviewMode = -999;
constexpr int32_t kPrintMode = 1;
constexpr int32_t kVectorMode = 3;
constexpr bool LeavesFillsOut(int32_t drawMode) {
    return drawMode == 7 || drawMode == 8;
}

// Tells what a printer is waiting for.
class [[nodiscard]] PrintingProgress {
public:
    explicit PrintingProgress(TextId text) : isShown(host->GetOutputMode() == kPrinter) {
        if (isShown) hostGlobals->hostServices->status->BeginStatusText(LoadResString(text));
    }
    ~PrintingProgress() {
        if (isShown) hostGlobals->hostServices->status->EndStatusProgress();
    }
    PrintingProgress(const PrintingProgress&) = delete;

private:
    const bool isShown;
};

Transform ToDevice(const ViewSettings& settings) {
    Transform map = settings.hasMatrix ? Transform::Of(settings.matrix) : Transform{};
    if (settings.hasAxes) map = map.Then(Transform::Of(settings.axes));
    const Transform scale{{FromFixed(settings.scaleH), 0}, {0, FromFixed(settings.scaleV)}, {}};
    return map.Then({{1, 0}, {0, 1}, FromFixed(settings.origin) * -1}).Then(scale);
}

void DrawPlaceholder(const Box& area) {
    ColorSpec noInk, allInks;
    host->MakeCMYKColor({0, 0, 0, 0}, &noInk);
    host->MakeCMYKColor({0xffff, 0xffff, 0xffff, 0xffff}, &allInks);
    View().ResetViewPen();
    View().SetViewFill(kFillColor, &noInk, sizeof noInk, nullptr);
    View().SetViewPen(kFillColor, &allInks, sizeof allInks, nullptr);
    const FixedRect rect = ToFixed(area);
    View().DrawViewRect(kDrawFrameAndFill, &rect);
    View().DrawViewLine({rect.top, rect.left}, {rect.bottom, rect.right});
    View().DrawViewLine({rect.top, rect.right}, {rect.bottom, rect.left});
}

// The screen gets few enough to be redrawn fast, and no more than a small area can show.
int32_t CountBands(int32_t kind, const FillLayout& layout, int32_t quality) {
    const ViewSettings& settings = ViewState();
    if (host->GetOutputMode() != kScreen || settings.drawMode == kPreviewMode || host->WantsFullRamp())
        return kFullRamp;
    const auto count = int32_t(std::clamp<int64_t>(int64_t(40) * quality / 100, 25, 80));
    if (settings.drawMode == kPrintMode) return count;
    const Point size = layout.toDevice(layout.area).Size() * (IsBoxKind(kind) ? 2 : 1);
    return 2 * int32_t(std::clamp<double>(std::round(std::max(size.x, size.y)), 10, count));
}

// When memory for an image is short, plain bands still draw.
Status DrawAsImage(const Gradient& gradient, const FillLayout& layout, bool asBands, int32_t count) try {
    if (asBands) return DrawMaskedBands(gradient, layout, count);
    DrawPixels(gradient, layout, PixelsOf(layout), ViewState().drawMode == kPreviewMode);
    return kNoError;
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}

} // namespace

Status DrawFill(const FillDrawParams& request) {
    const int32_t drawMode = ViewState().drawMode, output = host->GetOutputMode();
    if (host->IsDrawingSuppressed() || LeavesFillsOut(drawMode)) return kNoError;
    const KeptViewState kept;
    const Box area = FromFixed(request.area);
    Gradient gradient = Gradient::Of(request.fill).value_or(Gradient(1));
    SanitizeGradientRecord(gradient);
    if (gradient->kind == kGradientNone) {
        DrawPlaceholder(area);
        return kNoError;
    }
    if (output == kInkList || output == kFontList) {
        ReportInks(gradient, area.topLeft);
        return kNoError;
    }
    NormalizeGradientStops(gradient);

    FillLayout layout{BoundsFromGeometry(request.geometry, area), area, ToDevice(ViewState()),
                      request.object};
    if (gradient->kind == kGradientShape && request.object != kNoObject)
        layout.bounds = FillBoundsOf(request.object);
    const int32_t count = CountBands(gradient->kind, layout, request.quality);
    const PrintingProgress progress(kTextGeneratingGradient);

    const bool isForDevice = output != kScreen || drawMode == kVectorMode;
    bool asBands = gradient.Has(kGradientBands);
    if (isForDevice) {
        asBands = true;
    } else if (drawMode == kPreviewMode) {
        asBands = false;
        if (gradient->kind == kGradientShape) gradient->kind = kGradientRectangular;
    } else if (!layout.IsUpright()) {
        asBands = gradient->kind != kGradientShape;
    }
    const bool isDirect = isForDevice && !HasTransparentStops(gradient);
    if (isDirect || DrawAsImage(gradient, layout, asBands, count) != kNoError)
        DrawBands(gradient, layout, count);
    return kNoError;
}

bool DrawGradientFill(ObjectRef mask, const PSPixelMap* pixels, const PixelRect* area, int32_t,
                      const FixedRect* bounds, const Matrix* matrix, const ViewSettings* settings) try {
    if (area->bottom <= area->top || area->right <= area->left || host->GetObjectKind(mask) != kObjKindRect)
        return false;
    const PixelRect& room = pixels->bounds;
    if (area->top < room.top || area->left < room.left || area->bottom > room.bottom ||
        area->right > room.right)
        return false;
    std::optional<Gradient> gradient = Gradient::Of(host->GetObjectFill(mask));
    if (!gradient) return false;
    SanitizeGradientRecord(*gradient);
    if ((*gradient)->kind == kGradientNone) return false;
    NormalizeGradientStops(*gradient);

    ViewSettings view = settings ? *settings : ViewState();
    if (matrix) {
        view.hasMatrix = 1;
        view.matrix = *matrix;
    }
    const PrintingProgress progress(kTextGeneratingTransparency);
    ByteMap opacities =
        BuildIndexMap(*gradient, {FromFixed(*bounds), FromFixed(*bounds), ToDevice(view), mask}, *area);
    opacities.LookUp(RampPlanes(*gradient).data()); // the stops are grey: the first plane says it all
    for (int32_t y = 0; y < opacities.height; ++y) {
        uint8_t* target = pixels->baseAddr + ptrdiff_t(area->top - room.top + y) * pixels->rowBytes +
                          ptrdiff_t(area->left - room.left) * pixels->colBytes;
        for (int32_t x = 0; x < opacities.width; ++x)
            target[ptrdiff_t(x) * pixels->colBytes] = opacities.Row(y)[x];
    }
    return true;
} catch (const std::bad_alloc&) {
    return false;
}
