#include "Platform/Windows/User.h"
#include "TOOLPROJ/DimMgr/Dialogs/Dialogs.h"
#include "TOOLPROJ/DimMgr/Records/Standards.h"
#include "TOOLPROJ/kits/tools/NameField.h"

#include <string>

namespace measure {

namespace {

constexpr int16_t kStandardsDialog = 2010, kNewStandardDialog = 2011, kDeleteStandardDialog = 2012;
constexpr int32_t kSaveDeleteMenu = 2064, kSaveCommand = 2066, kDeleteCommand = 2067;

enum Item : int32_t {
    kStandard = 2060,
    kUnits = 2061,
    kMenuButton = 2063,
    kFirstLength = 2070, // in the order of kStandardLengths
    kSizeScale = 2078,
    kSpaceScale = 2079,
    kFirstLine = 2080,
    kLastLine = 2083,
    kName = 2090,
    kUserStandard = 2091,
};

void AddUserStandards(HWND dialog, int32_t item) {
    for (int32_t i = 1; i <= CountUserStandards(); ++i)
        host->AddDialogItemEntry(dialog, item, NameOf(StandardOfItem(kSeparatorItem + i)).c_str());
}

uint8_t NewStandardProc(HWND dialog, int32_t item, uint32_t message, void*) {
    auto& name = *static_cast<std::string*>(host->GetDialogUserData(dialog));
    char typed[sizeof(DimStandard::name)] = {};
    if (message == kMsgDialogInit) {
        AddNameField(dialog, kName, sizeof typed - 1);
        host->SetDialogItemText(dialog, kName, name.c_str());
        return 1;
    }
    if (message != kMsgDialogItemHit || item != kOKItem) return 0;
    host->GetDialogItemText(dialog, kName, typed, sizeof typed);
    name = typed;
    return name.empty();
}

uint8_t DeleteStandardProc(HWND dialog, int32_t item, uint32_t message, void*) {
    auto& chosen = *static_cast<int32_t*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogItemHit && item == kOKItem)
        chosen = kSeparatorItem + ChoiceIn(dialog, kUserStandard);
    if (message != kMsgDialogInit) return 0;
    host->AddPopUpMenuItem(dialog, kUserStandard, moduleInstance, 0, 0);
    AddUserStandards(dialog, kUserStandard);
    host->SetDialogItemValue(dialog, kUserStandard, std::max(chosen - kSeparatorItem, 1));
    return 1;
}

struct StandardsDialog {
    DimStandard standard;
    int32_t chosen = FindStandardItem(standard); // the item that it was taken from
    HWND dialog{};

    template <class Visit> void ForEachNumber(Visit visit) {
        int32_t item = kFirstLength;
        for (const auto length : kStandardLengths) visit(item++, standard.*length);
        visit(kSizeScale, standard.toleranceSizeScale);
        visit(kSpaceScale, standard.toleranceSpaceScale);
    }

    void Declare() {
        host->AddPopUpMenuItem(dialog, kUnits, moduleInstance, kTextFirstUnit,
                               kTextFirstUnit + kLengthUnits - 1);
        for (int32_t item = kFirstLength; item < kSizeScale; ++item)
            AddNumber(dialog, item, -32768, 32767, 0.01, 4);
        for (const Item item : {kSizeScale, kSpaceScale}) AddNumber(dialog, item, 1, 999, 1, 0);
        for (int32_t item = kFirstLine; item <= kLastLine; ++item) host->AddHorizontalLineItem(dialog, item);
        host->AddButtonItem(dialog, kMenuButton);
        host->AddLayoutItem(dialog, kMenuButton, false, true, false, true);
    }

    void ListStandards() const {
        host->AddPopUpMenuItem(dialog, kStandard, moduleInstance, kTextFirstStandard, kTextSeparator - 1);
        if (CountUserStandards() > 0)
            host->AddDialogItemEntry(dialog, kStandard, LoadResString(kTextSeparator));
        AddUserStandards(dialog, kStandard);
    }

    void Show() {
        host->SetDialogItemValue(dialog, kStandard, chosen);
        host->SetDialogItemValue(dialog, kUnits, standard.units);
        ForEachNumber(
            [&](int32_t item, Fixed value) { host->SetDialogItemValue(dialog, item, FromFixed(value)); });
    }

    // A length that wasn't touched keeps the decimals that its field doesn't show.
    bool Read() {
        constexpr double kUnseen = 0.00005;
        if (!host->ValidateDialogEntries(dialog)) return false;
        ForEachNumber([&](int32_t item, Fixed& value) {
            const double typed = host->GetDialogItemValue(dialog, item);
            if (std::abs(typed - FromFixed(value)) > kUnseen) value = ToFixed(typed);
        });
        return true;
    }

    void Load(int32_t item) {
        if (item != kSeparatorItem) standard = StandardOfItem(chosen = item);
        Show();
    }

    void ChangeUnits() {
        const int16_t units = ChoiceIn(dialog, kUnits);
        if (!Read()) return host->SetDialogItemValue(dialog, kUnits, standard.units);
        for (const auto length : kStandardLengths)
            standard.*length =
                ToFixed(FromFixed(standard.*length) * UnitPoints(standard.units) / UnitPoints(units));
        standard.units = units;
        Show();
    }

    // The name of the user standard that is shown overwrites it; any other adds one.
    void Save() {
        const std::string present = chosen > kSeparatorItem ? NameOf(StandardOfItem(chosen)) : "";
        std::string name = present;
        if (!RunDialog(kNewStandardDialog, NewStandardProc, &name, kTextNewStandardTitle)) return;
        const int32_t item = name == present ? chosen : kSeparatorItem + CountUserStandards() + 1;
        DimStandard named = standard;
        SetName(named, name);
        if (!StoreUserStandard(item, named)) return;
        ListStandards();
        Load(item);
    }

    void Delete() {
        int32_t item = chosen;
        if (!RunDialog(kDeleteStandardDialog, DeleteStandardProc, &item, kTextDeleteStandardTitle) ||
            !DeleteUserStandard(item))
            return;
        ListStandards();
        Load(chosen == item ? kAnsiItem : chosen - (chosen > item));
    }

    int32_t ChooseCommand() const {
        const OwnedMenu menu(host->LoadMenuResource(moduleInstance, kSaveDeleteMenu, kToolCodeMeasure));
        RECT button;
        GetWindowRect(host->GetDialogItemWindow(dialog, kMenuButton), &button);
        POINT corner{button.left, button.bottom};
        ScreenToClient(host->GetMainWindow(), &corner);
        const ShortPoint place{int16_t(corner.y), int16_t(corner.x)};
        const MenuRef item = host->PopUpMenuAt(menu.Get(), &place);
        return item ? host->GetMenuItemCommand(item) : 0;
    }

    bool Hit(int32_t item) {
        switch (item) {
        case kStandard:
            Load(ChoiceIn(dialog, kStandard));
            return true;
        case kUnits:
            ChangeUnits();
            return true;
        case kMenuButton: {
            const int32_t command = Read() ? ChooseCommand() : 0;
            if (command == kSaveCommand) Save();
            if (command == kDeleteCommand) Delete();
            return true;
        }
        case kOKItem:
            if (!Read()) return true;
            if (StandardsDiffer(standard, StandardOfItem(chosen))) Save();
            return false;
        default:
            return false;
        }
    }
};

uint8_t StandardsProc(HWND dialog, int32_t item, uint32_t message, void*) {
    auto& self = *static_cast<StandardsDialog*>(host->GetDialogUserData(dialog));
    if (message != kMsgDialogInit) return message == kMsgDialogItemHit && self.Hit(item);
    self.dialog = dialog;
    self.Declare();
    self.ListStandards();
    self.Show();
    return 1;
}

} // namespace

void RunStandardsDialog(DimStandard& standard) {
    StandardsDialog dialog{standard};
    if (RunDialog(kStandardsDialog, StandardsProc, &dialog, kTextStandardsTitle)) standard = dialog.standard;
}

} // namespace measure
