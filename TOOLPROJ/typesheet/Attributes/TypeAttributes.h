// All character and paragraph attributes in the units that the user sees.
#pragma once

#include "Core/API/TextRecords.h"

#include <cstddef>
#include <initializer_list>
#include <iterator>

// An attribute's bits in one of the five valid words, and in the changed word that goes with it.
struct AttributeBits {
    int word;
    uint32_t bits;
};

namespace bit {
constexpr AttributeBits kFont{0, 0x1}, kFontLock{0, 0x2}, kSize{0, 0x4}, kSizeLock{0, 0x8}, kBold{0, 0x10},
    kItalic{0, 0x20}, kUnderline{0, 0x40}, kOutline{0, 0x80}, kShadow{0, 0x100}, kStrikeout{0, 0x200},
    kFaces{0, 0x3f0}, kStyleLock{0, 0x400}, kCase{0, 0x800}, kBaseline{0, 0x1000}, kKerning{0, 0x2000},
    kScaleH{0, 0x4000}, kScaleV{0, 0x8000}, kScale{0, 0xc000}, kFill{0, 0x10000}, kFrame{0, 0x20000};
constexpr AttributeBits kVertical{0, 0x40000}, kBaselineReset{0, 0x80000}; // only ever changed
constexpr AttributeBits kJustification{1, 0x1}, kMinLineWidth{1, 0x2}, kLastLine{1, 0x4}, kLeading{1, 0x8},
    kSpaceBefore{1, 0x40}, kSpaceAfter{1, 0x80};
constexpr AttributeBits kLeftIndent{2, 0x1}, kRightIndent{2, 0x2}, kFirstIndent{2, 0x4}, kWrapMargin{2, 0x8},
    kDropCapLines{2, 0x10}, kDropCapChars{2, 0x20}, kDropCaps{2, 0x30};
constexpr AttributeBits kHyphenate{3, 0x1}, kAfterStart{3, 0x2}, kBeforeEnd{3, 0x4}, kMinWord{3, 0x8},
    kMaxLines{3, 0x10}, kSkipCaps{3, 0x20};
constexpr AttributeBits kMinLetter{4, 0x1}, kDesiredLetter{4, 0x2}, kMaxLetter{4, 0x4}, kMinWordSpace{4, 0x8},
    kDesiredWordSpace{4, 0x10}, kMaxWordSpace{4, 0x20}, kWidows{4, 0x40}, kOrphans{4, 0x80},
    kKeepTogether{4, 0x100}, kKeepWithNext{4, 0x200};
} // namespace bit

// styleValid and styleChanged; also which kinds of style a name stands for.
constexpr int16_t kTypeSide = 1, kParagraphSide = 2, kBothSides = 3;

enum CaseKind : int32_t { kCaseNormal = 1, kCaseUpper, kCaseLower, kCaseTitle, kCaseSmallCaps };
enum Justification : int32_t { kJustifyLeft = 1, kJustifyCenter, kJustifyRight, kJustifyFull };
enum LeadingMode : int32_t { kLeadingPercent = 1, kLeadingPoints };
constexpr uint8_t kMixed = 2; // of verticalText, and of items with three states

// Stored among the preferences. Lengths are points; scales, spacings and line widths are percent.
struct TypeAttributes {
    char fontName[256] = {};
    uint8_t fontLocked = 0;
    double size = 12;
    uint8_t sizeLocked = 0;
    uint8_t bold = 0, italic = 0, underline = 0, outline = 0, shadow = 0, strikeout = 0;
    uint8_t styleLocked = 0;
    int32_t caseKind = kCaseNormal;
    double baselineShift = 0; // negative is up
    double kerning = 0;
    double horizontalScale = 100, verticalScale = 100;
    uint8_t verticalText = 0;
    int32_t justification = kJustifyLeft;
    double minLineWidth = 0, lastLineJustify = 75;
    int32_t leadingMode = kLeadingPercent;
    double leading = 100, fixedLeading = 0;
    double spaceBefore = 0, spaceAfter = 0;
    double leftIndent = 0, rightIndent = 0;
    double firstLineIndent = 0; // from the left indent
    double wrapMargin = 0;
    int16_t dropCapLines = 0, dropCapChars = 0;
    uint8_t hyphenate = 1;
    int16_t hyphenMinAfterStart = 3, hyphenMinBeforeEnd = 2, hyphenMinWord = 6, hyphenMaxLines = 3;
    uint8_t hyphenSkipCaps = 1;
    double minLetterSpacing = 100, desiredLetterSpacing = 100, maxLetterSpacing = 110;
    double minWordSpacing = 100, desiredWordSpacing = 100, maxWordSpacing = 150;
    double leadingExtra = 0; // the proportional leading that goes along with a fixed one
    uint8_t widowControl = 0;
    int16_t widowLines = 2;
    uint8_t orphanControl = 0;
    int16_t orphanLines = 2;
    uint8_t keepTogether = 0, keepWithNext = 0;

    // What the whole selection agrees on.
    uint32_t charValid = 0xf, paraValid1 = 0xf, paraValid2 = 0xf, paraValid3 = 0xf, paraValid4 = 0xf;
    int16_t styleValid = 0, styleChanged = 0;
    TypeStyleRef typeStyle;
    ParagraphStyleRef paragraphStyle;
    uint32_t typeStyleInherited = 0, paragraphStyleInherited = 0; // kChar... and kPara...
    AttributeRef fill, frameColor, frameLineStyle;                // not retained
    uint8_t tabsSet = 0, tabsValid = 0;
    double dropCapSize = 0, bodySize = 0;
    int16_t palettePage = 1;
    int32_t styleEntryIndex = 1;
    int16_t showCharacterStyle = 0;

    // What the user has changed since it was gathered.
    uint32_t charChanged = 0, paraChanged1 = 0, paraChanged2 = 0, paraChanged3 = 0, paraChanged4 = 0;
    int16_t reserved608[2] = {64, 64};
    AnyBlock linkText1, linkText2; // good until the next gathering
    int32_t reserved620 = 0;

    using Word = uint32_t TypeAttributes::*;
    static constexpr Word kValid[] = {&TypeAttributes::charValid, &TypeAttributes::paraValid1,
                                      &TypeAttributes::paraValid2, &TypeAttributes::paraValid3,
                                      &TypeAttributes::paraValid4};
    static constexpr Word kChanged[] = {&TypeAttributes::charChanged, &TypeAttributes::paraChanged1,
                                        &TypeAttributes::paraChanged2, &TypeAttributes::paraChanged3,
                                        &TypeAttributes::paraChanged4};

    bool IsValid(AttributeBits which) const { return (this->*kValid[which.word] & which.bits) == which.bits; }
    bool IsChanged(AttributeBits which) const { return this->*kChanged[which.word] & which.bits; }
    void SetValid(AttributeBits which) { this->*kValid[which.word] |= which.bits; }
    void SetChanged(AttributeBits which, bool isChanged = true) {
        uint32_t& word = this->*kChanged[which.word];
        word = isChanged ? word | which.bits : word & ~which.bits;
    }
    bool HasParagraphChanges() const { return paraChanged1 || paraChanged2 || paraChanged3 || paraChanged4; }
    bool HasFace() const { return bold || italic || underline || outline || shadow || strikeout; }

    void MarkValidAsChanged() {
        for (size_t i = 0; i < std::size(kValid); i++) this->*kChanged[i] |= this->*kValid[i];
    }

    void MakePlain() {
        bold = italic = underline = outline = shadow = strikeout = 0;
        caseKind = kCaseNormal;
        baselineShift = 0;
        for (const AttributeBits which : {bit::kFaces, bit::kCase, bit::kBaseline}) SetChanged(which);
    }

    // How far superscripts and subscripts are moved at first.
    double UsualBaselineShift() const { return size > 0 && size / 3 <= 200 ? size / 3 : 4; }

    void ClearChangesAndReferences() {
        for (const Word word : kChanged) this->*word = 0;
        styleChanged = 0;
        fill = frameColor = frameLineStyle = {};
        tabsSet = tabsValid = verticalText = 0;
        linkText1 = linkText2 = nullptr;
    }
};
static_assert(sizeof(TypeAttributes) == 624 && offsetof(TypeAttributes, caseKind) == 280 &&
              offsetof(TypeAttributes, dropCapLines) == 416 && offsetof(TypeAttributes, charValid) == 500 &&
              offsetof(TypeAttributes, dropCapSize) == 560 && offsetof(TypeAttributes, charChanged) == 588);

// The host's two records, with the masks that name what is meant of them.
struct StyleDefinition {
    ParagraphFormat format;
    TextStyle style;
    uint32_t paragraphMask, characterMask;
};
static_assert(sizeof(StyleDefinition) == 196);
