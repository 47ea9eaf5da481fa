// The selection's attributes in the ruler bar's controls.
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Bar/Bar.h"
#include "TOOLPROJ/typesheet/Bar/Items.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Palette/StyleLists.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <cmath>

namespace {
// What the user is typing stays while it means the same.
void ShowText(HWND bar, BarItem item, const std::string& text) {
    if (ItemText(bar, item) != text) host->SetDialogItemText(bar, item, text.c_str());
}

void ShowNumber(HWND bar, BarItem item, double number) {
    constexpr double kUnseen = 0.0001;
    const std::string text = ItemText(bar, item);
    const bool isNumber = !text.empty() && text != LoadResString(kTextAutoLeading).GetResString();
    if (!isNumber || std::abs(host->GetDialogItemValue(bar, item) - number) > kUnseen)
        host->SetDialogItemValue(bar, item, number);
}

void ShowLeading(HWND bar, TypeAttributes attributes) {
    if (!attributes.IsValid(bit::kLeading))
        ShowText(bar, kLeadingField, "");
    else if (HasAutoLeading(attributes))
        ShowText(bar, kLeadingField, LoadResString(kTextAutoLeading).GetResString());
    else
        ShowNumber(bar, kLeadingField,
                   attributes.leadingMode == kLeadingPercent ? LeadingFromLine(attributes)
                                                             : attributes.leading);
}

void ShowStyleButtons(const RulerToolBar& buttons, const TypeAttributes& attributes) {
    for (const auto& [command, bits, field] : kFaceButtons) {
        buttons.CheckButton(command, attributes.IsValid(bits) && attributes.*field);
        buttons.SetButtonIndeterminate(command, !attributes.IsValid(bits));
    }
    const bool isAllCaps = attributes.caseKind == kCaseUpper,
               isSmallCaps = attributes.caseKind == kCaseSmallCaps;
    const double shift = attributes.IsValid(bit::kBaseline) ? attributes.baselineShift : 0;
    buttons.CheckButton(kAllCapsButton, isAllCaps);
    buttons.CheckButton(kSmallCapsButton, isSmallCaps);
    buttons.CheckButton(kSuperscriptButton, shift < 0);
    buttons.CheckButton(kSubscriptButton, shift > 0);
    const bool isUniform = attributes.IsValid(bit::kFaces) && attributes.IsValid(bit::kCase) &&
                           attributes.IsValid(bit::kBaseline);
    buttons.CheckButton(kPlainButton,
                        isUniform && !attributes.HasFace() && !isAllCaps && !isSmallCaps && shift == 0);
}

void ShowTypeRow(HWND bar, const TypeAttributes& attributes) {
    ShowText(bar, kFontField, attributes.IsValid(bit::kFont) ? attributes.fontName : "");
    ShowText(bar, kSizeField, attributes.IsValid(bit::kSize) ? SizeText(attributes.size) : "");
    ShowStyleButtons(ToolBarsOf(bar).styleBar, attributes);
    ShowLeading(bar, attributes);
    host->SetDialogItemMinimum(bar, kKerningField, -attributes.size / 2);
    attributes.IsValid(bit::kKerning) ? ShowNumber(bar, kKerningField, attributes.kerning)
                                      : ShowText(bar, kKerningField, "");
}

template <class Ref> void FillStyleCombo(HWND bar, BarItem item, int16_t side, Ref chosen) {
    std::vector<std::string> entries{LoadResString(kTextNoStyle).GetResString()};
    for (const Ref style : StylesLike(chosen)) entries.push_back(EntryOf(side, NameOf(style)));
    SetEntries(bar, item, entries);
    SelectEntryByText(bar, item, chosen ? EntryOf(side, NameOf(chosen)) : entries[0]);
}
} // namespace

void FillFontCombo(HWND bar) {
    SendDlgItemMessageA(bar, kFontField, CB_RESETCONTENT, 0, 0);
    AddFontNames(bar, kFontField);
    ShowText(bar, kFontField, GetCurrentTypeAttributes().fontName);
}

void UpdateRulerBar(HWND bar) {
    const TypeAttributes attributes = GatherCurrentAttributes();
    const RulerToolBarSet& set = ToolBarsOf(bar);
    for (int32_t button = kFirstAlignment; button <= kLastAlignment; button++)
        set.alignmentBar.CheckButton(button,
                                     attributes.IsValid(bit::kJustification) &&
                                         attributes.justification == button - kFirstAlignment + kJustifyLeft);
    if (set.showsStyles) {
        FillStyleCombo(bar, kParagraphStyleList, kParagraphSide, attributes.paragraphStyle);
        FillStyleCombo(bar, kTypeStyleList, kTypeSide, attributes.typeStyle);
    } else {
        ShowTypeRow(bar, attributes);
    }
    UpdateColourButtons(bar, attributes);
    UpdateTabsToolbar(bar);
}
