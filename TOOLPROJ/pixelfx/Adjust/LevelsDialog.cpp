#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/pixelfx/Adjust/Levels.h"
#include "TOOLPROJ/pixelfx/Frame/ChannelMenu.h"
#include "TOOLPROJ/pixelfx/Frame/Histograms.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {
enum Item {
    kHistogram = 200,
    kInputBlackField = 300,
    kGammaField = 301,
    kInputWhiteField = 302,
    kInputBar = 303,
    kOutputBlackField = 310,
    kOutputWhiteField = 311,
    kOutputBar = 312,
    kChannelName = 317,
    kChannels = 330,
    kLoad = 1001,
    kSave = 1002,
    kAuto = 1003,
};
enum Marker { kBlackMarker = 5253, kWhiteMarker = 5254, kGrayMarker = 5255 };
constexpr int32_t kNearest = 2; // levels between black and white at the least

LevelsSettings& Settings(const FilterDialog& dialog) {
    return SettingsOf<LevelsSettings>(dialog.record);
}

LevelsChannel& CurrentEntry(const FilterDialog& dialog) {
    LevelsSettings& settings = Settings(dialog);
    return settings.entries[settings.currentEntry];
}

void InvalidateGraphs(FilterDialog& dialog) {
    for (const int32_t item : {kHistogram, kInputBar, kOutputBar})
        host->InvalidateDialogItem(dialog.window, item);
}

// What may be typed: black and white of the input keep apart. What a field shows already is always allowed,
// since files and markers may go further.
void LimitInputBlack(FilterDialog& dialog) {
    const LevelsChannel& entry = CurrentEntry(dialog);
    host->SetDialogItemMaximum(dialog.window, kInputBlackField,
                               std::max<int32_t>(entry.inputWhite - kNearest, entry.inputBlack));
}
void LimitInputWhite(FilterDialog& dialog) {
    const LevelsChannel& entry = CurrentEntry(dialog);
    host->SetDialogItemMinimum(dialog.window, kInputWhiteField,
                               std::min<int32_t>(entry.inputBlack + kNearest, entry.inputWhite));
}
void LimitFields(FilterDialog& dialog) {
    constexpr double kLowestTyped = 0.1;
    LimitInputBlack(dialog);
    LimitInputWhite(dialog);
    const double gamma = CurrentEntry(dialog).gamma;
    host->SetDialogItemMinimum(dialog.window, kGammaField,
                               gamma < kLowestTyped ? LevelsParameter(0, kGamma).minimum : kLowestTyped);
}

void ShowLevelsEntry(FilterDialog& dialog, int32_t entry) {
    Settings(dialog).currentEntry = int16_t(std::clamp(entry, 0, kLevelsEntries - 1));
    ShowParameters(dialog);
    LimitFields(dialog);
    InvalidateGraphs(dialog);
}

// A typed number out of its limits, such as a black above white, has to be mended before.
void ChooseLevelsEntry(FilterDialog& dialog, int32_t entry) {
    if (ValidateNumbers(dialog))
        ShowLevelsEntry(dialog, entry);
    else
        host->SetDialogItemValue(dialog.window, kChannels, Settings(dialog).currentEntry + 1);
}

// ---- The bars under the histogram, with a marker at each level

// The level halfway to white for the eye: what the gamma puts in the middle of the output.
double MiddleLevel(const LevelsChannel& entry) {
    return entry.inputBlack + (entry.inputWhite - entry.inputBlack) * std::pow(0.5, entry.gamma);
}

double GammaFor(double black, double white, double middle) {
    constexpr double kDarkest = 0.00001;
    const double share = (middle - black) / (white - black);
    return std::clamp(std::log(share > 0 ? share : kDarkest) / std::log(0.5), 0.01, 9.99);
}

void DrawBar(HDC dc, const ShortRect& bounds) {
    const auto inner = [&](int32_t v, int32_t h) {
        return ShortRect{int16_t(bounds.top + v), int16_t(bounds.left + h), int16_t(bounds.bottom - v),
                         int16_t(bounds.right - h)};
    };
    const ShortRect frame = inner(4, 1), ground = inner(5, 2);
    host->FillRectangle(dc, &bounds, nullptr, kColorDark);
    host->FrameRectangle(dc, &frame, nullptr, kColorFrame);
    host->FillRectangle(dc, &ground, nullptr, kColorGround);
}

void DrawLevelsMarker(HDC dc, const ShortRect& bounds, Marker marker, double level) {
    constexpr int32_t kHalfWidth = 2;
    const int32_t column = bounds.left + 2 + (int32_t(level) * (bounds.right - bounds.left - 5) + 128) / 255;
    host->DrawResourceBitmap(dc, moduleInstance, marker, column - kHalfWidth, bounds.top, SRCCOPY);
}

double BarPointToLevel(const ShortRect& bounds, ShortPoint point) {
    const double width = std::max(bounds.right - bounds.left - 4, 1);
    return std::clamp(std::trunc((point.h - (bounds.left + 2)) * 255 / width), 0.0, 255.0);
}

void DrawLevelsHistogram(HDC dc, const ShortRect& bounds, const HistogramStats& histogram) {
    const ShortRect bars{int16_t(bounds.top + 3), int16_t(bounds.left + 2), int16_t(bounds.bottom - 3),
                         int16_t(bounds.right - 2)};
    DrawHistogram(dc, bounds, bars, histogram);
}

void DrawInputLevelsBar(HDC dc, const ShortRect& bounds, const LevelsChannel& entry) {
    DrawBar(dc, bounds);
    DrawLevelsMarker(dc, bounds, kBlackMarker, entry.inputBlack);
    DrawLevelsMarker(dc, bounds, kWhiteMarker, entry.inputWhite);
    DrawLevelsMarker(dc, bounds, kGrayMarker, MiddleLevel(entry));
}

void DrawOutputLevelsBar(HDC dc, const ShortRect& bounds, const LevelsChannel& entry) {
    DrawBar(dc, bounds);
    DrawLevelsMarker(dc, bounds, kBlackMarker, entry.outputBlack);
    DrawLevelsMarker(dc, bounds, kWhiteMarker, entry.outputWhite);
}

bool DrawItem(FilterDialog& dialog, int32_t item, const DialogDrawing& drawing) {
    const LevelsSettings& settings = Settings(dialog);
    if (item == kHistogram)
        DrawLevelsHistogram(drawing.dc, drawing.bounds, settings.histograms[settings.currentEntry]);
    else if (item == kInputBar)
        DrawInputLevelsBar(drawing.dc, drawing.bounds, CurrentEntry(dialog));
    else if (item == kOutputBar)
        DrawOutputLevelsBar(drawing.dc, drawing.bounds, CurrentEntry(dialog));
    else
        return false;
    return true;
}

// Which value's marker is the nearest one; halfway it is white's, and the middle's only when it is nearer.
LevelsValue NearestInput(const LevelsChannel& entry, double level) {
    const double toBlack = std::abs(level - entry.inputBlack), toWhite = std::abs(level - entry.inputWhite);
    if (std::abs(level - MiddleLevel(entry)) < std::min(toBlack, toWhite)) return kGamma;
    return toBlack < toWhite ? kInputBlack : kInputWhite;
}

LevelsValue NearestOutput(const LevelsChannel& entry, double level) {
    return std::abs(level - entry.outputBlack) < std::abs(level - entry.outputWhite) ? kOutputBlack
                                                                                     : kOutputWhite;
}

double ValueFor(const LevelsChannel& entry, LevelsValue value, double level) {
    switch (value) {
    case kGamma:
        return GammaFor(entry.inputBlack, entry.inputWhite, level);
    case kInputBlack:
        return std::min<double>(level, entry.inputWhite - kNearest);
    case kInputWhite:
        return std::max<double>(level, entry.inputBlack + kNearest);
    default:
        return level;
    }
}

void DragMarker(FilterDialog& dialog, int32_t item, const DialogMouse& mouse) {
    LevelsChannel& entry = CurrentEntry(dialog);
    const double start = BarPointToLevel(mouse.bounds, mouse.point);
    const LevelsValue value = item == kInputBar ? NearestInput(entry, start) : NearestOutput(entry, start);
    const FilterParameter& parameter = LevelsParameter(Settings(dialog).currentEntry, value);
    TrackMouse(dialog, item, mouse.point, [&](ShortPoint point) {
        void* settings = dialog.record.parameters;
        const double before = parameter.Get(settings);
        parameter.Set(settings, ValueFor(entry, value, BarPointToLevel(mouse.bounds, point)));
        if (parameter.Get(settings) == before) return false;
        ShowParameter(dialog, parameter);
        return true;
    });
    LimitFields(dialog);
}

// ---- Auto

void AutoLevels(FilterDialog& dialog) {
    LevelsSettings& settings = Settings(dialog);
    const int32_t current = settings.currentEntry;
    const HistogramStats& histogram = settings.histograms[current];
    int32_t black = 0, white = 255;
    while (black < 255 && histogram.bins[black] == 0) ++black;
    while (white > 0 && histogram.bins[white] == 0) --white;
    if (white - black < kNearest) return;

    BeginChange(dialog);
    ResetParameters(levels, &settings);
    LevelsParameter(current, kInputBlack).Set(&settings, black);
    LevelsParameter(current, kInputWhite).Set(&settings, white);
    LevelsParameter(current, kGamma)
        .Set(&settings, GammaFor(black, white, FindMedianLevel(histogram, false)));
    EndChange(dialog);
    ShowLevelsEntry(dialog, current);
}

bool TakeHit(FilterDialog& dialog, int32_t item) {
    switch (item) {
    case kInputBlackField:
        LimitInputWhite(dialog);
        return false;
    case kInputWhiteField:
        LimitInputBlack(dialog);
        return false;
    case kChannels:
        ChooseLevelsEntry(dialog, int32_t(host->GetDialogItemValue(dialog.window, kChannels)) - 1);
        return true;
    case kLoad:
        if (LoadLevelsFile(dialog)) ShowLevelsEntry(dialog, Settings(dialog).currentEntry);
        return true;
    case kSave:
        SaveLevelsFile(dialog);
        return true;
    case kAuto:
        AutoLevels(dialog);
        return true;
    default:
        return false;
    }
}

void InitLevelsDialog(FilterDialog& dialog) {
    for (const int32_t button : {kLoad, kSave, kAuto}) host->AddButtonItem(dialog.window, button);
    constexpr int32_t kWidth = 260, kHistogramHeight = 115,
                      kBarHeight = 20; // a column for each level, and frames
    for (const int32_t graph : {kHistogram, kInputBar, kOutputBar}) {
        host->AddUserItem(dialog.window, graph);
        SetItemPixels(dialog.window, graph, kWidth, graph == kHistogram ? kHistogramHeight : kBarHeight);
    }
    ShowChannelMenu(dialog, ChannelsToCorrect(dialog.record), kChannels, kChannelName);
    LimitFields(dialog);
}
} // namespace

bool LevelsDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        InitLevelsDialog(dialog);
        return true;
    case kMsgDialogItemHit:
        return TakeHit(dialog, item);
    case kMsgDialogItemChanged:
        host->InvalidateDialogItem(dialog.window, item < kOutputBlackField ? kInputBar : kOutputBar);
        return false; // the frame takes the new value
    case kMsgDialogDrawItem:
        return DrawItem(dialog, item, *static_cast<const DialogDrawing*>(data));
    case kMsgDialogItemMouseDown:
        if (item != kInputBar && item != kOutputBar) return false;
        DragMarker(dialog, item, *static_cast<const DialogMouse*>(data));
        return true;
    case kMsgDialogKeyDown: {
        const int32_t entry = ChooseChannelByKey(dialog, kChannels, *static_cast<const DialogKey*>(data));
        if (entry >= 0) ChooseLevelsEntry(dialog, entry);
        return entry >= 0;
    }
    default:
        return false;
    }
}
