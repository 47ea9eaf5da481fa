#include "Core/API/ImageDocs.h"
#include "Core/API/Streams.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Export.h"
#include "TOOLPROJ/DXF/Import/Import.h"
#include "TOOLPROJ/DXF/Import/Stream.h"
#include "TOOLPROJ/DXF/Texts.h"

#include <cstring>

namespace {
constexpr OwnerCode kToolCodeDxf = FourCC("DXFF");

void RegisterDxfFormat() {
    FileFormatRecord format{};
    format.owner = kToolCodeDxf;
    format.hasPattern = 1;
    std::strcpy(format.filePattern, "*.DXF");
    std::strcpy(format.displayName, "DXF (*.DXF)");
    std::strcpy(format.extension, "dxf");
    format.kind = 1;
    format.flags = kFormatIsReadToo | 0x8;
    format.hasOptions = 1;
    std::strcpy(format.options, "OS=DOS, lines=asPoly, circles=asPoly");
    host->RegisterExportFormat(&format);
}

// The suites without which no request is served, held for as long as it takes.
class RequestSuites {
public:
    RequestSuites() { status = AcquireSuites(); }
    ~RequestSuites() { ReleaseSuites(); }
    RequestSuites(const RequestSuites&) = delete;
    RequestSuites& operator=(const RequestSuites&) = delete;

    Status status; // of the first that is missing

private:
    Status AcquireSuites() {
        for (const auto& [name, version] : kSuites) {
            const void* table = nullptr;
            if (const Status missing = host->GetBasicSuite()->AcquireSuite(name, version, &table))
                return missing;
            ++acquired;
        }
        return kNoError;
    }
    void ReleaseSuites() {
        while (acquired > 0) {
            --acquired;
            host->GetBasicSuite()->ReleaseSuite(kSuites[acquired].name, kSuites[acquired].version);
        }
    }

    static constexpr struct SuiteTableEntry {
        const char* name;
        int32_t version;
    } kSuites[] = {
        {"KTR ZV Page Suite", 1},
        {"KTR ZV Document Suite", 1},
        {"KTR Channel Suite", 1},
        {"ImageDoc Suite", 1},
        {"Image Mode Suite", 2},
        {"KTR ZV Paint Object Suite", 1},
        {"KTR ZV Color Calibration Suite", 1},
    };
    int acquired = 0;
};

void Import(ImportFileParams& request) {
    const RequestSuites suites;
    const Status status = suites.status != kNoError ? suites.status : ImportDxf(request);
    request.result = status == kNoError           ? kFileDone
                     : status == kUserCanceled    ? kFileCanceled
                     : status == kNothingImported ? kFileNotRecognised
                                                  : kFileFailed;
    if (request.result != kFileFailed) return;
    if (status == kBadDxfData || status == kEndOfFile) LoadModuleText(request.message, 1052);
    if (status == kTooManyObjects) LoadModuleText(request.message, 1137);
    if (status != kBadDxfData) request.status = status;
}

void Export(ExportFileParams& request) {
    const RequestSuites suites;
    if (suites.status == kNoError) ExportDxf(request);
}

void ExportByScript(ExportToFileParams& request) {
    const RequestSuites suites;
    if (suites.status != kNoError || request.kind != 2) return;
    request.result = ExportDxfToFile(*request.script);
    if (request.result == kNoError) request.done = 1;
}
} // namespace

int32_t DispatchToolCall() {
    void* const params = currentCall->params;
    switch (currentCall->message) {
    case kMsgInstall:
        RegisterDxfFormat();
        break;
    case kMsgExportToFile:
        ExportByScript(*static_cast<ExportToFileParams*>(params));
        break;
    case kMsgImportFile:
        Import(*static_cast<ImportFileParams*>(params));
        break;
    case kMsgExportFile:
        Export(*static_cast<ExportFileParams*>(params));
        break;
    }
    return 0;
}
