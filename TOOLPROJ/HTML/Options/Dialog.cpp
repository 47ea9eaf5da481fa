// The dialog "HTML Options".
#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/HTML/Options/Options.h"
#include "TOOLPROJ/HTML/Options/Texts.h"

#include <cstdio>

namespace {
constexpr int32_t kOkItem = kButtonOk, kCancelButtonItem = kButtonCancel, kDefaultItem = 24585,
                  kSaveAsDefaultItem = 24833;

// Bits of an item's number.
constexpr int32_t kHasText = 0x4000, kHasCommonText = 0x6000, kIsGroupBox = 0x1000;

constexpr struct {
    int32_t item;
    int32_t entries[5];
} kMenuTable[] = {
    {kTextRenderingItem, {0x24009, 0x2400B, 0x2400A}},
    {kImageFormatItem, {0x2400E, 0x2400F, 0x24010}},
    {kImageQualityItem, {0x24012, 0x24013, 0x24014, 0x24015}},
    {kAntialiasingItem, {0x24017, 0x24018, 0x24019, 0x2401A, 0x2401B}},
    {kExportModeItem, {0x2401E, 0x2401D}},
};

std::string ItemText(int32_t item) {
    const std::string text =
        MessageText((item & kHasCommonText) == kHasCommonText ? item : item + kTextGroup);
    return item & kIsGroupBox ? ' ' + text + ' ' : text;
}

struct CHtmlOptionsDialog {
    bool calledByModule, hasNoFolderPart;
    HtmlOptionsRecord record{};
    HWND dialog{};

    int32_t Value(int32_t item) const { return int32_t(host->GetDialogItemValue(dialog, item)); }
    void Enable(int32_t item, bool on) const {
        (on ? host->EnableDialogItem : host->DisableDialogItem)(dialog, item);
    }

    void DeclareItems() const {
        for (const DialogBinding& binding : kBindingTable)
            binding.least == 0 ? host->AddCheckBoxItem(dialog, binding.item)
                               : host->AddPopUpMenuItem(dialog, binding.item, moduleInstance, 0, 0);
        host->AddCheckBoxItem(dialog, kSaveAsDefaultItem);
        for (const int32_t item : {kDefaultItem, kCancelButtonItem, kOkItem})
            host->AddButtonItem(dialog, item);
    }

    void SetItemTexts() const {
        host->SetDialogItemText(dialog, 0, ItemText(kOptionsDialog).c_str());
        for (HWND child = GetWindow(dialog, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            if (const int32_t item = GetDlgCtrlID(child); item > 0 && item & kHasText)
                host->SetDialogItemText(dialog, item, ItemText(item).c_str());
    }

    void BuildMenus() const {
        for (const auto& [item, entries] : kMenuTable) {
            char name[16];
            std::snprintf(name, sizeof name, "MNU%X", item);
            const MenuRef menu = host->LoadNamedMenu(name);
            if (!menu) continue;
            for (const int32_t entry : entries)
                if (entry)
                    host->InsertMenuItem(menu, host->CreateMenuItem(MessageText(entry).c_str(), 0, 0), 0);
            host->SetDialogItemMenu(dialog, item, menu);
        }
    }

    void LoadOptionsIntoDialog(OptionsStore first) {
        record = LoadOptionsRecord(first, calledByModule);
        for (const DialogBinding& binding : kBindingTable)
            host->SetDialogItemValue(dialog, binding.item, record.*binding.value);
        UpdateOptionItems();
    }

    void UpdateOptionItems() const {
        const bool hasPages = !calledByModule && hostGlobals->hostServices->pages->CountPages() > 1;
        const bool isTable = Value(kExportModeItem) == kTableLayout;
        Enable(kSeparatePagesItem, hasPages);
        Enable(kMainFileItem, hasPages && Value(kSeparatePagesItem) == 1);
        if (isTable) host->SetDialogItemValue(dialog, kExternalStylesItem, 0);
        Enable(kExternalStylesItem, !isTable);
        Enable(kImageQualityItem, Value(kImageFormatItem) != kGifFormat);
        Enable(kCreateFolderItem, !hasNoFolderPart);
        Enable(kImageFolderItem, !hasNoFolderPart);
    }

    void Accept() {
        for (const DialogBinding& binding : kBindingTable)
            record.*binding.value = uint8_t(Value(binding.item));
        record.checkByte = CheckByte(record);
        ValidateOptionsRecord(record, false); // a pop-up without entries has no value
        HtmlOptionsRecord kept = record;
        if (calledByModule) { // what holds for one page alone isn't kept
            const HtmlOptionsRecord before = LoadOptionsRecord(kDocumentStore, false);
            kept.bSeparatePages = before.bSeparatePages;
            kept.bGenerateMainFile = before.bGenerateMainFile;
            kept.checkByte = CheckByte(kept);
        }
        SaveOptionsRecord(kept, Value(kSaveAsDefaultItem) == 1);
    }

    void ItemHit(int32_t item) {
        if (item == kOkItem || item == kCancelButtonItem) {
            if (item == kOkItem) Accept();
            host->EndDialog(dialog, item == kOkItem);
        } else if (item == kDefaultItem) {
            LoadOptionsIntoDialog(kApplicationStore);
        } else {
            if (item == kExportModeItem) host->SetDialogItemValue(dialog, kExternalStylesItem, 1);
            UpdateOptionItems();
        }
    }

    void KeyEvent(const DialogKey& key) {
        constexpr int16_t kEscape = 0x901;
        if (key.code == kEscape) ItemHit(kCancelButtonItem);
        if (key.code == kCodeEnter) ItemHit(kOkItem);
    }
};

uint8_t OptionsDialogProc(HWND dialog, int32_t item, uint32_t message, void* params) {
    auto* self = static_cast<CHtmlOptionsDialog*>(host->GetDialogUserData(dialog));
    if (!self) return 0;
    self->dialog = dialog;
    if (message == kMsgDialogInit) {
        self->DeclareItems();
        self->SetItemTexts();
        self->BuildMenus();
        self->LoadOptionsIntoDialog(kDocumentStore);
    }
    if (message == kMsgDialogItemHit) self->ItemHit(item & 0xffff);
    if (message == kMsgDialogKeyDown) self->KeyEvent(*static_cast<DialogKey*>(params));
    return message == kMsgDialogInit || message == kMsgDialogDrawItem;
}
} // namespace

bool RunOptionsDialog(HtmlOptionsRecord& record, bool calledByModule, bool hasNoFolderPart) {
    CHtmlOptionsDialog dialog{calledByModule, hasNoFolderPart};
    const DialogRecord request{moduleInstance, kOptionsDialog, OptionsDialogProc, &dialog, ""};
    if (host->RunModalDialog(&request) <= 0) return false;
    record = dialog.record;
    return true;
}
