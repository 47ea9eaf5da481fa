// The dialog of Color Equalization: a graph of the saturation over all hues with points to drag, and settings
// files.
#include "Core/API/Input.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/pixelfx/Adjust/ColorEqualization.h"
#include "TOOLPROJ/pixelfx/Frame/SettingsFile.h"

#include <algorithm>
#include <vector>

namespace {
enum Item { kGraph = 100, kSaturate = 102, kDesaturate = 103, kNormalize = 104, kLoad = 1001, kSave = 1002 };

EqualizationSettings& Settings(const FilterDialog& dialog) {
    return SettingsOf<EqualizationSettings>(dialog.record);
}

// ---- The graph

// Hues run from left to right, values from -100 at the bottom to 100 at the top.
struct Scales {
    explicit Scales(const ShortRect& bounds)
        : left(bounds.left + 1), width(std::max(bounds.right - bounds.left - 2, 2)), top(bounds.top + 4),
          height(std::max(bounds.bottom - bounds.top - 8, 1)) {}
    POINT EqualizationValueToPixel(HueControlPoint point) const {
        return {left + point.hue * (width - 1) / kHues, top + (100 - point.value) * height / 200};
    }
    // What lies beside the graph has the values of its edge.
    HueControlPoint PixelToEqualizationValue(ShortPoint pixel) const {
        return {int16_t(std::clamp((top + height - pixel.v) * 200 / height - 100, -100, 100)),
                int16_t(std::clamp((pixel.h - left) * kHues / width, 0, kHues))};
    }

    int32_t left, width, top, height;
};

void DrawHues(const FilterDialog& dialog, const DialogDrawing& drawing) {
    constexpr int16_t kRgbLightness = 127, kLabLightness = 226;
    const ShortRect& bounds = drawing.bounds;
    const int32_t width = bounds.right - bounds.left - 2, height = bounds.bottom - bounds.top - 2;
    if (width <= 0 || height <= 0) return;
    const bool isLab = dialog.record.imageMode == kLabMode;
    std::vector<uint8_t> pixels;
    pixels.reserve(size_t(width) * size_t(height) * 3);
    for (int32_t row = 0; row < height; ++row) {
        for (int32_t column = 0; column < width; ++column) {
            const int16_t hue = int16_t(column * kHues / width);
            const int16_t strength = int16_t((height - row) * 255 / height);
            int16_t parts[3];
            if (isLab)
                HueChromaToLab(hue, strength, kLabLightness, &parts[0], &parts[1], &parts[2]);
            else
                HlsToRgb(hue, strength, kRgbLightness, &parts[0], &parts[1], &parts[2]);
            for (const int16_t part : parts) pixels.push_back(uint8_t(part));
        }
    }
    const PixelRect all{0, 0, height, width};
    const PSPixelMap map{1, all, isLab ? kLabMode : kRgbMode, 3 * width, 3, 1, pixels.data()};
    dialog.record.displayPixels(&map, &all, bounds.top + 1, bounds.left + 1, drawing.dc);
}

void DrawEqualizationGraph(const FilterDialog& dialog, const DialogDrawing& drawing) {
    const auto& [dc, bounds, cell] = drawing;
    const EqualizationSettings& settings = Settings(dialog);
    const Scales scales(bounds);
    DrawHues(dialog, drawing);
    host->FrameRectangle(dc, &bounds, nullptr, kColorFrame);

    const int32_t middle = (bounds.top + bounds.bottom) / 2;
    const ShortRect zero{int16_t(middle), int16_t(bounds.left + 1), int16_t(middle + 1),
                         int16_t(bounds.right - 2)};
    host->FrameRectangle(dc, &zero, nullptr, kColorGround);

    SelectObject(dc, GetStockObject(BLACK_PEN));
    for (int32_t column = bounds.left; column < bounds.right - 1; ++column) {
        const auto hue = int16_t((column - bounds.left) * kHues / (bounds.right - bounds.left));
        const int32_t row = scales.EqualizationValueToPixel({settings.hueTable[hue], hue}).y;
        MoveToEx(dc, column, row, nullptr);
        LineTo(dc, column + 1, row);
    }
    for (int32_t i = 0; i < kHuePoints; ++i) {
        const auto [column, row] = scales.EqualizationValueToPixel(settings.points[i]);
        // The outer ones lie wholly inside the graph.
        const int32_t left = i == 0 ? column : i == kHuePoints - 1 ? column - 5 : column - 3;
        const int32_t right = i == 0 ? column + 6 : i == kHuePoints - 1 ? column + 1 : column + 5;
        const ShortRect marker{int16_t(row - 2), int16_t(left), int16_t(row + 3), int16_t(right)};
        host->FillRectangle(dc, &marker, nullptr, kColorGround);
        host->FrameRectangle(dc, &marker, nullptr, kColorFrame);
    }
}

void DragEqualizationPoint(FilterDialog& dialog, const DialogMouse& mouse) {
    const Scales scales(mouse.bounds);
    const int32_t hue = scales.PixelToEqualizationValue(mouse.point).hue;
    const int32_t nearest = (hue + kPointDistance / 2 - 1) / kPointDistance; // halfway it is the lower one
    const int32_t index = std::clamp(nearest, 0, kHuePoints - 1);
    auto& points = Settings(dialog).points;
    host->SetModuleCursor(moduleInstance, kDragCursor);
    TrackMouse(dialog, kGraph, mouse.point, [&](ShortPoint point) {
        const int16_t value = scales.PixelToEqualizationValue(point).value;
        if (value == points[index].value) return false;
        points[index].value = value;
        if (index == 0) points[kHuePoints - 1].value = value;
        if (index == kHuePoints - 1) points[0].value = value;
        return true;
    });
    host->SetModuleCursor(moduleInstance, kGraphCursor);
}

// ---- Buttons

void MoveAll(FilterDialog& dialog, int32_t item) {
    constexpr int32_t kStep = 5, kWholeWay = 200;
    const bool isWholeWay = host->GetModifierKeys() & kControlKey;
    const int32_t amount = (item == kSaturate ? 1 : -1) * (isWholeWay ? kWholeWay : kStep);
    BeginChange(dialog);
    for (HueControlPoint& point : Settings(dialog).points)
        point.value = item == kNormalize ? 0 : int16_t(std::clamp(point.value + amount, -100, 100));
    EndChange(dialog);
    host->DrawDialogItem(dialog.window, kGraph);
}

constexpr int16_t kVersion = 1;

Status Write(StreamRef file, const FilterRecord& record) {
    Status status = host->WriteStreamShort(file, kVersion);
    for (const HueControlPoint& point : SettingsOf<EqualizationSettings>(record).points) {
        if (!status) status = host->WriteStreamShort(file, point.hue);
        if (!status) status = host->WriteStreamShort(file, point.value);
    }
    return status;
}

Status Read(const SettingsSource& source, FilterRecord& record) {
    int16_t version;
    HueControlPoint points[kHuePoints];
    Status status = host->ReadStreamShortInRange(source.file, &version, kVersion, kVersion);
    for (HueControlPoint& point : points) {
        if (!status) status = host->ReadStreamShortInRange(source.file, &point.hue, 0, kHues);
        if (!status) status = host->ReadStreamShortInRange(source.file, &point.value, -100, 100);
    }
    if (!status) std::ranges::copy(points, SettingsOf<EqualizationSettings>(record).points);
    return status;
}

constexpr SettingsFileKind kSaved = {".EQU", FourCC("ZVEQ"), 18101, 18103};
constexpr SettingsFileKind kLoaded = {".EQU", FourCC("ZVEQ"), 18101, 18102};

bool TakeHit(FilterDialog& dialog, int32_t item) {
    switch (item) {
    case kSaturate:
    case kDesaturate:
    case kNormalize:
        MoveAll(dialog, item);
        return true;
    case kLoad:
        if (LoadSettingsFile(dialog, {&kLoaded, 1}, Read)) host->DrawDialogItem(dialog.window, kGraph);
        return true;
    case kSave:
        SaveSettingsFile(dialog, kSaved, Write);
        return true;
    default:
        return false;
    }
}
} // namespace

bool EqualizationDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    if (message == kMsgDialogInit) {
        host->AddUserItem(dialog.window, kGraph);
        for (const int32_t button : {kSaturate, kDesaturate, kNormalize, kLoad, kSave})
            host->AddButtonItem(dialog.window, button);
        return true;
    }
    if (message == kMsgDialogItemHit) return TakeHit(dialog, item);
    if (item != kGraph) return false;
    if (message == kMsgDialogDrawItem)
        DrawEqualizationGraph(dialog, *static_cast<const DialogDrawing*>(data));
    else if (message == kMsgDialogItemMouseDown)
        DragEqualizationPoint(dialog, *static_cast<const DialogMouse*>(data));
    else
        return ShowCursorOver(message, kGraphCursor);
    return true;
}
