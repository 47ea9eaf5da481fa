// A tool borrows the first four fields and two buttons. The palette does so itself for a polygon's first
// point.
#include "TOOLPROJ/kits/drafting/Points.h"
#include "TOOLPROJ/kits/drafting/Rulers.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/objectpanel/Data/Data.h"

#include <cstring>
#include <optional>
#include <utility>

namespace objectspecs {
namespace {
constexpr int32_t kEntryFields[] = {kTop, kLeft, kBottom, kRight}; // each behind its label
constexpr int32_t kEntryButtons[] = {kApply, kDelete};
std::optional<NumericEntryRecord> entryRecord; // what a tool asks for
bool isActive = false;                         // the tool has the fields
ListenerRef polygonTracker;
bool keepsPolygonEntry = false;

// A tool's texts needn't end within their room.
template <size_t kSize> void SetText(HWND dialog, int32_t item, const char (&text)[kSize]) {
    host->SetDialogItemText(dialog, item, std::string(text, strnlen(text, kSize)).c_str());
}

// The first two fields are X and Y, shown from the rulers' zero point.
double OriginOf(size_t field) {
    const DocumentRecord* document = hostGlobals->currentDocument;
    if (!document || field > 1) return 0;
    if (field == 1) return document->rulerZeroPoint.v;
    const bool isOnRight = hostGlobals->hostServices->documents->HasFacingPages() &&
                           IsOnRightPage(InFixed(entryRecord->fields[0].value), document->rulerPage);
    return InPoints(RulerOrigin(isOnRight, document->rulerPage).h);
}

uint8_t PolygonProcedure(ListenerRef, void*, uint32_t message, void* params) {
    if (message != kMsgNumericEntryReply) return 0;
    const NumericEntryRecord& entry = **static_cast<NumericEntryRecord**>(params);
    const ListenerRef tool = host->FindToolboxTool(FourCC("BEZI"));
    if (entry.detail != kEntryFirstButton || !tool) return 0;
    const ZVFixedPoint point = DoublePairToFixed({entry.fields[1].value, entry.fields[0].value});
    host->SelectTool(tool);
    EndPolygonEntry();
    ToolPointer press{point.h, point.v, 0, 0, point, kNoObject, {}};
    const bool isTaken = host->SendToolMessage(tool, kMsgToolMouseDown, &press);
    const FixedRect around = SquareAroundPoint(point, 2 * kFixedOne);
    host->SelectEditPointsInRect(&around);
    return isTaken;
}
} // namespace

void TakeNumericEntry(const NumericEntryRecord& entry) {
    const bool isUpdate =
        entry.phase == kEntryUpdate && entry.detail == kEntryValuesChanged && dataPage && entryRecord;
    if (entry.phase == kEntryOpen || isUpdate) {
        entryRecord = entry;
        if (!isUpdate) isActive = true;
        if (dataPage && isActive) ShowEntry();
    } else if (entry.phase == kEntryClose) {
        isActive = false;
        if (std::exchange(entryRecord, std::nullopt)) FollowSelection();
    }
}

bool IsEntryActive() {
    return isActive;
}

void HideEntry() {
    isActive = false;
}

void ShowEntry() {
    for (HWND item = GetWindow(dataPage, GW_CHILD); item; item = GetWindow(item, GW_HWNDNEXT))
        if (GetDlgCtrlID(item) != kTypeItem) ShowWindow(item, SW_HIDE);
    SetText(dataPage, kEntryTitle, entryRecord->title);
    host->ShowDialogItem(dataPage, kEntryTitle);
    for (size_t i = 0; i < std::size(kEntryFields); ++i) {
        const NumericField& field = entryRecord->fields[i];
        const int32_t item = kEntryFields[i], label = item - 1;
        SetText(dataPage, label, field.label);
        host->SetDialogItemMinimum(dataPage, item, field.minimum);
        host->SetDialogItemMaximum(dataPage, item, field.maximum);
        host->SetDialogItemValue(dataPage, item, field.value - OriginOf(i));
        ShowItems(dataPage, {item, label}, !field.hidden);
        EnableItems(dataPage, {item, label}, field.enabled);
    }
    ConfigureStrip();
}

void ShowEntryButtons() {
    for (size_t i = 0; i < std::size(kEntryButtons); ++i) {
        const NumericButton& button = entryRecord->buttons[i];
        const int32_t item = kEntryButtons[i];
        if (button.present && button.caption[0]) SetText(palette.stripWindow, item, button.caption);
        ShowItems(palette.stripWindow, {item}, !button.present || !button.hidden);
        EnableItems(palette.stripWindow, {item}, button.present ? button.enabled : item == kApply);
    }
}

void ReplyToEntry(int32_t button) {
    NumericEntryRecord reply = *entryRecord; // the tool may end the entry while it reads this
    reply.phase = kEntryReply;
    reply.detail = button;
    for (size_t i = 0; i < std::size(kEntryFields); ++i)
        reply.fields[i].value = host->GetDialogItemValue(dataPage, kEntryFields[i]) + OriginOf(i);
    NumericEntryRecord* address = &reply;
    host->SendToolEvent(kMsgNumericEntryReply, &address);
}

void StartPolygonEntry() {
    polygonTracker = host->NewTracker(PolygonProcedure, 0);
    if (!polygonTracker) return;
    host->StartTracker(polygonTracker);
    constexpr double kLimit = 30000;
    NumericEntryRecord ownEntry{"",
                                {{0, "X", -kLimit, kLimit, 1, 0, 0},
                                 {0, "Y", -kLimit, kLimit, 1, 0, 0},
                                 {0, "", -kLimit, kLimit, 0, 1, 0},
                                 {0, "", -kLimit, kLimit, 0, 1, 0}},
                                {{1, "", 1, 0, 0}, {0, "", 1, 1, 0}},
                                0,
                                0,
                                {}};
    std::string(LoadResString(kTextCreatePolygon)).copy(ownEntry.title, sizeof ownEntry.title - 1);
    std::string(LoadResString(kTextCreate))
        .copy(ownEntry.buttons[0].caption, sizeof ownEntry.buttons[0].caption - 1);
    host->BeginNumericEntry(&ownEntry);
}

void EndPolygonEntry() {
    if (!polygonTracker || keepsPolygonEntry) return;
    const ListenerRef tracker = std::exchange(polygonTracker, {});
    NumericEntryRecord ownEntry{};
    host->EndNumericEntry(&ownEntry);
    host->StopTracker(tracker);
    host->DisposeListener(tracker);
}

void DeselectForPolygon() {
    if (!polygonTracker) return;
    const ReplacedValue keep(keepsPolygonEntry, true);
    host->DeselectAll();
}

} // namespace objectspecs
