#include "Core/API/ImageDocs.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/pixelfx/Adjust/HueSaturation.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {
enum Item {
    kFirstRange = 100, // a radio button for each range, then a swatch for each but the master
    kFirstSwatch = 107,
    kLastSwatch = 112,
    kColorize = 300,
    kWheel = 301,
    kLoad = 1001,
    kSave = 1002,
};

HueSaturationSettings& Settings(const FilterDialog& dialog) {
    return SettingsOf<HueSaturationSettings>(dialog.record);
}

bool IsLab(const FilterDialog& dialog) {
    return dialog.record.imageMode == kLabMode;
}

// The dialog for Lab images has no items for these.
bool IsMissing(const FilterDialog& dialog, int32_t range) {
    return IsLab(dialog) && (range == kReds || range == kCyans);
}

void InvalidateRangeSwatches(FilterDialog& dialog) {
    for (int32_t range = kReds; range <= kMagentas; ++range)
        if (!IsMissing(dialog, range))
            host->InvalidateDialogItem(dialog.window, kFirstSwatch + range - kReds);
    host->InvalidateDialogItem(dialog.window, kWheel);
}

void RefreshHueSaturationDialog(FilterDialog& dialog) {
    const HueSaturationSettings& settings = Settings(dialog);
    for (int32_t range = kMaster; range <= kMagentas; ++range) {
        if (IsMissing(dialog, range)) continue;
        const int32_t item = kFirstRange + range;
        host->SetDialogItemValue(dialog.window, item, range == settings.currentRange);
        (settings.colorize ? host->DisableDialogItem : host->EnableDialogItem)(dialog.window, item);
    }
    host->SetDialogItemValue(dialog.window, kColorize, settings.colorize != 0);
    ShowParameters(dialog);
    InvalidateRangeSwatches(dialog);
}

// ---- Swatches and the wheel show what becomes of the pure colours

void Change(const FilterDialog& dialog, uint8_t* pixels, int32_t rows, int32_t columns) {
    ProcessHueSaturationPixels({pixels, 3 * columns, rows, columns, 3}, Settings(dialog), IsLab(dialog));
}

void DrawRangeSwatch(const FilterDialog& dialog, int32_t range, const DialogDrawing& drawing) {
    static constexpr uint8_t kPure[][3] = {{255, 0, 0},   {255, 255, 0}, {0, 255, 0},
                                           {0, 255, 255}, {0, 0, 255},   {255, 0, 255}};
    static constexpr uint8_t kGrays[] = {42, 51, 63, 85, 127, 255}; // to be coloured
    uint8_t pixel[3];
    std::copy_n(kPure[range - kReds], 3, pixel);
    if (IsLab(dialog)) {
        const ImageModeSuite& modes = *hostGlobals->hostServices->imageModes;
        uint8_t lab[3];
        modes.ConvertRgbToLabRows(1, 1, pixel, 3, 3, 1, lab, 3, 3, 1);
        Change(dialog, lab, 1, 1);
        modes.ConvertLabToRgbRows(1, 1, lab, 3, 3, 1, pixel, 3, 3, 1);
    } else {
        if (Settings(dialog).colorize) std::fill_n(pixel, 3, kGrays[range - kReds]);
        Change(dialog, pixel, 1, 1);
    }
    const auto wide = [](uint8_t value) { return uint16_t(value * 257); };
    const RGBColor color{wide(pixel[0]), wide(pixel[1]), wide(pixel[2])};
    const ShortRect& frame = drawing.bounds;
    const ShortRect inside{int16_t(frame.top + 1), int16_t(frame.left + 1), int16_t(frame.bottom - 1),
                           int16_t(frame.right - 1)};
    host->FrameRectangle(drawing.dc, &frame, nullptr, kColorFrame);
    host->FillRectangle(drawing.dc, &inside, &color, kColorGiven);
}

// Pure colours halfway to the edge, dark ones within and pale ones without; hue 0 is at the right.
void MakeHlsWheel(int32_t height, int32_t width, bool isLab, uint8_t* pixel) {
    const double radius = 0.9 * (isLab ? std::max(height / 2, width / 2) : std::max(height, width));
    for (int32_t v = -(height / 2); v < height - height / 2; ++v) {
        for (int32_t h = -(width / 2); h < width - width / 2; ++h, pixel += 3) {
            const double away = std::sqrt(double(h * h + v * v)) / radius;
            int16_t parts[3] = {255, int16_t(isLab ? 128 : 255), int16_t(isLab ? 128 : 255)};
            if (away <= 1) {
                const int16_t lightness = away >= 0.5 ? 255 : int16_t(away * 400 + 55);
                const int16_t saturation = away >= 0.5 ? int16_t(255 - (away - 0.5) * 510) : 255;
                const int16_t turn = int16_t(std::atan2(-v, h) * 360 / 6.28);
                const int16_t hue = int16_t(turn < 0 ? turn + kHues : turn);
                (isLab ? HueChromaToLab : HlsToRgb)(hue, saturation, lightness, &parts[0], &parts[1],
                                                    &parts[2]);
            }
            std::copy_n(parts, 3, pixel);
        }
    }
}

void DrawHueWheel(const FilterDialog& dialog, const DialogDrawing& drawing) {
    const ShortRect& bounds = drawing.bounds;
    const int32_t height = bounds.bottom - bounds.top - 2, width = bounds.right - bounds.left - 2;
    if (height <= 0 || width <= 0) return;
    std::vector<uint8_t> pixels(size_t(height) * size_t(width) * 3);
    MakeHlsWheel(height, width, IsLab(dialog), pixels.data());
    Change(dialog, pixels.data(), height, width);
    const PixelRect all{0, 0, height, width};
    const PSPixelMap map{1, all, IsLab(dialog) ? kLabMode : kRgbMode, 3 * width, 3, 1, pixels.data()};
    dialog.record.displayPixels(&map, &all, bounds.top + 1, bounds.left + 1, drawing.dc);
}

// ---- Messages

void DeclareHueSaturationItems(FilterDialog& dialog) {
    host->AddCheckBoxItem(dialog.window, kColorize);
    host->AddUserItem(dialog.window, kWheel);
    SetItemPixels(dialog.window, kWheel, 92, 92);
    for (const int32_t button : {kLoad, kSave}) host->AddButtonItem(dialog.window, button);
    for (int32_t range = kMaster; range <= kMagentas; ++range) {
        if (IsMissing(dialog, range)) continue;
        host->AddRadioButtonItem(dialog.window, kFirstRange + range);
        if (range != kMaster) host->AddUserItem(dialog.window, kFirstSwatch + range - kReds);
    }
    RefreshHueSaturationDialog(dialog);
}

void ShowRange(FilterDialog& dialog, int32_t range) {
    Settings(dialog).currentRange = int16_t(range);
    RefreshHueSaturationDialog(dialog);
}

bool TakeHit(FilterDialog& dialog, int32_t item) {
    if (item >= kFirstRange && item < kFirstSwatch) {
        ShowRange(dialog, item - kFirstRange);
        return true;
    }
    switch (item) {
    case kColorize:
        BeginChange(dialog);
        Settings(dialog).colorize = host->GetDialogItemValue(dialog.window, item) != 0;
        EndChange(dialog);
        RefreshHueSaturationDialog(dialog);
        return true;
    case kLoad:
        if (LoadHueSaturationFile(dialog)) RefreshHueSaturationDialog(dialog);
        return true;
    case kSave:
        SaveHueSaturationFile(dialog);
        return true;
    default:
        return false;
    }
}
} // namespace

bool HueSaturationDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    const bool isSwatch = item >= kFirstSwatch && item <= kLastSwatch;
    switch (message) {
    case kMsgDialogInit:
        DeclareHueSaturationItems(dialog);
        return true;
    case kMsgDialogItemHit:
        return TakeHit(dialog, item);
    case kMsgDialogItemChanged:
        InvalidateRangeSwatches(dialog); // drawn when the values that change now are in place
        return false;
    case kMsgDialogDrawItem:
        if (isSwatch)
            DrawRangeSwatch(dialog, item - kFirstSwatch + kReds, *static_cast<const DialogDrawing*>(data));
        else if (item == kWheel)
            DrawHueWheel(dialog, *static_cast<const DialogDrawing*>(data));
        return isSwatch || item == kWheel;
    case kMsgDialogItemMouseDown:
        if (isSwatch && !Settings(dialog).colorize) ShowRange(dialog, item - kFirstSwatch + kReds);
        return isSwatch;
    default:
        return false;
    }
}
