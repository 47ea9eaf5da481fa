// From the text definition of a picture to the host's styles and paragraphs, and to the text's place.
#include "TOOLPROJ/IMPORT/Outcome.h"
#include "TOOLPROJ/IMPORT/Picture/Picture.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

namespace import {
namespace {
constexpr uint32_t kBulletMask =
    kCharFont | kApplyFace | kCharSize | kCharFill | kCharBaseline | kCharKerning | kCharScale;
constexpr uint32_t kRunMask = kBulletMask | kApplyFrameLine | kApplyFrameColor;

constexpr double kLargestSize = 4000; // points; the measures of a line must fit the host's numbers
constexpr int32_t kOnlyOutlined = 1, kInModeColour = 1;

OwnedAttribute NewColorFill(const CColorDef& colour) {
    const ColorSpec color = colour.ToColorSpec();
    return OwnedAttribute(host->NewFill(kFillColor, &color, sizeof color, nullptr));
}

uint8_t FaceOf(const CTextDef& definition) {
    const int32_t line = definition.decoration;
    return uint8_t(definition.font.style | (line == 1 || line == 3 || line == 4 ? kFaceUnderline : 0) |
                   (line == 5 ? kFaceStrikeout : 0));
}

void SetExpansion(TextStyle& style, double expansion) {
    constexpr uint16_t kUnscaled = 0x1000;
    constexpr double kSlight = 0.1;
    int16_t numerator = 1, denominator = 1;
    if (std::abs(expansion - 1) >= kSlight)
        host->ConvertFixedToRatio(DoubleToFixed(expansion), &numerator, &denominator);
    style.scaleH = uint16_t(std::max<int16_t>(numerator, 1));
    style.scaleHDenominator = uint16_t(std::max<int16_t>(denominator, 1));
    style.scaleV = style.scaleVDenominator = kUnscaled;
}

// Lowered and raised characters have half the size.
void SetSizeAndScript(TextStyle& style, double size, int32_t scriptPosition) {
    constexpr double kLowered = 0.15, kRaised = -0.35; // of the size, downwards
    size = size > 0 ? std::min(size, kLargestSize) : 0;
    const double shift = scriptPosition == 1 ? kLowered : scriptPosition == 2 ? kRaised : 0;
    style.baselineShift = DoubleToFixed(shift * size);
    style.SetSize(DoubleToFixed(shift != 0 ? size / 2 : size));
}

enum Horizontal { kLeft = 1, kCentre, kRight };
enum Vertical { kTop = 1, kCap, kHalf, kBase, kBottom };

// From the text's origin to its top left corner.
DoublePoint AlignmentOffset(const CTextDef& definition, double width, const TextLineRecord& line) {
    const int32_t path = definition.textPath;
    int32_t horizontal = definition.horizontalAlignment, vertical = definition.verticalAlignment;
    if (!horizontal)
        horizontal = path == kPathLeft ? kRight : path == kPathUp || path == kPathDown ? kCentre : kLeft;
    if (!vertical) vertical = path == kPathDown ? kTop : kBase;
    const double height = FixedToDouble(line.height);
    return {horizontal == kCentre  ? -width / 2
            : horizontal == kRight ? -width
                                   : 0,
            vertical == kHalf     ? -height / 2
            : vertical == kBase   ? -FixedToDouble(line.ascent)
            : vertical == kBottom ? -height
                                  : 0};
}
} // namespace

OwnedTextStyle CPicture::BuildTextStyle() {
    const CTextOrientation& orientation = textDef.orientation;
    const double upright = orientation.GetOrientationRatio() != 0 ? std::abs(orientation.skewC) : 1;
    textDef.font.SetTextParam(upright * textDef.characterHeight, textDef.textHeightMode);

    OwnedTextStyle built;
    if (textDef.textModeA == 0) built.fill = NewColorFill(text.colour);
    const bool hasOwnColour = textDef.textModeB == kInModeColour;
    const bool mayBeOutlined = textDef.textModeA == 0 || textDef.textModeA == kOnlyOutlined;
    if (mayBeOutlined && edge.visible && (edge.keepsOnText || hasOwnColour) && !importingPdf) {
        const PenRecord pen = PenOfWidth(edge.keepsOnText ? edge.width : 0);
        built.frameColor = NewColorFill(hasOwnColour ? textDef.textModeColour : text.colour);
        built.frameLineStyle = OwnedAttribute(host->NewPlainLineStyle(&pen));
    }
    TextStyle& style = built.style;
    style.font = textDef.font.fontNumber;
    style.face = FaceOf(textDef);
    style.fill = built.fill.Get();
    style.frameColor = built.frameColor.Get();
    style.frameLineStyle = built.frameLineStyle.Get();
    style.kerning =
        DoubleToFixed(std::clamp(text.spacing * textDef.characterHeight, -kLargestSize, kLargestSize));
    SetExpansion(style, text.expansion);
    SetSizeAndScript(style, textDef.font.size, textDef.scriptPosition);
    return built;
}

void CPicture::AddTextRun(std::string_view characters, const TextStyle& style) {
    obj::CTextObj::AddTextRun(openText.runPosition, characters, style, kRunMask, textDef.textRunOption);
    openText.runPosition += int32_t(characters.size());
}

// For the paragraph of the run that was added last.
void CPicture::BuildTextLayout() const {
    constexpr uint32_t kMask = kParaJustification | kParaLeftIndent | kParaRightIndent | kParaFirstIndent |
                               kParaSpaceBefore | kParaSpaceAfter | kParaWordSpacing << 1;
    constexpr uint32_t kAlignmentBits = 7;
    constexpr double kHangingIndent = 30;
    TextRecord* const record = hostGlobals->currentView->text;
    const int32_t alignment = openText.frames.empty() ? 0 : openText.frames.front().frameValue1;
    record->layoutState = (record->layoutState & ~kAlignmentBits) | (alignment == 1   ? 2
                                                                     : alignment == 2 ? 1
                                                                                      : 0);

    const CTextDef& given = textDef;
    const auto space = [&](double value) {
        return DoubleToFixed(given.spacingMode == 1 ? std::max(value, 0.0) * given.font.size : value);
    };
    ParagraphFormat format{};
    format.justification = given.justification == 1   ? kAlignRight
                           : given.justification == 2 ? kAlignCenter
                                                      : kAlignLeft;
    const bool hangs = given.indentValue1 != 0 && given.indentValue2 != 0;
    format.firstIndent = DoubleToFixed(given.indentValue1 - (hangs ? kHangingIndent : 0));
    format.leftIndent = DoubleToFixed(given.indentValue2);
    format.rightIndent = DoubleToFixed(given.indentValue3);
    format.spaceBefore = space(given.spacingValue1);
    format.spaceAfter = space(given.spacingValue2);
    host->ApplyParagraphFormat(record, kMask, &format);
}

bool CPicture::ApplyTextAttributes() {
    constexpr char kRoundBullet = '\xB7';
    const auto found = textDef.bulletTable.find(textDef.bulletIndex);
    if (textDef.bulletIndex < 0 || found == textDef.bulletTable.end() ||
        found->second.kind != BulletDefinition::kDrawn)
        return false;
    const BulletDefinition& bullet = found->second;
    const ReplacedValue height(textDef.characterHeight, bullet.font.size - 4.0 * textDef.bulletIndex);
    const ReplacedValue script(textDef.scriptPosition, 0);
    const ReplacedValue decoration(textDef.decoration, bullet.font.styleMode);
    const ReplacedValue outline(textDef.textModeB, 0);
    const ReplacedValue font(textDef.font, bullet.font);
    const ReplacedValue colour(text.colour, bullet.font.firstColor);
    const char run[] = {bullet.character == ' ' ? kRoundBullet : bullet.character, '\t'};
    obj::CTextObj::AddTextRun(openText.runPosition, {run, sizeof run}, BuildTextStyle().style, kBulletMask,
                              textDef.textRunOption);
    openText.runPosition += sizeof run;
    return true;
}

void CPicture::PlaceTextObject() {
    constexpr double kLeastBox = 0.1;
    if (!openText.object.FitsItsText()) return PlaceTextRuns();
    const TextRecord& record = openText.object.InsertHostObject();
    openText.object.RelayoutTextObject();
    const TextLineRecord firstLine = record.lineCount > 0 ? record.lines[0] : TextLineRecord{};
    openText.object.FinishHostObject(); // only now the object has the text's size
    const DoubleRect bounds = openText.object.GetHostObjectBounds();
    if (openText.boxWidth > kLeastBox && openText.boxHeight > kLeastBox) {
        openText.object.InsertHostObject().fitsWidth = 0; // or the frame would grow with the text again
        openText.object.SetHostObjectBounds(DoubleRectToFixed(
            {bounds.left, bounds.top, bounds.left + openText.boxWidth, bounds.top + openText.boxHeight}));
        openText.object.RelayoutTextObject();
        openText.object.FinishHostObject();
    }
    MoveTextIntoPlace(AlignmentOffset(textDef, std::abs(bounds.Width()), firstLine));
}

void CPicture::PlaceTextRuns() {
    for (const obj::CTextObj& frame : openText.frames) {
        if (!host->IsTextObject(frame.hostObject)) continue;
        frame.InsertHostObject();
        frame.RelayoutTextObject();
        frame.FinishHostObject();
    }
    MoveTextIntoPlace({});
}

void CPicture::MoveTextIntoPlace(DoublePoint offset) const {
    const CTextOrientation& orientation = textDef.orientation;
    openText.object.MoveHostObject(offset);
    openText.object.PlacePaintObject({.offset = DoublePointToFixed(openText.origin),
                                      .sinRotation = orientation.sine,
                                      .cosRotation = orientation.cosine,
                                      .shearX = orientation.GetOrientationRatio(),
                                      .forceRotation = orientation.orientationClass != 0});
}

} // namespace import
