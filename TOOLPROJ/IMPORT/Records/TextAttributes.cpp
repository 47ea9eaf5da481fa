// Records of the text definition.
#include "TOOLPROJ/IMPORT/Records/Values.h"

namespace import {
namespace {
template <auto kReading, auto kField>
constexpr RecordHandler kDefines = Store<kReading, &CPicture::textDef, kField>;

void HandleCharacterOrientation(CImport& importer, const Record& record) {
    CPicture& picture = importer.Picture();
    picture.textDef.orientation.SetTextOrientation(record.Point(16), record.Point(32), picture.mapping);
}

void HandleTextAlignment(CImport& importer, const Record& record) {
    CTextDef& text = importer.Picture().textDef;
    text.continuousVerticalAlignment = record.Double(32);
    text.continuousHorizontalAlignment = record.Double(24);
    text.verticalAlignment = record.Int16(18);
    text.horizontalAlignment = record.Int16(16);
}

void HandleFontName(CImport& importer, const Record& record) {
    importer.Picture().textDef.font.SetImportFontName(record.Characters(20, record.Int32()));
}

// The bullet of a level. Deeper levels have smaller ones.
void HandleFontDefinition(CImport& importer, const Record& record) {
    constexpr int32_t kLongestName = 68, kHeightOfCapitals = 2;
    const int32_t level = record.Int32();
    std::map<int32_t, BulletDefinition>& table = importer.Picture().textDef.bulletTable;
    BulletDefinition bullet = table[level];
    bullet.kind = record.Int16(20);
    bullet.size = importer.ScaleImportLength(record.Double(24));
    bullet.styleValueB = record.Int16(32);
    bullet.styleValueA = record.Int16(34);
    if (bullet.kind == BulletDefinition::kDrawn) {
        CFontInfo& font = bullet.font;
        font.SetImportFontName(record.Characters(44, std::min(record.Int32(40), kLongestName)));
        font.SetTextParam(importer.ScaleImportLength(record.Double(112)), kHeightOfCapitals);
        if (level >= 0) font.size -= 4.0 * level + 4;
        font.firstColor.SetColorFromRecord(record.Colour(120));
        font.styleMode = record.Int16(144);
        font.secondColor.SetColorFromRecord(record.Colour(148));
        bullet.character = record.Get<char>(176);
    }
    table[level] = bullet;
}

void HandleParagraphSpacing(CImport& importer, const Record& record) {
    CTextDef& text = importer.Picture().textDef;
    text.spacingValue2 = record.Double(32);
    text.spacingValue1 = record.Double(24);
    text.spacingMode = record.Int16();
}

void HandleParagraphIndents(CImport& importer, const Record& record) {
    CTextDef& text = importer.Picture().textDef;
    text.indentValue3 = importer.ScaleImportLength(record.Double(32));
    text.indentValue2 = importer.ScaleImportLength(record.Double(24));
    text.indentValue1 = importer.ScaleImportLength(record.Double(16));
}

void HandleRunValue(CImport& importer, const Record& record) {
    importer.Picture().textDef.textRunOption = Truncate(record.Double() * 100);
}

void HandleTextDecoration(CImport& importer, const Record& record) {
    CTextDef& text = importer.Picture().textDef;
    text.decorationColour.SetColorFromRecord(record.Colour(20));
    text.decoration = record.Int16();
}

void HandleTextModes(CImport& importer, const Record& record) {
    CTextDef& text = importer.Picture().textDef;
    text.textModeColour.SetColorFromRecord(record.Colour(20));
    text.textModeB = record.Int16(18);
    text.textModeA = record.Int16(16);
}

constexpr RecordEntry kEntries[] = {
    {kCharacterHeight, kDefines<ScaledLength, &CTextDef::characterHeight>},
    {kCharacterOrientation, HandleCharacterOrientation},
    {kTextPath, kDefines<Short, &CTextDef::textPath>},
    {kTextAlignment, HandleTextAlignment},
    {kFontName, HandleFontName},
    {kFontDefinition, HandleFontDefinition},
    {kFontSelection, kDefines<Long, &CTextDef::bulletIndex>},
    {kParagraphSpacing, HandleParagraphSpacing},
    {kParagraphIndents, HandleParagraphIndents},
    {kJustification, kDefines<Short, &CTextDef::justification>},
    {kParagraphValue, kDefines<Short, &CTextDef::paragraphValue>},
    {kRunValue, HandleRunValue},
    {kTextDecoration, HandleTextDecoration},
    {kScriptPosition, kDefines<Short, &CTextDef::scriptPosition>},
    {kTextModes, HandleTextModes},
};
} // namespace

const RecordEntries kTextAttributeRecords = kEntries;

} // namespace import
