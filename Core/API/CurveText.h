// The data of a path-text object: a tool object of the pathtext module, whose text runs along a path.
//
// The record is one block: this header, `charArrayOffset` style elements, `numOfCharacters` characters, and
// spare room. Documents hold it byte for byte, and other modules read it in place (GetObjectData). Places of
// characters are relative to refOrigin.
#pragma once

#include "Core/API/TextRecords.h"

constexpr OwnerCode kToolCodePathtext = FourCC("ZvTe");
constexpr int16_t kPathLinkKey = 0; // of the link that ties a text, which comes first, to its path

// How characters look. Elements are shared and never changed in place.
struct CurveStyleElement {
    int16_t nextDeletedStyle; // kStyleInUse; anything else marks a deleted element of older data
    int16_t reserved2;
    Fixed charOffsetFromPath;
    TextStyle style;
    int16_t stCount; // of the characters that use it; only a hint
    int16_t reserved70;
};
static_assert(sizeof(CurveStyleElement) == 72 && offsetof(CurveStyleElement, stCount) == 68);
constexpr int16_t kStyleInUse = -1;

struct CurveCharacter {
    int16_t styleIndex;
    uint8_t txt;            // the first byte; a carriage return ends a line
    uint8_t trailByte;      // of a double-byte character
    uint8_t count;          // of bytes
    uint8_t inputAttribute; // the clause mark of an input method
    int16_t reserved6;
    Fixed angle;         // degrees; kNotPlaced for a character that isn't drawn
    ZVFixedPoint theLoc; // the start of its baseline, before it is turned
    ZVFixedPoint center; // on the path; it is turned about this
    FixedRect encBox;    // before it is turned
    Fixed realDescent;   // from theLoc to the bottom of the box
    Fixed descent;       // between the baseline and the path
    Fixed height;
    Fixed charLen; // its advance
};
static_assert(sizeof(CurveCharacter) == 60 && offsetof(CurveCharacter, encBox) == 28);
constexpr Fixed kNotPlaced = INT32_MIN;

// CurveSettings.verticalPlacement
constexpr int32_t kHangsFromPath = 0;
constexpr int32_t kBaselineOnPath = 1;
constexpr int32_t kPathThroughGlyph = 2;
constexpr int32_t kStandsOnPath = 3;
constexpr int32_t kDefaultPlacement = 4; // as kBaselineOnPath

// How a text sits on its path; a new one takes these from the module's defaults.
struct CurveSettings {
    int32_t reversed; // 1: it runs from the path's last point
    int32_t verticalPlacement;
    int32_t reserved[2];
    Fixed baselineOffset;  // of the first line from the path; negative to the path's left
    Fixed offsetAlongPath; // of the anchor, from where the text runs
    uint8_t newRecordFlag;
    uint8_t reserved25[3];
};
static_assert(sizeof(CurveSettings) == 28);

// CurveTextData.alignment
constexpr int32_t kStartsAtAnchor = 0;
constexpr int32_t kCenteredOnAnchor = 1;
constexpr int32_t kEndsAtAnchor = 2;
constexpr int32_t kSpreadOverPath = 3;

// CurveTextData.curveFlags
constexpr uint32_t kCurveVertical = 0x1;    // glyphs stay upright
constexpr uint32_t kCurveChainMember = 0x2; // of a flow chain
constexpr uint32_t kCurveOverflow = 0x4;    // the unseen end of a chain, which keeps what fits nowhere
constexpr uint32_t kCurveLineBoxes = 0x8;   // the object's own fill and pen make a band behind each line

struct CurveTextData {
    uint8_t pathVisible;
    uint8_t reserved1;
    int16_t versionNumber;
    CurveSettings settings;
    int32_t alignment;

    // The line that marks the anchor, before it is turned by the angle (radians) about the point.
    Fixed handleAngle;
    ZVFixedPoint handlePoint, handleFoot, handleHead;
    int16_t handleIndex;
    int16_t reserved66;

    Fixed textLength;       // the sum of the advances
    FixedRect objRect;      // round the placed characters, in the document
    ZVFixedPoint refOrigin; // the top left of the path's bounds
    int16_t numOfCharacters;
    int16_t numOfStyles;
    int32_t pathStackIndex; // where the path lay in the drawing order before it was hidden
    int16_t reserved104;
    int16_t charArrayOffset; // the number of style slots
    int16_t firstDeletedStyle;
    int16_t anchorPointIndex;
    uint8_t removePoint;
    uint8_t reserved113[3];
    ZVFixedPoint anchorSegment[2];
    int16_t ObjectMoved; // how far a move together with the path has come
    int16_t reserved134;
    FixedRect lastBounds; // when that move began
    uint32_t curveFlags;
    ObjectRef ownerObject; // another one than the holder: the record was copied
    uint32_t spellStamp;
    Fixed layoutPathLength;
    int32_t reserved168[2];

    CurveStyleElement* Styles() { return reinterpret_cast<CurveStyleElement*>(this + 1); }
    const CurveStyleElement* Styles() const { return reinterpret_cast<const CurveStyleElement*>(this + 1); }
    CurveCharacter* Characters() { return reinterpret_cast<CurveCharacter*>(Styles() + charArrayOffset); }
    const CurveCharacter* Characters() const {
        return reinterpret_cast<const CurveCharacter*>(Styles() + charArrayOffset);
    }
};
static_assert(sizeof(CurveTextData) == 176 && offsetof(CurveTextData, alignment) == 32 &&
              offsetof(CurveTextData, objRect) == 72 && offsetof(CurveTextData, numOfCharacters) == 96 &&
              offsetof(CurveTextData, charArrayOffset) == 106 &&
              offsetof(CurveTextData, ObjectMoved) == 132 && offsetof(CurveTextData, curveFlags) == 152);

// Files may be damaged: null when the tables that the record announces don't fit into its data.
inline const CurveTextData* WholeCurveText(const void* data, int64_t size) {
    const auto* const record = static_cast<const CurveTextData*>(data);
    if (!record || size < int64_t(sizeof *record) || record->charArrayOffset < 0 ||
        record->numOfCharacters < 0)
        return nullptr;
    const int64_t needed = int64_t(sizeof *record) +
                           record->charArrayOffset * int64_t(sizeof(CurveStyleElement)) +
                           record->numOfCharacters * int64_t(sizeof(CurveCharacter));
    return needed <= size ? record : nullptr;
}

// Null when there is no such style.
inline const TextStyle* FindStyleOf(const CurveTextData& record, const CurveCharacter& letter) {
    const bool isThere = letter.styleIndex >= 0 && letter.styleIndex < record.charArrayOffset;
    return isThere ? &record.Styles()[letter.styleIndex].style : nullptr;
}

// An index outside the text gives the first character.
inline CurveCharacter* GetCurveCharacter(CurveTextData* record, int32_t index) {
    return record->Characters() + (index >= 0 && index < record->numOfCharacters ? index : 0);
}
inline const CurveCharacter* GetCurveCharacter(const CurveTextData* record, int32_t index) {
    return GetCurveCharacter(const_cast<CurveTextData*>(record), index);
}
