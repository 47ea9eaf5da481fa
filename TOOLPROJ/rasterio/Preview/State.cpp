#include "TOOLPROJ/rasterio/Preview/State.h"

#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Formats.h"
#include "TOOLPROJ/rasterio/Gif/Quantize.h"
#include "TOOLPROJ/rasterio/Web/ExportProgress.h"

#include <cmath>

namespace {
constexpr int32_t kTileSetupNumber = 200, kHistogramText = 10004;
constexpr std::initializer_list<int32_t> kStoredHeader = {kTileListSignature, kPreviewTileKind,
                                                          kTileListSignature, 4};

Status WritePreviewState(const TileSetup& setup, StreamRef stream) {
    if (const Status status = WriteWords(stream, kStoredHeader)) return status;
    for (const CPreviewTile& tile : setup.tiles)
        if (const Status status = tile.Write(stream)) return status;
    return WriteWords(stream, {setup.activeTile, setup.tileMode});
}

Status ReadPreviewState(TileSetup& setup, StreamRef stream) {
    if (const Status status = ExpectWords(stream, kStoredHeader)) return status;
    for (CPreviewTile& tile : setup.tiles)
        if (const Status status = tile.ReadTile(stream)) return status;
    int32_t mode;
    if (const Status status = ReadWords(stream, {&setup.activeTile, &mode})) return status;
    if (mode < kOneTile || mode > kFourTiles) return kFailed;
    setup.tileMode = TileMode(mode);
    return setup.IsTileVisible(setup.activeTile) ? kNoError : kFailed;
}

// Along one axis; the tile's extent is in pixels of the screen.
double ClampPreviewOrigin(double origin, int32_t imageExtent, int32_t tileExtent, double magnification) {
    const int64_t spare = tileExtent - std::llround(imageExtent * magnification);
    const int64_t margin = spare / 2;
    return spare > 0 ? -double(margin) / magnification
                     : std::clamp(origin, 0.0, -double(spare) / magnification);
}
} // namespace

bool TileSetup::IsTileVisible(int32_t id) const {
    return id == kTopLeftTile || (id == kTopRightTile && tileMode >= kTilesSideBySide) ||
           (id == kBottomLeftTile && (tileMode == kTilesAboveEachOther || tileMode == kFourTiles)) ||
           (id == kBottomRightTile && tileMode == kFourTiles);
}

Status LoadPreviewState(TileSetup& setup) {
    const PrefResourceRef entry = host->GetPrefResource(kToolCodeRasterio, kTileSetupNumber);
    if (!entry) return kNoError;
    Owned<StreamRef, &HostProcs::CloseInputFile> stream;
    TileSetup stored;
    Status status = host->OpenMemoryInputStream(stream.Receive(), host->GetPrefResourcePtr(entry),
                                                uint32_t(host->GetPrefResourceSize(entry)));
    if (status == kNoError) status = ReadPreviewState(stored, stream.Get());
    if (status == kNoError) setup = std::move(stored);
    return status;
}

Status SavePreviewState(const TileSetup& setup) {
    int32_t size = int32_t(kStoredHeader.size() + 2) * 4;
    for (const CPreviewTile& tile : setup.tiles) size += tile.GetSerializedSize();
    PrefResourceRef entry = host->GetPrefResource(kToolCodeRasterio, kTileSetupNumber);
    if (!entry) entry = host->NewPrefResource(kToolCodeRasterio, kTileSetupNumber);
    if (!entry || host->SetPrefResourceSize(entry, size) != kNoError) return kOutOfMemory;
    Owned<StreamRef, &HostProcs::CloseMemoryOutputStream> stream;
    const Status status =
        host->OpenMemoryOutputStream(stream.Receive(), host->GetPrefResourcePtr(entry), uint32_t(size));
    return status == kNoError ? WritePreviewState(setup, stream.Get()) : status;
}

Status ExportPreviewState::SetPreviewSourceImage(ImageRef image) {
    OwnedImage copy;
    if (const Status status = hostGlobals->hostServices->imageDocs->DuplicateImageDoc(image, copy.Place()))
        return status;
    sourceImage = std::move(copy);
    histogram.reset();
    for (CPreviewTile& tile : tiles) tile.ForgetSource();
    return kNoError;
}

Status ExportPreviewState::PrepareColorHistogram() try {
    if (histogram || !HasGifMode(*sourceImage.Get())) return kNoError;
    auto counted = std::make_unique<ColorHistogram>();
    const ProgressDisplay display;
    ShowProgressText(kHistogramText);
    SetProgressTotal(sourceImage->height);
    const Status status = AddImageColorsToHistogram(sourceImage.Get(), *counted);
    if (status == kNoError) histogram = std::move(counted);
    return status;
} catch (const std::bad_alloc&) {
    return kOutOfMemory;
}

Status ExportPreviewState::Render(CPreviewTile& tile, bool keepsPalette) {
    if (!sourceImage) return kNoError;
    if (tile.IsTileGif())
        if (const Status status = PrepareColorHistogram()) return status;
    return tile.RenderTile(sourceImage.Get(), histogram.get(), keepsPalette);
}

bool ExportPreviewState::UpdateVisibleTiles() {
    bool hasChanged = false;
    for (CPreviewTile& tile : tiles) {
        if (!IsTileVisible(tile.id) || !std::exchange(tile.isStale, false)) continue;
        if (Render(tile) != kNoError) tile.TakeBackChanges();
        hasChanged = true;
    }
    return hasChanged;
}

void ExportPreviewState::SetPreviewOrigin(ImagePoint wanted) {
    origin = wanted;
    if (!sourceImage) return;
    const ShortRect area = RectOf(kTopLeftTile + kTileImage);
    origin = {ClampPreviewOrigin(wanted.v, sourceImage->height, area.bottom - area.top, magnification),
              ClampPreviewOrigin(wanted.h, sourceImage->width, area.right - area.left, magnification)};
}

ImagePoint ExportPreviewState::PreviewPointToImage(ShortPoint point) const {
    const auto convert = [&](double start, int16_t place) {
        return start >= 0 ? std::trunc(std::trunc(start) + place / magnification)
                          : std::floor(start + place / magnification);
    };
    return {convert(origin.v, point.v), convert(origin.h, point.h)};
}

ShortRect ExportPreviewState::RectOf(int32_t item) const {
    ShortRect rect;
    host->GetDialogItemRect(dialog, item, &rect);
    return rect;
}

void ExportPreviewState::Show(int32_t item, bool isShown) const {
    (isShown ? host->ShowDialogItem : host->HideDialogItem)(dialog, item);
}

void ExportPreviewState::Enable(int32_t item, bool isEnabled) const {
    (isEnabled ? host->EnableDialogItem : host->DisableDialogItem)(dialog, item);
}

void ExportPreviewState::InvalidateTiles(TilePart part) const {
    for (const CPreviewTile& tile : tiles) host->InvalidateDialogItem(dialog, tile.id + part);
}
