#include "TOOLPROJ/DimMgr/Dialogs/Dialogs.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/NameFields.h"
#include "TOOLPROJ/DimMgr/Records/Settings.h"
#include "TOOLPROJ/DimMgr/Records/Standards.h"

namespace measure {

namespace {

constexpr int16_t kSettingsDialog = 2009;
constexpr int32_t kUnitMenu = 2035, kSymbolMenu = 2036;
constexpr int32_t kTextFirstType = 481, kTextFirstSymbol = 950;
constexpr int32_t kLengthSymbols = 11, kSymbols = 14; // those of angles come last

enum Item : int32_t {
    kStandards = 2032,
    kArrowsInside = 2040,
    kCenterText,
    kFrameText,
    kScaleFrom,
    kScaleTo,
    kUnits,
    kSymbol,
    kCustomUnits,
    kUnitLabel,
    kType = 2050,
    kTextDisplay,
    kLead,
    kRadiusSymbol,
    kPrecision,
    kTolerance,
    kTolerancePlus,
    kToleranceMinus,
    kSeparator,
};

// Check boxes, and pop-ups with their strings.
constexpr struct Choice {
    Item item;
    int16_t DimSettings::*field;
    int32_t firstText = 0, lastText = 0;
} kChoices[] = {
    {kArrowsInside, &DimSettings::arrowsInside},
    {kCenterText, &DimSettings::centerText},
    {kFrameText, &DimSettings::frameText},
    {kCustomUnits, &DimSettings::customUnits},
    {kTextDisplay, &DimSettings::textDisplay, 600, 604},
    {kLead, &DimSettings::leadingCharacter, 700, 703},
    {kRadiusSymbol, &DimSettings::radiusSymbol, 750, 752},
    {kPrecision, &DimSettings::precision, 800, 805},
    {kTolerance, &DimSettings::toleranceKind, 850, 853},
};

constexpr struct Number {
    Item item;
    Fixed DimSettings::*field;
    double minimum, maximum, step;
    int16_t decimals;
} kNumbers[] = {
    {kTolerancePlus, &DimSettings::tolerancePlus, 0, 9999, 0.1, 4},
    {kToleranceMinus, &DimSettings::toleranceMinus, -9999, 0, 0.1, 4},
    {kScaleFrom, &DimSettings::scaleFrom, 0.1, 1000, 1, 2},
    {kScaleTo, &DimSettings::scaleTo, 0.1, 1000, 1, 2},
};

// The symbols of each entry of the units pop-up; the first goes with the unit when that is chosen.
constexpr int32_t kSymbolsOfUnit[][2] = {{950, 952}, {960, 960}, {956, 956}, {959, 959},
                                         {961, 962}, {961, 962}, {961, 962}, {963, 963}};

constexpr int16_t kSubtypeOfGroup[] = {kDimHorizontal, kDimRadial, kDimAngular, kDimArea};

struct SettingsDialog {
    OwnedMenu unitMenu, symbolMenu;
    DimModuleRecord copy;
    bool keepsType = false;
    HWND dialog{};

    DimGroup Group() const { return GroupOf(copy.currentSubtype); }
    DimSettings& Settings() { return copy.groupSettings[Group()]; }
    int16_t UnitsBefore() const { return Group() == kDimGroupAngular ? kLengthUnits : 0; }

    void Enable(int32_t item, bool isOn) const {
        (isOn ? host->EnableDialogItem : host->DisableDialogItem)(dialog, item);
    }

    void Declare() {
        host->AddPopUpMenuItem(dialog, kType, moduleInstance, kTextFirstType,
                               kTextFirstType + kDimGroupCount - 1);
        for (const Choice& choice : kChoices)
            choice.firstText ? host->AddPopUpMenuItem(dialog, choice.item, moduleInstance, choice.firstText,
                                                      choice.lastText)
                             : host->AddCheckBoxItem(dialog, choice.item);
        for (const Number& number : kNumbers)
            AddNumber(dialog, number.item, number.minimum, number.maximum, number.step, number.decimals);
        host->AddHorizontalLineItem(dialog, kSeparator);
        host->AddPopUpMenuItem(dialog, kUnits, moduleInstance, kTextFirstUnit,
                               kTextFirstUnit + 2 * kLengthUnits - 1);
        host->AddComboBoxItem(dialog, kSymbol, moduleInstance, kTextFirstSymbol,
                              kTextFirstSymbol + kSymbols - 1, 0, 0);
        host->SetDialogItemMenu(dialog, kUnits, unitMenu.Get());
        host->SetDialogItemMenu(dialog, kSymbol, symbolMenu.Get());
        SendMessageA(host->GetDialogItemWindow(dialog, kSymbol), EM_HOLDNAME, TRUE, 0);
        host->AddButtonItem(dialog, kStandards);
    }

    void EnableEntries(MenuRef menu, int32_t ofLengths) const {
        for (int32_t i = 1; i <= host->CountMenuItems(menu); ++i)
            host->SetMenuItemEnabled(host->GetMenuItem(menu, i),
                                     (i > ofLengths) == (Group() == kDimGroupAngular));
    }

    // Areas and perimeters have only a precision.
    void EnableItems() {
        DimSettings& settings = Settings();
        Enable(kType, !keepsType);
        const bool isDrawn = Group() != kDimGroupObjectInfo;
        for (const Item item : {kArrowsInside, kCenterText, kFrameText, kCustomUnits, kStandards})
            Enable(item, isDrawn);
        Enable(kTextDisplay, Group() == kDimGroupLinear);
        Enable(kLead, isDrawn && Group() != kDimGroupAngular);
        Enable(kRadiusSymbol, Group() == kDimGroupRadial);
        if (settings.precision == kDimFractions) settings.toleranceKind = kDimToleranceNone;
        host->SetDialogItemValue(dialog, kTolerance, settings.toleranceKind);
        Enable(kTolerance, isDrawn && settings.precision != kDimFractions);
        Enable(kTolerancePlus, settings.toleranceKind >= kDimToleranceOne);
        Enable(kToleranceMinus, settings.toleranceKind >= kDimToleranceTwo);
        for (const Item item : {kScaleFrom, kScaleTo, kUnits, kSymbol}) Enable(item, settings.customUnits);
        host->SetDialogItemText(dialog, kUnitLabel, LoadResString(kTextUnitLabel + ChoiceIn(dialog, kUnits)));
    }

    void ShowGroup() {
        const DimSettings& settings = Settings();
        host->SetDialogItemValue(dialog, kType, Group() + 1);
        for (const Choice& choice : kChoices)
            host->SetDialogItemValue(dialog, choice.item, settings.*choice.field);
        for (const Number& number : kNumbers)
            host->SetDialogItemValue(dialog, number.item, FromFixed(settings.*number.field));
        EnableEntries(unitMenu.Get(), kLengthUnits);
        EnableEntries(symbolMenu.Get(), kLengthSymbols);
        const bool isMetricInfo = Group() == kDimGroupObjectInfo && hostGlobals->measureSystem;
        host->SetDialogItemValue(dialog, kUnits,
                                 isMetricInfo ? kDimCentimetre : UnitsBefore() + settings.units);
        host->SetDialogItemText(dialog, kSymbol, TextIn(settings.unitSymbol).c_str());
        EnableItems();
    }

    // Numbers and symbol, unless one of them is out of its range.
    bool ReadFields() {
        if (!host->ValidateDialogEntries(dialog)) return false;
        for (const Number& number : kNumbers)
            if (host->IsDialogItemEnabled(dialog, number.item))
                Settings().*number.field = ToFixed(host->GetDialogItemValue(dialog, number.item));
        if (NameToUTF8(TextIn(Settings().unitSymbol)) != NameToUTF8(Symbol()))
            SetText(Settings().unitSymbol, Symbol());
        return true;
    }

    std::string Symbol() const {
        char symbol[256] = {};
        host->GetDialogItemText(dialog, kSymbol, symbol, sizeof symbol);
        return CutName(symbol, sizeof DimSettings::unitSymbol - 1);
    }

    bool ShowsSymbolOf(int entry) const {
        if (entry < 1 || entry > int(std::size(kSymbolsOfUnit))) return false;
        return std::ranges::any_of(kSymbolsOfUnit[entry - 1], [&](int32_t text) {
            return Symbol() == LoadResString(text).GetResString();
        });
    }

    void ChooseUnits() {
        const int16_t chosen = ChoiceIn(dialog, kUnits);
        if (ShowsSymbolOf(UnitsBefore() + Settings().units))
            host->SetDialogItemText(dialog, kSymbol, LoadResString(kSymbolsOfUnit[chosen - 1][0]));
        Settings().units = int16_t(chosen - UnitsBefore());
        EnableItems();
    }

    void ChooseGroup() {
        const int16_t chosen = ChoiceIn(dialog, kType);
        if (chosen < 1 || chosen > kDimGroupCount || !ReadFields())
            return host->SetDialogItemValue(dialog, kType, Group() + 1);
        copy.currentSubtype = kSubtypeOfGroup[chosen - 1];
        ShowGroup();
    }

    bool Hit(int32_t item) {
        if (const auto* choice = std::ranges::find(kChoices, item, &Choice::item);
            choice != std::end(kChoices)) {
            int16_t& field = Settings().*choice->field;
            field = choice->firstText ? ChoiceIn(dialog, item) : int16_t(!field);
            host->SetDialogItemValue(dialog, item, field);
            EnableItems();
            return true;
        }
        switch (item) {
        case kOKItem:
            return !ReadFields();
        case kType:
            ChooseGroup();
            return true;
        case kUnits:
            ChooseUnits();
            return true;
        case kStandards:
            if (ReadFields()) RunStandardsDialog(copy.currentStandard);
            return true;
        default:
            return false;
        }
    }
};

uint8_t SettingsProc(HWND dialog, int32_t item, uint32_t message, void*) {
    auto& self = *static_cast<SettingsDialog*>(host->GetDialogUserData(dialog));
    if (message != kMsgDialogInit) return message == kMsgDialogItemHit && self.Hit(item);
    self.dialog = dialog;
    self.Declare();
    self.ShowGroup();
    return 1;
}

} // namespace

static bool RunSettingsDialog(DimModuleRecord& record, bool keepsType) {
    SettingsDialog dialog{OwnedMenu(host->LoadMenuResource(moduleInstance, kUnitMenu, kToolCodeMeasure)),
                          OwnedMenu(host->LoadMenuResource(moduleInstance, kSymbolMenu, kToolCodeMeasure)),
                          record, keepsType};
    const bool isConfirmed = RunDialog(kSettingsDialog, SettingsProc, &dialog, kTextSettingsTitle);
    if (isConfirmed) record = dialog.copy;
    ModuleRecord().userStandardCount = CountUserStandards();
    return isConfirmed;
}

bool RunSettingsDialog(DimModuleRecord& record) {
    return RunSettingsDialog(record, false);
}

bool RunSettingsDialog(DimObjectRecord& dimension) {
    DimModuleRecord record;
    DimSettings& settings = record.groupSettings[GroupOf(dimension.subtype)];
    record.currentSubtype = dimension.subtype;
    record.currentStandard = dimension.standard;
    settings = dimension.settings;
    if (!RunSettingsDialog(record, true)) return false;
    dimension.settings = settings;
    dimension.standard = record.currentStandard;
    return true;
}

} // namespace measure
