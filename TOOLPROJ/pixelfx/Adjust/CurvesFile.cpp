// Settings files of the Curves filter: curves (.CRV, .ACV), tables drawn by hand (.AMP), and transfer
// functions of printing (.ATF), which are only loaded.
#include "TOOLPROJ/pixelfx/Adjust/Curves.h"
#include "TOOLPROJ/pixelfx/Frame/SettingsFile.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr int16_t kCurvesVersion = 1, kTransferVersion = 4;
constexpr int32_t kMapSize = 256;

int32_t ChannelsToSave(const FilterRecord& record, int32_t fewest) {
    return std::clamp(record.planes + 1, fewest, kCurveChannels);
}

Status WriteCurves(StreamRef file, const FilterRecord& record) {
    constexpr int32_t kFewest = 5;
    const int32_t count = ChannelsToSave(record, kFewest);
    Status status = host->WriteStreamShort(file, kCurvesVersion);
    const auto write = [&](int32_t value) {
        if (!status) status = host->WriteStreamShort(file, int16_t(value));
    };
    write(count);
    for (int32_t i = 0; i < count; ++i) {
        const CurveChannel& channel = SettingsOf<CurvesSettings>(record).channels[i];
        write(channel.pointCount);
        for (int32_t point = 0; point < channel.pointCount; ++point) {
            write(channel.points[point].output);
            write(channel.points[point].input);
        }
    }
    return status;
}

Status WriteMaps(StreamRef file, const FilterRecord& record) {
    Status status = kNoError;
    for (int32_t i = 0; i < ChannelsToSave(record, 1) && !status; ++i)
        status =
            host->WriteStreamBytes(file, SettingsOf<CurvesSettings>(record).channels[i].pencilMap, kMapSize);
    return status;
}

Status ReadCurvesFile(StreamRef file, CurvesSettings& settings) {
    struct Curve {
        int16_t count;
        CurvePoint points[kMostCurvePoints];
    } loaded[kCurveChannels];
    int16_t version, count = 0;
    Status status = host->ReadStreamShortInRange(file, &version, kCurvesVersion, kCurvesVersion);
    const auto read = [&](int16_t& value, int32_t minimum, int32_t maximum) {
        if (!status) status = host->ReadStreamShortInRange(file, &value, int16_t(minimum), int16_t(maximum));
    };
    read(count, 1, kCurveChannels);
    for (int32_t i = 0; i < count && !status; ++i) {
        Curve& curve = loaded[i];
        read(curve.count, 2, kMostCurvePoints);
        for (int32_t point = 0; !status && point < curve.count; ++point) {
            read(curve.points[point].output, 0, 255);
            read(curve.points[point].input, 0, 255);
        }
        if (!status && !IsCurve(curve.count, curve.points)) status = kBadParameter;
    }
    if (status) return status;
    for (int32_t i = 0; i < count; ++i) SetCurve(settings.channels[i], loaded[i].count, loaded[i].points);
    settings.mode = kCurveMode;
    return kNoError;
}

Status ReadMapFile(const SettingsSource& source, CurvesSettings& settings) {
    uint8_t maps[kCurveChannels][kMapSize];
    if (source.size <= 0 || source.size % kMapSize) return -1;
    const int32_t count = std::min(source.size / kMapSize, kCurveChannels);
    if (const Status status = host->ReadStreamBytes(source.file, maps, uint32_t(count * kMapSize)))
        return status;
    for (int32_t i = 0; i < count; ++i) {
        std::memcpy(settings.channels[i].pencilMap, maps[i], kMapSize);
        settings.channels[i].modified = 1;
    }
    settings.mode = kPencilMode;
    return kNoError;
}

// Of the four functions in the file only the first counts.
Status ReadTransferFile(StreamRef file, CurvesSettings& settings) {
    constexpr int32_t kFunctions = 4, kSteps = 13;
    constexpr int32_t kInk[kSteps] = {0, 5, 10, 20, 30, 40, 50, 60, 70, 80, 90, 95, 100}; // percent
    constexpr int16_t kUnused = -1, kFull = 1000;
    int16_t functions[kFunctions][kSteps], spare;
    Status status = host->ReadStreamShortInRange(file, &spare, kTransferVersion, kTransferVersion);
    for (auto& function : functions) {
        for (int32_t i = 0; i < kSteps && !status; ++i) {
            const bool isEnd = i == 0 || i == kSteps - 1;
            status = host->ReadStreamShortInRange(file, &function[i], isEnd ? 0 : kUnused, kFull);
        }
        if (!status) status = host->ReadStreamShort(file, &spare);
    }
    if (status) return status;

    // From most ink to least, which is from the darkest level to the brightest.
    CurvePoint points[kSteps];
    int32_t count = 0;
    for (int32_t i = kSteps - 1; i >= 0; --i)
        if (functions[0][i] != kUnused)
            points[count++] = {int16_t(255 - (functions[0][i] * 255 + 500) / 1000),
                               int16_t(255 - (kInk[i] * 255 + 50) / 100)};
    SetCurve(settings.channels[0], count, points);
    settings.mode = kCurveMode;
    return kNoError;
}

Status Read(const SettingsSource& source, FilterRecord& record) {
    auto& settings = SettingsOf<CurvesSettings>(record);
    switch (source.kind) {
    case 0:
        return ReadCurvesFile(source.file, settings);
    case 1:
        return ReadMapFile(source, settings);
    default:
        return ReadTransferFile(source.file, settings);
    }
}

constexpr int32_t kSaving = 18008, kLoading = 18009;
constexpr SettingsFileKind kSavedCurves = {".CRV", FourCC("8BSC"), 18096, kSaving};
constexpr SettingsFileKind kSavedMaps = {".AMP", FourCC("8BLT"), 18097, kSaving};
constexpr SettingsFileKind kLoaded[] = {
    {".CRV;*.ACV", FourCC("8BSC"), 18104, kLoading},
    {".AMP", FourCC("8BLT"), 18105, kLoading},
    {".ATF", FourCC("8BTF"), 18106, kLoading},
};
} // namespace

void SaveCurvesFile(FilterDialog& dialog) {
    if (SettingsOf<CurvesSettings>(dialog.record).mode == kPencilMode)
        SaveSettingsFile(dialog, kSavedMaps, WriteMaps);
    else
        SaveSettingsFile(dialog, kSavedCurves, WriteCurves);
}

bool LoadCurvesFile(FilterDialog& dialog) {
    return LoadSettingsFile(dialog, kLoaded, Read);
}
