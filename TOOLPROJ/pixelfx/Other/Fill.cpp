#include "Core/API/ImageDocs.h"
#include "Core/API/PaintSession.h"
#include "Core/API/PixelOps.h"
#include "TOOLPROJ/kits/raster/Bits.h"
#include "TOOLPROJ/kits/raster/Blend.h"
#include "TOOLPROJ/kits/raster/Rows.h"
#include "TOOLPROJ/kits/raster/Sampling.h"
#include "TOOLPROJ/kits/raster/Tiles.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/ImageQueries.h"
#include "TOOLPROJ/pixelfx/Frame/PopUps.h"

#include <algorithm>
#include <utility>
#include <vector>

extern const Filter fill;

namespace {
// Both count the items of their menus, separators included.
enum Use { kForeground = 1, kBackground = 2, kBlack = 4, kGray = 5, kWhite = 6 };
enum Mode {
    kNormal = 1, // in bitmap and indexed images Threshold: all or nothing
    kDissolve = 2,
    kHue = 14,
    kSaturation = 15,
    kColor = 16,
    kLuminosity = 17,
};

struct FillParams {
    int16_t use, opacity, mode;
    int16_t unused6;
    int32_t progressDone, progressTotal;
    int16_t previewOn, showDialog;
    int32_t seed; // shifts the pattern of Dissolve
    uint8_t opacityRamp[256];
};
static_assert(sizeof(FillParams) == 280);

const FilterParameter kParameters[] = {
    {.name = "opacity",
     .field = SETTING(FillParams, opacity),
     .minimum = 0,
     .maximum = 100,
     .initial = 100,
     .storedPerUnit = 2.55,
     .rounded = true,
     .key = FourCC("opct"),
     .number = 102},
    {.name = "mode",
     .field = SETTING(FillParams, mode),
     .minimum = 1,
     .maximum = 17,
     .initial = kNormal,
     .choices = "normal,dissolve,-,multiply,screen,overlay,soft-light,hard-light,-,darken,lighten,difference,"
                "-,hue,saturation,color,luminosity",
     .key = FourCC("mode")},
    {.name = nullptr,
     .field = SETTING(FillParams, seed),
     .minimum = INT32_MIN,
     .maximum = INT32_MAX,
     .initial = 0,
     .key = FourCC("fsed")},
    {.name = "color",
     .field = SETTING(FillParams, use),
     .minimum = 1,
     .maximum = 6,
     .initial = kForeground,
     .choices = "foreground,background,-,black,gray,white"},
};

FillParams& Settings(const FilterRecord& record) {
    return SettingsOf<FillParams>(record);
}

void FillRearm(FilterRecord& record) {
    constexpr double kPerSecond = 214157;
    Settings(record).seed = int32_t(int64_t(host->GetTimeSeconds() * kPerSecond));
}

Status MakeRamp(FilterRecord& record) {
    FillParams& settings = Settings(record);
    FillRamp(256, 0, uint8_t(settings.opacity), settings.opacityRamp);
    return kNoError;
}

// ---- Planes

// While only extra channels are edited there are no colours to take hue or luminosity from.
bool HasColors(const FilterRecord& record) {
    const bool isColorMode =
        record.imageMode == kRgbMode || record.imageMode == kCmykMode || record.imageMode == kLabMode;
    return isColorMode && record.planes >= 3 && FiltersColors(record);
}

void FillBeginRect(FilterRecord& record) {
    const int16_t mode = Settings(record).mode;
    if (mode < kHue || !HasColors(record)) return;
    const bool isLab = record.imageMode == kLabMode;
    record.outLoPlane = isLab && mode != kLuminosity;
    record.outHiPlane = isLab && mode >= kColor ? record.outLoPlane : 2;
}

int32_t CountPlanes(const FilterRecord& record) {
    const int16_t mode = Settings(record).mode;
    if (mode < kHue || !HasColors(record)) return record.planes;
    return mode == kLuminosity && record.imageMode == kLabMode ? 1 : 3;
}

void InputWithSelection(FilterRecord& record) {
    record.inRect = record.outRect;
    if (!record.haveMask) return;
    record.autoMask = false;
    record.maskRect = record.outRect;
}

// ---- Paint

constexpr uint8_t kNeutralChroma = 128;

// The palette's entry whose colour is nearest to a gray.
uint8_t PaletteEntryFor(const FilterRecord& record, uint8_t gray) {
    const ImageRef image = host->GetImageDocInfo(record.hostProc->documentRef)->image;
    const uint8_t* const palette = hostGlobals->hostServices->imageDocs->GetImageDocPalette(image);
    const auto distance = [&](int32_t entry) {
        int32_t sum = 0;
        for (int32_t part = 0; part < 3; ++part) {
            const int32_t difference = palette[part * 256 + entry] - gray;
            sum += difference * difference;
        }
        return sum;
    };
    int32_t nearest = 0;
    for (int32_t entry = 1; palette && entry < 256; ++entry)
        if (distance(entry) < distance(nearest)) nearest = entry;
    return uint8_t(nearest);
}

uint8_t GrayIn(const FilterRecord& record, int32_t plane, uint8_t gray) {
    if (IsChroma(record, plane)) return kNeutralChroma;
    return record.imageMode == kIndexedMode && IsColor(record, plane) ? PaletteEntryFor(record, gray) : gray;
}

uint8_t PaintFor(const FilterRecord& record, int32_t plane) {
    switch (Settings(record).use) {
    case kBackground:
        return BackgroundIn(record, plane);
    case kBlack:
        return GrayIn(record, plane, 0);
    case kGray:
        return GrayIn(record, plane, 128);
    case kWhite:
        return GrayIn(record, plane, 255);
    default:
        return ForegroundIn(record, plane);
    }
}

// How much of the paint each pixel takes: the selection, scaled by the opacity.
class Weights {
public:
    explicit Weights(const FilterRecord& record) : data(record.maskData), rowBytes(record.maskRowBytes) {
        const FillParams& settings = Settings(record);
        if (!record.haveMask || settings.opacity == 255) return;
        const int32_t rows = record.outRect.bottom - record.outRect.top,
                      columns = record.outRect.right - record.outRect.left;
        scaled.resize(size_t(rows) * size_t(columns));
        ApplyLookupTable(rows, columns, data, rowBytes, scaled.data(), columns, settings.opacityRamp);
        data = scaled.data();
        rowBytes = columns;
    }
    const uint8_t* data;
    int32_t rowBytes;

private:
    std::vector<uint8_t> scaled;
};

struct PlaneMode {
    PaintRowsProc* HostImageOps::*masked;
    PaintRowsOpacityProc* HostImageOps::*whole;
};
#define PLANE_MODE(name)                                                                                     \
    { &HostImageOps::PaintRows##name, &HostImageOps::PaintRows##name##Opacity }
constexpr PlaneMode kNormalMode = PLANE_MODE(Normal);
constexpr PlaneMode kPlaneModes[] = {
    {},
    kNormalMode,
    {},
    {},
    PLANE_MODE(Multiply),
    PLANE_MODE(Screen),
    PLANE_MODE(Overlay),
    PLANE_MODE(SoftLight),
    PLANE_MODE(HardLight),
    {},
    PLANE_MODE(Darken),
    PLANE_MODE(Lighten),
    PLANE_MODE(Difference),
};
#undef PLANE_MODE

struct ColorMode {
    BlendRowsMasked* masked;
    BlendRowsOpacity* whole;
};

ColorMode FindColorMode(int16_t mode, bool isLab) {
    switch (mode) {
    case kHue:
        return isLab ? ColorMode{BlendChromaHueRowsMasked, BlendChromaHueRowsOpacity}
                     : ColorMode{BlendHueRowsMasked, BlendHueRowsOpacity};
    case kSaturation:
        return isLab ? ColorMode{BlendChromaSaturationRowsMasked, BlendChromaSaturationRowsOpacity}
                     : ColorMode{BlendSaturationRowsMasked, BlendSaturationRowsOpacity};
    case kColor:
        return {BlendColorRowsMasked, BlendColorRowsOpacity};
    default:
        return {BlendLuminosityRowsMasked, BlendLuminosityRowsOpacity};
    }
}

struct Area {
    explicit Area(const FilterRecord& record)
        : rows(record.outRect.bottom - record.outRect.top),
          columns(record.outRect.right - record.outRect.left) {}
    int32_t rows, columns;
};

void PaintPlane(const FilterRecord& record, const PlaneMode& mode) {
    const auto [rows, columns] = Area(record);
    const HostImageOps& ops = *hostGlobals->hostServices->imageOps;
    const uint8_t paint = PaintFor(record, record.outLoPlane);
    const Weights weights(record);
    if (record.haveMask)
        (ops.*mode.masked)(rows, columns, record.inData, record.inRowBytes, weights.data, weights.rowBytes,
                           record.outData, record.outRowBytes, paint);
    else
        (ops.*mode.whole)(rows, columns, record.inData, record.inRowBytes, record.outData, record.outRowBytes,
                          uint8_t(Settings(record).opacity), paint);
}

std::vector<uint8_t> CoverageOf(const FilterRecord& record) {
    const auto [rows, columns] = Area(record);
    std::vector<uint8_t> coverage(size_t(rows) * size_t(columns), uint8_t(Settings(record).opacity));
    const Weights weights(record);
    for (int32_t row = 0; row < rows && record.haveMask; ++row)
        std::copy_n(weights.data + ptrdiff_t(row) * weights.rowBytes, columns,
                    &coverage[size_t(row) * size_t(columns)]);
    return coverage;
}

Status ReadTransparency(const FilterRecord& record, std::vector<uint8_t>& opacities) {
    const ShortRect& area = record.outRect;
    const PixelRect all{area.top, area.left, area.bottom, area.right};
    return hostGlobals->hostServices->channels->ReadChannelRect(
        GetImageMaskChannel(record.hostProc->documentRef), &all, opacities.data(), area.right - area.left, 1);
}

// Modes that make levels darker or lighter would give a Lab image other colours. They change its lightness,
// and the paint's colour is added. On clear ground, which is 255 in all planes, it is the paint's own.
void AddChroma(const FilterRecord& record) {
    const auto [rows, columns] = Area(record);
    const std::vector<uint8_t> coverage = CoverageOf(record);
    std::vector<uint8_t> opacities(coverage.size(), 255);
    if (record.outTransparencyMask && ReadTransparency(record, opacities)) return;
    const int32_t paint = PaintFor(record, record.outLoPlane);
    for (int32_t row = 0, i = 0; row < rows; ++row)
        for (int32_t column = 0; column < columns; ++column, ++i) {
            const int32_t ground = 255 - (255 - kNeutralChroma) * opacities[size_t(i)] / 255;
            const int32_t change = (paint - ground) * coverage[size_t(i)] / 255;
            record.outData[ptrdiff_t(row) * record.outRowBytes + column] = uint8_t(
                std::clamp(record.inData[ptrdiff_t(row) * record.inRowBytes + column] + change, 0, 255));
        }
}

// Where there was nothing, hue and luminosity have to come from the paint itself: it is laid under the image,
// and the coverage is then that of what the image had.
Status LayPaintUnder(const FilterRecord& record, std::vector<uint8_t>& coverage, const uint8_t* paint) {
    const ShortRect& area = record.outRect;
    const int32_t planes = record.outHiPlane - record.outLoPlane + 1, columns = area.right - area.left;
    const ChannelRef transparency = GetImageMaskChannel(record.hostProc->documentRef);
    std::vector<uint8_t> opacities(coverage.size());
    if (const Status status = ReadTransparency(record, opacities)) return status;
    const Status status = ForEachTilePart(area, [&](const ShortRect& part) {
        return CompositeTileRectPlanes(
            transparency, &part, planes, InputAt(record, part.top, part.left), record.inRowBytes,
            &coverage[size_t((part.top - area.top) * columns + part.left - area.left)], columns,
            OutputAt(record, part.top, part.left), record.outRowBytes, paint);
    });
    for (size_t i = 0; i < coverage.size() && !status; ++i)
        coverage[i] = uint8_t(coverage[i] * opacities[i] / 255);
    return status;
}

void PaintColors(const FilterRecord& record, const ColorMode& mode) {
    const auto [rows, columns] = Area(record);
    uint8_t paint[3] = {};
    for (int32_t plane = record.outLoPlane; plane <= record.outHiPlane; ++plane)
        paint[plane - record.outLoPlane] = PaintFor(record, plane);
    std::vector<uint8_t> coverage;
    if (record.outTransparencyMask) coverage = CoverageOf(record);
    if (record.outTransparencyMask && !LayPaintUnder(record, coverage, paint)) {
        mode.masked(rows, columns, record.outData, record.outRowBytes, coverage.data(), columns,
                    record.outData, record.outRowBytes, paint);
        return;
    }
    const Weights weights(record);
    if (record.haveMask)
        mode.masked(rows, columns, record.inData, record.inRowBytes, weights.data, weights.rowBytes,
                    record.outData, record.outRowBytes, paint);
    else
        mode.whole(rows, columns, record.inData, record.inRowBytes, record.outData, record.outRowBytes, paint,
                   uint8_t(Settings(record).opacity));
}

void Dissolve(const FilterRecord& record, uint8_t paint) {
    const auto [rows, columns] = Area(record);
    const HostImageOps& ops = *hostGlobals->hostServices->imageOps;
    const FillParams& settings = Settings(record);
    const uint8_t* pattern = host->GetImageDocInfo(record.hostProc->documentRef)->dissolvePattern;
    const uint8_t opacity = uint8_t(settings.opacity);
    const int32_t left = record.outRect.left, top = record.outRect.top;
    const Weights weights(record);
    if (record.imageMode == kBitmapMode && record.haveMask)
        DissolveBitRows(rows, columns, record.inData, record.inRowBytes, left, weights.data, weights.rowBytes,
                        record.outData, record.outRowBytes, left, paint, settings.seed, left, top, pattern);
    else if (record.imageMode == kBitmapMode)
        DissolveCopyBitRows(rows, columns, record.inData, record.inRowBytes, left, record.outData,
                            record.outRowBytes, left, paint, opacity, settings.seed, left, top, pattern);
    else if (record.haveMask)
        ops.PaintRowsDissolve(rows, columns, record.inData, record.inRowBytes, weights.data, weights.rowBytes,
                              record.outData, record.outRowBytes, paint, settings.seed, left, top, pattern);
    else
        ops.PaintRowsDissolveOpacity(rows, columns, record.inData, record.inRowBytes, record.outData,
                                     record.outRowBytes, opacity, paint, settings.seed, left, top, pattern);
}

// Pixels that can't be mixed are filled whole, from half the opacity on.
void PaintWhole(const FilterRecord& record, uint8_t paint) {
    const auto [rows, columns] = Area(record);
    const HostImageOps& ops = *hostGlobals->hostServices->imageOps;
    const int32_t left = record.outRect.left;
    if (record.imageMode == kBitmapMode && record.haveMask)
        PaintBitsFromMask(rows, columns, record.maskData, record.maskRowBytes, record.outData,
                          record.outRowBytes, left, paint);
    else if (record.imageMode == kBitmapMode)
        FillBitRows(rows, columns, record.outData, record.outRowBytes, left, paint);
    else if (record.haveMask)
        ops.PaintRowsThreshold(rows, columns, record.inData, record.inRowBytes, record.maskData,
                               record.maskRowBytes, record.outData, record.outRowBytes, paint);
    else
        ops.FillRows(rows, columns, record.outData, record.outRowBytes, 1, paint);
}

// False when the mode has no effect on such an image.
bool PaintPlanes(const FilterRecord& record) {
    const FillParams& settings = Settings(record);
    const bool isLab = record.imageMode == kLabMode;
    if (settings.mode >= kHue) {
        if (!HasColors(record)) return false;
        if (isLab && settings.mode >= kColor)
            PaintPlane(record, kNormalMode);
        else
            PaintColors(record, FindColorMode(settings.mode, isLab));
        return true;
    }
    if (settings.mode == kDissolve) {
        Dissolve(record, PaintFor(record, record.outLoPlane));
        return true;
    }
    const PlaneMode& mode = kPlaneModes[settings.mode];
    if (!mode.masked) return false;
    if (record.imageMode == kBitmapMode || record.imageMode == kIndexedMode) {
        if (settings.mode != kNormal || settings.opacity < 128) return false;
        PaintWhole(record, PaintFor(record, record.outLoPlane));
        return true;
    }
    if (settings.mode == kNormal && (record.imageMode == kHslMode || record.imageMode == kHsbMode))
        return false;
    if (settings.mode != kNormal && IsChroma(record, record.outLoPlane))
        AddChroma(record);
    else
        PaintPlane(record, mode);
    return true;
}

// The filled pixels become as opaque as the paint.
Status RaiseTransparency(FilterRecord& record) {
    const int16_t first = record.outLoPlane, last = record.outHiPlane;
    const auto setPlanes = [&](int16_t low, int16_t high) {
        record.inLoPlane = record.outLoPlane = low;
        record.inHiPlane = record.outHiPlane = high;
    };
    setPlanes(record.outLayerPlanes, record.outLayerPlanes);
    Status status = record.advanceState();
    const bool isDissolved = Settings(record).mode == kDissolve; // into the same pixels as of the colours
    const auto paint = isDissolved ? Dissolve : PaintWhole;
    if (!status && record.imageMode == kBitmapMode) {
        // Half transparent pixels stay what they are until their bit changes.
        paint(record, 0);
        const ShortRect area = std::exchange(record.outRect, {});
        status = record.advanceState(); // stores them
        record.outRect = area;
        if (!status) status = record.advanceState();
    }
    if (!status && (isDissolved || record.imageMode == kBitmapMode || record.imageMode == kIndexedMode)) {
        paint(record, 255);
    } else if (!status) {
        const auto [rows, columns] = Area(record);
        const HostImageOps& ops = *hostGlobals->hostServices->imageOps;
        const Weights weights(record);
        if (record.haveMask)
            ops.AddCoverageToAlphaRows(rows, columns, record.inData, record.inRowBytes, weights.data,
                                       weights.rowBytes, record.outData, record.outRowBytes);
        else
            ops.AddOpacityToAlphaRows(rows, columns, record.inData, record.inRowBytes, record.outData,
                                      record.outRowBytes, uint8_t(Settings(record).opacity));
    }
    setPlanes(first, last);
    return status;
}

Status FillProcessRect(FilterRecord& record) {
    const bool isLast = record.outHiPlane + 1 >= CountPlanes(record);
    const bool hasPainted = PaintPlanes(record);
    return hasPainted && isLast && record.outTransparencyMask ? RaiseTransparency(record) : kNoError;
}

// ---- The dialog

constexpr int32_t kUseItem = 100, kModeItem = 101;
constexpr int32_t kUseMenu = 6010, kModeMenu = 6011;

constexpr uint32_t ImageModes(std::initializer_list<ImageMode> modes) {
    uint32_t set = 0;
    for (const ImageMode mode : modes) set |= 1u << mode;
    return set;
}
// The modes that make no sense in some images.
constexpr struct {
    int32_t first, last;
    uint32_t dimmedFor;
} kDimmedModes[] = {
    {4, 8, ImageModes({kBitmapMode, kIndexedMode})},
    {10, 12, ImageModes({kBitmapMode, kIndexedMode, kLabMode})},
    {14, 17, ImageModes({kBitmapMode, kGrayMode, kIndexedMode, kMultichannelMode, kDuotoneMode})},
};

void SetUpModes(FilterDialog& dialog, MenuRef mode) {
    constexpr int32_t kThresholdText = 18087;
    FillParams& settings = Settings(dialog.record);
    const ImageMode imageMode = dialog.record.imageMode;
    if (imageMode == kBitmapMode || imageMode == kIndexedMode) {
        host->SetMenuItemText(host->GetMenuItem(mode, kNormal), LoadResString(kThresholdText));
        settings.mode = kNormal;
    }
    for (const auto& [first, last, dimmedFor] : kDimmedModes) {
        if (!(dimmedFor >> imageMode & 1)) continue;
        for (int32_t item = first; item <= last; ++item) host->DisableMenuItem(host->GetMenuItem(mode, item));
        if (settings.mode >= first && settings.mode <= last) settings.mode = kNormal;
    }
}

void Open(FilterDialog& dialog) {
    constexpr int32_t kContents = 2211, kBlending = 2212;
    for (const int32_t frame : {kContents, kBlending}) host->AddFrameItem(dialog.window, frame);
    const MenuRef use = AddPopUp(dialog.window, kUseItem, kUseMenu);
    const MenuRef mode = AddPopUp(dialog.window, kModeItem, kModeMenu);
    if (!use || !mode) {
        host->EndDialog(dialog.window, -1);
        return;
    }
    SetUpModes(dialog, mode);
    host->SetDialogItemValue(dialog.window, kUseItem, Settings(dialog.record).use);
    host->SetDialogItemValue(dialog.window, kModeItem, Settings(dialog.record).mode);
}

bool FillDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void*) {
    if (message == kMsgDialogInit) {
        Open(dialog);
        return true;
    }
    if (message == kMsgDialogClose) {
        for (const int32_t popUp : {kUseItem, kModeItem}) DisposePopUpMenu(dialog.window, popUp);
        return true;
    }
    if (message != kMsgDialogItemHit || (item != kUseItem && item != kModeItem)) return false;
    BeginChange(dialog);
    FillParams& settings = Settings(dialog.record);
    (item == kUseItem ? settings.use : settings.mode) =
        int16_t(host->GetDialogItemValue(dialog.window, item));
    EndChange(dialog);
    return true;
}
} // namespace

const Filter fill = {
    .id = 16040,
    .entry = EntryOf<fill>,
    .texts = kFillTexts,
    .settings = LayoutOf<FillParams>(),
    .parameters = kParameters,
    .renew = FillRearm,
    .dialog = 6001,
    .dialogHandler = FillDialogProc,
    .prepare = MakeRamp,
    .selectPlanes = FillBeginRect,
    .countPlanes = CountPlanes,
    .selectInput = InputWithSelection,
    .work = FillProcessRect,
};
