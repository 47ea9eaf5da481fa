#include "TOOLPROJ/typesheet/Palette/Panel.h"

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/typesheet/Attributes/Apply.h"
#include "TOOLPROJ/typesheet/Attributes/Conversions.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Palette/Pages.h"
#include "TOOLPROJ/typesheet/Palette/StyleCommands.h"
#include "TOOLPROJ/typesheet/Palette/StyleDialogs.h"
#include "TOOLPROJ/typesheet/Styles/StyleFiles.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <algorithm>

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

// Whether the selection has something that it doesn't take from its style, or doesn't agree on it.
template <class Record>
bool HasOwn(const TypeAttributes& attributes, std::span<const Conversion<Record>> conversions,
            uint32_t inherited) {
    return std::ranges::any_of(conversions, [&](const Conversion<Record>& conversion) {
        return ~inherited & conversion.mask || !attributes.IsValid(conversion.bits);
    });
}

// What was typed and isn't applied yet counts as well.
bool DepartsFromTypeStyle(const TypeAttributes& attributes) {
    return attributes.charChanged ||
           HasOwn(attributes, CharacterConversions(), attributes.typeStyleInherited);
}

bool DepartsFromParagraphStyle(const TypeAttributes& attributes) {
    const uint32_t inherited = attributes.paragraphStyleInherited;
    return attributes.HasParagraphChanges() || HasOwn(attributes, ParagraphConversions(), inherited) ||
           TabsDifferFromStyle(attributes) || !(inherited & kParaTabs);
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

void Create(HWND panel) {
    const std::optional<StyleOptions> made = CreateTypeStyle(GetPopUpText(panel, kStyles));
    if (!made) return;
    FillStylePopUp(panel, kStyles, kBothSides, true);
    if (SelectEntryByName(panel, kStyles, made->name)) ChooseEntry(panel);
    ChooseSide(panel, GetCurrentTypeAttributes().showCharacterStyle && made->createTypeStyle);
}

void Delete(HWND panel) {
    {
        const ReplacedValue deleting(isDeletingStyle, true);
        if (!DeleteTypeStyle(GetPopUpText(panel, kStyles))) return;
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
        return Create(panel), true;
    case kDelete:
        return Delete(panel), true;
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
