#include "Core/API/HostServices.h"
#include "Core/API/ObjectMessages.h"
#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/legacydoc/Module/Requests.h"
#include "TOOLPROJ/legacydoc/Module/Resources.h"

#include <bit>

namespace {
constexpr uint32_t kReadingFlags = 0x484, kWritingFlags = 0x2002;

void RegisterLegacyFormat() {
    const std::string extension = LoadModuleString(kTextExtension);
    FileFormatRecord format{};
    format.owner = kToolCodeLegacy;
    format.hasPattern = 2;
    ("*." + extension + ";*.tml").copy(format.filePattern, sizeof format.filePattern - 1);
    (LoadModuleString(kTextFormatName) + " (*.ZVS)").copy(format.displayName, sizeof format.displayName - 1);
    extension.copy(format.extension, sizeof format.extension - 1);
    format.kind = 1;
    format.flags = kReadingFlags;
    format.hasOptions = 1;
    if (!host->RegisterImportFormat(&format)) return;
    format.flags = kWritingFlags;
    host->RegisterExportFormat(&format);
}

void Export(ExportFileParams& request) {
    hostGlobals->hostServices->files->SetFileTypeCreator(request.file, FourCC("KTV7"), kLegacyFileType);
    ExportLegacyDocument(request);
}

void DrawPreview(FilePreviewParams& request) {
    request.drawn = DrawLegacyPreview(request.file, request.context, request.area);
}

void ConvertMacros(ConvertMacroSetParams& request) {
    const auto block = [&](int index) { return std::bit_cast<AnyBlock>(request.arguments[index]); };
    request.result = ConvertMacroSet(block(0), block(1), block(2), request.flag);
}
} // namespace

int32_t DispatchToolCall() {
    void* const params = currentCall->params;
    switch (currentCall->message) {
    case kMsgInstall:
        RegisterLegacyFormat();
        break;
    case kMsgImportFile:
        OpenLegacyFile(*static_cast<ImportFileParams*>(params));
        break;
    case kMsgExportFile:
        Export(*static_cast<ExportFileParams*>(params));
        break;
    case kMsgDrawFilePreview:
        DrawPreview(*static_cast<FilePreviewParams*>(params));
        break;
    case kMsgConvertMacroSet:
        ConvertMacros(*static_cast<ConvertMacroSetParams*>(params));
        break;
    }
    return 0;
}
