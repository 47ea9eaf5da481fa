#include "TOOLPROJ/IMPORT/Outcome.h"

#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/IMPORT/Suites.h"

bool importingPdf;

namespace {
int32_t importStatus;
char failureText[512];
int32_t lastProgressPosition;
uint32_t lastProgressTime;

// Any other result but 0 tells of a file that can't be opened.
constexpr struct {
    int32_t first, last;
    TextId message;
} kFilterResults[] = {
    {0, 0, kNoMessage},           {1, 6, kTextNoSupportLibrary},  {10, 12, kTextNoSupportLibrary},
    {7, 7, kTextInUse},           {8, 9, kTextInternalError},     {13, 13, kTextInternalError},
    {15, 20, kTextInternalError}, {26, 26, kTextInternalError},   {34, 60, kTextInternalError},
    {66, 69, kTextInternalError}, {27, 27, kTextNoMemory},        {770, 770, kTextNoMemory},
    {5633, 5633, kTextEncrypted}, {-23, -23, kTextInvalidFormat}, {-25, -25, kTextWrongVersion},
};

void UpdateProgress(const StatusSuite& status, int16_t position, int16_t end) {
    constexpr int32_t kLastUnits = 3;   // of the scale, which are never shown
    constexpr uint32_t kInterval = 200; // milliseconds
    if (uint32_t(lastProgressPosition) >= uint32_t(position) || position >= end - kLastUnits) return;
    const uint32_t now = GetTickCount();
    if (lastProgressTime && lastProgressPosition && now - lastProgressTime <= kInterval) return;
    status.SetStatusProgress(position, end);
    lastProgressPosition = position;
    lastProgressTime = now;
}
} // namespace

int32_t GetImportStatus() {
    return importStatus;
}

void SetImportStatus(int32_t status) {
    importStatus = status;
}

void SetImportFailureText(const char* text) {
    if (text) std::snprintf(failureText, sizeof failureText, "%s", text);
}

void FailImport(const char* text) {
    SetImportFailureText(text);
    if (importStatus != kFileCanceled) importStatus = kFileFailed;
}

void ResetImportOutcome() {
    importStatus = kFileDone;
    failureText[0] = 0;
}

TextId FilterResultToMessage(int32_t filterResult) {
    for (const auto& [first, last, message] : kFilterResults)
        if (filterResult >= first && filterResult <= last) return message;
    return kTextCantOpen;
}

int32_t ConcludeImport(int32_t filterResult, char (&message)[512]) {
    const TextId id = FilterResultToMessage(filterResult);
    if (id && importStatus != kFileCanceled)
        importStatus = id == kTextInvalidFormat ? kFileNotRecognised : kFileFailed;
    const char* text = failureText;
    if (!*text && (id || importStatus == kFileFailed)) text = LoadResString(id ? id : kTextCantOpen);
    std::snprintf(message, sizeof message, "%s", text);
    return importStatus;
}

bool ReportImportProgress(ProgressMode mode, int16_t position, int16_t end) {
    if (!suites.statusSuite) return false;
    const StatusSuite& status = *suites.statusSuite;
    switch (mode) {
    case kProgressBegin: {
        StatusProgress progress{double(position), double(end), 0, 1, 0, nullptr};
        status.BeginStatusProgress(&progress);
        status.SetStatusProgress(position, end);
        lastProgressPosition = 0;
        lastProgressTime = 0;
        break;
    }
    case kProgressUpdate:
        UpdateProgress(status, position, end);
        break;
    case kProgressCheckCancel:
        if (!status.IsStatusCancelled()) return false;
        status.AcknowledgeStatusCancel();
        break;
    case kProgressEnd:
        status.EndStatusProgress();
        break;
    }
    return true;
}
