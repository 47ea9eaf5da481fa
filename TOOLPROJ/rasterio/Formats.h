// The module's formats. Everywhere else a format is the number of its row in one of the two tables; the host
// and other modules keep these numbers too, so rows are only ever added at the end.
#pragma once

#include "Core/API/PixelMap.h"

#include <span>

struct AcquireRecord;
struct ImportRequest;
struct ExportRequest;

constexpr OwnerCode kToolCodeRasterio = FourCC("gear");

enum FormatOptions : uint32_t {
    kFormatMultiImage = 0x01,    // a file may hold several images
    kFormatNotRegistered = 0x04, // the host isn't told of it
    kFormatNoMenu = 0x08,
    kFormatOwnSource = 0x20,  // its procedure finds what to write by itself
    kFormatRenderFlag = 0x40, // passed on to the host's renderer
};

// Reads the request's current image, or writes its image.
using ImportProc = Status (*)(AcquireRecord& record, ImportRequest& request);
using ExportProc = Status (*)(ExportRequest& request);

// Asks how to write an image of a mode, and answers false when the user cancelled. The option is the
// library's.
using OptionsProc = bool (*)(ImageMode mode, int32_t& option);

struct ImportFormatRow {
    int32_t libraryFormat; // 0 when the module reads the file by itself
    int32_t modes;         // bit n for image mode n
    int32_t commandId;
    int32_t filterTextId; // 0 for none; see FormatTexts
    uint32_t options;
    ImportProc read;         // null for formats without a reader, and for the choice of a scanner
    OwnerCode proxyFileKind; // 0 when its images can't stay in their files
    int32_t helpContextId;
};

struct ExportFormatRow {
    int32_t libraryFormat; // or one of the routes below
    int32_t modes;         // what the writer takes as it is
    int32_t commandId;     // 0 for none
    int32_t filterTextId;
    uint32_t options;
    ExportProc write;
    OptionsProc optionsProc; // or null
    OwnerCode proxyFileKind;
    int32_t helpContextId;
};

constexpr int32_t kRouteAnimatedGif = 61; // all pages of the document
constexpr int32_t kRouteWeb = 62;         // GIF or JPEG by the preview dialog
constexpr int32_t kRouteJpeg = 63;

std::span<const ImportFormatRow> ImportFormatRows();
std::span<const ExportFormatRow> ExportFormatRows();

// Null for a number that is no row.
const ImportFormatRow* ImportRow(int32_t row);
const ExportFormatRow* ExportRow(int32_t row);

// -1 when there is no such row.
int32_t FindImportRowByCommand(int32_t commandId);
int32_t FindExportRowByCommand(int32_t commandId);
int32_t FindImportRowByFormat(int32_t libraryFormat);
int32_t FindExportRowByFormat(int32_t libraryFormat);

// Commands of the Acquire and Export menus, and the texts of their items and help.
constexpr bool IsImportCommand(int32_t id) {
    return id >= 101 && id <= 122;
}
constexpr bool IsExportCommand(int32_t id) {
    return id >= 201 && id <= 211;
}
constexpr int32_t kSelectTwainSourceCommand = 120;
constexpr int32_t kAcquireTwainCommand = 121;
constexpr int32_t MenuTextOf(int32_t commandId) {
    return 10900 + commandId;
}
constexpr int32_t MenuHelpOf(int32_t commandId) {
    return 11900 + commandId;
}

// What the filter string of a row and the one after it say.
struct FormatTexts {
    char displayName[64];
    char pattern[34];
    char extension[4]; // without the dot
    char filter[256];  // name and pattern, as file dialogs take them

    explicit FormatTexts(int32_t filterTextId);
};

// The type that files of an export row have on a Macintosh.
OwnerCode FileTypeOf(const ExportFormatRow& row);
