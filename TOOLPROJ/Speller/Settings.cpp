#include "TOOLPROJ/Speller/Settings.h"

#include "Core/API/ZVTOOL.h"

static PrefResourceRef FindSettingsRecord(int32_t id) {
    return host->GetPrefResource(kToolCodeSpeller, id);
}

bool ReadSettingsRecord(int32_t id, void* data, int32_t size) {
    const PrefResourceRef record = FindSettingsRecord(id);
    if (!record || host->GetPrefResourceSize(record) != size) return false;
    host->MoveBytes(host->GetPrefResourcePtr(record), data, size);
    return true;
}

bool WriteSettingsRecord(int32_t id, const void* data, int32_t size) {
    PrefResourceRef record = FindSettingsRecord(id);
    if (!record) record = host->NewPrefResource(kToolCodeSpeller, id);
    if (!record) return false;
    if (host->SetPrefResourceSize(record, size) != kNoError) {
        host->RemovePrefResource(record);
        return false;
    }
    host->MoveBytes(data, host->GetPrefResourcePtr(record), size);
    return true;
}

void RemoveSettingsRecord(int32_t id) {
    if (const PrefResourceRef record = FindSettingsRecord(id)) host->RemovePrefResource(record);
}

AutoCorrectOptions ReadAutoCorrectOptions() {
    AutoCorrectOptions options;
    ReadSettingsRecord(kOptionsRecord, &options, sizeof options);
    return options;
}
