#include "TOOLPROJ/IMPORT/Filters/FilterRun.h"

#include "Core/API/Streams.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Kernel/Paths.h"
#include "TOOLPROJ/IMPORT/Filters/FilterTables.h"
#include "TOOLPROJ/IMPORT/Filters/LoadedLibrary.h"
#include "TOOLPROJ/IMPORT/Outcome.h"
#include "TOOLPROJ/IMPORT/Suites.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <new>

namespace {
constexpr int16_t kWholeWork = 100;
constexpr int32_t kImporterFailed = -1;

FilterStreamRange streamRange;

// The filter holds its handle, and gives it back with each report.
struct FilterStatusRecord {
    bool isFirstStage = false;
    uint32_t stageStart = 0, stageSpan = 100, scale = 100, subSpan = 0; // percent
    int32_t cancelState = 0;
};

int32_t FilterOutputCallback(void* context, int32_t type, void* record, int32_t) try {
    constexpr int32_t kVersion = 0x02000006;
    auto& importer = *static_cast<import::CImpBase*>(context);
    switch (int16_t(type)) {
    case kRecordStreamStart:
        importer.FillRecordOptions(static_cast<RecordStreamStart*>(record)->options);
        return 0;
    case kRecord: {
        const import::Record checked(record);
        return importer.DispatchRecord(checked.Code(), checked, 0);
    }
    case kImporterVersion:
        *static_cast<int32_t*>(record) = kVersion;
        return sizeof kVersion;
    default:
        return 0;
    }
} catch (const CToolErrException& failure) {
    FailImport(failure.what());
    return kImporterFailed;
} catch (const zv::ZvBadAllocException&) {
    FailImport(LoadResString(kTextNoMemory));
    return kImporterFailed;
} catch (const std::bad_alloc&) {
    FailImport(LoadResString(kTextNoMemory));
    return kImporterFailed;
} catch (const std::exception&) {
    FailImport(nullptr);
    return kImporterFailed;
}

int16_t ComputeFilterProgress(const FilterStatusRecord& status, uint32_t value1, uint32_t value2) {
    constexpr double kPercent = 0.01;
    const double scaled = double(value1) * status.scale * kPercent;
    double done = 0;
    if (value1 && status.isFirstStage)
        done = scaled * status.stageStart * kPercent;
    else if (value1)
        done = scaled * status.stageSpan * kPercent + double(status.stageStart) * status.scale * kPercent;
    else if (value2)
        done = double(value2) * status.subSpan * kPercent + status.scale;
    return int16_t(std::min<double>(done, INT16_MAX));
}

// Answers whether the filter is to stop.
bool TakeProgress(FilterStatusRecord& status, int32_t subcode, uint32_t value1, uint32_t value2) {
    switch (subcode) {
    case kProgressDone:
        ReportImportProgress(kProgressUpdate, ComputeFilterProgress(status, value1, value2), kWholeWork);
        if (std::exchange(status.cancelState, 0)) return true;
        status.cancelState = ReportImportProgress(kProgressCheckCancel, 0, kWholeWork);
        return status.cancelState;
    case kProgressStage:
        status.stageStart = value1;
        status.stageSpan = value2;
        status.isFirstStage = false;
        break;
    case kProgressShares:
        status.scale = value1;
        status.subSpan = value2;
        break;
    case kProgressFirst:
    case kProgressPlain:
        status.isFirstStage = subcode == kProgressFirst;
        break;
    }
    return false;
}

void ShowFilterNotice(const char* text) {
    host->ShowNotice(text, LoadResString(kTextOk));
}

void WarnAndConfirmCancel(FilterStatusRecord& status, int32_t code) {
    constexpr std::pair<int32_t, TextId> kWarnings[] = {{kMeshObjects, kTextMeshObjects},
                                                        {kType3Fonts, kTextType3Fonts},
                                                        {kEmbeddedFonts, kTextEmbeddedFonts},
                                                        {kType3AndEmbeddedFonts, kTextType3AndEmbeddedFonts}};
    for (const auto& [known, text] : kWarnings)
        if (code == known) ShowFilterNotice(LoadResString(text));
    if (!status.cancelState) return;
    if (host->ShowAlert(LoadResString(kTextAskToCancel), LoadResString(kTextCancel),
                        LoadResString(kTextContinue), "") == 1)
        SetImportStatus(kFileCanceled);
    else
        status.cancelState = 0;
}

int32_t FilterStatusCallback(HGLOBAL handle, int32_t selector, int32_t subcode, uint32_t value1,
                             uint32_t value2, int32_t code, int32_t) {
    auto* const status = static_cast<FilterStatusRecord*>(GlobalLock(handle));
    if (!status) return 0;
    const OnExit unlock([handle] { GlobalUnlock(handle); });
    if (selector == kStatusProgress) return TakeProgress(*status, subcode, value1, value2);
    if (selector == kStatusWarning) WarnAndConfirmCancel(*status, code);
    if (selector != kStatusFailed || status->cancelState) return status->cancelState;
    SetImportStatus(kFileFailed);
    return kFilterGaveUp;
}

void FilterMessageCallback(const char* sentence, bool isFailure) {
    if (isFailure)
        FailImport(sentence);
    else
        ShowFilterNotice(sentence);
}

intptr_t ReadRange(void* data, int32_t count) {
    const FileSystemSuite& files = *suites.fileSystemSuite;
    int32_t position;
    if (count < 0 || files.GetHostFilePosition(streamRange.file, &position) != kNoError) return -1;
    const int64_t offset = int64_t(position) - streamRange.start;
    if (offset < 0 || offset >= streamRange.length) return 0;
    count = int32_t(std::min<int64_t>(count, streamRange.length - offset));
    const Status status = files.ReadHostFile(streamRange.file, &count, data);
    return status == kNoError || status == kEndOfFile ? count : -1;
}

intptr_t SeekRange(int32_t offset, int32_t origin) {
    enum Origin { kStart, kHere, kEnd };
    if (origin < kStart || origin > kEnd) return -1;
    const int64_t start = streamRange.start;
    const int64_t place = origin == kStart ? start + offset
                          : origin == kEnd ? start + streamRange.length - offset
                                           : offset;
    int32_t position;
    if (place != int32_t(place) ||
        suites.fileSystemSuite->SeekHostFile(streamRange.file, origin == kHere ? kFromPosition : kFromStart,
                                             int32_t(place), &position) != kNoError)
        return -1;
    return position - start;
}

intptr_t FilterStreamCallback(void*, int32_t selector, void* data, int32_t count) {
    constexpr int32_t kStreamWrite = 3;
    switch (selector) {
    case kStreamFile:
        return reinterpret_cast<intptr_t>(streamRange.file);
    case kStreamRead:
        return ReadRange(data, count);
    case kStreamWrite:
        return -1;
    case kStreamSeek:
        return SeekRange(*static_cast<int32_t*>(data), count);
    default:
        return 0;
    }
}

int32_t NotStarted(const std::string& why) {
    FailImport(why.c_str());
    return -1;
}
} // namespace

void SetFilterStreamRange(const FilterStreamRange& range) {
    streamRange = range;
}

int32_t import::CImpBase::RunImportFilter(const std::string& filterPath, const std::string& filePath) {
    const LoadedLibrary support(LoadIsgdiBesideFilter(filterPath.c_str()));
    if (!support) return NotStarted(FormatText(kTextCantLoad, GetSupportLibraryName().c_str()));
    const LoadedLibrary filter(LoadFilterLibrary(filterPath.c_str()));
    if (!filter) return NotStarted(FormatText(kTextCantLoad, NativePath(filterPath).c_str()));
    const int32_t setup = CallCreateSetup(filter.Get());
    if (!setup) return NotStarted(LoadResString(kTextNoMemory).GetResString());
    const OnExit destroySetup([&] { CallDestroySetup(filter.Get(), setup); });
    CallGetFilterVersion(filter.Get());

    const HGLOBAL status = GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, sizeof(FilterStatusRecord));
    if (!status) return NotStarted("");
    const OnExit freeStatus([status] { GlobalFree(status); });
    new (GlobalLock(status)) FilterStatusRecord;
    GlobalUnlock(status);

    static constexpr int32_t kZero = 0;
    const FilterCallbackBlock callbacks{.status = status,
                                        .statusProcedure = FilterStatusCallback,
                                        .reserved = {},
                                        .outputProcedure = FilterOutputCallback,
                                        .messageProcedure = FilterMessageCallback};
    const FilterImportParams parameters{0, setup, this, {&kZero, &kZero, &kZero}, &callbacks, {}};
    if (streamRange.file) CallEscapeSetup(filter.Get(), setup, FilterStreamCallback);

    ReportImportProgress(kProgressBegin, 0, kWholeWork);
    const int32_t documentState = suites.documentSuite->SaveDocumentState();
    const int32_t result = CallImportFile(filter.Get(), filePath.c_str(), parameters);
    suites.documentSuite->RestoreDocumentState(documentState);
    ReportImportProgress(kProgressEnd, 0, kWholeWork);
    hasSucceeded = result == 0 && GetImportStatus() == kFileDone;
    return result;
}
