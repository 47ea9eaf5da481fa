// One run of Color Range: a small copy of the image for its dialog, and the mask, which is computed tile by
// tile while the dialog is open and after it.
#pragma once

#include "TOOLPROJ/pixelfx/Select/ColorRangeMatching.h"
#include "TOOLPROJ/pixelfx/Select/SelectionChange.h"

#include <vector>

// How the document shows the mask while the dialog is open.
enum RangePreviewKind : int16_t {
    kPreviewNone = 0,
    kPreviewGrayscale = 1,
    kPreviewBlackMatte = 2,
    kPreviewWhiteMatte = 3,
    kPreviewMask = 4,
};

constexpr int32_t kMostProxyRows = 200, kMostProxyColumns = 233;

struct RangeProxy {
    int32_t rows = 0, columns = 0;
    std::vector<uint8_t> pixels; // as the image has them
    // Three bytes a pixel, which are sampled and shown: Lab, or red, green and blue of grey and palette
    // colours.
    std::vector<uint8_t> colors;
    std::vector<uint8_t> opacities; // empty unless the image has transparency
    std::vector<uint8_t> members;
};

class ColorRangeState {
public:
    ColorRangeState(DocumentRef document, const SelectionChange& change);

    Status ReadRangeProxy();
    void ComputeRangePreview(); // the members, after each change of the range

    // After a change of the range all tiles are computed anew, one with each call. CountLeft answers 0 when
    // the mask is complete.
    Status RestartRangeTiles();
    Status ComputeRangeTile();
    int32_t CountLeft() const;

    // The mask stands in the image's list of channels while the dialog is open.
    Status ListMask();
    void UnlistMask();
    void ShowMask(RangePreviewKind kind);

    ColorRange range;
    RangePreviewKind previewKind = kPreviewNone;
    bool showsImage = true; // in the dialog, instead of the members

    const DocumentRef document;
    const PaintSessionSuite& session;
    ImageMode imageMode; // of what is matched: grey while a single channel is edited, RGB instead of hues
    RangeProxy proxy;

private:
    bool HasHues() const;
    bool IsConvertedToLab() const;
    Status ReadPixels(const PixelRect& rect, std::vector<uint8_t>& pixels) const;
    bool HasMeans() const;
    Status ReadSinglePixels(const PixelRect& rect, int32_t factor);
    bool IsShown(int32_t index) const;
    void FindColors();
    void TakeOffWhite(std::vector<uint8_t>& pixels, const std::vector<uint8_t>& opacities) const;
    void Match(const RangeRows& pixels, const std::vector<uint8_t>& opacities) const;

    ImageDocInfo& info;
    const uint8_t* palette = nullptr;
    ChannelRef mask;
    ShortRect workRect; // what was selected before, or all
    std::vector<ChannelRef> channels;
    ChannelRef transparency; // under which the channels lie over white, if any
    int32_t nextTile = 0;    // 0 when none is left
    std::vector<uint8_t> tilePixels, tileOpacities;
    bool isListed = false;
    ImageInfoChannel listedBefore[kMostImageChannels];
};

Status RunColorRangeDialog(ColorRangeState& run);
