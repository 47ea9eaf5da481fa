// The data of an EPSF object. Documents store it, so its layout is fixed: the header, the font names, the
// PostScript, the colours, the font table and the preview. What is embedded later comes after those.
#pragma once

#include "Core/API/Colors.h"

constexpr OwnerCode kEmbeddedRecord = FourCC("EGIN"), kReferenceRecord = FourCC("EPrx"),
                    kOpiRecord = FourCC("EOPI");

// EpsfHeaderInfo.colorFlags
constexpr uint32_t kHasPlateFiles = 0x1, kHasPlateComment = 0x2, kUsesCyan = 0x4, kUsesMagenta = 0x8,
                   kUsesYellow = 0x10, kUsesBlack = 0x20, kUsesCustomColors = 0x40;

struct EpsfHeaderInfo {
    ShortRect boundingBox; // in PostScript's terms: the top is the lower edge
    uint32_t colorFlags;
    uint8_t title[32], creator[32], creationDate[32]; // length first
    uint32_t firstPlateOffset;                        // in the PostScript; 0 without plates
};

struct EpsfObjectRecord {
    OwnerCode type;
    int32_t complete;
    EpsfHeaderInfo info;
    uint32_t postScript; // the length to be sent; of a reference, where it begins in the file
    uint32_t fontCount, colorCount;
    uint32_t colorsOffset, fontTableOffset, previewOffset, postScriptOffset, extraOffset;
    char path[260];
};
static_assert(sizeof(EpsfObjectRecord) == 412 && offsetof(EpsfObjectRecord, postScript) == 120);

struct EpsfColorEntry {
    char name[32];
    ColorSpec color;
    OwnerCode fileType; // these three are a plate's
    uint32_t offset, length;
    uint8_t unused[12];
};
static_assert(sizeof(EpsfColorEntry) == 80);

struct FontTableEntry {
    uint32_t offset, length; // from the extra data on; with the terminator
};

// Followed by the pixels. The palette begins on their last byte, as stored documents have it.
struct EpsfPreviewRecord {
    int32_t kind = 2; // 1 has no palette of its own
    int32_t imageMode = -1;
    int32_t rows = 0, columns = 0, rowBytes = 0, channels = 0, colorFlag = 0, pixelBytes = 0, unused = 0;
};
static_assert(sizeof(EpsfPreviewRecord) == 36);
constexpr size_t kPaletteSize = 768;
