// The Lasso selects what a path encloses: hard, anti-aliased or feathered.
#include "TOOLPROJ/brushwork/Frame/Tools.h"
#include "TOOLPROJ/brushwork/Select/Kernel.h"
#include "TOOLPROJ/brushwork/Select/LassoPath.h"
#include "TOOLPROJ/brushwork/Select/SelectionTool.h"

namespace {
constexpr int32_t kUndoLassoText = 17515, kLassoAddText = 18056;
constexpr int32_t kSubpixels = 16;

PixelRect BoundsOfPath(const std::vector<POINT>& points) {
    PixelRect bounds{points[0].y, points[0].x, points[0].y, points[0].x};
    for (const POINT& point : points)
        bounds = {std::min<int32_t>(bounds.top, point.y), std::min<int32_t>(bounds.left, point.x),
                  std::max<int32_t>(bounds.bottom, point.y), std::max<int32_t>(bounds.right, point.x)};
    return bounds;
}

class LassoMask {
public:
    LassoMask(const PolygonRenderSuite& polygons, const PaintToolOptions& options, std::vector<POINT> path)
        : polygons(polygons), options(options), points(std::move(path)), reach(BoundsOfPath(points)) {
        if (options.featherRadius) {
            kernel = MakeGaussianKernel(options.featherRadius);
            reach = Grown(reach, int32_t(kernel.size()));
        } else if (options.antiAlias) {
            for (POINT& point : points) point = {point.x * kSubpixels, point.y * kSubpixels};
        }
    }

    Status RenderLassoMask(const PaintContext& paint, ChannelRef mask) {
        const ImageDocInfo& info = paint.Info();
        const PaintProgress progress(paint, kLasso.texts.title);
        const int32_t count = CountImageTiles(info.height, info.width);
        Status status = kNoError;
        for (int32_t number = 1; number <= count && !status; ++number) {
            const PixelRect tile = GetImageTileRect(info.height, info.width, number);
            if (IsEmpty(Intersection(tile, reach))) continue;
            TileBuffer buffer{};
            const OutRows pixels{buffer.data(), Width(tile)};
            status =
                options.featherRadius ? FeatherTile(tile, pixels) : Render(tile, pixels, options.antiAlias);
            if (!status && options.omitBackground) status = ClearBackgroundPixels(info, tile, pixels);
            if (!status) status = WritePixels(mask, tile, pixels);
            if (!status) status = progress.Tell(number, count);
        }
        return status;
    }

private:
    Status Render(const PixelRect& area, OutRows pixels, bool smooth) const {
        const PolygonTarget target{pixels.data, pixels.rowBytes, 1};
        return (smooth ? polygons.RenderPolygonSubpixel : polygons.RenderPolygon)(
            &area, int32_t(points.size()), points.data(), kFull, &target);
    }

    Status FeatherTile(const PixelRect& tile, OutRows pixels) {
        const auto margin = int32_t(kernel.size());
        const PixelRect around = Grown(tile, margin);
        hard.assign(size_t(Area(around)), 0);
        const OutRows rows{hard.data(), Width(around)};
        if (const Status status = Render(around, rows, false)) return status;
        // Most tiles lie far from the path.
        if (std::ranges::all_of(hard, [&](uint8_t pixel) { return pixel == hard[0]; })) {
            std::fill_n(pixels.data, Area(tile), hard[0]);
            return kNoError;
        }
        for (int32_t row = 0; row < Height(around); ++row)
            ConvolveRows(Width(tile), rows.At(row, margin).data, 1, rows.At(row, margin).data, 1, kernel);
        for (int32_t column = 0; column < Width(tile); ++column)
            ConvolveRows(Height(tile), rows.At(margin, margin + column).data, rows.rowBytes,
                         pixels.data + column, pixels.rowBytes, kernel);
        return kNoError;
    }

    // What stays differs from the background colour in one of the colours that are edited, and is seen.
    static Status ClearBackgroundPixels(const ImageDocInfo& info, const PixelRect& tile, OutRows pixels) {
        TileBuffer plane, different{};
        const int32_t colors = info.colorChannelCount;
        const bool isSeenInPart = info.image->flags & kImageHasMask &&
                                  std::any_of(info.channels, info.channels + colors,
                                              [](const auto& color) { return color.targeted; });
        for (int32_t i = 0; i < info.image->channelCount; ++i) {
            if (!info.channels[i].targeted || (isSeenInPart && i == colors)) continue;
            const ChannelRef channel = info.image->channels[i].channel;
            if (const Status status = ReadPixels(channel, tile, {plane.data(), kTileSide})) return status;
            uint8_t background = info.channels[i].backgroundValue;
            if (Channels().GetChannelDepth(channel) == 1) background = background < 128 ? 0 : kFull;
            ImageOps().MarkRowsDifferent(Height(tile), Width(tile), plane.data(), kTileSide, different.data(),
                                         kTileSide, background);
        }
        if (isSeenInPart) {
            const ChannelRef opacity = info.image->channels[colors].channel;
            if (const Status status = ReadPixels(opacity, tile, {plane.data(), kTileSide})) return status;
            for (size_t i = 0; i < plane.size(); ++i)
                if (!plane[i]) different[i] = 0;
        }
        Combine(ImageOps().CombineMaskRows, Narrow(tile), pixels, {different.data(), kTileSide}, pixels);
        return kNoError;
    }

    const PolygonRenderSuite& polygons;
    const PaintToolOptions& options;
    std::vector<POINT> points;
    PixelRect reach; // of the mask
    std::vector<uint32_t> kernel;
    std::vector<uint8_t> hard;
};

Status LassoSelect(PaintToolData& tool, const PaintBegin& press) {
    const AcquiredSuite<PolygonRenderSuite> polygons("KTR Image Map Polygon Render");
    if (!polygons) return kNoError;
    const PaintContext paint(press);
    const SelectionMode mode = SelectionModeOf(press);
    HiddenEdges edges(press);
    const std::vector<POINT> path = TrackLassoPath(press);
    const Status status = RunPaintChange(paint, [&](AnyBlock* step) {
        host->SetUndoTexts(LoadResString(kUndoLassoText), LoadResString(kUndoLassoText + 1));
        if (IsEmpty(BoundsOfPath(path))) return CommitEmptyShape(paint, mode, step);
        return CommitNewMask(paint, mode, step, [&](ChannelRef mask) {
            return LassoMask(*polygons, tool.options, path).RenderLassoMask(paint, mask);
        });
    });
    if (tool.options.omitBackground) paint.session->NoteBackgroundOmitted(paint.document);
    return edges.Finish(status);
}

uint8_t LassoHandler(ListenerRef tool, void*, uint32_t message, void* params) {
    if (message != kMsgShowToolHelp) return HandleSelectionEvent(tool, message, params, kLassoAddText);
    host->ShowHelpText(LoadResString(kLasso.texts.name), kToolPrompt);
    return 1;
}

using O = PaintToolOptions;
constexpr OptionField kFields[] = {{&O::featherRadius, 0, 2, 0, 100, 0, 250},
                                   {&O::antiAlias, 2, 1, 1, 101},
                                   {&O::omitBackground, 3, 1, 0, 102}};
constexpr OptionsRecord LassoOptions{.version = 258, .size = 4, .fields = kFields};
} // namespace

const PaintTool kLasso{.code = FourCC("laso"),
                       .id = 16070,
                       .resource = 5270,
                       .shortcut = 'l',
                       .texts = kLassoTexts,
                       .traits = kHasNoPropertyList,
                       .options = &LassoOptions,
                       .begin = LassoSelect,
                       .handler = LassoHandler};
