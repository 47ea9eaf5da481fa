#include "TOOLPROJ/Gradient/Drawing/Pixels.h"

#include "TOOLPROJ/Gradient/Ramps/Coverage.h"

namespace {
constexpr int32_t kPreviewCellSize = 5;
constexpr int16_t kNormalBlend = 1;
} // namespace

PixelRect PixelsOf(const FillLayout& layout) {
    constexpr double kSlack = 0.01; // an edge on the border of a pixel doesn't touch it
    const Box box = layout.toDevice(layout.area).Grown(-kSlack);
    constexpr int32_t kFar = INT16_MAX;
    const PixelRect shown =
        ViewState().hasDeviceArea ? ViewState().deviceArea : PixelRect{-kFar, -kFar, kFar, kFar};
    const auto row = [&](double y) { return int32_t(std::clamp<double>(y, shown.top, shown.bottom)); };
    const auto column = [&](double x) { return int32_t(std::clamp<double>(x, shown.left, shown.right)); };
    return {row(std::floor(box.topLeft.y)), column(std::floor(box.topLeft.x)),
            row(std::ceil(box.bottomRight.y)), column(std::ceil(box.bottomRight.x))};
}

void DrawIndexMap(ByteMap& indexes, const ColorTable& colors, POINT place, ByteMap* coverage) {
    if (indexes.bytes.empty()) return;
    const PSPixelMap image = indexes.View(kIndexedMode), mask = coverage ? coverage->View(kGrayMode) : image;
    View().DrawViewImage(&image, &image.bounds, place.y, place.x, colors.data(), coverage ? &mask : nullptr,
                         kNormalBlend);
}

void DrawOverCheckerboard(ByteMap& indexes, ColorTable colors, POINT place, ByteMap& coverage,
                          int32_t cellSize) {
    constexpr uint8_t kWhiteIndex = 0, kGreyIndex = 255;
    for (uint8_t& index : indexes.bytes) index = std::clamp<uint8_t>(index, kWhiteIndex + 1, kGreyIndex - 1);
    for (size_t plane = 0; plane < colors.size(); plane += kFullRamp) {
        colors[plane + kWhiteIndex] = 255;
        colors[plane + kGreyIndex] = 127;
    }
    ByteMap board(indexes.width, indexes.height);
    for (int32_t y = 0; y < board.height; ++y)
        for (int32_t x = 0; x < board.width; ++x)
            board.Row(y)[x] = y / cellSize % 2 == x / cellSize % 2 ? kGreyIndex : kWhiteIndex;
    DrawIndexMap(board, colors, place);
    DrawIndexMap(indexes, colors, place, &coverage);
}

void DrawPixels(const Gradient& gradient, const FillLayout& layout, const PixelRect& pixels, bool isPreview) {
    ByteMap indexes = BuildIndexMap(gradient, layout, pixels);
    if (host->IsDrawInterrupted()) return;
    const bool isGrey = gradient.Has(kGradientTransparency), isOpaque = !HasTransparentStops(gradient);
    ColorTable colors = isOpaque
                            ? RampPlanes(gradient)
                            : (isGrey ? RampGreyBytes : RampRgbPlanes)(BuildColorRamp(gradient, kFullRamp));
    for (size_t i = kFullRamp; isGrey && i < colors.size(); ++i) colors[i] = colors[i - kFullRamp];
    const POINT place{pixels.left, pixels.top};
    if (isOpaque || isGrey) return DrawIndexMap(indexes, colors, place);

    ByteMap coverage = indexes;
    coverage.LookUp(BuildCoverageTable(gradient).data());
    if (isPreview)
        DrawOverCheckerboard(indexes, colors, place, coverage, kPreviewCellSize);
    else
        DrawIndexMap(indexes, colors, place, &coverage);
}
