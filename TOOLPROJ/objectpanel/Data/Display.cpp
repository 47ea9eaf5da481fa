// The items of the Data page, and what they show for each type of object.
#include "TOOLPROJ/kits/drafting/Points.h"
#include "TOOLPROJ/kits/tools/NameField.h"
#include "TOOLPROJ/objectpanel/Data/Data.h"

namespace objectspecs {
namespace {

constexpr int32_t kLimit = 32000, kLongestName = 30;

// The host edits the record's values in place.
constexpr struct {
    DataItem item;
    Fixed ObjectSpecsRecord::*value;
    NumberItemKind kind;
    int32_t minimum, maximum;
} kFields[] = {{kTop, &ObjectSpecsRecord::top, kItemDocumentUnits, -kLimit, kLimit},
               {kLeft, &ObjectSpecsRecord::left, kItemDocumentUnits, -kLimit, kLimit},
               {kBottom, &ObjectSpecsRecord::bottom, kItemDocumentUnits, -kLimit, kLimit},
               {kRight, &ObjectSpecsRecord::right, kItemDocumentUnits, -kLimit, kLimit},
               {kHeight, &ObjectSpecsRecord::height, kItemDocumentUnits, -32700, kLimit},
               {kWidth, &ObjectSpecsRecord::width, kItemDocumentUnits, -32700, kLimit},
               {kLineLength, &ObjectSpecsRecord::lineLength, kItemDocumentUnits, -32700, kLimit},
               {kStart, &ObjectSpecsRecord::angleStart, kItemDegrees, 0, 360},
               {kDelta, &ObjectSpecsRecord::angleDelta, kItemDegrees, -360, 360},
               {kLineAngle, &ObjectSpecsRecord::lineAngle, kItemDegrees, 0, 360}};

// Angles come back from 16.16 radians, which is too coarse for more.
constexpr int16_t DecimalsOf(NumberItemKind kind) {
    return kind == kItemDegrees ? 2 : -1;
}

bool HasMeasures(int16_t type) {
    return (type >= kTypeRect && type <= kTypeBezier) || type == kTypeGroup;
}

void Limit(int32_t item, double minimum, double maximum) {
    host->SetDialogItemMinimum(dataPage, item, minimum);
    host->SetDialogItemMaximum(dataPage, item, maximum);
}

void ShowMode(bool isLine) {
    constexpr const char* kLabels[][4] = {{"Top   ", "Left  ", "Bottom", "Right"},
                                          {"Top   ", "Left  ", "Height", " Width"},
                                          {"St. V", "St. H", "End V", "End H"},
                                          {"St. V", "St. H", "Delta V", "Delta H"},
                                          {"St. V", "St. H", "Length", "Angle"}};
    specs.mode = int16_t(host->GetDialogItemValue(dataPage, isLine ? kLineModePopup : kModePopup));
    for (int i = 0; i < 4; ++i)
        host->SetDialogItemText(dataPage, kFirstLabel + 2 * i, kLabels[specs.mode - 1 + (isLine ? 2 : 0)][i]);
    ShowItems(dataPage, {kLineModePopup}, isLine);
    ShowItems(dataPage, {kModePopup}, !isLine);
    ShowItems(dataPage, {kBottom, kRight}, specs.mode == kModeEdges);
    ShowItems(dataPage, {kHeight, kWidth}, specs.mode == kModeSize);
    ShowItems(dataPage, {kLineLength, kLineAngle}, specs.mode == kModeLengthAngle);
}

void ShowItemsOfType(int16_t type) {
    if (type == kTypeArc) {
        AddLimitedField(dataPage, kStart, kItemDegrees, -360, 360, DecimalsOf(kItemDegrees),
                        &specs.angleStart);
        host->SetDialogItemText(dataPage, kStartLabel, "Start ");
    } else if (type == kTypeRoundRect) {
        AddLimitedField(dataPage, kStart, kItemDocumentUnits, INT16_MIN, 8191, -1, &specs.angleStart);
        host->SetDialogItemText(dataPage, kStartLabel, "Diag.");
        const Fixed exact = specs.angleStart, wholePoints = exact / kFixedOne;
        host->SetDialogItemValue(dataPage, kStart, wholePoints);
        specs.angleStart = exact;
    } else if (type == kTypeText) {
        host->SetDialogItemValue(dataPage, kCaption, specs.captionFlag);
        host->SetDialogItemValue(dataPage, kInsetHorizontal, InPoints(specs.insetLeft));
        host->SetDialogItemValue(dataPage, kInsetVertical, InPoints(specs.insetBottom));
        host->SetDialogItemValue(dataPage, kShapePopup, std::max<int16_t>(specs.textShape, 1));
    }
    ShowItems(dataPage, {kStartLabel, kStart}, type == kTypeArc || type == kTypeRoundRect);
    ShowItems(dataPage, {kDeltaLabel, kDelta}, type == kTypeArc);
    ShowItems(dataPage, {kAreaLabel, kArea, kPerimeterLabel, kPerimeter}, HasMeasures(type));
    ShowItems(dataPage,
              {kCaption, kInsetsLabel, kInsetHorizontal, kInsetVertical, kInsetHorizontalSign,
               kInsetVerticalSign, kShapePopup},
              type == kTypeText);
}

std::string NumberOfObject() {
    if (specs.objectId == kNoObject) return "";
    std::string text = std::to_string(specs.objectId.value);
    if (specs.objectType == kTypeGroup)
        text += " - " + std::to_string(host->CountMembers(specs.objectId)) + " " +
                LoadResString(kTextObjects).GetResString();
    return text;
}

std::string Measure(double points, int16_t decimals) {
    constexpr int16_t kUnits[] = {0, 1, 8, 5, 10}; // by the document's code
    const auto code = size_t(hostGlobals->currentDocument->unitCode);
    PascalString number;
    host->FormatMeasure(points, decimals, code < std::size(kUnits) ? kUnits[code] : kUnits[0], number, 0);
    return {number + 1, number + 1 + number[0]};
}
} // namespace

void DeclareDataItems(HWND dialog) {
    if (specs.objectType == kTypeNone) specs.objectType = kTypeText;
    host->AddObjectTypeItem(dialog, kTypeItem, kTypeLabel, &specs.objectType);
    host->AddObjectInfoItem(dialog, kSelectionInfo);
    host->AddPopUpMenuItem(dialog, kModePopup, moduleInstance, kTextFirstMode, kTextFirstMode + 1);
    host->AddPopUpMenuItem(dialog, kLineModePopup, moduleInstance, kTextFirstLineMode,
                           kTextFirstLineMode + 1);
    host->AddDialogItemEntry(dialog, kLineModePopup, LoadResString(kTextLengthAngle));
    host->AddPopUpMenuItem(dialog, kShapePopup, moduleInstance, kTextFirstShape, kTextFirstShape + 3);
    specs.mode = kModeSize;
    for (const int32_t popup : {kModePopup, kLineModePopup})
        host->SetDialogItemValue(dialog, popup, specs.mode);
    for (const auto& [item, value, kind, minimum, maximum] : kFields)
        AddLimitedField(dialog, item, kind, minimum, maximum, DecimalsOf(kind), &(specs.*value));
    for (const int32_t inset : {kInsetHorizontal, kInsetVertical})
        AddLimitedField(dialog, inset, kItemNumber, 0, 100, 2);
    host->AddBitmapItem(dialog, kInsetHorizontalSign, moduleInstance, 927);
    host->AddBitmapItem(dialog, kInsetVerticalSign, moduleInstance, 928);
    host->AddCheckBoxItem(dialog, kCaption);
    AddNameField(dialog, kName, kLongestName);
    host->HideDialogItem(dialog, kEntryTitle);
}

void ShowValues() {
    for (const auto& field : kFields)
        host->SetDialogItemValue(dataPage, field.item, InPoints(specs.*field.value));
    host->SetDialogItemText(dataPage, kName, specs.name.c_str());
    host->SetDialogItemText(dataPage, kNumber, NumberOfObject().c_str());
}

void SetLimits() {
    constexpr double kLeastSize = 2;
    for (const int32_t item : {kTop, kLeft, kBottom, kRight}) Limit(item, -kLimit, kLimit);
    for (const int32_t item : {kHeight, kWidth}) Limit(item, -30000, kLimit);
    if (specs.objectType == kTypeLine) return;
    const bool hasEdges = specs.mode == kModeEdges;
    Limit(kTop, -kLimit, hasEdges ? InPoints(specs.bottom) - kLeastSize : kLimit - InPoints(specs.height));
    Limit(kLeft, -kLimit, hasEdges ? InPoints(specs.right) - kLeastSize : kLimit - InPoints(specs.width));
    Limit(kBottom, InPoints(specs.top) + kLeastSize, kLimit);
    Limit(kRight, InPoints(specs.left) + kLeastSize, kLimit);
    Limit(kHeight, 0, kLimit - InPoints(specs.top));
    Limit(kWidth, 0, kLimit - InPoints(specs.left));
}

void RefreshFields() {
    if (IsEntryActive()) return ConfigureStrip();
    const bool isUsable = HasObjectType();
    ShowItems(dataPage, {kEntryTitle}, false);
    ShowItems(dataPage,
              {kSelectionInfo, kFirstLabel, kSecondLabel, kThirdLabel, kFourthLabel, kTop, kLeft, kNameLabel,
               kName, kNumberLabel, kNumber},
              true);
    EnableItems(dataPage, {kFirstLabel, kSecondLabel, kThirdLabel, kFourthLabel}, true);
    EnableItems(dataPage, {kTop, kLeft, kBottom, kRight, kHeight, kWidth, kNameLabel, kName, kNumberLabel},
                isUsable);
    host->DisableDialogItem(dataPage, kNumber);
    if (!isUsable) {
        for (const int32_t item : {kTop, kLeft, kBottom, kRight, kHeight, kWidth})
            host->SetDialogItemValue(dataPage, item, 0);
        for (const int32_t item : {kArea, kPerimeter, kName}) host->SetDialogItemText(dataPage, item, "");
        specs.name.clear();
    }
    ShowItemsOfType(isUsable ? specs.objectType : int16_t(kTypeNone));
    ShowMode(specs.objectType == kTypeLine);
    SetLimits();
    for (const int32_t item : {kTypeItem, kSelectionInfo}) host->InvalidateDialogItem(dataPage, item);
    ConfigureStrip();
}

void ShowMeasures() {
    constexpr double kUnknownArea = -9999;
    constexpr int16_t kAllDecimals = 12;
    const DocumentRecord* document = hostGlobals->currentDocument;
    if (specs.objectId == kNoObject || !document) return;
    const auto decimals = int16_t(document->precision > 0 ? std::log10(document->precision) : 4);
    const GridRecord& grid = document->grid;
    const double scale = grid.scaleFrom ? InPoints(host->DivideFixed(grid.scaleTo, grid.scaleFrom)) : 1;
    const double area = host->GetObjectArea(specs.objectId),
                 perimeter = host->GetObjectPerimeter(specs.objectId);
    // An area is converted to the unit twice.
    const double halfConverted = host->ParseNumber(Measure(area * scale, kAllDecimals).c_str());
    const bool isKnown = area != kUnknownArea;
    host->SetDialogItemText(dataPage, kArea,
                            isKnown ? Measure(halfConverted * scale, decimals).c_str() : "....");
    host->SetDialogItemText(dataPage, kPerimeter,
                            isKnown ? Measure(perimeter * scale, decimals).c_str() : "....");
}

} // namespace objectspecs
