#include "TOOLPROJ/rasterio/Registration.h"

#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Formats.h"

#include <cstdio>
#include <cstring>

namespace {
constexpr int32_t kImport = 1, kExport = 2;
constexpr uint32_t kHidden = kFormatNotRegistered | kFormatNoMenu;

FileFormatRecord Describe(int32_t row, const FormatTexts& texts) {
    FileFormatRecord format{};
    format.owner = kToolCodeRasterio;
    format.row = row;
    std::strcpy(format.filePattern, texts.pattern);
    std::strcpy(format.displayName, texts.displayName);
    std::strcpy(format.extension, texts.extension);
    format.kind = 1;
    format.hasOptions = 1;
    return format;
}

Status RegisterProxy(const PaintProxySuite& proxies, const FileFormatRecord& format, int32_t modes,
                     int32_t direction, OwnerCode fileKind) {
    ProxyFormatRecord proxy{};
    proxy.owner = kToolCodeRasterio;
    proxy.modes = modes;
    proxy.flag = format.hasPattern;
    proxy.formatIndex = format.row;
    proxy.direction = direction;
    proxy.fileKind = fileKind;
    std::strcpy(proxy.name, format.displayName);
    std::strcpy(proxy.extension, format.extension);
    return proxies.RegisterProxyFormat(&proxy);
}

Status RegisterImportRow(int32_t index, const AcquiredSuite<PaintProxySuite>& proxies) {
    const ImportFormatRow& row = *ImportRow(index);
    if ((row.options & kHidden) == kHidden) return kNoError;
    FileFormatRecord format = Describe(index, FormatTexts(row.filterTextId));
    format.hasPattern = row.filterTextId != 0;
    if (!(row.options & kFormatNotRegistered) && !host->RegisterImportFormat(&format)) return 1;
    if (!(row.options & kFormatNoMenu))
        host->AddAcquireMenuItem(LoadResString(MenuTextOf(row.commandId)), kToolCodeRasterio, row.commandId,
                                 row.helpContextId);
    if (!proxies || !row.proxyFileKind) return kNoError;
    return RegisterProxy(*proxies, format, row.modes, kImport, row.proxyFileKind);
}

Status RegisterExportRow(int32_t index, const AcquiredSuite<PaintProxySuite>& proxies) {
    const ExportFormatRow& row = *ExportRow(index);
    if ((row.options & kHidden) == kHidden && !row.proxyFileKind) return kNoError;
    FileFormatRecord format = Describe(index, FormatTexts(row.filterTextId));
    std::strcpy(format.options,
                row.options & kFormatOwnSource ? "reso=72, width=0" : "reso=72, anti=yes, imgm=rgb");
    if (!(row.options & kFormatNotRegistered) && !host->RegisterExportFormat(&format)) return 1;
    if (!(row.options & kFormatNoMenu))
        host->AddExportMenuItem(LoadResString(MenuTextOf(row.commandId)), kToolCodeRasterio, row.commandId,
                                row.helpContextId);
    if (!proxies || !row.proxyFileKind) return kNoError;
    return RegisterProxy(*proxies, format, row.modes, kExport, row.proxyFileKind);
}
} // namespace

Status RegisterFormats() {
    const AcquiredSuite<PaintProxySuite> proxies("KTR ZV Paint Proxy Suite");
    if (!proxies) host->ShowAlert("Failed to load image proxy handler!", "OK", "", "");
    Status status = kNoError;
    for (int32_t row = 0; status == kNoError && ImportRow(row); ++row)
        status = RegisterImportRow(row, proxies);
    for (int32_t row = 0; status == kNoError && ExportRow(row); ++row)
        status = RegisterExportRow(row, proxies);
    return status;
}
