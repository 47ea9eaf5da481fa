// What the records have said of the text that follows.
#pragma once

#include "TOOLPROJ/IMPORT/Objects/TextObj.h"
#include "TOOLPROJ/IMPORT/Picture/ColorDef.h"

#include <string>

namespace import {

struct CFontInfo {
    int16_t fontNumber = 1;
    int16_t style = 0;
    std::string faceName;
    double size = 10;
    bool missingFont = false;

    // Of a bullet.
    CColorDef firstColor;
    int32_t styleMode = -1;
    CColorDef secondColor;

    // An empty name is the document's font.
    void SetImportFontName(std::string_view name);

    // The size from a height, by a kTextHeightMode.
    void SetTextParam(double height, int32_t mode);
};

struct BulletDefinition {
    static constexpr int32_t kDrawn = 1;

    int32_t kind = 0;
    double size = 0;
    int32_t styleValueA = 0, styleValueB = 0;
    CFontInfo font;
    char character = '-';
};

struct CTextOrientation {
    double sine = 0, cosine = 1;  // of the base line, counter-clockwise
    double skewC = 0, skewD = 1;  // sine and cosine of the angle from the up vector to the base line
    uint8_t orientationClass = 0; // 1 upright, 2 upside down, else 0

    // Vectors without length change nothing.
    void SetTextOrientation(DoublePoint up, DoublePoint base, const CoordMapping& mapping);

    // How far the characters lean; 0 for a slight lean.
    double GetOrientationRatio() const;
};

enum TextPath : int32_t { kPathRight, kPathLeft, kPathUp, kPathDown };

struct CTextDef {
    double characterHeight = 0;
    int32_t textHeightMode = 0;
    CTextOrientation orientation;
    int32_t textPath = kPathRight;
    int32_t horizontalAlignment = 0, verticalAlignment = 0; // 0: as the path has it
    double continuousHorizontalAlignment = 0, continuousVerticalAlignment = 0;
    int32_t textPathMode = 0; // 1 and 2: along a compound text path

    CFontInfo font;
    int32_t scriptPosition = -1; // 1 lowers the text, 2 raises it
    int32_t decoration = -1;     // 1, 3 and 4 underline it, 5 strikes it out
    CColorDef decorationColour;
    int32_t textModeA = 0; // 0 filled and outlined, 1 only outlined, else neither
    int32_t textModeB = 0; // outlined 0 in the text's colour, 1 in this one:
    CColorDef textModeColour;

    int32_t spacingMode = 0;                     // 1: the two values are multiples of the font's size
    double spacingValue1 = 0, spacingValue2 = 0; // before and after a paragraph
    double indentValue1 = 0, indentValue2 = 0, indentValue3 = 0; // first line, left, right
    int32_t justification = 0;                                   // 1 right, 2 centred
    int32_t paragraphValue = 0;
    int32_t textRunOption = 0; // widens blanks

    int32_t bulletIndex = -1;
    std::map<int32_t, BulletDefinition> bulletTable; // by level

    bool IsAlongPath() const { return textPathMode == 1 || textPathMode == 2; }
};

} // namespace import
