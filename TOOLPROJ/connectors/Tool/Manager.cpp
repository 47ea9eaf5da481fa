// The dialog "Smart Lines".
#include "Core/API/Units.h"
#include "TOOLPROJ/connectors/Records/Record.h"
#include "TOOLPROJ/connectors/Tool/LinkTypes.h"

#include <numbers>
#include <string>

namespace connectors {

namespace {

constexpr int16_t kManagerDialog = 1300;
enum Item : int16_t {
    kTypeItem = 1400,
    kStartVerticalItem = 1401,
    kEndVerticalItem = 1402,
    kCaptionItem = 1410,
    kNumberItem = 1411,
    kUnitItem = 1412,
};
constexpr double kLargest = 32767;
constexpr int16_t kDecimals = 2;

struct ManagerValues {
    ObjectRef line;
    ConnectorLinkType linkType;
    int32_t value;
    int16_t startVertical, endVertical;

    bool operator==(const ManagerValues&) const = default;

    void TakeDirections() {
        ConnectorRecord record{};
        record.kinks = {startVertical, endVertical};
        value = record.constraint;
    }
};

double MeasuringUnit() {
    return PointsPerUnit(*hostGlobals->currentDocument);
}

// Degrees are shown counter-clockwise from the right, or clockwise from the top. A line that was given whole
// ones lies a little beside them.
int ShownDegrees(Fixed direction) {
    constexpr double kBeside = 0.01;
    const int degrees = int(InPoints(direction) / std::numbers::pi * 180 + kBeside);
    return (hostGlobals->currentDocument->anglesCounterClockwise ? 360 - degrees : degrees + 90) % 360;
}

Fixed DirectionOfShown(int degrees) {
    degrees = (hostGlobals->currentDocument->anglesCounterClockwise ? 360 - degrees : degrees + 270) % 360;
    return InFixed(degrees / 180.0 * std::numbers::pi);
}

void ShowNumber(HWND dialog, TextId caption, const char* unit, double largest, double number) {
    host->SetDialogItemText(dialog, kUnitItem, unit);
    host->SetDialogItemText(dialog, kCaptionItem, LoadResString(caption));
    host->SetDialogItemRange(dialog, kNumberItem, 0, largest, kDecimals, 1);
    host->SetDialogItemValue(dialog, kNumberItem, number);
    for (const Item item : {kCaptionItem, kNumberItem, kUnitItem}) host->ShowDialogItem(dialog, item);
}

void Refresh(HWND dialog, ManagerValues& values) {
    host->SetDialogItemValue(dialog, kTypeItem, values.linkType);
    host->SetDialogItemRange(dialog, kNumberItem, 0, kLargest, kDecimals, 1);
    for (const Item item : {kStartVerticalItem, kEndVerticalItem, kCaptionItem, kNumberItem, kUnitItem})
        host->HideDialogItem(dialog, item);
    const ConnectorRecord& record = RecordOf(values.line);
    if (values.linkType == kLinkFixedLength) {
        char unit[sizeof(PascalString)];
        host->LengthPrefixedToText(hostGlobals->currentDocument->unitName, unit);
        values.value = FixedPointDistance(record.startPoint, record.endPoint);
        ShowNumber(dialog, kTextLength, unit, kLargest / MeasuringUnit(),
                   InPoints(values.value) / MeasuringUnit());
    } else if (values.linkType == kLinkFixedAngle) {
        values.value = DirectionAngle(record.startPoint, record.endPoint);
        ShowNumber(dialog, kTextAngle, LoadResString(kTextDegrees), 360, ShownDegrees(values.value));
    } else if (values.linkType == kLinkKinked) {
        host->SetDialogItemValue(dialog, kStartVerticalItem, values.startVertical);
        host->SetDialogItemValue(dialog, kEndVerticalItem, values.endVertical);
        for (const Item item : {kStartVerticalItem, kEndVerticalItem}) host->ShowDialogItem(dialog, item);
        values.TakeDirections();
    } else {
        values.value = 0;
    }
}

void DeclareItems(HWND dialog) {
    const DialogItemSpec number{kNumberItem, kItemNumber, 0, InFixed(kLargest), kFixedOne, kDecimals};
    host->AddPopUpMenuItem(dialog, kTypeItem, moduleInstance, kTextFirstType, kTextLastType);
    host->AddNumberItem(dialog, &number);
    for (const Item item : {kStartVerticalItem, kEndVerticalItem}) host->AddCheckBoxItem(dialog, item);
    for (const int32_t item : {kCancelItem, kOKItem}) host->AddButtonItem(dialog, item);
}

bool TakeItem(HWND dialog, int32_t item, ManagerValues& values) {
    const double value = host->GetDialogItemValue(dialog, item);
    switch (item) {
    case kTypeItem:
        values.linkType = ConnectorLinkType(value);
        Refresh(dialog, values);
        return true;
    case kStartVerticalItem:
    case kEndVerticalItem:
        (item == kStartVerticalItem ? values.startVertical : values.endVertical) = value != 0;
        values.TakeDirections();
        return true;
    case kNumberItem:
        if (values.linkType == kLinkFixedLength) values.value = InFixed(value * MeasuringUnit());
        if (values.linkType == kLinkFixedAngle)
            values.value = DirectionOfShown(int(std::clamp(value, 0.0, 360.0)));
        return true;
    default:
        return false;
    }
}

uint8_t ManagerProc(HWND dialog, int32_t item, uint32_t message, void*) {
    auto& values = *static_cast<ManagerValues*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogItemHit) return TakeItem(dialog, item, values);
    if (message != kMsgDialogInit) return 0;
    DeclareItems(dialog);
    Refresh(dialog, values);
    return 1;
}

} // namespace

void RunSmartLineManager(ObjectRef line) {
    const ConnectorRecord& record = RecordOf(line);
    ManagerValues values{line, record.linkType, record.constraint, 0, 0};
    if (record.linkType == kLinkFixedLength)
        values.value = FixedPointDistance(record.startPoint, record.endPoint);
    if (record.linkType == kLinkFixedAngle) values.value = DirectionAngle(record.startPoint, record.endPoint);
    if (record.linkType == kLinkKinked) {
        values.startVertical = record.kinks.startVertical;
        values.endVertical = record.kinks.endVertical;
    }
    const ManagerValues before = values;
    const std::string title = LoadResString(kTextManagerTitle).GetResString();
    const DialogRecord dialog{moduleInstance, kManagerDialog, ManagerProc, &values, title.c_str()};
    if (host->RunModalDialog(&dialog) > 0 && values != before)
        SetConnectorLinkType(line, values.linkType, values.value);
}

} // namespace connectors
