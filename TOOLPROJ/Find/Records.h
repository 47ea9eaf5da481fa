// What the host keeps for the module: the palette's state in its preferences, and in each document what is
// searched for. The records are reached afresh at every use; those of a document are made and mended then.
#pragma once

#include "Core/API/ZVTOOL.h"

constexpr OwnerCode kToolCodeFind = FourCC("fndt");
constexpr int32_t kPaletteRecord = 1, kTextRecord = 2, kFormerCriteriaRecord = 3, kCriteriaRecord = 4;

enum PalettePage : int16_t { kTextPage, kObjectsPage };

struct FindPaletteState {
    int16_t version = 2;
    HWND paletteWindow;
    PalettePage page = kTextPage;
    uint8_t unused10[4] = {};
    uint8_t paletteOpen = 0, expandOnReopen = 0, expanded = 0;
    uint8_t unused17[7] = {};
    uint8_t searchAllVisibleLayers = 0, addToSelection = 0, useSelectedAttributes = 0;
    uint8_t restartSearch = 1;
    uint8_t ignoreNextSelectionChange = 0; // while the module changes the selection itself
};
static_assert(sizeof(FindPaletteState) == 32 && offsetof(FindPaletteState, searchAllVisibleLayers) == 24);

// An attribute of 0 is any, or stays as it is.
struct TextFindSettings {
    uint8_t matchCase, wholeWord;
    char findText[256], changeText[256];
    int16_t findFont, changeFont;
    uint8_t findSet, changeSet; // the character sets of the texts, as in LOGFONT
    double findSize, changeSize;
    uint32_t findStyle, changeStyle; // kFace...

    bool HasFindAttributes() const { return findFont || findSize != 0 || findStyle; }
    bool HasChangeAttributes() const { return changeFont || changeSize != 0 || changeStyle; }
    bool HasFindCriteria() const { return HasFindAttributes() || *findText; }
    bool HasChangeCriteria() const { return HasChangeAttributes() || *changeText; }
};
static_assert(sizeof(TextFindSettings) == 544 && offsetof(TextFindSettings, findSize) == 520);

enum Criterion : uint32_t {
    kByPen = 0x1,
    kByFill = 0x2,
    kByStroke = 0x4,
    kByType = 0x8,
    kByName = 0x10,
    kByLiveLayers = 0x20,
    kByLiveEffects = 0x40,
    kByLens = 0x80,
    kByNumber = 0x100,
    kAllCriteria = 0x1ff,
};

// An object is found when all that `criteria` names holds.
struct ObjectCriteria {
    uint8_t kind = kObjKindBezier;
    uint8_t unused1[3] = {};
    AttributeRef penInk, fillInk, stroke;
    uint32_t criteria = 0;
    char name[40] = {};
    int32_t objectNumber = 0, liveLayer = 0, liveEffect = 0, lens = 0;

    bool IsEmpty() const { return !(criteria & kAllCriteria); }
    void Set(uint32_t bits, bool isOn) { criteria = isOn ? criteria | bits : criteria & ~bits; }
};
static_assert(sizeof(ObjectCriteria) == 76);

constexpr int32_t kMostCriteria = 25;
struct ObjectCriteriaList {
    uint32_t version;
    int32_t typeCell, current, count;
    ObjectCriteria entries[kMostCriteria + 1]; // from 1; the record ends with the last that is used
};

// A stored state is that of a closed palette afterwards. False when none can be made.
bool EnsurePaletteState(bool clearWindow);
FindPaletteState& GetPaletteState();

// Without a document these are defaults that nothing keeps.
TextFindSettings& GetTextFindSettings();
ObjectCriteriaList& GetCriteriaList();
inline ObjectCriteria& GetCurrentCriteria() {
    ObjectCriteriaList& list = GetCriteriaList();
    return list.entries[list.current];
}

// The new set becomes the current one. False when the list is full, or would become empty.
bool AppendCriteria(ObjectCriteria set);
bool RemoveCurrentCriteria();

void SwapFindDocumentData(DocumentDataParams& params);
