#include "TOOLPROJ/rasterio/Export/Options.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "TOOLPROJ/rasterio/Export/FileRows.h"
#include "TOOLPROJ/rasterio/Import/Import.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <strings.h>

namespace {
// In the file. With their opacity bits become bytes.
ImageMode StoredMode(const ExportRequest& request) {
    const FileRows rows(request);
    const bool isTransparent = rows.HasOpacity() && HoldsOpacity(request.libraryFormat);
    return rows.mode == kBitmapMode && isTransparent ? kGrayMode : rows.mode;
}

// The options that a script gives for the format, whichever way.
const char* ScriptOptionsOf(const ExportRequest& request, const char* extension) {
    if (request.options[0] || host->GetPlaybackMode() != kPlaybackScript) return request.options;
    ScriptOptionKey key{8, {}};
    std::snprintf(key.extension, sizeof key.extension, "%s", extension);
    const ScriptOptions* found =
        host->GetScriptOptions(kPlaybackScript, host->FindScriptOptions(kPlaybackScript, &key));
    return found && !found->hasNone ? found->text : "";
}

int32_t ScriptedOption(const ExportRequest& request) {
    if (request.libraryFormat != kImagingTiff) return 0;
    constexpr struct {
        const char* name;
        int32_t option;
        bool isForBits;
    } kCompressions[] = {{"None", kTiffPlain, false},    {"RLE", kTiffRle, false},
                         {"LZW", kTiffLzw, false},       {"Huffman", kTiffHuffman, true},
                         {"Group 3", kTiffGroup3, true}, {"Group 4", kTiffGroup4, true}};
    host->DescribeOption("compres", "None, RLE, LZW, Huffman, Group 3, Group 4", "None");
    char value[32];
    if (!host->GetOptionValue("compres", ScriptOptionsOf(request, "tif"), value, sizeof value)) return 0;
    const auto* const chosen = std::ranges::find_if(
        kCompressions, [&](const auto& each) { return strcasecmp(value, each.name) == 0; });
    if (chosen == std::end(kCompressions)) return 0;
    const int32_t unsuited = KeepsInks(request) && chosen->option != kTiffPlain        ? 238
                             : chosen->isForBits && StoredMode(request) != kBitmapMode ? 237
                                                                                       : 0;
    if (unsuited == 0) return chosen->option;
    char text[256];
    std::snprintf(text, sizeof text, LoadResString(unsuited), chosen->name);
    host->ShowNotice(text, LoadResString(5010));
    return 0;
}

int32_t HostOption() {
    constexpr int32_t kLibrarySetting = 7, kFormatOption = 8;
    if (host->GetHostExportSetting(kLibrarySetting)) {
        ResetLibraryOptions(0, 0, 0);
        SetLibraryOption(host->GetHostExportValue(kLibrarySetting));
    }
    return host->GetHostExportSetting(kFormatOption) ? host->GetHostExportValue(kFormatOption) : 0;
}
} // namespace

bool KeepsInks(const ExportRequest& request) {
    return request.image->mode == kCmykMode && request.libraryFormat == kImagingTiff;
}

bool ChooseExportOptions(const ExportRequest& request, int32_t& option) {
    const ExportFormatRow& row = *ExportRow(request.formatIndex);
    option = ScriptedOption(request);
    if (option != 0 || KeepsInks(request)) return true;
    const bool asks = request.kind != ExportKind::Script && request.kind != ExportKind::ForModule;
    if (row.optionsProc && asks) return row.optionsProc(StoredMode(request), option);
    option = HostOption();
    return true;
}

int32_t ChosenWidth(const ExportRequest& request) {
    char value[32];
    const bool isChosen = host->GetOptionValue("width", ScriptOptionsOf(request, "gif"), value, sizeof value);
    return isChosen ? std::clamp(std::atoi(value), 0, kMostImageSide) : 0;
}
