#include "TOOLPROJ/typesheet/Palette/Panel.h"

#include "TOOLPROJ/typesheet/Attributes/Apply.h"
#include "TOOLPROJ/typesheet/Attributes/Conversions.h"
#include "TOOLPROJ/typesheet/NamedChange.h"
#include "TOOLPROJ/typesheet/Palette/Pages.h"
#include "TOOLPROJ/typesheet/Palette/StyleDialogs.h"
#include "TOOLPROJ/typesheet/Styles/StyleFiles.h"

namespace {
enum Item : int32_t {
    kApply = 3,
    kDelete = 101,
    kCreate = 102,
    kStyles = 104,
    kCharacterSide = 111,
    kParagraphSideButton = 112,
    kFiles = 853,
    kFilesLabel = 854,
};
constexpr double kLoadEntry = 1;

bool isDeletingStyle = false;

void UpdateDeleteButton(HWND panel) {
    EnableItem(panel, kDelete, !TypeStyles().empty() || !ParagraphStyles().empty());
}

void RemoveMarkedEntries(HWND panel) {
    const std::string chosen = GetPopUpText(panel, kStyles);
    std::vector<std::string> entries = EntriesOf(panel, kStyles);
    std::erase_if(entries, ContainsPlus);
    SetEntries(panel, kStyles, entries);
    SelectEntryByText(panel, kStyles, WithoutMark(chosen));
}

bool DepartsFromTypeStyle(TypeAttributes attributes) {
    MarkCharChanged(attributes, ~attributes.typeStyleInherited, true);
    return attributes.charChanged || !IsWhollyValid(attributes, CharacterConversions());
}

bool DepartsFromParagraphStyle(TypeAttributes attributes) {
    MarkParaChanged(attributes, ~attributes.paragraphStyleInherited);
    return attributes.HasParagraphChanges() || !IsWhollyValid(attributes, ParagraphConversions()) ||
           TabsDifferFromStyle(attributes) || !(attributes.paragraphStyleInherited & kParaTabs);
}

void ShowSide(HWND panel, bool isCharacterSide) {
    GetCurrentTypeAttributes().showCharacterStyle = isCharacterSide;
    host->SetDialogItemValue(panel, kCharacterSide, isCharacterSide);
    host->SetDialogItemValue(panel, kParagraphSideButton, !isCharacterSide);
}

void ChooseSide(HWND panel, bool isCharacterSide) {
    ShowSide(panel, isCharacterSide);
    ShowCurrentStyle(panel);
    ShowDescription();
}

void ChooseEntry(HWND panel) {
    TypeAttributes& attributes = GetCurrentTypeAttributes();
    attributes.styleEntryIndex = int32_t(host->GetDialogItemValue(panel, kStyles));
    if (const std::string entry = GetPopUpText(panel, kStyles); !ContainsPlus(entry)) {
        RemoveMarkedEntries(panel);
        const StylePair styles = StyleFromEntry(entry);
        if (bool(styles.type) != bool(styles.paragraph)) ShowSide(panel, bool(styles.type));
        ChooseStyles(attributes, styles.paragraph, styles.type, attributes.styleEntryIndex == 1);
        FillAllPages();
    }
    ShowDescription();
}

StyleOptions ProposedOptions(HWND panel, const TypeAttributes& attributes) {
    StyleOptions options;
    options.basedOnText = WithoutMark(GetPopUpText(panel, kStyles));
    options.name = NameInEntry(options.basedOnText);
    options.createTypeStyle =
        attributes.showCharacterStyle || ClassifyStyleEntry(options.basedOnText) == kTypeSide;
    options.createParagraphStyle = !options.createTypeStyle;
    options.includeColors = bool(attributes.fill);
    options.includeFill = bool(attributes.frameColor);
    options.includeFrame = bool(attributes.frameLineStyle);
    options.includeFontAttributes = attributes.styleValid & kTypeSide;
    options.includeTabs = attributes.tabsSet;
    return options;
}

// New styles are given to the selection at once. One of the name that is of the wrong kind gives way.
void CreateAndApply(TypeAttributes attributes, StyleOptions options, StylePair existing) {
    if (existing.type)
        DeleteStyle(existing.type);
    else if (existing.paragraph)
        DeleteStyle(existing.paragraph);
    if (options.typeBasedOn == existing.type) options.typeBasedOn = {};
    if (options.paragraphBasedOn == existing.paragraph) options.paragraphBasedOn = {};
    CreateStyles(attributes, options);
    if (const TypeStyleRef style = FindTypeStyleByName(options.name)) {
        attributes.typeStyle = style;
        attributes.styleChanged |= kTypeSide;
    }
    if (const ParagraphStyleRef style = FindParagraphStyleByName(options.name)) {
        attributes.paragraphStyle = style;
        attributes.styleChanged |= kParagraphSide;
    }
    StoreCurrentTypeAttributes(attributes);
    ApplyCurrentAttributes();
}

void CreateTypeStyle(HWND panel) {
    const TypeAttributes attributes = GetCurrentTypeAttributes();
    const std::vector<uint8_t> tabs = typeModule.storedTabs;
    StyleOptions options = ProposedOptions(panel, attributes);
    const bool isConfirmed = RunCreateStyleDialog(options);
    typeModule.storedTabs = tabs;
    if (!isConfirmed) return;

    const StylePair existing{FindTypeStyleByName(options.name), FindParagraphStyleByName(options.name)};
    const bool replaces =
        (!options.createTypeStyle || existing.type) && (!options.createParagraphStyle || existing.paragraph);
    MakeNamedChange(kTextUndoCreateStyle, [&] {
        if (replaces)
            ReplaceStyles(attributes, options, existing.type, existing.paragraph);
        else
            CreateAndApply(attributes, options, existing);
    });
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
    host->RefreshAfterEdit();
    FillStylePopUp(panel, kStyles, kBothSides, true);
    if (SelectEntryByName(panel, kStyles, options.name)) ChooseEntry(panel);
    ChooseSide(panel, GetCurrentTypeAttributes().showCharacterStyle && options.createTypeStyle);
}

void DeleteTypeStyle(HWND panel) {
    std::string entry = WithoutMark(GetPopUpText(panel, kStyles));
    if (!RunDeleteStyleDialog(entry)) return;
    {
        const ReplacedValue deleting(isDeletingStyle, true);
        const StylePair styles = StyleFromEntry(entry);
        if (styles.type) MakeNamedChange(kTextUndoDeleteStyle, [&] { DeleteStyle(styles.type); });
        if (styles.paragraph) MakeNamedChange(kTextUndoDeleteStyle, [&] { DeleteStyle(styles.paragraph); });
    }
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
}

void InitStylePanel(HWND panel) {
    DeclareSideButtons(panel, kCharacterSide, kParagraphSideButton);
    host->AddPopUpMenuItem(panel, kStyles, moduleInstance, 0, 0);
    host->AddPopUpMenuItem(panel, kFiles, moduleInstance, kTextLoadStyles, kTextSaveStyles);
    for (const Item button : {kCreate, kDelete, kApply}) host->AddButtonItem(panel, button);
    ShowSide(panel, GetCurrentTypeAttributes().showCharacterStyle);
}

void ShowStylePanelItems(HWND panel, bool areShown) {
    for (const Item item : {kCharacterSide, kParagraphSideButton, kFiles, kFilesLabel, kDelete, kCreate})
        ShowItem(panel, item, areShown);
}

// Leaves only the styles of the side that is shown.
void ShowStyleKind(HWND panel) {
    const bool isBlank = GetPopUpText(panel, kStyles).empty();
    FillStylePopUp(panel, kStyles, GetCurrentTypeAttributes().showCharacterStyle ? kTypeSide : kParagraphSide,
                   true);
    if (isBlank) host->SetDialogItemValue(panel, kStyles, 0);
}

void LoadOrSave(HWND panel) {
    const bool loads = host->GetDialogItemValue(panel, kFiles) == kLoadEntry;
    host->SetDialogItemValue(panel, kFiles, 0);
    (loads ? ReadStyleFile : WriteStyleFile)(panel);
}

bool TakeItem(HWND panel, int32_t item) {
    if (item == kCharacterSide || item == kParagraphSideButton)
        return ChooseSide(panel, item == kCharacterSide), true;
    if (!host->HasActiveDocument()) return false;
    switch (item) {
    case kApply:
        if (!ValidateShownPage()) return false;
        ApplyCurrentAttributes();
        return true;
    case kStyles:
        return ChooseEntry(panel), true;
    case kCreate:
        return CreateTypeStyle(panel), true;
    case kDelete:
        return DeleteTypeStyle(panel), true;
    case kFiles:
        return LoadOrSave(panel), true;
    }
    return false;
}
} // namespace

uint8_t StylePanelProc(HWND panel, int32_t item, uint32_t message, void* data) {
    if (message == kMsgDialogInit) return InitStylePanel(panel), 1;
    if (message == kMsgDialogItemHit) return TakeItem(panel, item);
    if (message != kMsgDialogGetItemTip) return 0;
    GiveItemTip(data, static_cast<DialogItemTip*>(data)->item == kStyles ? kTextCurrentStyleTip : 0);
    return 1;
}

void FollowPage(HWND panel, PalettePage page) {
    ShowStylePanelItems(panel, page == kStylesPage);
    ShowCurrentStyle(panel);
    if (page == kStylesPage) ShowStyleKind(panel);
}

void ShowCurrentStyle(HWND panel) {
    const TypeAttributes& attributes = GetCurrentTypeAttributes();
    const bool isCharacterSide = attributes.palettePage == kStylesPage
                                     ? attributes.showCharacterStyle
                                     : attributes.palettePage == kCharacterPage;
    host->SetDialogItemValue(panel, kStyles, 0);
    FillStylePopUp(panel, kStyles, kBothSides, true);
    UpdateDeleteButton(panel);
    if (isCharacterSide && IsLive(attributes.typeStyle)) {
        SelectEntryByName(panel, kStyles, NameOf(attributes.typeStyle));
        if (DepartsFromTypeStyle(attributes)) MarkModifiedStyle(panel);
    } else if (!isCharacterSide && IsLive(attributes.paragraphStyle)) {
        SelectEntryByName(panel, kStyles, NameOf(attributes.paragraphStyle));
        if (DepartsFromParagraphStyle(attributes)) MarkModifiedStyle(panel);
    } else if (!(attributes.styleValid & (isCharacterSide ? kTypeSide : kParagraphSide))) {
        host->SetDialogItemValue(panel, kStyles, 0);
    }
}

void MarkModifiedStyle(HWND panel) {
    const std::string entry = GetPopUpText(panel, kStyles);
    if (ContainsPlus(entry) || !ClassifyStyleEntry(entry)) return;
    const std::string marked = entry + "+++";
    host->AddDialogItemEntry(panel, kStyles, marked.c_str());
    SelectEntryByText(panel, kStyles, marked);
}

bool IsDeletingStyle() {
    return isDeletingStyle;
}
