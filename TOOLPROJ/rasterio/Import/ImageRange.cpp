#include "TOOLPROJ/rasterio/Import/ImageRange.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/rasterio/Progress.h"

#include <cstdio>

namespace {
constexpr int32_t kMessage = 16340, kFirst = 16330, kLast = 16331;

struct RangeTexts {
    int32_t title, message;
};
RangeTexts TextsFor(ImportKind kind) {
    switch (kind) {
    case ImportKind::Open:
        return {6003, 6006};
    case ImportKind::Place:
        return {6002, 6005};
    default:
        return {6001, 6004};
    }
}

void SetUp(HWND dialog, const ImportRequest& request) {
    for (const int32_t item : {kFirst, kLast}) {
        DialogItemSpec number;
        number.item = int16_t(item);
        host->AddNumberItem(dialog, &number);
        host->SetDialogItemRange(dialog, item, 1, request.imageCount, 0, 1);
    }
    host->SetDialogItemValue(dialog, kFirst, request.firstImage);
    host->SetDialogItemValue(dialog, kLast, request.lastImage);
    char text[512];
    std::snprintf(text, sizeof text, LoadResString(TextsFor(request.kind).message),
                  NameOf(request.fileSpec).c_str(), request.imageCount);
    host->SetDialogItemText(dialog, kMessage, text);
}

// The number just changed gives way when the two are in the wrong order.
void TakeNumber(HWND dialog, int32_t item, ImportRequest& request) {
    int32_t& changed = item == kFirst ? request.firstImage : request.lastImage;
    changed = int32_t(host->GetDialogItemValue(dialog, item));
    if (request.firstImage <= request.lastImage) return;
    MessageBeep(0);
    changed = item == kFirst ? request.lastImage : request.firstImage;
    host->SetDialogItemValue(dialog, item, changed);
}

uint8_t RangeDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    ImportRequest& request = *static_cast<ImportRequest*>(host->GetDialogUserData(dialog));
    switch (message) {
    case kMsgDialogInit:
        SetUp(dialog, request);
        return 1;
    case kMsgDialogItemHit:
        if (item != kFirst && item != kLast) return 0;
        TakeNumber(dialog, item, request);
        return 1;
    default:
        return 0;
    }
}

Status AskImageRange(ImportRequest& request) {
    if (host->IsDialogSuppressed()) return kNoError;
    const DocumentSuite& documents = *hostGlobals->hostServices->documents;
    const int32_t state = documents.SaveDocumentState();
    DialogRecord record{};
    record.instance = moduleInstance;
    record.dialogId = 16310;
    record.procedure = RangeDialogProc;
    record.userData = &request;
    record.title = LoadResString(TextsFor(request.kind).title);
    const bool isConfirmed = host->RunModalDialog(&record) != 0;
    documents.RestoreDocumentState(state);
    return isConfirmed ? kNoError : kUserCanceled;
}

int32_t CountImages(const FileSpec* fileSpec) {
    const FileSystemSuite& files = *hostGlobals->hostServices->files;
    HostFile* file;
    if (files.OpenHostFile(fileSpec, kReadFile, &file) != kNoError) return 1; // reading it tells why
    int32_t count = 1;
    if (CountFilePages(files.GetHostFileHandle(file), 0, &count) != 0) ClearLibraryErrors();
    files.CloseHostFile(file);
    return count;
}
} // namespace

Status GetImageRange(ImportRequest& request) {
    const bool mayHoldSeveral = ImportRow(request.formatIndex)->options & kFormatMultiImage;
    if (!mayHoldSeveral || request.kind == ImportKind::ForModule) return kNoError;
    request.imageCount = request.lastImage = CountImages(request.fileSpec);
    return request.imageCount > 1 ? AskImageRange(request) : Status(kNoError);
}
