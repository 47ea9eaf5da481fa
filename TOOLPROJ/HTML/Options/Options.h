// The ten options of an export: their record, where it is stored, and what follows from them.
#pragma once

#include "Core/API/ImageIOSuite.h"
#include "TOOLPROJ/kits/exportfilter/Records.h"

#include <optional>
#include <string>

constexpr OwnerCode kToolCodeHtml = FourCC("HTML");
constexpr int16_t kOptionsDialog = 16385;

constexpr uint8_t kRenderTextAutomatically = 1, kRenderTextNever = 2, kRenderTextAlways = 3;
constexpr uint8_t kAutomaticFormat = 1, kJpegFormat = 2, kGifFormat = 3;
constexpr uint8_t kNoAntialiasing = 5;
constexpr uint8_t kTableLayout = 1, kCssLayout = 2;
constexpr uint8_t kUnchecked = 0xAA; // in place of the check byte

// As it is stored, and handed in by other modules.
struct HtmlOptionsRecord {
    uint8_t zero = 0, length = 16, version = 1;
    uint8_t bCreateFolder = 1, bImageFolder = 1, bSeparatePages = 1, bGenerateMainFile = 1,
            bExternalStyles = 1;
    uint8_t iTextRendering = kRenderTextAutomatically, iImageFormat = kAutomaticFormat;
    uint8_t iImageQuality = 2, iAntialiasing = 2; // 1 is the best
    uint8_t iExportMode = kTableLayout;
    uint8_t lineEnd = 0; // 1 LF, 2 CR, else CR LF
    uint8_t reserved = 0;
    uint8_t checkByte = kUnchecked;
};
static_assert(sizeof(HtmlOptionsRecord) == 16);
constexpr HtmlOptionsRecord kHtmlOptionsDefaults;

// The items of the dialog.
constexpr int32_t kCreateFolderItem = 16387, kImageFolderItem = 16388, kSeparatePagesItem = 16389,
                  kMainFileItem = 16390, kExternalStylesItem = 16412, kTextRenderingItem = 2049,
                  kImageFormatItem = 2050, kImageQualityItem = 2051, kAntialiasingItem = 2052,
                  kExportModeItem = 2053;

struct DialogBinding {
    const char* key;
    uint8_t HtmlOptionsRecord::*value;
    int32_t item;
    uint8_t least, most, mostInScripts;
};
constexpr DialogBinding kBindingTable[] = {
    {"bCreateFolder", &HtmlOptionsRecord::bCreateFolder, kCreateFolderItem, 0, 1, 1},
    {"bImageFolder", &HtmlOptionsRecord::bImageFolder, kImageFolderItem, 0, 1, 1},
    {"bSeparatePages", &HtmlOptionsRecord::bSeparatePages, kSeparatePagesItem, 0, 1, 1},
    {"bGenerateMainFile", &HtmlOptionsRecord::bGenerateMainFile, kMainFileItem, 0, 1, 1},
    {"bExternalStyles", &HtmlOptionsRecord::bExternalStyles, kExternalStylesItem, 0, 1, 1},
    {"iTextRendering", &HtmlOptionsRecord::iTextRendering, kTextRenderingItem, 1, 3, 3},
    {"iImageFormat", &HtmlOptionsRecord::iImageFormat, kImageFormatItem, 1, 3, 3},
    {"iImageQuality", &HtmlOptionsRecord::iImageQuality, kImageQualityItem, 1, 4, 3},
    {"iAntialiasing", &HtmlOptionsRecord::iAntialiasing, kAntialiasingItem, 1, 5, 5},
    {"iExportMode", &HtmlOptionsRecord::iExportMode, kExportModeItem, 1, 2, 2},
};

uint8_t CheckByte(const HtmlOptionsRecord& record);

// False for a wrong header or check byte. Values out of range are repaired; another module gets one file.
bool ValidateOptionsRecord(HtmlOptionsRecord& record, bool calledByModule);

// Of the first of the two stores that has a valid record, else the defaults.
enum OptionsStore { kDocumentStore, kApplicationStore };
HtmlOptionsRecord LoadOptionsRecord(OptionsStore first, bool calledByModule);
void SaveOptionsRecord(const HtmlOptionsRecord& record, bool saveAsDefault);

// In a record that is handed in, 255 stands for the application's value and 254 for the document's.
void ResolveInheritedOptions(HtmlOptionsRecord& record, bool calledByModule);

std::string GetDefaultOptions();

// False unless a script is played that has options for the format.
bool ReadScriptOptions(HtmlOptionsRecord& record, bool calledByModule);

// False when the user cancels. Without a folder in the file's path the options for folders are dimmed.
bool RunOptionsDialog(HtmlOptionsRecord& record, bool calledByModule, bool hasNoFolderPart);

struct HtmlExportSettings : ExportPortRecord {
    HtmlOptionsRecord options;
    bool convertPageNames = true;
    JpegExportSettings jpegSettings{
        .qualityPercent = 90, .smoothing = 1, .progressive = 1, .downsampling = 0};
    GifExportSettings gifSettings{.palette = kPaletteExact, .ditherPercent = 0};

    void ApplyOptions();
    bool IsTableLayout() const { return options.iExportMode == kTableLayout; }
    int32_t AntialiasingLevel() const {
        return kNoAntialiasing - options.iAntialiasing;
    } // 4 the finest, 0 off
};
