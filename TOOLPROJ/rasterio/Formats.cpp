#include "TOOLPROJ/rasterio/Formats.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"
#include "Platform/Windows/Modules.h"
#include "TOOLPROJ/rasterio/Export/Writers.h"
#include "TOOLPROJ/rasterio/Import/Readers.h"

#include <algorithm>
#include <string_view>

namespace {
constexpr uint32_t kHidden = kFormatNotRegistered | kFormatNoMenu;
constexpr OwnerCode kJpegFile = FourCC("JPEG");
constexpr OwnerCode kTiffFile = FourCC("TIFF");

// library format, image modes, command, filter text, options, procedure, kind of proxy file, help
constexpr ImportFormatRow kImportRows[] = {
    {kImagingBmp, 15, 101, 1001, 0, ImportFormatEntry, 0, 17090},
    {kImagingBrooktrout, 1, 102, 1004, 0, ImportFormatEntry, 0, 25005},
    {kImagingCals, 1, 103, 1007, 0, ImportFormatEntry, 0, 25006},
    {kImagingHaloCut, 6, 104, 1010, 0, ImportFormatEntry, 0, 25007},
    {kImagingGemImg, 1, 107, 1019, 0, ImportFormatEntry, 0, 25008},
    {kImagingGif, 7, 108, 1022, kFormatMultiImage, ImportFormatEntry, 0, 17092},
    {kImagingIoca, 1, 109, 1025, 0, ImportFormatEntry, 0, 25009},
    {0, 15, 110, 1028, kFormatMultiImage, ReadIconFile, 0, 25010},
    {kImagingAmigaIff, 8, 111, 1031, 0, ImportFormatEntry, 0, 25011},
    {kImagingJpeg, 14, 112, 1034, 0, ImportFormatEntry, kJpegFile, 25012},
    {kImagingMacPaint, 1, 113, 1037, 0, ImportFormatEntry, 0, 25013},
    {kImagingPng, 15, 116, 1046, kFormatMultiImage, ImportFormatEntry, 0, 25014},
    {kImagingTarga, 14, 117, 1049, 0, ImportFormatEntry, 0, 25015},
    {kImagingPcx, 15, 115, 1043, 0, ImportFormatEntry, 0, 25016},
    {kImagingDcx, 15, 105, 1013, kFormatMultiImage, ImportFormatEntry, 0, 25017},
    {kImagingMicrosoftPaint, 1, 114, 1040, 0, ImportFormatEntry, 0, 25018},
    {kImagingTiff, 31, 118, 0, kHidden | kFormatMultiImage, ImportFormatEntry, 0, 17089},
    {0, 0, kSelectTwainSourceCommand, 0, kFormatNotRegistered, nullptr, 0, 25019},
    {0, 15, kAcquireTwainCommand, 0, kFormatNotRegistered, TwainAcquireEntry, 0, 25020},
};

// library format, image modes, command, filter text, options, procedure, options dialog, kind of proxy file,
// help
constexpr ExportFormatRow kExportRows[] = {
    {kImagingBmp, 15, 201, 2001, 0, ExportFormatEntry, RunBmpOptionsDialog, 0, 17097},
    {kImagingCals, 1, 202, 2004, 0, ExportFormatEntry, nullptr, 0, 25021},
    {kImagingDcx, 15, 203, 2007, 0, ExportFormatEntry, nullptr, 0, 25022},
    {kRouteWeb, 14, 204, 2010, 0, WriteWebImage, nullptr, 0, 17099},
    {kImagingIcon, 15, 205, 2013, kFormatRenderFlag, WriteIconFile, nullptr, 0, 25023},
    {kImagingAmigaIff, 8, 206, 2016, 0, ExportFormatEntry, nullptr, 0, 25024},
    {kImagingPcx, 15, 208, 2022, 0, ExportFormatEntry, nullptr, 0, 25025},
    {kImagingPng, 15, 209, 2025, kFormatRenderFlag, ExportFormatEntry, nullptr, 0, 25026},
    {kImagingTarga, 14, 210, 2028, 0, ExportFormatEntry, nullptr, 0, 25027},
    {kImagingTiff, 31, 211, 2031, 0, ExportFormatEntry, RunTiffOptionsDialog, kTiffFile, 17096},
    {kImagingTiff, 31, 221, 0, kHidden, ExportFormatEntry, TiffNoCompressionPreset, 0, 0},
    {kImagingTiff, 31, 222, 0, kHidden, ExportFormatEntry, TiffLzwPreset, 0, 0},
    {kRouteAnimatedGif, 7, 0, 2034, kFormatNoMenu | kFormatOwnSource, ExportAnimatedGif, nullptr, 0, 25028},
    {kRouteJpeg, 8, 207, 2019, kHidden, WriteWebImage, nullptr, kJpegFile, 11609},
};

template <class Row> int32_t Find(std::span<const Row> rows, int32_t Row::*field, int32_t value) {
    const auto found = std::ranges::find(rows, value, field);
    return found == rows.end() ? -1 : int32_t(found - rows.begin());
}
template <class Row> const Row* At(std::span<const Row> rows, int32_t row) {
    return row >= 0 && size_t(row) < rows.size() ? &rows[size_t(row)] : nullptr;
}
} // namespace

std::span<const ImportFormatRow> ImportFormatRows() {
    return kImportRows;
}
std::span<const ExportFormatRow> ExportFormatRows() {
    return kExportRows;
}
const ImportFormatRow* ImportRow(int32_t row) {
    return At(ImportFormatRows(), row);
}
const ExportFormatRow* ExportRow(int32_t row) {
    return At(ExportFormatRows(), row);
}
int32_t FindImportRowByCommand(int32_t commandId) {
    return Find(ImportFormatRows(), &ImportFormatRow::commandId, commandId);
}
int32_t FindExportRowByCommand(int32_t commandId) {
    return Find(ExportFormatRows(), &ExportFormatRow::commandId, commandId);
}
int32_t FindImportRowByFormat(int32_t libraryFormat) {
    return Find(ImportFormatRows(), &ImportFormatRow::libraryFormat, libraryFormat);
}
int32_t FindExportRowByFormat(int32_t libraryFormat) {
    return Find(ExportFormatRows(), &ExportFormatRow::libraryFormat, libraryFormat);
}

FormatTexts::FormatTexts(int32_t filterTextId) : displayName{}, pattern{}, extension{}, filter{} {
    if (filterTextId == 0) return;
    // The string holds a name and a pattern, each with a zero after it; so does the list that it makes.
    if (LoadStringA(moduleInstance, UINT(filterTextId), filter, sizeof filter - 1) == 0) return;
    const std::string_view name = filter;
    name.copy(displayName, sizeof displayName - 1);
    std::string_view(filter + name.size() + 1).copy(pattern, sizeof pattern - 1);
    LoadStringA(moduleInstance, UINT(filterTextId + 1), extension, sizeof extension);
}

OwnerCode FileTypeOf(const ExportFormatRow& row) {
    char type[5];
    return LoadStringA(moduleInstance, UINT(row.filterTextId + 2), type, sizeof type) == 4 ? FourCC(type) : 0;
}
