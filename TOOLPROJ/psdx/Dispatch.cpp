#include "Platform/Windows/Modules.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/psdx/Reading/Placement.h"
#include "TOOLPROJ/psdx/Writing/Export.h"

#include <cstdio>
#include <cstring>

namespace {
constexpr int32_t kAcquireCommand = 100, kExportCommand = 101;

template <class Record> Record& Params() {
    return *static_cast<Record*>(currentCall->params);
}

void RegisterPhotoshopModule() {
    constexpr int32_t kAcquireHelp = 25029, kExportHelp = 25030, kImport = 1, kExport = 2;
    host->AddAcquireMenuItem(LoadResString(kTextMenuItem), kToolCodePsdx, kAcquireCommand, kAcquireHelp);
    host->AddExportMenuItem(LoadResString(kTextMenuItem), kToolCodePsdx, kExportCommand, kExportHelp);

    FileFormatRecord format{
        kToolCodePsdx, 1, "*.psd;*.pdd", kImport, "Photoshop (*.PSD;*.PDD)", "", "psd", 1, 0, 1, ""};
    if (!host->RegisterImportFormat(&format)) return;
    format.row = kExport;
    format.flags = 0x100;
    std::strcpy(format.options, "reso=72, anti=yes, imgm=rgb");
    if (!host->RegisterExportFormat(&format)) return;

    const AcquiredSuite<PaintProxySuite> proxies(kProxySuiteName);
    if (!proxies) return;
    ProxyFormatRecord proxy{};
    proxy.owner = kToolCodePsdx;
    proxy.modes = 927;
    proxy.flag = format.hasPattern;
    proxy.direction = kImport | kExport;
    proxy.fileKind = FourCC("PSHP");
    std::strcpy(proxy.name, format.displayName);
    std::strcpy(proxy.extension, format.extension);
    proxies->RegisterProxyFormat(&proxy);
}

void UpdateMenuCommand(const MenuCommand& menu) {
    const AcquiredSuite<PaintObjectSuite> objects(kPaintObjectSuiteName);
    if (!objects) return;
    bool isEnabled = bool(hostGlobals->hostServices->documents->GetCurrentDocument());
    if (menu.command == kAcquireCommand)
        isEnabled = isEnabled && host->HasActiveDocument() &&
                    !Pages().IsLayerLocked(Pages().GetCurrentLayer()) && !host->GetPaintEditDocument();
    else
        isEnabled = isEnabled && host->CountMembers(kSelection) == 1 &&
                    objects->IsPaintObject(host->GetMember(kSelection, 0));
    isEnabled ? host->SetMenuItemEnabled(menu.item, true) : host->DisableMenuItem(menu.item);
}

void RunMenuCommand(int32_t command) {
    if (command == kAcquireCommand) AcquirePsdFiles();
    if (command == kExportCommand) ExportSelectedImage();
}

void ShowCommandHelp(int32_t command) {
    if (command == kAcquireCommand) host->ShowHelpText(LoadResString(kTextAcquireHelp), kHelpLine);
    if (command == kExportCommand) host->ShowHelpText(LoadResString(kTextExportHelp), kHelpLine);
}

Status Serve() {
    switch (currentCall->message) {
    case kMsgInstall:
        RegisterPhotoshopModule();
        break;
    case kMsgExportToFile: {
        auto& request = Params<ExportToFileParams>();
        if (request.kind != 2) break;
        request.result = ExportToFile(*request.script);
        if (request.result == kNoError) request.done = 1;
        return Status(request.result);
    }
    case kMsgGetPluginEntry:
    case kMsgFileModuleQuery:
        Params<uint8_t>() = 0;
        break;
    case kMsgImportFile:
        Params<ImportFileParams>().result = ImportPsdFile(Params<ImportFileParams>());
        break;
    case kMsgExportFile:
        Params<ExportFileParams>().result = ExportDocumentFile(Params<ExportFileParams>());
        break;
    case kMsgCanExport:
        Params<uint8_t>() = CanExportDocument();
        break;
    case kMsgWriteFileDirect: {
        const ReplacedValue quiet(progressEnabled, false);
        const auto& request = Params<WriteImageParams>();
        return WriteImageForModule(request.file, request.image, request.keepContents);
    }
    case kMsgReadFileDirect: {
        const ReplacedValue quiet(progressEnabled, false);
        return ReadImageForModule(Params<ReadImageParams>().image, Params<ReadImageParams>().file);
    }
    case kMsgRunMenuCommand:
        RunMenuCommand(Params<MenuCommand>().command);
        break;
    case kMsgUpdateMenuCommand:
        UpdateMenuCommand(Params<MenuCommand>());
        break;
    case kMsgShowMenuCommandHelp:
        ShowCommandHelp(Params<MenuCommand>().command);
        break;
    }
    return kNoError;
}
} // namespace

std::string ProgressTitle(Text format) {
    char title[512];
    std::snprintf(title, sizeof title, LoadResString(format), LoadResString(kTextMenuItem).GetResString());
    return title;
}

std::string LoadTextParts(Text text) {
    char parts[256] = "";
    return std::string(parts, size_t(LoadStringA(moduleInstance, UINT(text), parts, sizeof parts))) + '\0';
}

int32_t DispatchToolCall() {
    const Status status = Serve();
    if (const ToolRecord* record = host->GetToolEntry(currentCall->toolIndex))
        currentCall->privateData = record->privateData;
    return status;
}
