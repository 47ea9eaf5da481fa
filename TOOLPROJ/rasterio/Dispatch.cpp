#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Export/Paths.h"
#include "TOOLPROJ/rasterio/Formats.h"
#include "TOOLPROJ/rasterio/Import/Paths.h"
#include "TOOLPROJ/rasterio/MenuCommands.h"
#include "TOOLPROJ/rasterio/Progress.h"
#include "TOOLPROJ/rasterio/Registration.h"
#include "TOOLPROJ/rasterio/Settings/NamedSettings.h"
#include "TOOLPROJ/rasterio/Suites/Suites.h"

namespace {
template <class Record> Record& Params() {
    return *static_cast<Record*>(currentCall->params);
}

// Requests of other modules are served without asking whether the user wants to stop.
class QuietService {
public:
    QuietService() { pollForCancel = false; }
    ~QuietService() { pollForCancel = true; }
};

// Another module that serves the same formats; this one then only answers requests.
bool HasOtherImageModule() {
    return host->FindToolIndex(FourCC("IMGQ")) != -1;
}

Status AddSuites() {
    if (HasOtherImageModule()) return kNoError;
    const Status status = AddGifImageSuite();
    return status == kNoError ? AddImageInOutSuite() : status;
}

Status InstallRasterModule() {
    Status status = HasOtherImageModule() ? Status(kNoError) : RegisterFormats();
    if (status == kNoError) status = CreateDefaultNamedSettings();
    uint32_t& flags = host->GetToolEntry(toolIndex)->toolFlags;
    flags = status == kNoError ? flags | kToolInstalled : flags & ~kToolInstalled;
    return status;
}

// One record is stored, that of the named settings.
template <class Transfer> void TransferSettings(PrefData& data, Transfer transfer) {
    data.answered = data.number == kNamedSettingsNumber;
    data.done = !data.answered || transfer(data.stream) == kNoError;
}

void AnswerFormatQuery(FileFormatQuery& query) {
    constexpr int32_t kTiff = 2;
    query.row = 0;
    if (query.kind != kTiff) return;
    if (query.direction == 1) query.row = FindImportRowByFormat(kImagingTiff);
    if (query.direction == 2) query.row = FindExportRowByFormat(kImagingTiff);
}

Status WriteTiffImage(WriteTiffParams& params) {
    const QuietService quiet;
    params.status =
        WriteTiffToOpenFile(params.file, params.image, FindExportRowByCommand(params.compress ? 222 : 221));
    params.result = params.status == kNoError ? 0 : -1;
    return params.status;
}
} // namespace

int32_t DispatchToolCall() {
    switch (currentCall->message) {
    case kMsgAddSuites:
        return AddSuites();
    case kMsgReloadSuites:
        return RestoreGifImageSuite();
    case kMsgInstall:
        return InstallRasterModule();
    case kMsgGetPrefDataSize:
        if (Params<PrefDataSize>().number == kNamedSettingsNumber)
            Params<PrefDataSize>().size = uint32_t(GetNamedSettingsSize());
        return 0;
    case kMsgWritePrefData:
        TransferSettings(Params<PrefData>(), WriteNamedSettings);
        return 0;
    case kMsgReadPrefData:
        TransferSettings(Params<PrefData>(), ReadNamedSettings);
        return 0;
    case kMsgQueryFileFormat:
        AnswerFormatQuery(Params<FileFormatQuery>());
        return 0;
    case kMsgFileModuleQuery:
        Params<uint8_t>() = 10;
        return 0;
    case kMsgImportFile:
        return ImportFile(Params<ImportFileParams>());
    case kMsgExportFile:
        return ExportFile(Params<ExportFileParams>());
    case kMsgExportToFile:
        return Params<ExportToFileParams>().kind == 2 ? ExportToFile(Params<ExportToFileParams>()) : 0;
    case kMsgCanExport:
        Params<uint8_t>() = CanExportDocument();
        return 0;
    case kMsgDrawFilePreview:
        Params<FilePreviewParams>().drawn = 1; // no format draws one
        return 0;
    case kMsgRunMenuCommand:
        return RunFormatCommand(Params<MenuCommand>().command);
    case kMsgUpdateMenuCommand:
        UpdateFormatCommand(Params<MenuCommand>());
        return 0;
    case kMsgShowMenuCommandHelp:
        ShowFormatCommandHelp(Params<MenuCommand>().command);
        return 0;
    case kMsgReadTiffImage: {
        const QuietService quiet;
        return ReadTiffImage(Params<ReadTiffParams>());
    }
    case kMsgReadTiffRange:
        ReadTiffRange(Params<ReadTiffRangeParams>());
        return 0;
    case kMsgPlaceTiffFile:
        PlaceTiffFile(Params<PlaceTiffParams>());
        return 0;
    case kMsgWriteTiffImage:
        return WriteTiffImage(Params<WriteTiffParams>());
    case kMsgWriteFileDirect: {
        const QuietService quiet;
        return WriteFileDirect(Params<WriteImageParams>());
    }
    case kMsgReadFileDirect: {
        const QuietService quiet;
        ReadImageParams& params = Params<ReadImageParams>();
        return ReadFileDirect(params.file, params.row, params.image);
    }
    }
    return 0;
}
