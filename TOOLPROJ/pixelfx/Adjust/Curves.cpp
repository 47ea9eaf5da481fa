#include "TOOLPROJ/pixelfx/Adjust/Curves.h"

#include "TOOLPROJ/kits/raster/CurveSplines.h"
#include "TOOLPROJ/pixelfx/Frame/ChannelMenu.h"
#include "TOOLPROJ/pixelfx/Frame/Histograms.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>
#include <utility>

namespace {
constexpr CurvePoint kStraight[] = {{0, 0}, {255, 255}};
constexpr int32_t kVersion = 257;

// ---- Parameters: all are recorded, and none has an item of its own

constexpr int32_t kGeneralValues = 5;
constexpr int32_t kChannelValues = 2 + 2 * kMostCurvePoints;

constexpr FilterParameter Recorded(SettingsField field, OwnerCode key, double minimum = INT16_MIN,
                                   double maximum = INT16_MAX) {
    FilterParameter parameter{};
    parameter.field = field;
    parameter.key = key;
    parameter.minimum = minimum;
    parameter.maximum = maximum;
    return parameter;
}

#define CHANNEL_FIELD(member, channel)                                                                       \
    SettingsField {                                                                                          \
        SETTING(CurvesSettings, channels[0].member).offset + (channel)*int32_t(sizeof(CurveChannel)),        \
            SETTING(CurvesSettings, channels[0].member).type                                                 \
    }

constexpr auto kParameters = [] {
    std::array<FilterParameter, kGeneralValues + kCurveChannels * kChannelValues> parameters{};
    FilterParameter* next = parameters.data();
    *next++ = Recorded(SETTING(CurvesSettings, currentChannel), FourCC("cvch"), 0, kCurveChannels - 1);
    *next++ = Recorded(SETTING(CurvesSettings, mode), FourCC("cvmd"), kCurveMode, kPencilMode);
    *next++ = Recorded(SETTING(CurvesSettings, percent), FourCC("cvrv"), 0, 1);
    *next++ = Recorded(SETTING(CurvesSettings, displayWord), FourCC("cvdt"));
    *next++ = Recorded(SETTING(CurvesSettings, cursorId), FourCC("cvcr"));
    FilterParameter* const firstOfChannels = next;
    OwnerCode key = FourCC("cvcs");
    for (int32_t channel = 0; channel < kCurveChannels; ++channel) {
        *next++ = Recorded(CHANNEL_FIELD(modified, channel), key++, 0, 1);
        *next++ = Recorded(CHANNEL_FIELD(pointCount, channel), key++); // the curve is checked as a whole
        for (int32_t point = 0; point < kMostCurvePoints; ++point) {
            SettingsField input = CHANNEL_FIELD(points[0].input, channel);
            SettingsField output = CHANNEL_FIELD(points[0].output, channel);
            input.offset += point * int32_t(sizeof(CurvePoint));
            output.offset += point * int32_t(sizeof(CurvePoint));
            *next++ = Recorded(input, key++);
            *next++ = Recorded(output, key++);
        }
    }
    for (FilterParameter* parameter = firstOfChannels; parameter != next; ++parameter)
        parameter->isInEntry = true;
    return parameters;
}();

constexpr auto kCurveNames = [] {
    std::array<SettingName, kCurveChannels> names{};
    for (int32_t channel = 0; channel < kCurveChannels; ++channel)
        names[size_t(channel)] = NameForEntry("curve", channel);
    return names;
}();

// Input and output of each point, as in "0:0,128:150,255:255".
Status SetCurveFromText(void* settings, int32_t channel, const char* text) {
    CurvePoint points[kMostCurvePoints];
    int32_t count = 0;
    const char* end = text + std::strlen(text);
    for (const char* next = text;; ++next) {
        if (count == kMostCurvePoints) return kBadParameter;
        CurvePoint& point = points[count++];
        const auto input = std::from_chars(next, end, point.input);
        if (input.ec != std::errc() || input.ptr == end || *input.ptr != ':') return kBadParameter;
        const auto output = std::from_chars(input.ptr + 1, end, point.output);
        if (output.ec != std::errc()) return kBadParameter;
        next = output.ptr;
        if (next == end) break;
        if (*next != ',') return kBadParameter;
    }
    if (!IsCurve(count, points)) return kBadParameter;
    auto& curves = *static_cast<CurvesSettings*>(settings);
    SetCurve(curves.channels[channel], count, points);
    curves.mode = kCurveMode; // the last dialog may have left the other one
    return kNoError;
}

// Only a recorded run takes the curves of the one before.
void ResetCurves(FilterRecord& record, bool found) {
    if (found && record.descriptorParameters && record.descriptorParameters->descriptor) return;
    SetDefaultCurves(SettingsOf<CurvesSettings>(record), record.imageMode);
}

// ---- Maps

Status UpdateComposedMaps(FilterRecord& record) {
    auto& channels = SettingsOf<CurvesSettings>(record).channels;
    for (CurveChannel& channel : channels) {
        if (!IsCurve(channel.pointCount, channel.points))
            SetCurve(channel, int32_t(std::size(kStraight)), kStraight);
        BuildCurveMap(channel.pointCount, channel.points, channel.curveMap);
    }
    for (CurveChannel& channel : channels) {
        for (int32_t level = 0; level < 256; ++level) {
            channel.composedCurveMap[level] = channels[0].curveMap[channel.curveMap[level]];
            channel.composedPencilMap[level] = channels[0].pencilMap[channel.pencilMap[level]];
        }
    }
    return kNoError;
}

Status ApplyCurves(FilterRecord& record) {
    const ChannelEntries entries = ChannelsToCorrect(record);
    const int32_t entry = entries.EntryOf(record.outLoPlane);
    if (entry < 0 || entry >= kCurveChannels) return kNoError;
    const auto& settings = SettingsOf<CurvesSettings>(record);
    const CurveChannel& channel = settings.channels[entry];
    const bool isComposed = entries.IsMixed(record.outLoPlane);
    return MapOutput(record, settings.mode == kPencilMode
                                 ? (isComposed ? channel.composedPencilMap : channel.pencilMap)
                                 : (isComposed ? channel.composedCurveMap : channel.curveMap));
}
} // namespace

bool IsCurve(int32_t count, const CurvePoint* points) {
    if (count < 2 || count > kMostCurvePoints) return false;
    const auto isLevel = [](int16_t value) { return value >= 0 && value <= 255; };
    for (int32_t i = 0; i < count; ++i) {
        if (!isLevel(points[i].input) || !isLevel(points[i].output)) return false;
        if (i > 0 && points[i].input <= points[i - 1].input) return false;
    }
    return true;
}

void SetCurve(CurveChannel& channel, int32_t count, const CurvePoint* points) {
    channel.pointCount = int16_t(count);
    std::copy_n(points, count, channel.points);
    channel.modified = 1;
}

void SetDefaultCurves(CurvesSettings& settings, ImageMode mode) {
    settings.currentChannel = 0;
    settings.percent = mode != kRgbMode;
    settings.compositeCount = 0;
    for (CurveChannel& channel : settings.channels) {
        SetCurve(channel, int32_t(std::size(kStraight)), kStraight);
        BuildCurveMap(channel.pointCount, channel.points, channel.pencilMap);
    }
}

void BuildCurveMap(int32_t count, const CurvePoint* points, uint8_t (&map)[256]) {
    const CurvePoint &first = points[0], &last = points[count - 1];
    if (count == 2) {
        DrawMapSegment(first, last, map);
    } else {
        double x[kMostCurvePoints], y[kMostCurvePoints], work[kMostCurvePoints], bends[kMostCurvePoints];
        constexpr double kFree = 1e30;
        for (int32_t i = 0; i < count; ++i) {
            x[i] = points[i].input;
            y[i] = points[i].output;
        }
        ComputeSpline(count, x, y, work, kFree, kFree, bends);
        for (int32_t level = first.input + 1; level < last.input; ++level)
            map[level] =
                uint8_t(std::clamp(int32_t(EvaluateSpline(count, x, y, bends, level) + 0.5), 0, 255));
    }
    std::fill(map, map + first.input + 1, uint8_t(first.output));
    std::fill(map + last.input, map + 256, uint8_t(last.output));
}

void DrawMapSegment(CurvePoint from, CurvePoint to, uint8_t (&map)[256]) {
    if (from.input == to.input) return;
    if (from.input > to.input) std::swap(from, to);
    const double slope = double(to.output - from.output) / (to.input - from.input);
    double value = from.output;
    for (int32_t level = from.input; level <= to.input; ++level, value += slope)
        map[level] = uint8_t(std::clamp(value, 0.0, 255.0));
}

const Filter curves = {
    .id = 17010,
    .entry = EntryOf<curves>,
    .texts = kCurvesTexts,
    .settings = LayoutOf<CurvesSettings>(kVersion),
    .parameters = kParameters,
    .recording = Recording::kByEntries,
    .textNames = kCurveNames,
    .textForm = "points such as 0:0,128:150,255:255 (input:output, from 0 to 255)",
    .setText = SetCurveFromText,
    .namesNote = kEntryNumbersNote,
    .reset = ResetCurves,
    .dialog = 5237,
    .dialogHandler = CurvesDialogProc,
    .prepare = UpdateComposedMaps,
    .work = ApplyCurves,
};
