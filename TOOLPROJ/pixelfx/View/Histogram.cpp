// Shows how often each level occurs.
#include "Core/API/ImageDocs.h"
#include "TOOLPROJ/pixelfx/Frame/ChannelMenu.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Histograms.h"

#include <algorithm>
#include <cstdio>
#include <vector>

extern const Filter histogram;

namespace {
enum Item {
    kGraph = 200,
    kChannels = 201,
    kChannelName = 202,
    kMean = 203,
    kDeviation = 205,
    kMedian = 207,
    kPixels = 209,
    kLevel = 211,
    kCount = 213,
    kPercentile = 215,
    kRamp = 219,
};
constexpr int32_t kMostRecords = kMostImageChannels + 1; // all planes and their composite

struct HistogramParameters {
    int32_t channel; // the entry of the menu of channels that is shown, from 0
    int32_t showDialog, previewOn;
    HistogramStats records[kMostRecords];
    int32_t level;   // under the pointer, -1 for none
    bool isDragging; // the levels of a range are marked
    int32_t firstLevel, lastLevel;
};

const FilterParameter kParameters[] = {
    {.name = "channel",
     .field = SETTING(HistogramParameters, channel),
     .minimum = 0,
     .maximum = kMostRecords - 1,
     .initial = 0,
     .key = FourCC("hchn")},
};

HistogramParameters& Settings(const FilterRecord& record) {
    return SettingsOf<HistogramParameters>(record);
}
const HistogramStats& Shown(const FilterRecord& record) {
    return Settings(record).records[Settings(record).channel];
}

Status ComputeHistograms(FilterRecord& record) {
    HistogramParameters& settings = Settings(record);
    settings.level = -1;
    const ChannelEntries entries = ChannelsToCount(record);
    settings.channel = std::min(settings.channel, entries.Count() - 1);
    Status status = kNoError;
    if (entries.HasComposite()) status = CountCompositeLevels(record, &settings.records[0]);
    for (const int32_t plane : entries.planes)
        if (!status) status = CountPlaneLevels(record, plane, &settings.records[entries.EntryOf(plane)]);
    return status;
}

// ---- Texts

template <class... Values>
void ShowText(const FilterDialog& dialog, int32_t item, const char* format, Values... values) {
    char text[64];
    std::snprintf(text, sizeof text, format, values...);
    host->SetDialogItemText(dialog.window, item, text);
    host->DrawDialogItem(dialog.window, item);
}

// Half of the pixels are at most as light. (The statistics hold how many levels make up half of them, which
// is another thing.)
double MedianLevel(const HistogramStats& stats) {
    int32_t level = 0;
    for (int64_t counted = stats.bins[0]; counted * 2 < stats.pixelCount; counted += stats.bins[level])
        ++level;
    return level;
}

void ShowHistogramStats(const FilterDialog& dialog) {
    const HistogramStats& stats = Shown(dialog.record);
    ShowText(dialog, kMean, "%5.2f", stats.mean);
    ShowText(dialog, kDeviation, "%5.2f", stats.stdDev);
    ShowText(dialog, kMedian, "%5.2f", MedianLevel(stats));
    ShowText(dialog, kPixels, "%d", stats.pixelCount);
}

void ShowHistogramLevel(const FilterDialog& dialog) {
    const HistogramParameters& settings = Settings(dialog.record);
    const HistogramStats& stats = Shown(dialog.record);
    if (!settings.isDragging && settings.level < 0) {
        for (const int32_t item : {kLevel, kCount, kPercentile}) ShowText(dialog, item, "%s", "");
        return;
    }
    const auto sum = [&](int32_t first, int32_t last) {
        int64_t count = 0;
        for (int32_t level = first; level <= last; ++level) count += stats.bins[level];
        return count;
    };
    int64_t share;
    if (settings.isDragging) {
        share = sum(settings.firstLevel, settings.lastLevel);
        ShowText(dialog, kLevel, "%d...%d", settings.firstLevel, settings.lastLevel);
        ShowText(dialog, kCount, "%d", int32_t(share));
    } else {
        share = sum(0, settings.level);
        ShowText(dialog, kLevel, "%d", settings.level);
        ShowText(dialog, kCount, "%d", stats.bins[settings.level]);
    }
    ShowText(dialog, kPercentile, "%5.2f %%", double(share) * 100 / std::max(stats.pixelCount, 1));
}

// ---- The graph: a frame of two pixels around the bars

int32_t LevelForX(const ShortRect& item, int32_t x) {
    const int32_t last = std::max(item.right - item.left - 5, 1);
    return std::clamp((last / 2 + (x - (item.left + 2)) * 255) / last, 0, 255);
}

void DrawHistogramGraph(const FilterRecord& record, const DialogDrawing& drawing) {
    const HDC dc = drawing.dc;
    const ShortRect& item = drawing.bounds;
    const HistogramParameters& settings = Settings(record);
    const HistogramStats& stats = Shown(record);
    const auto inner = [&](int32_t margin) {
        return ShortRect{int16_t(item.top + margin), int16_t(item.left + margin),
                         int16_t(item.bottom - margin), int16_t(item.right - margin)};
    };
    const ShortRect ground = inner(1), bars = inner(2);
    host->FrameRectangle(dc, &item, nullptr, kColorFrame);
    host->FillRectangle(dc, &ground, nullptr, kColorGround);
    const int64_t highest = stats.displayScale, height = bars.bottom - bars.top;
    if (highest <= 0) return;
    for (int16_t x = bars.left; x < bars.right; ++x) {
        const int32_t level = LevelForX(item, x);
        const int64_t count = std::min<int64_t>(stats.bins[level], highest);
        const int64_t bar = (highest / 2 + (height - 1) * count) / highest;
        const bool isMarked =
            settings.isDragging && level >= settings.firstLevel && level <= settings.lastLevel;
        const ShortRect column{isMarked ? bars.top : int16_t(bars.bottom - bar - 1), x, bars.bottom,
                               int16_t(x + 1)};
        host->FillRectangle(dc, &column, nullptr, isMarked ? kColorSelected : kColorFrame);
    }
}

void DragHistogramRange(FilterDialog& dialog, const DialogMouse& mouse) {
    HistogramParameters& settings = Settings(dialog.record);
    const int32_t anchor = LevelForX(mouse.bounds, mouse.point.h);
    settings.isDragging = true;
    settings.level = -1;
    TrackMouse(dialog, kGraph, mouse.point, [&](ShortPoint point) {
        const int32_t level = LevelForX(mouse.bounds, point.h);
        if (level == settings.level) return false;
        settings.level = level;
        settings.firstLevel = std::min(anchor, level);
        settings.lastLevel = std::max(anchor, level);
        ShowHistogramLevel(dialog);
        return true;
    });
    settings.isDragging = false;
    host->DrawDialogItem(dialog.window, kGraph);
    ShowHistogramLevel(dialog);
}

// ---- The ramp under the graph: what the levels look like

// One component runs from 0 to 255, the others stay.
struct RampColors {
    ImageMode mode;
    int32_t components;
    int32_t running;
    uint8_t others[4];
};

RampColors FindRampColors(const FilterRecord& record) {
    constexpr RampColors kGrayRamp{kGrayMode, 1, 0, {}};
    const ChannelEntries entries = ChannelsToCount(record);
    const int32_t place = Settings(record).channel - entries.HasComposite();
    if (entries.planes.size() < 2 || place < 0) return kGrayRamp;
    const int32_t channel = record.hostProc->planeChannelIds[entries.planes[size_t(place)]];
    if (record.imageMode == kRgbMode && channel < 3) return {kRgbMode, 3, channel, {}};
    if (record.imageMode == kCmykMode && channel < 4) return {kCmykMode, 4, channel, {255, 255, 255, 255}};
    if (record.imageMode == kLabMode && (channel == 1 || channel == 2))
        return {kLabMode, 3, channel, {191, 128, 128}};
    return kGrayRamp;
}

void DrawHistogramRamp(const FilterRecord& record, const DialogDrawing& drawing) {
    const auto& [dc, item, cell] = drawing;
    const ShortRect frame{item.top, int16_t(item.left + 1), item.bottom, int16_t(item.right - 1)};
    host->FrameRectangle(dc, &frame, nullptr, kColorFrame);
    const int32_t rows = frame.bottom - frame.top - 2, columns = frame.right - frame.left - 2;
    if (rows < 1 || columns < 2) return;
    const RampColors colors = FindRampColors(record);
    std::vector<uint8_t> pixels;
    for (int32_t x = 0; x < columns; ++x) {
        for (int32_t i = 0; i < colors.components; ++i)
            pixels.push_back(i == colors.running ? uint8_t((x * 255 + (columns - 1) / 2) / (columns - 1))
                                                 : colors.others[i]);
        // A mark where a and b are neutral.
        if (colors.mode == kLabMode && x == columns / 2) pixels[size_t(x) * 3] = 0;
    }
    const PixelRect all{0, 0, rows, columns};
    const PSPixelMap ramp{1, all, colors.mode, 0, colors.components, 1, pixels.data()}; // one row for all
    record.displayPixels(&ramp, &all, frame.top + 1, frame.left + 1, dc);
}

// ---- The dialog

void ShowChannel(FilterDialog& dialog) {
    ShowHistogramStats(dialog);
    for (const int32_t item : {kGraph, kRamp}) host->InvalidateDialogItem(dialog.window, item);
}

void InitHistogramDialog(FilterDialog& dialog) {
    constexpr int32_t kCompositeName = 18060;
    for (const int32_t item : {kGraph, kRamp}) host->AddUserItem(dialog.window, item);
    SetItemPixels(dialog.window, kGraph, 260, 110); // a column for each level, and a frame
    ShowChannelMenu(dialog, ChannelsToCount(dialog.record), kChannels, kChannelName,
                    LoadResString(kCompositeName).GetResString());
    host->SetDialogItemValue(dialog.window, kChannels, Settings(dialog.record).channel + 1);
    ShowChannel(dialog);
}

bool ServeGraph(FilterDialog& dialog, uint32_t message, void* data) {
    HistogramParameters& settings = Settings(dialog.record);
    switch (message) {
    case kMsgDialogDrawItem:
        DrawHistogramGraph(dialog.record, *static_cast<const DialogDrawing*>(data));
        return true;
    case kMsgDialogItemMouseDown:
        DragHistogramRange(dialog, *static_cast<const DialogMouse*>(data));
        return true;
    case kMsgDialogItemMouseMove: {
        const DialogMouse& mouse = *static_cast<const DialogMouse*>(data);
        const bool isOver = mouse.point.h >= mouse.bounds.left + 2 && mouse.point.h <= mouse.bounds.right - 3;
        settings.level = isOver ? LevelForX(mouse.bounds, mouse.point.h) : -1;
        ShowHistogramLevel(dialog);
        return true;
    }
    case kMsgDialogItemMouseLeave:
        settings.level = -1;
        ShowHistogramLevel(dialog);
        return ShowCursorOver(message, kGraphCursor);
    default:
        return ShowCursorOver(message, kGraphCursor);
    }
}

bool HistogramDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    if (message == kMsgDialogInit) {
        InitHistogramDialog(dialog);
        return true;
    }
    if (message == kMsgDialogItemHit && item == kChannels) {
        Settings(dialog.record).channel = int32_t(host->GetDialogItemValue(dialog.window, item)) - 1;
        ShowChannel(dialog);
        return true;
    }
    if (message == kMsgDialogDrawItem && item == kRamp) {
        DrawHistogramRamp(dialog.record, *static_cast<const DialogDrawing*>(data));
        return true;
    }
    return item == kGraph && ServeGraph(dialog, message, data);
}
} // namespace

const Filter histogram = {
    .id = 16800,
    .entry = EntryOf<histogram>,
    .texts = kHistogramTexts,
    .settings = LayoutOf<HistogramParameters>(0), // begins anew each time
    .parameters = kParameters,
    .startsAfresh = true,
    .dialog = 5218,
    .onlyShows = true,
    .beforeDialog = ComputeHistograms,
    .dialogHandler = HistogramDialogProc,
};
