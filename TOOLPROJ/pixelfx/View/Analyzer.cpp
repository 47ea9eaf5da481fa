// Graphs the levels along one row and one column of pixels.
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>

extern const Filter analyzer;

namespace {
enum Item { kRowGraph = 200, kColumnGraph = 201, kRow = 101, kColumn = 102 };

struct AnalyzerSettings {
    int32_t row, column; // of the image, from 0
    int32_t showDialog, previewOn;
};

constexpr double kMostPixels = 30000;
const FilterParameter kParameters[] = {
    {.name = "row",
     .field = SETTING(AnalyzerSettings, row),
     .minimum = 0,
     .maximum = kMostPixels,
     .initial = 0,
     .number = kRow},
    {.name = "column",
     .field = SETTING(AnalyzerSettings, column),
     .minimum = 0,
     .maximum = kMostPixels,
     .initial = 0,
     .number = kColumn},
};

Status StayInside(FilterRecord& record) {
    auto& settings = SettingsOf<AnalyzerSettings>(record);
    const ShortRect& area = record.filterRect;
    settings.row = std::clamp<int32_t>(settings.row, area.top, area.bottom - 1);
    settings.column = std::clamp<int32_t>(settings.column, area.left, area.right - 1);
    return kNoError;
}

void DrawGraph(FilterRecord& record, const DialogDrawing& drawing, bool alongRow) {
    const auto& [dc, item, cell] = drawing;
    host->FillRectangle(dc, &item, nullptr, kColorGround);
    host->FrameRectangle(dc, &item, nullptr, kColorFrame);

    const auto& settings = SettingsOf<AnalyzerSettings>(record);
    ShortRect line = record.filterRect;
    if (alongRow) {
        line.top = int16_t(settings.row);
        line.bottom = int16_t(line.top + 1);
    } else {
        line.left = int16_t(settings.column);
        line.right = int16_t(line.left + 1);
    }
    record.inRect = line;
    record.outRect = {};
    record.inLoPlane = record.inHiPlane = 0;
    if (record.advanceState()) return;

    const int32_t pixels = alongRow ? line.right - line.left : line.bottom - line.top;
    const int32_t step = alongRow ? 1 : record.inRowBytes;
    const int32_t width = item.right - item.left - 2, height = item.bottom - item.top - 2;
    for (int32_t x = 0; x < width; ++x) {
        const uint8_t level = record.inData[ptrdiff_t(x) * pixels / width * step];
        const int32_t left = item.left + 1 + x, bottom = item.bottom - 1;
        const ShortRect bar{int16_t(bottom - level * height / 255), int16_t(left), int16_t(bottom),
                            int16_t(left + 1)};
        host->FillRectangle(dc, &bar, nullptr, kColorFrame);
    }
    record.inRect = {};
}

bool ServeDialog(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    const ShortRect& area = dialog.record.filterRect;
    switch (message) {
    case kMsgDialogInit:
        for (const int32_t graph : {kRowGraph, kColumnGraph}) host->AddUserItem(dialog.window, graph);
        host->SetDialogItemRange(dialog.window, kRow, area.top, area.bottom - 1, 0, 1);
        host->SetDialogItemRange(dialog.window, kColumn, area.left, area.right - 1, 0, 1);
        return true;
    case kMsgDialogItemChanged:
        host->InvalidateDialogItem(dialog.window, item == kRow ? kRowGraph : kColumnGraph);
        return false;
    case kMsgDialogDrawItem:
        if (item != kRowGraph && item != kColumnGraph) return false;
        DrawGraph(dialog.record, *static_cast<const DialogDrawing*>(data), item == kRowGraph);
        return true;
    default:
        return false;
    }
}
} // namespace

const Filter analyzer = {
    .id = 18000,
    .entry = EntryOf<analyzer>,
    .texts = kAnalyzerTexts,
    .settings = LayoutOf<AnalyzerSettings>(0),
    .parameters = kParameters,
    .dialog = 5400,
    .onlyShows = true,
    .dialogHandler = ServeDialog,
    .prepare = StayInside,
};
