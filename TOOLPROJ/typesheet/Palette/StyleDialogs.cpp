#include "TOOLPROJ/typesheet/Palette/StyleDialogs.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/kits/tools/NameField.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Palette/Pages.h"
#include "TOOLPROJ/typesheet/Texts.h"

namespace {
constexpr int16_t kCreateDialog = 2007, kDeleteDialog = 2008, kReplaceDialog = 2009,
                  kInvalidNameDialog = 2010;

enum Item : int32_t {
    kParagraph = 800,
    kCharacter = 801,
    kBasedOn = 802,
    kTabs = 803,
    kInk = 804,
    kFill = 805,
    kStroke = 806,
    kFontAttributes = 807,
    kName = 808,
    kSave = 809,
    kCancelCreating = 810,
    kDeleted = 850,
    kCancelDeleting = 851,
    kConfirmDeleting = 852,
    kIncludeFrame = 2080,
    kCancelReplacing = 2090,
    kConfirmReplacing = 2091,
    kDismiss = 2092,
};

constexpr struct Inclusion {
    int32_t item;
    bool StyleOptions::*option;
} kInclusions[] = {{kTabs, &StyleOptions::includeTabs},
                   {kInk, &StyleOptions::includeColors},
                   {kFill, &StyleOptions::includeFill},
                   {kStroke, &StyleOptions::includeFrame},
                   {kFontAttributes, &StyleOptions::includeFontAttributes}};

uint8_t QuestionProc(HWND, int32_t item, uint32_t message, void*) {
    if (message != kMsgDialogItemHit || item < kCancelReplacing) return 0;
    host->EndCurrentDialog(item != kCancelReplacing);
    return 1;
}

bool AskReplaceStyle() {
    return RunDialog(kReplaceDialog, QuestionProc, nullptr, kTextReplaceStyle) > 0;
}

void ShowInvalidStyleName() {
    RunDialog(kInvalidNameDialog, QuestionProc, nullptr, kTextInvalidName);
}

void Offer(HWND dialog, Item item, bool isOffered) {
    EnableItem(dialog, item, isOffered);
    ShowItem(dialog, item, isOffered);
}

void ShowKind(HWND dialog, const StyleOptions& options) {
    host->SetDialogItemValue(dialog, options.createParagraphStyle ? kParagraph : kCharacter, 1);
    FillStylePopUp(dialog, kBasedOn, options.createParagraphStyle ? kParagraphSide : kTypeSide, true);
    Offer(dialog, kFontAttributes, options.createParagraphStyle);
    ShowItem(dialog, kTabs, options.createParagraphStyle);
}

void ShowInclusions(HWND dialog, const StyleOptions& options) {
    for (const auto& [item, option] : kInclusions) host->SetDialogItemValue(dialog, item, options.*option);
}

void DeclareCreateStyleItems(HWND dialog, const StyleOptions& options) {
    DeclareSideButtons(dialog, kCharacter, kParagraph);
    host->AddPopUpMenuItem(dialog, kBasedOn, moduleInstance, 0, 0);
    host->AddFrameItem(dialog, kIncludeFrame);
    for (const Inclusion& inclusion : kInclusions) host->AddCheckBoxItem(dialog, inclusion.item);
    ShowInclusions(dialog, options);
    AddNameField(dialog, kName, kLongestStyleName);
    host->SetDialogItemText(dialog, kName, options.name.c_str());
    for (const Item button : {kCancelCreating, kSave}) host->AddButtonItem(dialog, button);
}

void InitCreateStyleDialog(HWND dialog, const StyleOptions& options) {
    DeclareCreateStyleItems(dialog, options);
    ShowKind(dialog, options);
    SelectEntryByText(dialog, kBasedOn, options.basedOnText);

    TypeAttributes selection;
    GatherTypeAttributes(selection, false);
    Offer(dialog, kStroke, bool(selection.frameLineStyle));
    Offer(dialog, kInk, bool(selection.fill));
    Offer(dialog, kFill, bool(selection.fill));
}

void Save(HWND dialog, StyleOptions& options) {
    const StylePair bases = StyleFromEntry(GetPopUpText(dialog, kBasedOn));
    options.typeBasedOn = bases.type;
    options.paragraphBasedOn = bases.paragraph;
    options.name = CutName(ItemText(dialog, kName), kLongestStyleName);
    const bool exists = FindTypeStyleByName(options.name) || FindParagraphStyleByName(options.name);
    if (exists ? AskReplaceStyle() : IsValidStyleName(options.name)) {
        options.createTypeStyle |= options.includeFontAttributes;
        return host->EndDialog(dialog, 1);
    }
    if (!exists) ShowInvalidStyleName();
    host->SelectDialogItemText(dialog, kName, 0, -1);
}

// Without Ink no colour is kept, and with it at least one: it brings the fill, and goes with the last of
// them.
void KeepInkInStep(HWND dialog, int32_t hit, StyleOptions& options) {
    if (hit == kInk) {
        options.includeFill = options.includeColors;
        options.includeFrame &= options.includeColors;
    }
    options.includeColors = options.includeFill || options.includeFrame;
    ShowInclusions(dialog, options);
}

bool TakeCreateItem(HWND dialog, int32_t item, StyleOptions& options) {
    const Inclusion* const inclusion = std::ranges::find(kInclusions, item, &Inclusion::item);
    if (inclusion != std::end(kInclusions)) {
        options.*inclusion->option = host->GetDialogItemValue(dialog, item) != 0;
        if (item == kInk || item == kFill || item == kStroke) KeepInkInStep(dialog, item, options);
    } else if (item == kParagraph || item == kCharacter) {
        options.createParagraphStyle = item == kParagraph;
        options.createTypeStyle = item == kCharacter;
        ShowKind(dialog, options);
    } else if (item == kSave || item == kOKItem) {
        Save(dialog, options);
    } else if (item == kCancelCreating) {
        host->EndDialog(dialog, 0);
    }
    return item != kCancelItem;
}

uint8_t CreateStyleDialogProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    StyleOptions& options = *static_cast<StyleOptions*>(host->GetDialogUserData(dialog));
    switch (message) {
    case kMsgDialogInit:
        InitCreateStyleDialog(dialog, options);
        return 1;
    case kMsgDialogActivate:
        host->SelectDialogItemText(dialog, kName, 0, -1);
        return 1;
    case kMsgDialogItemHit:
        return TakeCreateItem(dialog, item, options);
    case kMsgDialogGetItemTip:
        item = static_cast<DialogItemTip*>(data)->item;
        GiveItemTip(data, item == kParagraph   ? kTextParagraphStyleTip
                          : item == kCharacter ? kTextCharacterStyleTip
                          : item == kBasedOn   ? kTextCurrentStyleTip
                                               : 0);
        return 1;
    }
    return 0;
}

uint8_t DeleteStyleDialogProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    std::string& entry = *static_cast<std::string*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        host->AddPopUpMenuItem(dialog, kDeleted, moduleInstance, 0, 0);
        for (const Item button : {kCancelDeleting, kConfirmDeleting}) host->AddButtonItem(dialog, button);
        FillStylePopUp(dialog, kDeleted, kBothSides, false);
        SelectEntryByText(dialog, kDeleted, entry);
    } else if (message == kMsgDialogGetItemTip) {
        GiveItemTip(data, static_cast<DialogItemTip*>(data)->item == kDeleted ? kTextCurrentStyleTip : 0);
    } else if (message == kMsgDialogItemHit && item != kDeleted) {
        entry = GetPopUpText(dialog, kDeleted);
        host->EndDialog(dialog, item == kConfirmDeleting || item == kOKItem);
    } else {
        return 0;
    }
    return 1;
}
} // namespace

void DeclareSideButtons(HWND dialog, int32_t characterItem, int32_t paragraphItem) {
    constexpr int32_t kCharacterPicture = 1200, kParagraphPicture = 1202;
    host->AddRadioButtonItem(dialog, characterItem);
    host->AddRadioButtonItem(dialog, paragraphItem);
    host->GroupRadioButtons(dialog, characterItem, paragraphItem);
    SetItemPictures(dialog, characterItem, kCharacterPicture, 0);
    SetItemPictures(dialog, paragraphItem, kParagraphPicture, 0);
}

bool RunCreateStyleDialog(StyleOptions& options) {
    return RunDialog(kCreateDialog, CreateStyleDialogProc, &options, kTextCreateStyle) > 0;
}

bool RunDeleteStyleDialog(std::string& entry) {
    return RunDialog(kDeleteDialog, DeleteStyleDialogProc, &entry, kTextDeleteStyle) > 0;
}
