#include "TOOLPROJ/pixelfx/Adjust/Levels.h"

#include "TOOLPROJ/pixelfx/Frame/ChannelMenu.h"
#include "TOOLPROJ/pixelfx/Frame/Histograms.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {
// One of the five values, as entry 0 has it.
struct ValueKind {
    const char* name;
    SettingsField field;
    double minimum, maximum, initial;
    const char *key, *longKey; // the entry's number follows, with one or two digits
    int32_t item;
};
constexpr ValueKind kValues[kLevelsValues] = {
    {"gamma", SETTING(LevelsSettings, entries[0].gamma), 0.01, 9.99, 1, "bia", "ba", 301},
    {"black", SETTING(LevelsSettings, entries[0].inputBlack), 0, 253, 0, "inl", "il", 300},
    {"white", SETTING(LevelsSettings, entries[0].inputWhite), 2, 255, 255, "inh", "ih", 302},
    {"output-black", SETTING(LevelsSettings, entries[0].outputBlack), 0, 255, 0, "otl", "ol", 310},
    {"output-white", SETTING(LevelsSettings, entries[0].outputWhite), 0, 255, 255, "oth", "oh", 311},
};

constexpr auto kNames = [] {
    std::array<SettingName, kLevelsEntries * kLevelsValues> names{};
    for (int32_t i = 0; i < int32_t(names.size()); ++i)
        names[size_t(i)] = NameForEntry(kValues[i % kLevelsValues].name, i / kLevelsValues);
    return names;
}();

constexpr auto kParameters = [] {
    std::array<FilterParameter, 1 + kLevelsEntries * kLevelsValues> parameters{};
    FilterParameter& current = parameters[0];
    current.field = SETTING(LevelsSettings, currentEntry);
    current.maximum = kLevelsEntries - 1;
    current.key = FourCC("lchn");
    for (size_t i = 0; i + 1 < parameters.size(); ++i) {
        const ValueKind& kind = kValues[i % kLevelsValues];
        const int32_t entry = int32_t(i / kLevelsValues);
        FilterParameter& parameter = parameters[i + 1];
        parameter.name = kNames[i].text;
        parameter.field = {kind.field.offset + entry * int32_t(sizeof(LevelsChannel)), kind.field.type};
        parameter.minimum = kind.minimum;
        parameter.maximum = kind.maximum;
        parameter.initial = kind.initial;
        // Recordings have always had the first gamma's key here; the place tells them apart.
        const int32_t number = i == 4 * kLevelsValues + kGamma ? 1 : entry + 1;
        parameter.key = NumberedKey(number < 10 ? kind.key : kind.longKey, number);
        parameter.isInEntry = true;
        parameter.number = kind.item;
        if (kind.field.type == FieldType::kDouble) {
            parameter.decimals = 2;
            parameter.step = 0.01;
        }
    }
    return parameters;
}();

void BuildLevelsMap(LevelsChannel& entry) {
    const double range = entry.inputWhite - entry.inputBlack;
    const double power = 1 / entry.gamma;
    for (int32_t level = 0; level < 256; ++level) {
        const double share = (level - entry.inputBlack) / range;
        const double spread = share > 0 ? std::pow(std::min(share, 1.0), power) : 0; // not with 0 / 0 either
        entry.map[level] =
            uint8_t(entry.outputBlack + int32_t((entry.outputWhite - entry.outputBlack) * spread));
    }
}

void ComposeLevelsMaps(LevelsChannel (&entries)[kLevelsEntries]) {
    for (LevelsChannel& entry : entries)
        for (int32_t level = 0; level < 256; ++level)
            entry.composedMap[level] = entries[0].map[entry.map[level]];
}

Status UpdateLevelsMaps(FilterRecord& record) {
    auto& entries = SettingsOf<LevelsSettings>(record).entries;
    for (LevelsChannel& entry : entries) BuildLevelsMap(entry);
    ComposeLevelsMaps(entries);
    return kNoError;
}

Status ApplyLevels(FilterRecord& record) {
    const ChannelEntries entries = ChannelsToCorrect(record);
    const int32_t entry = entries.EntryOf(record.outLoPlane);
    if (entry < 0 || entry >= kLevelsEntries) return kNoError;
    const LevelsChannel& channel = SettingsOf<LevelsSettings>(record).entries[entry];
    return MapOutput(record, entries.IsMixed(record.outLoPlane) ? channel.composedMap : channel.map);
}

Status GatherLevelsHistograms(FilterRecord& record) {
    auto& settings = SettingsOf<LevelsSettings>(record);
    const ChannelEntries entries = ChannelsToCorrect(record);
    const bool hasGrayValue = ChannelsToCount(record).HasComposite();
    if (hasGrayValue)
        if (const Status status = CountCompositeLevels(record, &settings.histograms[0])) return status;
    for (const int32_t plane : entries.planes) {
        const int32_t entry = entries.EntryOf(plane);
        if (entry >= kLevelsEntries) break;
        if (const Status status = CountPlaneLevels(record, plane, &settings.histograms[entry])) return status;
    }
    // Some of the colours make no grey value: their composite shows their levels together.
    if (entries.HasComposite() && !hasGrayValue) {
        HistogramStats& together = settings.histograms[0] = settings.histograms[1];
        for (int32_t entry = 2; entry <= entries.mixedColors; ++entry)
            for (int32_t level = 0; level < 256; ++level)
                together.bins[level] += settings.histograms[entry].bins[level];
        ComputeHistogramStats(&together);
    }
    return kNoError;
}

// The dialog begins with no change, whatever was stored or recorded.
Status BeginLevelsDialog(FilterRecord& record) {
    ResetParameters(levels, &SettingsOf<LevelsSettings>(record));
    UpdateLevelsMaps(record);
    return GatherLevelsHistograms(record);
}
} // namespace

const FilterParameter& LevelsParameter(int32_t entry, LevelsValue value) {
    return kParameters[size_t(1 + entry * kLevelsValues + value)];
}

const Filter levels = {
    .id = 17000,
    .entry = EntryOf<levels>,
    .texts = kLevelsTexts,
    .settings = LayoutOf<LevelsSettings>(),
    .parameters = kParameters,
    .recording = Recording::kByEntries,
    .namesNote = kEntryNumbersNote,
    .dialog = 5253,
    .beforeDialog = BeginLevelsDialog,
    .dialogHandler = LevelsDialogProc,
    .shownParameters =
        [](const FilterRecord& record) {
            const int32_t entry = SettingsOf<LevelsSettings>(record).currentEntry;
            const FilterParameter* const first = &LevelsParameter(entry, kGamma);
            return std::vector(first, first + kLevelsValues);
        },
    .prepare = UpdateLevelsMaps,
    .work = ApplyLevels,
};
