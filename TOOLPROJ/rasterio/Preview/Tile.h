// One tile of the preview: its settings of both formats, and what they made of the source last.
#pragma once

#include "TOOLPROJ/rasterio/Settings/NamedSettings.h"
#include "TOOLPROJ/rasterio/Settings/PaletteColor.h"
#include "TOOLPROJ/rasterio/Web/EncodedImage.h"
#include "TOOLPROJ/rasterio/Web/OwnedImage.h"

#include <optional>

class CPreviewTile {
public:
    // With the default settings, showing JPEG.
    explicit CPreviewTile(int32_t id);

    bool IsTileGif() const { return kind == kGifSettingsKind; }
    JpegFields& Jpeg() const {
        return static_cast<CJpegSettingsValue*>(settings->GetValueListItem(0))->fields;
    }
    GifFields& Gif() const { return static_cast<CGifSettingsValue*>(settings->GetValueListItem(1))->fields; }

    // Those of the format that it shows.
    CNamedValue& GetTileSettings() const;
    std::unique_ptr<CNamedValue> CopyTileSettings() const;
    // Takes over their fields and name, and shows their format. What is transparent in the image stays so.
    void SelectTileSettings(const CNamedValue& value);

    // With `keepsPalette` only the transparency has changed. After a failure it shows what it did before.
    Status RenderTile(ImageRef source, const ColorHistogram* histogram, bool keepsPalette);

    // The settings, the format and showPreview are again those of what it shows.
    void TakeBackChanges();

    // Forgets what it made of a source that is gone.
    void ForgetSource();

    // The source itself without a preview; null before anything was rendered.
    ImageRef GetTileImage() const { return rendered ? rendered.Get() : shownSource; }
    // Black outside the image.
    RGBColor GetTilePixelColor(int32_t row, int32_t column) const;

    // By the index in the palette.
    bool IsColorTransparentAt(int32_t index) const;
    void SetColorTransparentAt(int32_t index, bool isTransparent);

    // The settings, the format and showPreview are stored. A tile of another id is refused.
    int32_t GetSerializedSize() const { return settings->GetSerializedSize() + 20; }
    Status Write(StreamRef stream) const;
    Status ReadTile(StreamRef stream);

    int32_t id;
    int32_t kind = kJpegSettingsKind;
    bool showPreview = true;
    bool isStale = true; // changed since it was rendered, which waits until somebody looks or exports
    CPaletteColorList palette;
    uint32_t encodedSize = 0;
    std::unique_ptr<EncodedImage> output;

private:
    int32_t WorkFor(bool keepsPixels) const; // kExport...

    struct Choice {
        int32_t kind;
        bool showPreview;
        JpegFields jpeg;
        GifFields gif;
    };

    std::unique_ptr<CExportSettingsList> settings; // JPEG, then GIF
    std::optional<Choice> shown;
    OwnedImage rendered;
    ImageRef shownSource;
};

// Words of the stored forms; the first failure ends them.
Status WriteWords(StreamRef stream, std::initializer_list<int32_t> words);
Status ReadWords(StreamRef stream, std::initializer_list<int32_t*> words);
// kFailed when others come.
Status ExpectWords(StreamRef stream, std::initializer_list<int32_t> words);
