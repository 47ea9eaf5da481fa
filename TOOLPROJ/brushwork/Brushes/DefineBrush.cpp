// Define Brush: what is painted in the selection becomes a brush, the darker the denser.
#include "TOOLPROJ/brushwork/Brushes/BrushCommands.h"
#include "TOOLPROJ/brushwork/Brushes/BrushList.h"
#include "TOOLPROJ/brushwork/Brushes/Palette.h"
#include "TOOLPROJ/brushwork/Select/SelectionChange.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/kits/raster/Rows.h"
#include "TOOLPROJ/kits/raster/Tiles.h"

namespace {
constexpr int32_t kDefineText = 18042, kEmptyAreaText = 18043, kProgressText = 18050;
constexpr uint8_t kWhite = 255;

class BrushSource {
public:
    // All colours when all are edited, else one channel as grey; of a Lab image that is the lightness.
    explicit BrushSource(const ImageDocInfo& info) : info(info), channels(TargetedChannels(info)) {
        const bool hasAllColors =
            std::all_of(info.channels, info.channels + info.colorChannelCount,
                        [](const ImageInfoChannel& channel) { return channel.targeted; });
        if (hasAllColors && info.mode != kLabMode) mode = info.mode;
        const bool isColored = mode == kRgbMode || mode == kCmykMode;
        channels.resize(std::min<size_t>(channels.size(), isColored ? size_t(info.colorChannelCount) : 1));
        if (mode == kHslMode || mode == kHsbMode) channels.clear();
        if (mode == kIndexedMode)
            ConvertRgbRowsToGray(1, 256, hostGlobals->hostServices->imageDocs->GetImageDocPalette(info.image),
                                 256, 1, 256, grays.data(), 256);
    }

    // The rectangle around what isn't white in the selection.
    Status FindDefinedArea(PixelRect* area) {
        *area = {};
        if (mode == kIndexedMode && std::ranges::count(grays, kWhite) == 0)
            *area = Wide(info.selectionBounds);
        if (channels.empty() || !IsEmpty(*area)) return kNoError;
        return ForEachTilePart(info.selectionBounds, [&](const ShortRect& tile) {
            if (const Status status = Read(tile)) return status;
            for (int32_t i = 0; i < Area(tile); ++i) {
                const int32_t row = tile.top + i / Width(tile), column = tile.left + i % Width(tile);
                if (HasPaint(size_t(i))) *area = Union(*area, {row, column, row + 1, column + 1});
            }
            return kNoError;
        });
    }

    Status ReadDensity(const ShortRect& tile, TileBuffer& density) {
        if (const Status status = Read(tile)) return status;
        const int32_t count = int32_t(Area(tile)), planes = int32_t(channels.size());
        if (mode == kCmykMode) {
            const AcquiredSuite<ColorCalibrationSuite> colors("KTR ZV Color Calibration Suite");
            if (!colors) return colors.status;
            colors->ConvertCmykRowsToRgb(1, count, pixels.data(), 0, planes, 1, pixels.data(), 0, planes, 1);
        }
        if (mode == kRgbMode)
            ConvertRgbRowsToGray(1, count, pixels.data(), 0, planes, 1, density.data(), 0);
        else
            CopyRows(1, count, pixels.data(), 0, planes, density.data(), 0, 1);
        ImageOps().InvertRows(1, count, density.data(), 0);
        ImageOps().CombineMaskRows(1, count, density.data(), 0, mask.data(), 0, density.data(), 0);
        return kNoError;
    }

private:
    // The pixels of a tile, interleaved and without gaps between the rows; those of an indexed image as grey.
    Status Read(const ShortRect& tile) {
        const int32_t planes = int32_t(channels.size());
        Status status = ReadPixels(info.selectionChannel, Wide(tile), {mask.data(), Width(tile)});
        for (int32_t i = 0; i < planes && !status; ++i)
            status = ReadPixels(channels[size_t(i)], Wide(tile), {pixels.data() + i, Width(tile) * planes},
                                planes);
        if (mode == kIndexedMode)
            ApplyLookupTable(1, int32_t(Area(tile)), pixels.data(), 0, pixels.data(), 0, grays.data());
        return status;
    }

    // In a bitmap image every black pixel within the selection's bounds counts.
    bool HasPaint(size_t pixel) const {
        const uint8_t* first = &pixels[pixel * channels.size()];
        return (mode == kBitmapMode || mask[pixel]) &&
               std::any_of(first, first + channels.size(), [](uint8_t value) { return value != kWhite; });
    }

    const ImageDocInfo& info;
    std::vector<ChannelRef> channels;
    ImageMode mode = kGrayMode;
    std::array<uint8_t, 256> grays{};
    std::array<uint8_t, 4 * sizeof(TileBuffer)> pixels{};
    TileBuffer mask{};
};

Status CopyDensity(BrushSource& source, const PixelRect& area, ChannelRef shape) {
    const StatusSuite& display = *hostGlobals->hostServices->status;
    display.BeginStatusText(LoadResString(kProgressText));
    const OnExit end(display.EndStatusProgress);
    int64_t done = 0;
    return ForEachTilePart(Narrow(area), [&](const ShortRect& tile) {
        TileBuffer density;
        Status status = source.ReadDensity(tile, density);
        if (!status)
            status = WritePixels(shape, Moved(tile, -area.top, -area.left), {density.data(), Width(tile)});
        display.SetStatusProgress(double(done += Area(tile)), double(Area(area)));
        return status || !host->IsUserCancel() ? status : kUserCanceled;
    });
}

Status AppendBrush(OwnedChannel& shape) {
    const AcquiredBrushes suite;
    if (!suite) return suite.status;
    NewBrushes made;
    if (const Status status = suite->NewBrushFromChannel(made.Receive(), shape)) return status;
    shape.Release();
    const Status status = AppendBrushList(made);
    if (!status) SelectBrush(ModuleData().brushCount);
    return status;
}

Status DefineFromSelection(const PaintContext& paint) {
    Status status = PutDownFloat(paint);
    if (status || !paint.session->HasSelection(paint.document)) return status;
    BrushSource source(paint.Info());
    PixelRect area;
    status = source.FindDefinedArea(&area);
    if (!status && IsEmpty(area)) {
        host->ReportError(kNotAvailable, LoadResString(kDefineText), LoadResString(kEmptyAreaText));
        return kUserCanceled;
    }
    OwnedChannel shape;
    if (!status) status = shape.New(Height(area), Width(area));
    if (!status) status = CopyDensity(source, area, shape);
    return status ? status : AppendBrush(shape);
}
} // namespace

void DefineBrush() {
    const Status status = WithEditedDocument(DefineFromSelection);
    host->ReportError(status, LoadResString(kDefineText), nullptr);
}
