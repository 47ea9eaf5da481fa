#include "Platform/Windows/User.h"
#include "TOOLPROJ/Find/Objects/Inks.h"
#include "TOOLPROJ/Find/Objects/Matching.h"
#include "TOOLPROJ/Find/Palette/Palette.h"
#include "TOOLPROJ/kits/tools/NameField.h"

#include <algorithm>

namespace {
constexpr int32_t kRowWidth = 163, kRowHeight = 55, kShownRowHeight = 53;
constexpr int32_t kFirstObjectNumber = 2;

constexpr struct Box {
    int32_t item;
    Criterion criterion;
    int32_t ObjectCriteria::*flag; // set with it, if any
} kBoxes[] = {{kTypeBox, kByType, nullptr},
              {kFillBox, kByFill, nullptr},
              {kPenBox, kByPen, nullptr},
              {kStrokeBox, kByStroke, nullptr},
              {kNameBox, kByName, nullptr},
              {kNumberBox, kByNumber, nullptr},
              {kLiveLayersBox, kByLiveLayers, &ObjectCriteria::liveLayer},
              {kLiveEffectsBox, kByLiveEffects, &ObjectCriteria::liveEffect},
              {kLensBox, kByLens, &ObjectCriteria::lens}};

constexpr struct Popup {
    int32_t item;
    Criterion criterion;
    AttributeRef ObjectCriteria::*attribute;
} kPopups[] = {{kFillPopup, kByFill, &ObjectCriteria::fillInk},
               {kPenPopup, kByPen, &ObjectCriteria::penInk},
               {kStrokePopup, kByStroke, &ObjectCriteria::stroke}};

constexpr struct Option {
    int32_t item;
    uint8_t FindPaletteState::*field;
} kOptions[] = {{kAllLayersBox, &FindPaletteState::searchAllVisibleLayers},
                {kAddBox, &FindPaletteState::addToSelection},
                {kUseSelectedBox, &FindPaletteState::useSelectedAttributes}};

// Null when the table has no row for it.
template <class Row, size_t count> const Row* RowOf(const Row (&table)[count], int32_t item) {
    for (size_t i = 0; i < count; ++i)
        if (table[i].item == item) return &table[i];
    return nullptr;
}

void DropIfEmpty() {
    if (GetCurrentCriteria().IsEmpty()) RemoveCurrentCriteria();
}

void TakeBox(const Box& box, ObjectCriteria& set) {
    const bool isOn = ValueOf(box.item) != 0;
    set.Set(box.criterion, isOn);
    if (box.flag) set.*box.flag = isOn;
    if (isOn && box.criterion == kByNumber && set.objectNumber == 0) set.objectNumber = kFirstObjectNumber;
    if (!isOn) DropIfEmpty();
}

void ShowNewListRow() {
    RefreshObjectsPage();
    ShortRect grid;
    host->GetDialogItemRect(Palette(), kCriteriaGrid, &grid);
    const int32_t row = GetCriteriaList().current,
                  first = host->GetDialogListScroll(Palette(), kCriteriaGrid);
    if (row < first || row >= first + (grid.bottom - grid.top + 1) / kShownRowHeight)
        host->SetDialogListScroll(Palette(), kCriteriaGrid, row);
}
} // namespace

void InitObjectsPage(HWND page) {
    for (const Box& box : kBoxes) host->AddCheckBoxItem(page, box.item);
    for (const Option& option : kOptions) host->AddCheckBoxItem(page, option.item);
    for (const int32_t item : {kFillPopup, kPenPopup}) host->AddInkItem(page, item, {});
    host->AddLineStylePopupItem(page, kStrokePopup, {});
    host->AddCustomControlItem(page, kTypePopup, TypePopupProc);
    host->AddFrameItem(page, kInkFrame);
    AddNameField(page, kNameField, sizeof ObjectCriteria::name - 1);
    AddField(page, kNumberField, kItemNumber);
    host->SetDialogItemRange(page, kNumberField, kFirstObjectNumber, INT32_MAX, 0, 1);
}

void InitObjectsOptions(HWND area) {
    host->AddGridItem(area, kCriteriaGrid, nullptr, kRowWidth, kRowHeight, 0);
    for (const int32_t item : {kOrButton, kCopyButton, kClearButton}) host->AddButtonItem(area, item);
}

void RefreshObjectsPage() {
    ObjectCriteria& set = GetCurrentCriteria();
    const bool hasInks = !(set.criteria & kByType) || (set.kind != kObjKindTool && set.kind != kObjKindText);
    for (const Popup& popup : kPopups) {
        if (!hasInks) set.Set(popup.criterion, false);
        Enable(popup.item, hasInks);
        SetValue(popup.item, (set.*popup.attribute).value);
    }
    for (const Box& box : kBoxes) SetValue(box.item, (set.criteria & box.criterion) != 0);
    for (const Option& option : kOptions) SetValue(option.item, GetPaletteState().*option.field == 1);
    Enable(kNameField, set.criteria & kByName);
    host->SetDialogItemText(Palette(), kNameField, set.name);
    Enable(kNumberField, set.criteria & kByNumber);
    set.objectNumber ? SetValue(kNumberField, set.objectNumber)
                     : host->SetDialogItemText(Palette(), kNumberField, "");
    UpdateClearButton();
    if (const HWND type = host->GetDialogItemWindow(Palette(), kTypePopup))
        InvalidateRect(type, nullptr, TRUE);
    host->SetDialogListCount(Palette(), kCriteriaGrid, GetCriteriaList().count);
    SetValue(kCriteriaGrid, GetCriteriaList().current);
}

void SelectCriteria(int32_t number) {
    GetCriteriaList().current = number;
    if (const int32_t cell = TypeCellOfKind(GetCurrentCriteria().kind); cell > 0)
        GetCriteriaList().typeCell = cell;
    RefreshObjectsPage();
}

void TakeObjectsItem(int32_t item) {
    ObjectCriteria& set = GetCurrentCriteria();
    if (item == kNameField) return host->GetDialogItemText(Palette(), item, set.name, sizeof set.name);
    if (item == kNumberField)
        return void(set.objectNumber = int32_t(std::clamp<double>(ValueOf(item), 0, INT32_MAX)));
    if (item == kOrButton || item == kCopyButton) {
        if (AppendCriteria(item == kCopyButton ? set : ObjectCriteria())) ShowNewListRow();
        return;
    }
    if (const Box* box = RowOf(kBoxes, item)) {
        TakeBox(*box, set);
    } else if (const Popup* popup = RowOf(kPopups, item)) {
        set.*popup->attribute = HoldAttribute({int32_t(ValueOf(item))});
        set.Set(popup->criterion, true);
    } else if (const Option* option = RowOf(kOptions, item)) {
        GetPaletteState().*option->field = ValueOf(item) == 1;
        if (item == kUseSelectedBox && ValueOf(item) != 0) TakeSelectedAttributes();
    } else if (item == kClearButton && !RemoveCurrentCriteria()) {
        MessageBeep(0);
    }
    RefreshObjectsPage();
}
