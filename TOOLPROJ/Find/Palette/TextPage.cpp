#include "Platform/Windows/User.h"
#include "TOOLPROJ/Find/Palette/Palette.h"
#include "TOOLPROJ/Find/TextIds.h"
#include "TOOLPROJ/kits/tools/TypedLetters.h"

#include <string>

namespace {
constexpr uint8_t kFaces[] = {kFaceBold,    kFaceItalic,    kFaceUnderline,
                              kFaceOutline, kFaceStrikeout, kFaceShadow};
constexpr int32_t kFaceCount = std::size(kFaces);
constexpr int32_t kFirstStylePicture = 211; // for each face one released and one pressed
constexpr double kLargestSize = 1000;
constexpr int32_t kTwoDecimals = 100;

int32_t AddFontName(const FontNameRecord* font, void* area) {
    PascalString name;
    host->LengthPrefixedToText(font->name, reinterpret_cast<char*>(name));
    if (hostGlobals->doubleByteSystem && *name == '@') return 0;
    for (const int32_t item : {kFindFont, kChangeFont})
        host->AddDialogItemEntry(*static_cast<HWND*>(area), item, reinterpret_cast<char*>(name));
    return 0;
}

void SetStyleButtonPictures(HWND area) {
    for (int32_t item = kFirstFindStyle; item <= kLastChangeStyle; ++item) {
        const int32_t picture = kFirstStylePicture + 2 * ((item - kFirstFindStyle) % kFaceCount);
        host->AddIconItem(area, item);
        SendDlgItemMessageA(area, item, kItemSetBitmap, moduleInstance.Number(), picture);
        SendDlgItemMessageA(area, item, kItemSetPressedBitmap, moduleInstance.Number(), picture + 1);
    }
}

void ShowAttributes(int32_t fontItem, int16_t font, int32_t sizeItem, double size, int32_t firstStyle,
                    uint32_t face) {
    PascalString name = {}, number = {};
    if (font) host->GetRequestedFontName(font, name);
    if (size != 0) host->FixedToPascalString(host->ConvertDoubleToFixed(size), number, kTwoDecimals);
    host->SetDialogItemText(Palette(), fontItem, std::string(name + 1, name + 1 + *name).c_str());
    host->SetDialogItemText(Palette(), sizeItem, std::string(number + 1, number + 1 + *number).c_str());
    for (int32_t i = 0; i < kFaceCount; ++i) SetValue(firstStyle + i, (face & kFaces[i]) != 0);
}

int16_t FontIn(int32_t item) {
    PascalString name;
    host->GetDialogItemText(Palette(), item, reinterpret_cast<char*>(name), sizeof name);
    host->ConvertToPascalString(reinterpret_cast<char*>(name));
    return host->GetFontNumber(name);
}

double SizeIn(int32_t item) {
    char text[21];
    host->GetDialogItemText(Palette(), item, text, sizeof text);
    return host->ParseNumber(text);
}

uint32_t FacesIn(int32_t firstStyle) {
    uint32_t faces = 0;
    for (int32_t i = 0; i < kFaceCount; ++i)
        if (ValueOf(firstStyle + i) != 0) faces |= kFaces[i];
    return faces;
}

void UpdateCommandButtons() {
    Enable(kFindButton, GetTextFindSettings().HasFindCriteria());
    EnableChangeButtons(GetTextFindSettings().HasChangeCriteria());
    UpdateClearButton();
}

void ClearTextAttributes(TextFindSettings& settings) {
    settings.findFont = settings.changeFont = 0;
    settings.findSize = settings.changeSize = 0;
    settings.findStyle = settings.changeStyle = 0;
    ShowTextAttributes();
}

// Answers whether the search begins anew.
bool ReadAttribute(int32_t item, TextFindSettings& settings) {
    const TextFindSettings before = settings;
    if (item == kClearButton) ClearTextAttributes(settings);
    if (item == kFindFont) settings.findFont = FontIn(item);
    if (item == kChangeFont) settings.changeFont = FontIn(item);
    if (item == kFindSize) settings.findSize = SizeIn(item);
    if (item == kChangeSize) settings.changeSize = SizeIn(item);
    if (item >= kFirstFindStyle) {
        settings.findStyle = FacesIn(kFirstFindStyle);
        settings.changeStyle = FacesIn(kFirstChangeStyle);
    }
    return (item == kFindFont && settings.findFont) ||
           (item == kFindSize && settings.findSize != before.findSize) ||
           settings.findStyle & ~before.findStyle;
}
} // namespace

void InitTextPage(HWND page) {
    for (const int16_t item : {kFindField, kChangeField}) AddField(page, item, kItemText);
    for (const int32_t item : {kWholeWordBox, kMatchCaseBox}) host->AddCheckBoxItem(page, item);
}

void InitTextOptions(HWND area) {
    for (const int32_t item : {kFindFont, kChangeFont})
        host->AddComboBoxItem(area, item, moduleInstance, 0, 0, 0, 0);
    host->ForEachFontName(AddFontName, &area);
    for (const int32_t item : {kFindSize, kChangeSize})
        host->AddComboBoxItem(area, item, moduleInstance, kTextFirstSize, kTextLastSize, 0, kLargestSize);
    SetStyleButtonPictures(area);
}

void ShowTextAttributes() {
    const TextFindSettings settings = GetTextFindSettings();
    ShowAttributes(kFindFont, settings.findFont, kFindSize, settings.findSize, kFirstFindStyle,
                   settings.findStyle);
    ShowAttributes(kChangeFont, settings.changeFont, kChangeSize, settings.changeSize, kFirstChangeStyle,
                   settings.changeStyle);
}

void RefreshTextPage() {
    const TextFindSettings settings = GetTextFindSettings();
    SetValue(kMatchCaseBox, settings.matchCase == 1);
    SetValue(kWholeWordBox, settings.wholeWord == 1);
    ShowLetters(Palette(), kFindField, settings.findText, settings.findSet);
    ShowLetters(Palette(), kChangeField, settings.changeText, settings.changeSet);
    ShowTextAttributes();
    Enable(kFindButton, settings.HasFindCriteria());
    EnableChangeButtons(*settings.changeText);
}

void TakeTextItem(int32_t item) {
    TextFindSettings& settings = GetTextFindSettings();
    if (item == kWholeWordBox || item == kMatchCaseBox) {
        (item == kWholeWordBox ? settings.wholeWord : settings.matchCase) = ValueOf(item) == 1;
        GetPaletteState().restartSearch = 1;
        return Enable(kFindButton, *settings.findText);
    }
    if (item == kFindField)
        host->GetDialogItemText(Palette(), item, settings.findText, sizeof settings.findText);
    if (item == kChangeField)
        host->GetDialogItemText(Palette(), item, settings.changeText, sizeof settings.changeText);
    if (item == kFindField) settings.findSet = CharacterSetIn(Palette(), item);
    if (item == kChangeField) settings.changeSet = CharacterSetIn(Palette(), item);
    if (item == kFindField || ReadAttribute(item, settings)) GetPaletteState().restartSearch = 1;
    UpdateCommandButtons();
}
