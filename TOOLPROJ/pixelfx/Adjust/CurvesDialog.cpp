#include "Core/API/Input.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/raster/CurveSplines.h"
#include "TOOLPROJ/kits/raster/Sampling.h"
#include "TOOLPROJ/pixelfx/Adjust/CurveGraph.h"
#include "TOOLPROJ/pixelfx/Frame/ChannelMenu.h"
#include "TOOLPROJ/pixelfx/Frame/Histograms.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

namespace {
enum Item {
    kInputPercent = 103,
    kOutputPercent = 104,
    kGraph = 200,
    kChannels = 220,
    kScale = 310, // a bar of the levels; a click switches to percent and back
    kModeSwitch = 311,
    kInput = 313,
    kOutput = 314,
    kFrame = 315,
    kSmooth = 316,
    kChannelName = 317,
    kReset = 318, // in the place of Cancel while Alt is held
    kLoad = 1001,
    kSave = 1002,
};
enum Cursor : int16_t { kNoCursor = 0, kAddCursor = 5200, kMoveCursor = 5201, kPencilCursor = 5202 };
enum Picture { kLevelsPicture = 1337, kPercentPicture = 1338, kModePicture = 5205 };

CurvesSettings& Settings(const FilterDialog& dialog) {
    return SettingsOf<CurvesSettings>(dialog.record);
}

CurveChannel& Channel(const FilterDialog& dialog) {
    return Settings(dialog).channels[Settings(dialog).currentChannel];
}

CurveGraph GraphIn(const FilterDialog& dialog, const ShortRect& bounds) {
    return {bounds, Settings(dialog).percent != 0};
}

void ShowWhen(FilterDialog& dialog, bool shown, int32_t item) {
    (shown ? host->ShowDialogItem : host->HideDialogItem)(dialog.window, item);
}

void EnableWhen(FilterDialog& dialog, bool enabled, int32_t item) {
    (enabled ? host->EnableDialogItem : host->DisableDialogItem)(dialog.window, item);
}

void DrawAll(FilterDialog& dialog) {
    for (const int32_t item : {kGraph, kScale, kModeSwitch}) host->DrawDialogItem(dialog.window, item);
}

// What depends on the mode and on the way of counting.
void ShowMode(FilterDialog& dialog) {
    const bool isPencil = Settings(dialog).mode == kPencilMode;
    for (const int32_t item : {kInput, kOutput}) EnableWhen(dialog, !isPencil, item);
    EnableWhen(dialog, isPencil, kSmooth);
    for (const int32_t item : {kInputPercent, kOutputPercent})
        ShowWhen(dialog, Settings(dialog).percent != 0, item);
    DrawAll(dialog);
}

void ShowCursor(FilterDialog& dialog, Cursor cursor) {
    if (cursor != Settings(dialog).cursorId) host->SetModuleCursor(moduleInstance, cursor);
    Settings(dialog).cursorId = cursor;
}

// ---- Input and output as numbers

int32_t PercentOf(int32_t level) {
    return 100 - level * 100 / 255;
}

int32_t LevelOf(int32_t percent) {
    return ((100 - percent) * 255 + 99) / 100;
}

void ShowCurveReadouts(FilterDialog& dialog, CurvePoint point) {
    if (Settings(dialog).mode == kPencilMode) return;
    const bool percent = Settings(dialog).percent != 0;
    host->SetDialogItemValue(dialog.window, kInput, percent ? PercentOf(point.input) : point.input);
    host->SetDialogItemValue(dialog.window, kOutput, percent ? PercentOf(point.output) : point.output);
    for (const int32_t item : {kInput, kOutput}) host->DrawDialogItem(dialog.window, item);
}

int32_t HighestNumber(const FilterDialog& dialog) {
    return Settings(dialog).percent ? 100 : 255;
}

// Brings what was typed into its limits.
void CheckNumber(FilterDialog& dialog, int32_t item) {
    const int32_t highest = HighestNumber(dialog);
    const double typed = std::trunc(host->GetDialogItemValue(dialog.window, item));
    const double value = std::clamp<double>(typed, 0, highest);
    if (value == typed) return;
    constexpr int32_t kBetween = 8501, kAnd = 8502, kEnd = 8503;
    // The limits stand in the order of the axis: in percent from the dark end, outputs from the top.
    const bool fromHighest = Settings(dialog).percent || item == kOutput;
    const std::string low = "0.00", high = std::to_string(highest) + ".00";
    const std::string text = LoadResString(kBetween).GetResString() + (fromHighest ? high : low) +
                             LoadResString(kAnd).GetResString() + (fromHighest ? low : high) +
                             LoadResString(kEnd).GetResString();
    host->ShowAlert(text.c_str(), "OK", "", "");
    host->SetDialogItemValue(dialog.window, item, value);
}

// A number as a level. It may still be from before the way of counting changed.
int16_t LevelIn(const FilterDialog& dialog, int32_t item) {
    const double shown = host->GetDialogItemValue(dialog.window, item);
    const int32_t number = int32_t(std::clamp<double>(shown, 0, HighestNumber(dialog)));
    return int16_t(Settings(dialog).percent ? LevelOf(number) : number);
}

// ---- Points

// The last point that lies within five levels of a value both ways; -1 for none.
int32_t FindCurvePointNear(const CurveChannel& channel, CurvePoint value) {
    constexpr int32_t kNear = 5;
    for (int32_t i = channel.pointCount - 1; i >= 0; --i)
        if (std::abs(channel.points[i].input - value.input) <= kNear &&
            std::abs(channel.points[i].output - value.output) <= kNear)
            return i;
    return -1;
}

void InsertPoint(CurveChannel& channel, int32_t index, CurvePoint point) {
    std::copy_backward(channel.points + index, channel.points + channel.pointCount,
                       channel.points + channel.pointCount + 1);
    channel.points[index] = point;
    ++channel.pointCount;
}

void RemovePoint(CurveChannel& channel, int32_t index) {
    std::copy(channel.points + index + 1, channel.points + channel.pointCount, channel.points + index);
    --channel.pointCount;
}

// The point that a value takes hold of: an end point from beyond it, one less than five levels away, or a new
// one if there is room. -1 for none.
int32_t SelectPoint(CurveChannel& channel, CurvePoint value, bool* isNew) {
    constexpr int32_t kApart = 5;
    const int32_t last = channel.pointCount - 1;
    *isNew = false;
    if (value.input < channel.points[0].input) return 0;
    if (value.input > channel.points[last].input) return last;
    for (int32_t i = 0; i <= last; ++i) {
        if (std::abs(channel.points[i].input - value.input) < kApart) return i;
        if (channel.points[i].input < value.input) continue;
        if (channel.pointCount == kMostCurvePoints) return -1;
        InsertPoint(channel, i, value);
        *isNew = true;
        return i;
    }
    return -1;
}

bool IsEmpty(const FilterDialog& dialog, int32_t item) {
    char text[2] = {};
    host->GetDialogItemText(dialog.window, item, text, sizeof text);
    return !*text;
}

// Two numbers that were typed are a point; the one that they meet moves there.
void SetCurvePointByNumbers(FilterDialog& dialog, int32_t item) {
    CheckNumber(dialog, item);
    if (IsEmpty(dialog, kInput) || IsEmpty(dialog, kOutput)) return;
    CurveChannel& channel = Channel(dialog);
    const CurvePoint value{LevelIn(dialog, kOutput), LevelIn(dialog, kInput)};
    bool isNew;
    int32_t index = SelectPoint(channel, value, &isNew);
    if (index < 0) return;
    // The nearest one, so that none passes another.
    const auto away = [&](int32_t i) { return std::abs(channel.points[i].input - value.input); };
    while (index + 1 < channel.pointCount && away(index + 1) < away(index)) ++index;
    if (!isNew && channel.points[index] == value) return;
    BeginChange(dialog);
    channel.points[index] = value;
    channel.modified = 1;
    EndChange(dialog);
    host->DrawDialogItem(dialog.window, kGraph);
}

// Where a point may be dragged: between its neighbours. Bottom and right lie just outside.
ShortRect RoomFor(const CurveChannel& channel, int32_t index, const CurveGraph& graph) {
    constexpr int32_t kApart = 2;
    ShortRect room = graph.bounds;
    int16_t& before = graph.percent ? room.right : room.left;
    int16_t& after = graph.percent ? room.left : room.right;
    const int32_t apart = graph.percent ? -kApart : kApart;
    if (index > 0) before = int16_t(graph.CurveValueToPixel(channel.points[index - 1]).h + apart);
    if (index < channel.pointCount - 1)
        after = int16_t(graph.CurveValueToPixel(channel.points[index + 1]).h - apart);
    return room;
}

// An inner point that leaves its room is taken out of the curve, and put back when it returns.
void DragCurvePoint(FilterDialog& dialog, const DialogMouse& mouse) {
    CurveChannel& channel = Channel(dialog);
    const CurveGraph graph = GraphIn(dialog, mouse.bounds);
    bool isNew;
    const int32_t index = SelectPoint(channel, graph.PixelToCurveValue(mouse.point), &isNew);
    if (index < 0) return;
    const bool isEnd = index == 0 || index == channel.pointCount - 1;
    const ShortRect room = RoomFor(channel, index, graph);
    bool isOut = false;
    ShortPoint last = mouse.point;
    ShowCursor(dialog, kAddCursor);
    TrackMouse(dialog, kGraph, mouse.point, [&](ShortPoint mousePoint) {
        const bool isToBeShown = std::exchange(isNew, false);
        if (isToBeShown) channel.modified = 1;
        ShortPoint place = graph.SnapTo(graph.PixelToCurveValue(mousePoint));
        if (place.h == last.h && place.v == last.v) return isToBeShown;
        last = place;
        if (isEnd && room.left < room.right)
            place.h = std::clamp(place.h, room.left, int16_t(room.right - 1));
        place.v = std::clamp(place.v, room.top, int16_t(room.bottom - 1));
        const bool isInRoom = place.h >= room.left && place.h < room.right;
        if (!isInRoom && (isOut || isEnd)) return isToBeShown;
        if (isInRoom) {
            const CurvePoint value = graph.PixelToCurveValue(place);
            if (isOut)
                InsertPoint(channel, index, value);
            else
                channel.points[index] = value;
            ShowCurveReadouts(dialog, value);
        } else {
            RemovePoint(channel, index);
        }
        isOut = !isInRoom;
        channel.modified = 1;
        BuildCurveMap(channel.pointCount, channel.points, channel.pencilMap);
        return true;
    });
}

// ---- Drawing by hand

void DrawCurveFreehand(FilterDialog& dialog, const DialogMouse& mouse) {
    CurveChannel& channel = Channel(dialog);
    const CurveGraph graph = GraphIn(dialog, mouse.bounds);
    CurvePoint last = graph.PixelToCurveValue(mouse.point);
    ShowCursor(dialog, kPencilCursor);
    TrackMouse(dialog, kGraph, mouse.point, [&](ShortPoint point) {
        const CurvePoint value = graph.PixelToCurveValue(point);
        if (value == last) return false;
        DrawMapSegment(last, value, channel.pencilMap);
        channel.modified = 1;
        last = value;
        return true;
    });
}

void SmoothCurveMap(FilterDialog& dialog) {
    constexpr int32_t kLevels = 256, kKnots = 32; // one at the end of each 32 levels
    constexpr float kStiffness = 0.1f;
    uint8_t(&map)[kLevels] = Channel(dialog).pencilMap;
    float weights[kLevels], values[kLevels], smoothed[kLevels];
    for (int32_t level = 0; level < kLevels; ++level) {
        weights[level] = level % kKnots == kKnots - 1;
        values[level] = map[level];
    }
    SolveCurveSpline(weights, values, smoothed, kStiffness, kLevels);
    BeginChange(dialog);
    for (int32_t level = 0; level < kLevels; ++level)
        map[level] = uint8_t(std::clamp(smoothed[level], 0.0f, 255.0f));
    Channel(dialog).modified = 1;
    EndChange(dialog);
    host->DrawDialogItem(dialog.window, kGraph);
}

// ---- Switches

// An edited curve becomes a table, an edited table a curve through some of its levels.
void ConvertTo(int16_t mode, CurveChannel& channel) {
    if (!channel.modified) return;
    if (mode == kPencilMode) {
        BuildCurveMap(channel.pointCount, channel.points, channel.pencilMap);
    } else {
        CurvePoint samples[9] = {{channel.pencilMap[0], 0}};
        for (int32_t i = 1; i < int32_t(std::size(samples)); ++i) {
            const int32_t level = 32 * i - 1;
            samples[i] = {channel.pencilMap[level], int16_t(level)};
        }
        SetCurve(channel, int32_t(std::size(samples)), samples);
    }
    channel.modified = 0;
}

// The mode is that of all channels, so none must lose its correction.
void ClickCurveModeSwitch(FilterDialog& dialog, int16_t mode) {
    if (mode != Settings(dialog).mode) {
        BeginChange(dialog);
        Settings(dialog).mode = mode;
        for (CurveChannel& channel : Settings(dialog).channels) ConvertTo(mode, channel);
        EndChange(dialog);
    }
    ShowMode(dialog);
}

void ToggleCurvePercent(FilterDialog& dialog) {
    Settings(dialog).percent = !Settings(dialog).percent;
    ShowMode(dialog);
}

// The numbers are those of another curve.
void ForgetNumbers(FilterDialog& dialog) {
    for (const int32_t item : {kInput, kOutput}) host->SetDialogItemText(dialog.window, item, "");
}

void ShowChannel(FilterDialog& dialog, int32_t channel) {
    ForgetNumbers(dialog);
    Settings(dialog).currentChannel = int16_t(std::clamp(channel, 0, kCurveChannels - 1));
    host->DrawDialogItem(dialog.window, kGraph);
}

void Reset(FilterDialog& dialog) {
    CurvesSettings& settings = Settings(dialog);
    const int16_t percent = settings.percent;
    const int32_t compositeCount = settings.compositeCount;
    BeginChange(dialog);
    SetDefaultCurves(settings, dialog.record.imageMode);
    settings.percent = percent;
    settings.compositeCount = compositeCount;
    EndChange(dialog);
    ForgetNumbers(dialog);
    host->SetDialogItemValue(dialog.window, kChannels, 1);
    host->DrawDialogItem(dialog.window, kGraph);
}

// ---- Drawing

void DrawScale(const FilterDialog& dialog, const DialogDrawing& drawing) {
    const ShortRect& bounds = drawing.bounds;
    const bool percent = Settings(dialog).percent != 0;
    const int32_t width = bounds.right - bounds.left - 2, height = bounds.bottom - bounds.top - 2;
    host->FrameRectangle(drawing.dc, &bounds, nullptr, kColorFrame);
    if (width < 2 || height < 1) return;
    std::vector<uint8_t> ramp;
    ramp.resize(size_t(width));
    FillRamp(width, percent ? 255 : 0, percent ? 0 : 255, ramp.data());
    const PixelRect all{0, 0, height, width};
    const PSPixelMap map{1, all, kGrayMode, 0, 1, 1, ramp.data()}; // every row is the same
    dialog.record.displayPixels(&map, &all, bounds.top + 1, bounds.left + 1, drawing.dc);
    host->DrawResourceBitmap(drawing.dc, moduleInstance, percent ? kPercentPicture : kLevelsPicture,
                             (bounds.left + bounds.right) / 2 - 8, bounds.top, SRCCOPY);
}

void DrawModeSwitch(const FilterDialog& dialog, const DialogDrawing& drawing) {
    const ShortRect& bounds = drawing.bounds;
    host->DrawResourceBitmap(drawing.dc, moduleInstance, kModePicture, bounds.left, bounds.top, SRCCOPY);
    const int32_t half = (bounds.right - bounds.left) / 2;
    ShortRect chosen{int16_t(bounds.top + 1), int16_t(bounds.left + 1), int16_t(bounds.bottom - 1),
                     int16_t(bounds.right - 1)};
    if (Settings(dialog).mode == kPencilMode)
        chosen.left = int16_t(chosen.left + half);
    else
        chosen.right = int16_t(chosen.right - half);
    host->InvertRectangle(drawing.dc, &chosen);
}

bool DrawItem(FilterDialog& dialog, int32_t item, const DialogDrawing& drawing) {
    if (item == kGraph)
        DrawCurveGraph(drawing.dc, GraphIn(dialog, drawing.bounds), Channel(dialog), Settings(dialog).mode);
    else if (item == kScale)
        DrawScale(dialog, drawing);
    else if (item == kModeSwitch)
        DrawModeSwitch(dialog, drawing);
    else
        return false;
    return true;
}

// ---- Messages

void Open(FilterDialog& dialog) {
    for (const int32_t button : {kReset, kLoad, kSave, kSmooth}) host->AddButtonItem(dialog.window, button);
    for (const int32_t item : {kGraph, kScale, kModeSwitch}) host->AddUserItem(dialog.window, item);
    for (const int32_t item : {kInput, kOutput}) {
        DialogItemSpec number; // its limits are checked here
        number.item = int16_t(item);
        number.decimals = 0;
        host->AddNumberItem(dialog.window, &number);
    }
    SetItemPixels(dialog.window, kModeSwitch, 49, 25); // those of its picture
    host->AddFrameItem(dialog.window, kFrame);
    host->HideDialogItem(dialog.window, kReset);
    const ChannelEntries entries = ChannelsToCorrect(dialog.record);
    ShowChannelMenu(dialog, entries, kChannels, kChannelName);
    Settings(dialog).currentChannel = 0;
    Settings(dialog).cursorId = kNoCursor;
    Settings(dialog).compositeCount = entries.mixedColors;
    ShowMode(dialog);
}

void FollowMouse(FilterDialog& dialog, const DialogMouse& mouse) {
    const CurvePoint value = GraphIn(dialog, mouse.bounds).PixelToCurveValue(mouse.point);
    ShowCursor(dialog, Settings(dialog).mode == kPencilMode              ? kPencilCursor
                       : FindCurvePointNear(Channel(dialog), value) >= 0 ? kMoveCursor
                                                                         : kAddCursor);
    ShowCurveReadouts(dialog, value);
}

bool TakeHit(FilterDialog& dialog, int32_t item) {
    switch (item) {
    case kReset:
        Reset(dialog);
        return true;
    case kChannels:
        ShowChannel(dialog, int32_t(host->GetDialogItemValue(dialog.window, item)) - 1);
        return true;
    case kInput:
    case kOutput:
        SetCurvePointByNumbers(dialog, item);
        return true;
    case kSmooth:
        SmoothCurveMap(dialog);
        return true;
    case kLoad:
        if (!LoadCurvesFile(dialog)) return true;
        ForgetNumbers(dialog);
        ShowMode(dialog);
        return true;
    case kSave:
        SaveCurvesFile(dialog);
        return true;
    default:
        return false;
    }
}

bool TakeMouseDown(FilterDialog& dialog, int32_t item, const DialogMouse& mouse) {
    switch (item) {
    case kGraph:
        (Settings(dialog).mode == kPencilMode ? DrawCurveFreehand : DragCurvePoint)(dialog, mouse);
        return true;
    case kScale:
        // A number being typed still counts in the old way.
        if (host->ValidateDialogEntries(dialog.window)) ToggleCurvePercent(dialog);
        return true;
    case kModeSwitch: {
        const bool isLeft = mouse.point.h < (mouse.bounds.left + mouse.bounds.right) / 2;
        ClickCurveModeSwitch(dialog, isLeft ? kCurveMode : kPencilMode);
        return true;
    }
    default:
        return false;
    }
}

bool TakeKey(FilterDialog& dialog, const DialogKey& key, bool isDown) {
    if (key.code == kCodeAlt) {
        ShowWhen(dialog, !isDown, kCancelItem);
        ShowWhen(dialog, isDown, kReset);
        return true;
    }
    const int32_t channel = isDown ? ChooseChannelByKey(dialog, kChannels, key) : -1;
    if (channel < 0) return false;
    host->ValidateDialogEntries(dialog.window); // a number being typed is for the old curve
    ShowChannel(dialog, channel);
    return true;
}
} // namespace

bool CurvesDialogProc(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        Open(dialog);
        return true;
    case kMsgDialogItemHit:
        return TakeHit(dialog, item);
    case kMsgDialogDrawItem:
        return DrawItem(dialog, item, *static_cast<const DialogDrawing*>(data));
    case kMsgDialogItemMouseDown:
        return TakeMouseDown(dialog, item, *static_cast<const DialogMouse*>(data));
    case kMsgDialogItemMouseEnter:
    case kMsgDialogItemMouseLeave:
        if (item == kGraph) Settings(dialog).cursorId = kNoCursor;
        return item == kGraph;
    case kMsgDialogItemMouseMove:
        if (item == kGraph) FollowMouse(dialog, *static_cast<const DialogMouse*>(data));
        return item == kGraph;
    case kMsgDialogKeyDown:
    case kMsgDialogKeyUp:
        return TakeKey(dialog, *static_cast<const DialogKey*>(data), message == kMsgDialogKeyDown);
    default:
        return false;
    }
}
