#include "TOOLPROJ/brushwork/Strokes/Stroke.h"

#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/brushwork/Brushes/Outline.h"
#include "TOOLPROJ/brushwork/Strokes/Compositor.h"
#include "TOOLPROJ/kits/raster/Sampling.h"

#include <cmath>

namespace {
constexpr double kRepeatSeconds = 0.25;
constexpr int32_t kMostShiftedSide = 32;
constexpr int64_t kWastedPixels = 8;
constexpr uint8_t kOnePixel = kFull;

int32_t Scaled(int32_t length, double size) {
    return int32_t(length * size + 0.5);
}

// The hot spot of a smaller brush. It goes by the length that the brush has, so that no edge of a dab that
// shrinks moves outwards.
int32_t HotSpotIn(int32_t length, int32_t hotSpot, int32_t fullLength) {
    return (2 * hotSpot * length + fullLength - 1) / (2 * fullLength);
}

// How many changed pixels are worth a redraw. Those of the tools that read neighbours are cheap to show, and
// with a small brush they wait much longer.
int32_t RedrawThreshold(int64_t brushArea, bool readsNeighbours) {
    constexpr int64_t kLargeBrush = 4096;
    const double area = double(brushArea);
    const double threshold = readsNeighbours && brushArea < kLargeBrush
                                 ? std::exp2(std::pow(area, 0.995) / (5 * std::log2(area + 1)) + 11.8)
                                 : area * 2.26 + 4093;
    return int32_t(std::min<double>(threshold, INT32_MAX));
}
} // namespace

void StrokeEntry(int16_t selector, FilterRecord* record, void** data, Status* result) {
    *result = WithMemory([&] { return static_cast<Stroke*>(*data)->Serve(selector, *record); });
}

Stroke::Stroke(const PaintToolData& tool, const PaintBegin& press)
    : rules(*tool.Row().stroke), press(press), options(tool.options),
      mode(ModeForImage(tool, press.imageMode)), paintsCoverage(rules.stamp), propertyList(tool.propertyList),
      usesBrush(tool.Row().Has(kUsesBrushes)) {}

Status Stroke::Run() {
    void* data = this;
    return press.session->RunPaintStroke(press.document, propertyList, &data);
}

Status Stroke::Serve(int16_t selector, FilterRecord& filterRecord) {
    record = &filterRecord;
    switch (selector) {
    case kFilterSelectorPrepare:
        Extension().usesBrush = Extension().usesPointer = true;
        Extension().usesCoverage = rules.stamp;
        return kNoError;
    case kPaintSelectorStrokeBegin:
        return BeginStroke();
    case kPaintSelectorStrokeStep:
        return Step();
    case kPaintSelectorStrokeEnd: {
        const Status status = Redraw();
        End();
        return status;
    }
    }
    return kNoError;
}

Status Stroke::BeginStroke() {
    FilterHostExtension& extension = Extension();
    if (!usesBrush) {
        extension.brushRect = {0, 0, 1, 1};
        extension.brushHotSpotV = extension.brushHotSpotH = 0;
        extension.brushData = &kOnePixel;
    }
    scaledMask.resize(size_t(Height(extension.brushRect) + 1) * size_t(Width(extension.brushRect) + 1));
    extension.SetPreview(1);
    extension.redrawThreshold = RedrawThreshold(Area(extension.brushRect), ReadsNeighbours());
    dabCounter = extension.brushSpacing;
    seed = int32_t(GetTickCount());
    return Begin();
}

Status Stroke::Step() {
    const ZVFixedPoint position{Extension().pointerV, Extension().pointerH};
    if (lastPosition && lastPosition->v == position.v && lastPosition->h == position.h) return StayInPlace();
    lastPosition = position;
    lastStepTime = host->GetTimeSeconds();
    const bool isDue = rules.spacing == Spacing::kEveryStep || ++dabCounter >= Extension().brushSpacing;
    return isDue ? LayDab() : kNoError;
}

Status Stroke::StayInPlace() {
    const double now = host->GetTimeSeconds();
    if (rules.repeatsAtRest && now - lastStepTime >= kRepeatSeconds) {
        lastStepTime = now;
        dabCounter = Extension().brushSpacing; // so the way from here has no gap
        if (const Status status = LayDab()) return status;
    }
    return Redraw();
}

// Answers the size of the next dab, 0 to 1, and takes the fade one step on.
double Stroke::Fade(uint8_t* strength) {
    const Fixed pressure = Extension().pressure > 0 ? std::min(Extension().pressure, kFixedOne) : kFixedOne;
    const double before = fadeFactor;
    if (options.fadeSteps > 0) fadeFactor = std::max(fadeFactor - 1.0 / options.fadeSteps, 0.0);

    int32_t level = options.strength;
    if (options.fadeStrength) level = int32_t(level * (rules.fadesFirstDab ? fadeFactor : before));
    if (options.pressureStrength) level = level * pressure >> 16;
    *strength = uint8_t(level);
    const double size = options.fadeSize ? before : 1;
    return options.pressureSize ? pressure * size / kFixedOne : size;
}

Status Stroke::LayDab() {
    uint8_t strength = 0;
    const double size = Fade(&strength);
    const int32_t spacing = Extension().brushSpacing;
    if (rules.spacing == Spacing::kWithSize) dabCounter -= std::max(Scaled(spacing, size), 1);
    if (rules.spacing == Spacing::kFixed) dabCounter -= spacing;

    const std::optional<Dab> dab = PlaceDab(size, strength);
    if (!dab) return kNoError;
    const bool showsNeighbours = rules.neighbours == Neighbours::kReadAndRedrawn;
    const ShortRect shown = showsNeighbours ? Narrow(Grown(dab->rect, 1)) : dab->rect;
    const bool redrawsFirst = rules.redraw == RedrawRule::kBeforeWastedArea;
    Status status = redrawsFirst && IsRedrawDue(shown) ? Redraw() : kNoError;
    if (!status) status = PaintDab(*dab);
    if (!status && !redrawsFirst && IsRedrawDue(shown)) status = Redraw();
    changed = Union(changed, shown);
    return status;
}

PixelRect Stroke::BrushAtPointer() const {
    const FilterHostExtension& extension = Extension();
    return Moved(Wide(extension.brushRect), PointerPixel().v - extension.brushHotSpotV,
                 PointerPixel().h - extension.brushHotSpotH);
}

// Nothing when none of it may be painted.
std::optional<Dab> Stroke::PlaceDab(double size, uint8_t strength) {
    const FilterHostExtension& extension = Extension();
    const ShortRect& brush = extension.brushRect;
    const int32_t height = Scaled(brush.bottom, size), width = Scaled(brush.right, size);
    const bool isFullSize = size == 1;
    const bool isSmooth = extension.brushAntiAliased && !HasFixedColors(record->imageMode);
    const bool mayShift = rules.subpixels == Subpixels::kWithinBrush ||
                          (rules.subpixels == Subpixels::kWhenAntiAliased && isSmooth);
    const bool isShifted = mayShift && isFullSize && std::max(height, width) <= kMostShiftedSide;
    const int32_t extra = isShifted && rules.subpixels == Subpixels::kWhenAntiAliased;
    const PixelRect whole = Moved(PixelRect{0, 0, height + extra, width + extra},
                                  PointerPixel().v - HotSpotIn(height, extension.brushHotSpotV, brush.bottom),
                                  PointerPixel().h - HotSpotIn(width, extension.brushHotSpotH, brush.right));

    PixelRect rect = Intersection(whole, record->filterRect);
    if (ReadsNeighbours())
        rect = Intersection(rect, PixelRect{1, 1, record->imageSize.v - 1, record->imageSize.h - 1});
    if (record->isFloating)
        rect = Intersection(rect, Moved(PixelRect{0, 0, record->wholeSize.v, record->wholeSize.h},
                                        -record->floatCoord.v, -record->floatCoord.h));
    if (IsEmpty(rect)) return {};

    Rows mask{extension.brushData, extension.brushRowBytes};
    if (!isFullSize) mask = ShrinkBrush(height, width);
    if (isShifted) {
        // A stamp stays where it is for the middle of a pixel, but a dab for the pixel's corner.
        const auto fromMiddle = [](Fixed place) { return place % kFixedOne + kFixedOne / 2; };
        ShiftStampSubpixel(fromMiddle(extension.pointerH), fromMiddle(extension.pointerV), height, width,
                           mask.data, mask.rowBytes, scaledMask.data(), width + 1);
        mask = {scaledMask.data(), width + 1};
    }
    return Dab{Narrow(rect), whole, mask, strength, isFullSize};
}

Rows Stroke::ShrinkBrush(int32_t height, int32_t width) {
    const FilterHostExtension& extension = Extension();
    const Rows brush{extension.brushData, extension.brushRowBytes};
    const OutRows small{scaledMask.data(), width};
    for (int32_t row = 0; row < extension.brushRect.bottom; ++row)
        ShrinkRow(extension.brushRect.right, brush.At(row, 0).data, 1, width, small.At(row, 0).data, 1);
    for (int32_t column = 0; column < width; ++column)
        ShrinkRow(extension.brushRect.bottom, small.data + column, width, height, small.data + column, width);
    return small;
}

Status Stroke::PaintDab(const Dab& dab) {
    const Status status = ForEachTilePart(dab.rect, [&](const ShortRect& tile) {
        Extension().paintRect = tile;
        if (const Status failure = AskForPlanes(*record, {}, {}, 0)) return failure;
        const Rows mask = dab.MaskAt(tile);
        rules.stamp(Height(tile), Width(tile), mask.data, Extension().paintData, mask.rowBytes,
                    Extension().paintRowBytes, dab.strength);
        return kNoError;
    });
    return status ? status : HandBack(*record);
}

bool Stroke::IsRedrawDue(const ShortRect& dab) const {
    const double waited = host->GetTimeSeconds() - lastRedrawTime;
    const int64_t withDab = Area(Union(changed, dab));
    if (rules.redraw == RedrawRule::kWastedArea || rules.redraw == RedrawRule::kBeforeWastedArea)
        return withDab > Area(changed) + Area(dab) + kWastedPixels || waited > rules.redrawInterval;
    const int64_t area = rules.redraw == RedrawRule::kChangedArea ? Area(changed) : withDab;
    return area >= Extension().redrawThreshold || waited >= rules.redrawInterval;
}

// After a failure the rectangle is tried again the next time.
Status Stroke::Redraw() {
    const auto apply = [&](const ShortRect& tile) {
        Extension().paintRect = tile;
        const Status status = ApplyTile(tile);
        return status ? status : Show(tile);
    };
    if (const Status status = paintsCoverage ? ForEachTilePart(changed, apply) : Show(changed)) return status;
    changed = {};
    const double now = host->GetTimeSeconds();
    lastRedrawTime = rules.countsWholeSeconds ? std::trunc(now) : now;
    return kNoError;
}

Status Stroke::ApplyTile(const ShortRect& tile) {
    return CompositeStrokeTile(*record, {mode, Dissolve(), erasingStroke}, tile);
}

Status Stroke::ApplyTable(const ShortRect& tile, int32_t firstPlane, int32_t endPlane, const uint8_t* table) {
    Status status = kNoError;
    for (int32_t plane = firstPlane; plane < endPlane && !status; ++plane) {
        status = AskForPlanes(*record, tile, tile, plane);
        if (status) break;
        const OutRows result = Output(*record), coverage = Coverage(*record);
        status = PaintUnmatted(
            TransparencyOfPlanes(*record).mask, tile, 1, Input(*record), coverage, result, [&](Rows in) {
                ImageOps().LookupBlendRows(Height(tile), Width(tile), in.data, in.rowBytes, coverage.data,
                                           coverage.rowBytes, result.data, result.rowBytes, table);
            });
    }
    return status;
}

Status Stroke::Show(const ShortRect& rect) {
    Extension().redrawFlag = false;
    Extension().redrawRect = rect;
    EraseBrushOutline();
    const Status status = HandBack(*record);
    RedrawBrushOutline();
    return status;
}

DissolvePattern Stroke::Dissolve() const {
    return {host->GetImageDocInfo(press.document)->dissolvePattern, seed};
}

ShortPoint Stroke::PointerPixel() const {
    return {int16_t(Extension().pointerV >> 16), int16_t(Extension().pointerH >> 16)};
}
