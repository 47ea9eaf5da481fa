// What the module tells the host when it is installed.
#include "TOOLPROJ/IMPORT/Filters/FilterTables.h"
#include "TOOLPROJ/IMPORT/FtTool.h"
#include "TOOLPROJ/IMPORT/Texts.h"

namespace {
template <size_t kSize> void Put(char (&field)[kSize], const char* text) {
    std::snprintf(field, kSize, "%s", text);
}

// The record names no row: a file is read by what it holds, whichever format the user has chosen.
void RegisterFilterFormat(const FilterTableRow& row, OwnerCode owner) {
    constexpr uint32_t kFormatOfDrawings = 0x8;
    FileFormatRecord format{};
    format.owner = owner;
    format.hasPattern = 1;
    Put(format.filePattern, row.pattern);
    Put(format.displayName, LoadResString(row.textId));
    Put(format.extension, row.shortName);
    format.kind = row.formatKind;
    format.flags =
        kFormatOfDrawings | (row.Is("CDR") || row.Is("CMX") || row.Is("CDT") ? kFormatHasPreview : 0);
    host->RegisterImportFormat(&format);
}

void RegisterFilterFormats(const std::vector<std::string>& filters, OwnerCode owner) {
    int16_t hasHeardEnough = 0;
    for (int32_t number = 0; number < FilterRowCount(); ++number) {
        const FilterTableRow& row = GetFilterRow(number);
        if (row.notRegistered || (hostGlobals->doubleByteSystem && row.Is("PPT"))) continue;
        if (Holds(filters, row.filterFile)) {
            RegisterFilterFormat(row, owner);
        } else if (!hasHeardEnough) {
            const std::string warning = FormatText(kTextNoFilter, row.filterFile, LoadResString(row.textId));
            host->ShowAlertWithDontShowAgain(warning.c_str(), LoadResString(kTextOk), "", "",
                                             &hasHeardEnough);
        }
    }
}

void RegisterTiffProxy(int32_t number, OwnerCode owner) {
    constexpr int32_t kAllImageModes = 31, kImport = 1;
    const FilterTableRow& row = GetFilterRow(number);
    ProxyFormatRecord proxy{};
    proxy.owner = owner;
    proxy.modes = kAllImageModes;
    proxy.flag = 2;
    proxy.formatIndex = number + 1;
    proxy.direction = kImport;
    proxy.fileKind = kFileKindTiff;
    Put(proxy.name, LoadResString(row.textId));
    Put(proxy.extension, row.pattern);
    if (suites.paintProxySuite) suites.paintProxySuite->RegisterProxyFormat(&proxy);
}
} // namespace

void CZVIOFilterTool::OnInstall() {
    constexpr int32_t kAcquireHelpId = 17089;
    const std::vector<std::string> filters = FilesInFilterFolder();
    if (!Holds(filters, GetSupportLibraryName())) throw CToolErrException(-1, kTextNoSupportLibrary);
    RegisterFilterFormats(filters, toolCode);
    const int32_t tiff = FindInstalledRow("TIF");
    if (tiff == kNoRow) return;
    RegisterTiffProxy(tiff, toolCode);
    host->AddAcquireMenuItem(LoadResString(kTextAcquireCommand), toolCode, kAcquireTiffCommand,
                             kAcquireHelpId);
}
