// The number fields, and the values of the state that they show.
#include "TOOLPROJ/kits/drafting/Palettes.h"
#include "TOOLPROJ/kits/drafting/Rulers.h"
#include "TOOLPROJ/transformpanel/Geometry/Boxes.h"
#include "TOOLPROJ/transformpanel/Palette/Palette.h"

#include <utility>

namespace transform {
namespace {
struct Field {
    Item item;
    ChangeKind change;
    double TransformState::*value;
    NumberItemKind kind = kItemDocumentUnits;
    int32_t minimum = -30000, maximum = 30000;
    int16_t decimals = -1;
};
constexpr Field kFields[] = {
    {kFieldX, kChangeX, &TransformState::x},
    {kFieldY, kChangeY, &TransformState::y},
    {kFieldEndX, kChangeWidth, &TransformState::width},
    {kFieldEndY, kChangeHeight, &TransformState::height},
    {kFieldWidth, kChangeWidth, &TransformState::width},
    {kFieldHeight, kChangeHeight, &TransformState::height},
    {kFieldDistance, kChangeWidth, &TransformState::width},
    {kFieldAngle, kChangeHeight, &TransformState::height, kItemDegrees, -360, 360, 2},
    {kFieldScaleH, kChangeScale, &TransformState::scaleH, kItemNumber, 0, 500, 1},
    {kFieldScaleV, kChangeScale, &TransformState::scaleV, kItemNumber, 0, 500, 1},
    {kFieldRotation, kChangeRotation, &TransformState::rotationAngle, kItemDegrees, -360, 360, 0},
    {kFieldSkew, kChangeSkew, &TransformState::skewAngle, kItemDegrees, -360, 360, 2},
};

// What the rulers take off a field's value: places are shown from their zero point.
double OriginOf(int32_t item) {
    const TransformState& state = toolData.state;
    if (state.mode == kModeRelative || state.objectKind == 0) return 0;
    const ZVFixedPoint origin = RulerOrigin(state.rightPageOrigin);
    if (item == kFieldX || item == kFieldEndX) return InPoints(origin.h);
    return item == kFieldY || item == kFieldEndY ? InPoints(origin.v) : 0;
}

double DocumentToRuler(int32_t item, double value) {
    return value - OriginOf(item);
}

double RulerToDocument(int32_t item, double value) {
    return value + OriginOf(item);
}

bool DiffersAtPrecision(double first, double second, int decimals) {
    const double factor = std::pow(10, decimals);
    return std::floor(first * factor + 0.5) != std::floor(second * factor + 0.5);
}

void Show(HWND dialog, const Field& field) {
    host->SetDialogItemValue(dialog, field.item, DocumentToRuler(field.item, toolData.state.*field.value));
}
} // namespace

void DeclareFields(HWND dialog) {
    for (const Field& field : kFields)
        AddLimitedField(dialog, field.item, field.kind, field.minimum, field.maximum, field.decimals);
}

ChangeKind KindOfField(int32_t item) {
    const Field* field = std::ranges::find(kFields, item, &Field::item);
    return field == std::end(kFields) ? kChangeNone : field->change;
}

void ShowStateValues(HWND dialog) {
    for (const Field& field : kFields) Show(dialog, field);
}

void ShowModeFields(HWND dialog) {
    for (const Field& field : kFields)
        if (field.change < kChangeScale) Show(dialog, field);
}

bool ReadCommittedField(HWND dialog, int32_t item) {
    TransformState& state = toolData.state;
    ProxyItemRecord proxy{};
    host->GetProxyItem(dialog, kProxy, &proxy);
    const bool hasNewReference = std::exchange(state.referenceIndex, proxy.selected) != proxy.selected;
    const double typed = RulerToDocument(item, host->GetDialogItemValue(dialog, item));
    const double before = std::exchange(state.*std::ranges::find(kFields, item, &Field::item)->value, typed);
    return hasNewReference ||
           (item == kFieldRotation ? DiffersAtPrecision(before, typed, 0) : before != typed);
}

} // namespace transform
