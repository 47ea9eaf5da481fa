// Settings files of the Levels filter: a version and 29 records of five numbers, of which the last two
// records stand for nothing.
#include "TOOLPROJ/pixelfx/Adjust/Levels.h"
#include "TOOLPROJ/pixelfx/Frame/SettingsFile.h"

namespace {
constexpr int16_t kVersion = 2;
constexpr int32_t kSpareRecords = 2;

struct FileField {
    LevelsValue value;
    int16_t minimum, maximum;
    double perUnit;
};
constexpr FileField kFields[] = {
    {kInputBlack, 0, 253, 1},  {kInputWhite, 2, 255, 1}, {kOutputBlack, 0, 255, 1},
    {kOutputWhite, 0, 255, 1}, {kGamma, 1, 999, 100},
};

Status Write(StreamRef file, const FilterRecord& record) {
    Status status = host->WriteStreamShort(file, kVersion);
    for (int32_t entry = 0; entry < kLevelsEntries + kSpareRecords; ++entry) {
        for (const FileField& field : kFields) {
            const FilterParameter& parameter =
                LevelsParameter(entry < kLevelsEntries ? entry : 0, field.value);
            const double value =
                entry < kLevelsEntries ? parameter.Get(record.parameters) : parameter.initial;
            if (!status) status = host->WriteStreamShort(file, int16_t(value * field.perUnit + 1e-9));
        }
    }
    return status;
}

Status Read(const SettingsSource& source, FilterRecord& record) {
    int16_t values[kLevelsEntries][std::size(kFields)];
    int16_t version, spare;
    Status status = host->ReadStreamShortInRange(source.file, &version, kVersion, kVersion);
    for (auto& entry : values)
        for (size_t i = 0; i < std::size(kFields) && !status; ++i)
            status =
                host->ReadStreamShortInRange(source.file, &entry[i], kFields[i].minimum, kFields[i].maximum);
    for (size_t i = 0; i < kSpareRecords * std::size(kFields) && !status; ++i)
        status = host->ReadStreamShort(source.file, &spare);
    if (status) return status;
    for (int32_t entry = 0; entry < kLevelsEntries; ++entry)
        for (size_t i = 0; i < std::size(kFields); ++i)
            LevelsParameter(entry, kFields[i].value)
                .Set(record.parameters, values[entry][i] / kFields[i].perUnit);
    return kNoError;
}

constexpr SettingsFileKind kSaved = {".ALV", FourCC("8BLS"), 18100, 18012};
constexpr SettingsFileKind kLoaded = {".ALV", FourCC("8BLS"), 18100, 18013};
} // namespace

void SaveLevelsFile(FilterDialog& dialog) {
    SaveSettingsFile(dialog, kSaved, Write);
}

bool LoadLevelsFile(FilterDialog& dialog) {
    return LoadSettingsFile(dialog, {&kLoaded, 1}, Read);
}
