// The records that describe a file as a whole.
#pragma once

#include "Core/API/Documents.h"
#include "TOOLPROJ/legacydoc/Format/ObjectRecord.h"

constexpr int32_t kHeaderSize = 56;
constexpr uint8_t kWindowsPlatform = 1;
constexpr int16_t kLastVersionWithoutPreview = 105; // which is also the one that is written

struct LegacyHeader {
    int32_t objectTableSize = 0;
    int32_t objectDataSize = 0; // Windows: of the index of the data blocks
    int32_t layerTableSize = 0, scaleTableSize = 0;
    int32_t macBlockSizes[9] = {};
    uint8_t platform = 0; // in a Mac file the high byte of the version
    uint8_t formatVersion = 0;
    int16_t compression = 0;
};
void Transfer(auto& io, LegacyHeader& h) {
    io(h.objectTableSize, h.objectDataSize, h.layerTableSize, h.scaleTableSize, h.macBlockSizes);
    io(h.platform, h.formatVersion, h.compression);
}

enum class HeaderKind { Accepted, OldFormat, NotRecognised };
bool IsMacHeader(const uint8_t (&raw)[kHeaderSize]);
HeaderKind CheckLegacyHeader(const LegacyHeader& header);

constexpr int32_t kLayerRecordSize = 42;
struct LayerRecord {
    int32_t listSize = 0;   // bytes of its list of objects
    int16_t entryCount = 0; // of that list, whose first entry is unused
    uint8_t unused6 = 0, isVisible = 0, unused8 = 1, isDimmed = 0;
    int16_t hasColor = 0;
    RGBColor color = kBlack;
    uint8_t name[20] = {}; // length first
};
void Transfer(auto& io, LayerRecord& layer) {
    io(layer.listSize, layer.entryCount, layer.unused6, layer.isVisible, layer.unused8, layer.isDimmed);
    io(layer.hasColor).Skip(4)(layer.color, layer.name);
}

// An entry of the index of a Windows file's object data.
constexpr int32_t kBlockEntrySize = 16;
struct BlockEntry {
    int32_t unused0, itemCount, size, unused12;
};
void Transfer(auto& io, BlockEntry& entry) {
    io(entry.unused0, entry.itemCount, entry.size, entry.unused12);
}

void Transfer(auto& io, GridRecord& grid) {
    io(grid.settings, grid.spacing, grid.unit, grid.scaleFrom, grid.scaleTo, grid.unitName);
}

// An 80-bit real. Mac files have its bytes in the other order.
using Extended = uint8_t[10];
double ExtendedToDouble(const Extended& stored, bool isMacFile);

// Those of its fields that have a meaning here.
constexpr int32_t kDocRecordSize = 2100;
struct LegacyDocRecord {
    int32_t blockCount;
    Fixed measuringUnit;
    Extended gridSpacing, gridFraction, gridSecondSpacing;
    uint8_t gridVisible, axisVisible, rulersVisible, gridSwitch;
    int16_t axisDivisions;
    int16_t guideUnit; // Mac files: the low byte tells that a point is 1/75 inch
    int16_t rulerSettings[5];
    int16_t patternCount;
    int16_t macroGroup; // -1 for none
    int16_t pageWidthPoints, pageHeightPoints;
    int16_t recordCount, nextRecord, nextOrdinal;
    int16_t currentLayerIndex, layerCount;
    uint8_t macroNames[32][20];
    LayerRecord currentLayer;
    GridRecord grid;
    LegacyLineEnd lineEnds[6];
    int16_t gridSetting, gridIndex;
    GridRecord grids[6];
    uint8_t unitLabel[20];
    int32_t skippedSizes[20];
    Fixed guides[2][32];
    int16_t precision;
    Fixed pageWidth, pageHeight; // Windows files
    int16_t showsDecimals, anglesCounterClockwise;
};
void Transfer(auto& io, LegacyDocRecord& d) {
    io.At(0)(d.blockCount, d.measuringUnit, d.gridSpacing);
    io.At(22)(d.gridVisible, d.axisVisible, d.rulersVisible, d.gridSwitch);
    io.At(30)(d.axisDivisions);
    io.At(74)(d.guideUnit, d.rulerSettings, d.gridFraction);
    io.At(112)(d.patternCount);
    io.At(118)(d.gridSecondSpacing);
    io.At(144)(d.macroGroup, d.pageWidthPoints, d.pageHeightPoints);
    io.At(170)(d.recordCount, d.nextRecord, d.nextOrdinal);
    io.At(206)(d.currentLayerIndex, d.layerCount);
    io.At(282)(d.macroNames);
    io.At(976)(d.currentLayer);
    io.At(1126)(d.grid);
    io.At(1178)(d.lineEnds, d.gridSetting, d.gridIndex, d.grids, d.unitLabel);
    io.At(1686)(d.skippedSizes, d.guides);
    io.At(2038)(d.precision);
    io.At(2048)(d.pageWidth, d.pageHeight);
    io.At(2094)(d.showsDecimals);
    io.At(2098)(d.anglesCounterClockwise);
}

// Sections of a fixed size.
constexpr int32_t kBlockSizeTableSize = 128, kReservedSize = 48, kSizeRecordSize = 40;
constexpr int32_t kColorTableSize = 1536, kSmallColorTableSize = 96;
constexpr int32_t kLayerStyleCount = 9, kLayerStyleSize = 54, kDefaultDashesSize = 350;

// An entry of the font table: a number, flags, and the name with its length first.
constexpr int32_t kFontEntrySize = 132, kFontNameOffset = 4;
