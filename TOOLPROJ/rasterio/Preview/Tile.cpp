#include "TOOLPROJ/rasterio/Preview/Tile.h"

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Gif/Quantize.h"
#include "TOOLPROJ/rasterio/Web/Engine.h"

Status WriteWords(StreamRef stream, std::initializer_list<int32_t> words) {
    for (const int32_t word : words)
        if (const Status status = host->WriteStreamLong(stream, word)) return status;
    return kNoError;
}

Status ReadWords(StreamRef stream, std::initializer_list<int32_t*> words) {
    for (int32_t* word : words)
        if (const Status status = host->ReadStreamLong(stream, word)) return status;
    return kNoError;
}

Status ExpectWords(StreamRef stream, std::initializer_list<int32_t> words) {
    for (const int32_t expected : words) {
        int32_t word;
        if (const Status status = host->ReadStreamLong(stream, &word)) return status;
        if (word != expected) return kFailed;
    }
    return kNoError;
}

CPreviewTile::CPreviewTile(int32_t id) : id(id), settings(std::make_unique<CExportSettingsList>()) {
    std::unique_ptr<CTypedValue> values[] = {std::make_unique<CJpegSettingsValue>(),
                                             std::make_unique<CGifSettingsValue>()};
    for (std::unique_ptr<CTypedValue>& value : values)
        if (settings->AppendValueListItem(value) != kNoError) throw std::bad_alloc();
}

CNamedValue& CPreviewTile::GetTileSettings() const {
    return *static_cast<CNamedValue*>(settings->GetValueListItem(IsTileGif()));
}

std::unique_ptr<CNamedValue> CPreviewTile::CopyTileSettings() const {
    if (IsTileGif())
        return std::make_unique<CGifSettingsValue>(static_cast<CGifSettingsValue&>(GetTileSettings()));
    return std::make_unique<CJpegSettingsValue>(static_cast<CJpegSettingsValue&>(GetTileSettings()));
}

void CPreviewTile::SelectTileSettings(const CNamedValue& value) {
    kind = value.GetValueKind();
    if (IsTileGif()) {
        const int32_t channel =
            std::exchange(Gif(), static_cast<const CGifSettingsValue&>(value).fields).transparencyMode;
        SetGifTransparencyMode(Gif(), channel);
    } else {
        Jpeg() = static_cast<const CJpegSettingsValue&>(value).fields;
    }
    GetTileSettings().SetValueName(value.GetValueName());
}

// Without a preview the tile shows the source, and a GIF its palette beside it.
int32_t CPreviewTile::WorkFor(bool keepsPixels) const {
    if (!showPreview) return IsTileGif() && !keepsPixels ? kExportUpdateColorList : 0;
    return kExportEstimateSize | kExportEncode |
           (keepsPixels ? kExportUseColorList : kExportPreviewImage | kExportShowProgress);
}

Status CPreviewTile::RenderTile(ImageRef source, const ColorHistogram* histogram, bool keepsPalette) {
    host->BeginWaitCursor();
    const OnExit endWaiting(host->EndWaitCursor);
    if (IsTileGif() && FindChannelById(*source, Gif().transparencyMode) < 0) Gif().transparencyMode = 0;

    const bool keepsPixels = keepsPalette && (!showPreview || (rendered && rendered->mode == kIndexedMode));
    const int32_t work = WorkFor(keepsPixels);
    OwnedImage image;
    CPaletteColorList colors = palette;
    EncodedImage* encoded = nullptr;
    if (work != 0)
        if (const Status status =
                RenderObjectsToImage(source, keepsPixels ? rendered.Place() : image.Place(), &colors,
                                     &encodedSize, &GetTileSettings(), &encoded, histogram, work))
            return status;
    if (!(work & kExportUseColorList)) rendered = std::move(image);
    shownSource = source;
    palette = std::move(colors);
    output.reset(encoded);
    shown = {kind, showPreview, Jpeg(), Gif()};
    isStale = false;
    return kNoError;
}

void CPreviewTile::TakeBackChanges() {
    if (shown)
        std::tie(kind, showPreview, Jpeg(), Gif()) =
            std::tie(shown->kind, shown->showPreview, shown->jpeg, shown->gif);
}

void CPreviewTile::ForgetSource() {
    rendered = {};
    shownSource = nullptr;
    output.reset();
    shown.reset();
    isStale = true;
}

RGBColor CPreviewTile::GetTilePixelColor(int32_t row, int32_t column) const {
    const ImageRef image = GetTileImage();
    RGBColor rgb{};
    if (!image || row < 0 || row >= image->height || column < 0 || column >= image->width) return rgb;
    const ColorSpec color = hostGlobals->hostServices->imageDocs->GetImageDocPixelColor(image, column, row);
    host->ColorToRGB(&color, &rgb);
    return rgb;
}

bool CPreviewTile::IsColorTransparentAt(int32_t index) const {
    return size_t(index) < palette.size() && palette[size_t(index)].isTransparent;
}

// It is the colour that is marked, and a palette may have it twice.
void CPreviewTile::SetColorTransparentAt(int32_t index, bool isTransparent) {
    if (size_t(index) >= palette.size()) return;
    for (CPaletteColorValue& color : palette)
        if (color.Equals(palette[size_t(index)])) color.isTransparent = isTransparent;
}

Status CPreviewTile::Write(StreamRef stream) const {
    Status status = WriteWords(stream, {kPreviewTileKind, kImageFormatSignature, id});
    if (status == kNoError) status = settings->Write(stream);
    return status == kNoError ? WriteWords(stream, {IsTileGif(), showPreview}) : status;
}

Status CPreviewTile::ReadTile(StreamRef stream) {
    auto read = std::make_unique<CExportSettingsList>();
    int32_t index = 0, shows = 0;
    Status status = ExpectWords(stream, {kPreviewTileKind, kImageFormatSignature, id});
    if (status == kNoError) status = read->Read(stream);
    if (status == kNoError) status = ReadWords(stream, {&index, &shows});
    if (status != kNoError) return status;
    if (read->GetValueListCount() != 2 || read->GetValueListItem(0)->GetValueKind() != kJpegSettingsKind ||
        read->GetValueListItem(1)->GetValueKind() != kGifSettingsKind || index < 0 || index > 1)
        return kFailed;
    settings = std::move(read);
    kind = index == 1 ? kGifSettingsKind : kJpegSettingsKind;
    showPreview = shows;
    return kNoError;
}
