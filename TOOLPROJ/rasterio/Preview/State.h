// All that the preview's dialog works on.
#pragma once

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/tools/Buttons.h"
#include "TOOLPROJ/rasterio/Gif/Histogram.h"
#include "TOOLPROJ/rasterio/Preview/Dialog.h"
#include "TOOLPROJ/rasterio/Preview/Items.h"
#include "TOOLPROJ/rasterio/Preview/Tile.h"

#include <map>

enum TileMode : int32_t { kOneTile = 1, kTilesAboveEachOther, kTilesSideBySide, kFourTiles };

enum class DropperMode {
    Toggle,   // marks a colour, or takes its mark away
    Override, // makes it the only marked one
    Off,
    ByChannel, // a channel says what is transparent
};

// In pixels of the image.
struct ImagePoint {
    double v, h;
    bool operator==(const ImagePoint&) const = default;
};

// What is kept from one opening to the next.
struct TileSetup {
    std::array<CPreviewTile, 4> tiles{CPreviewTile(kTopLeftTile), CPreviewTile(kTopRightTile),
                                      CPreviewTile(kBottomLeftTile), CPreviewTile(kBottomRightTile)};
    int32_t activeTile = kTopLeftTile;
    TileMode tileMode = kOneTile;

    // Of its id, or of any of its items.
    CPreviewTile& FindTile(int32_t item) { return tiles[size_t(item - kTopLeftTile) / 100]; }
    CPreviewTile& GetActiveTile() { return FindTile(activeTile); }
    bool IsTileVisible(int32_t id) const;
};

// A stored one that is damaged changes nothing.
Status LoadPreviewState(TileSetup& setup);
Status SavePreviewState(const TileSetup& setup);

struct ExportPreviewState : TileSetup {
    explicit ExportPreviewState(ExportPreviewRequest& request) : request(request) {}

    // Takes a copy, from which the tiles are rendered.
    Status SetPreviewSourceImage(ImageRef image);
    // Renders those that are stale; false when there were none. A tile that can't be rendered takes its
    // changes back.
    bool UpdateVisibleTiles();
    Status Render(CPreviewTile& tile, bool keepsPalette = false);

    // Keeps the image from leaving the tiles, and one that is smaller than they are in their middle.
    void SetPreviewOrigin(ImagePoint wanted);
    // The pixel at a point of a tile's image.
    ImagePoint PreviewPointToImage(ShortPoint point) const;

    ShortRect RectOf(int32_t item) const;
    void Show(int32_t item, bool isShown) const;
    void Enable(int32_t item, bool isEnabled) const;
    void InvalidateTiles(TilePart part) const;

    ExportPreviewRequest& request;
    HWND dialog;
    bool isOpen = false; // its items are declared
    std::vector<Owned<MenuRef, &HostProcs::DisposeMenu>> menus;

    OwnedImage sourceImage;
    std::unique_ptr<ColorHistogram> histogram; // of the source, once a GIF has been shown

    double magnification = 1;
    ImagePoint origin{}; // what the top left corner of each tile shows

    std::map<int32_t, BitmapButtonState> buttonState{
        {kTileModeSingleButtonID, kButtonFlat},     {kTileModeVerticalButtonID, kButtonFlat},
        {kTileModeHorizontalButtonID, kButtonFlat}, {kTileModeFourTiledButtonID, kButtonFlat},
        {kMagnifyButtonID, kButtonRaised},          {kDropperToggleButtonID, kButtonRaised},
        {kDropperOverrideButtonID, kButtonRaised}};
    DropperMode dropperMode = DropperMode::Off;
    int32_t pointerItem = 0;        // the tile or the colour table under the pointer, else 0
    CPaletteColorValue pickedColor; // the one that was under the pointer last

private:
    Status PrepareColorHistogram();
};
