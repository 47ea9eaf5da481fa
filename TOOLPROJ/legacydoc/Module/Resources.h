// The module's texts and tables.
#pragma once

#include "TOOLPROJ/legacydoc/Format/Fields.h"

enum ModuleText : int32_t {
    kTextFormatName = 1,
    kTextExtension = 2,
    kTextOldWindowsFile = 3,
    kTextMacCompression = 4,
    kTextReadingObjects = 6,
    kTextReadingObjectData = 7,
    kTextInitializing = 8,
    kTextWritingObjects = 9,
    kTextWritingObjectData = 10,
    kTextSelection = 11,
    kTextReadingLayers = 12,
    kTextReadingPatterns = 13,
    kTextReadingColors = 14,
    kTextReadingClusters = 15,
    kTextObjectNumber = 16,
    kTextImportOptions = 17,
    kTextLayerNumber = 18,
    kTextOldMacFile = 19,
    kTextMacrosLost = 20,
    kTextObjectsLost = 21,
    kTextTooManyObjects = 22,
    kTextLoadingMacroSet = 23,
    kTextConvertingMacros = 24,
    kTextParsingObjects = 25,
    kTextUnnamedMacro = 26,
    kTextPagesAsLayers = 27,

    // The host's.
    kTextMetricUnit = 1019,
    kTextContinue = 10001,
    kTextStop = 10002,
    kTextOK = 10004,
};

// Empty when there is none.
std::string LoadModuleString(ModuleText id);
Bytes ModuleResource(const char* type, int id);

// The 120 patterns of written files.
inline Bytes DefaultPatterns() {
    return ModuleResource("PATT", 1).subspan(2);
}
