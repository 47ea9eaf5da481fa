// The Info page: inks, line style, opacity and transfer mode of the selection.
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/objectpanel/Module.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace objectspecs {
namespace {
constexpr int32_t kFillInk = 401, kPenInk = 402, kStroke = 405, kDash = 406, kArrow = 407, kOpacity = 408,
                  kMode = 409;
constexpr int32_t kModeMenu = 5318;
constexpr std::pair<int16_t, int> kRowOfMode[] = {{2, 3}, {3, 4},  {4, 5},   {5, 6},   {6, 7},
                                                  {8, 9}, {9, 10}, {12, 11}, {15, 13}, {16, 14}};

ListenerRef listener;

// Inks with a name, and gradients, are an attribute of each object.
bool IsSameInk(AttributeRef a, AttributeRef b) {
    const int32_t size = host->GetFillRecordSize(a);
    char nameOfA[256] = {}, nameOfB[256] = {};
    host->GetAttributeName(a, nameOfA);
    host->GetAttributeName(b, nameOfB);
    return host->GetFillKind(a) == host->GetFillKind(b) && size == host->GetFillRecordSize(b) &&
           (size == 0 || std::memcmp(host->GetFillRecord(a), host->GetFillRecord(b), size_t(size)) == 0) &&
           std::strcmp(nameOfA, nameOfB) == 0;
}

// A variable of the module holds the ink for as long as it is shown.
void ShowInk(HWND page, int32_t item, int32_t key, AttributeRef ink) {
    const VariableRef variable = host->FindModuleVariable(kToolCode, key);
    host->RetainAttribute(ink);
    host->ReleaseAttribute({host->GetVariableValue(variable)});
    host->SetVariableValue(variable, ink.value);
    host->SetDialogItemValue(page, item, ink.value);
}

// Of all that lies in the object; none when they differ.
AttributeRef CommonInk(ObjectRef object, AttributeRef (*inkOf)(ObjectRef)) {
    const std::vector<ObjectRef> leaves = LeavesOf(object);
    const AttributeRef ink = leaves.empty() ? AttributeRef{} : inkOf(leaves.front());
    const bool isCommon =
        std::ranges::all_of(leaves, [&](ObjectRef leaf) { return IsSameInk(inkOf(leaf), ink); });
    return isCommon ? ink : AttributeRef{};
}

void Refresh(HWND page) {
    const ObjectRef object = host->CountMembers(kSelection) == 1 ? host->GetMember(kSelection, 0) : kNoObject;
    ObjectTransparency transparency{255, 1};
    if (object != kNoObject) host->GetObjectTransparency(object, &transparency);
    ShowInk(page, kFillInk, kFillVariable, CommonInk(object, host->GetObjectFill));
    ShowInk(page, kPenInk, kPenVariable, CommonInk(object, host->GetObjectPen));
    for (const int32_t item : {kStroke, kDash, kArrow}) host->InvalidateDialogItem(page, item);
    host->SetDialogItemValue(page, kOpacity, transparency.opacity / 255.0);
    const auto* row =
        std::ranges::find(kRowOfMode, transparency.transferMode, &std::pair<int16_t, int>::first);
    host->SetDialogItemValue(page, kMode, row == std::end(kRowOfMode) ? 1 : row->second);
}

void Build(HWND page) {
    listener = host->NewWindowListener(page);
    host->SubscribeListener(kNotifySelectionChanged, listener);
    for (const int32_t item : {kFillInk, kPenInk}) host->AddInkItem(page, item, {});
    host->AddAttributePaletteItem(page, kStroke, kStrokePalette);
    host->AddAttributePaletteItem(page, kDash, kDashPalette);
    host->AddAttributePaletteItem(page, kArrow, kArrowPalette);
    ColorSpec clear, opaque;
    host->MakeColorFromRGB({0xFF00, 0xFF00, 0xFF00}, &clear);
    host->MakeColorFromRGB({0x4C00, 0x4C00, 0x4C00}, &opaque);
    host->AddGradientSliderItem(page, kOpacity, &clear, &opaque);
    host->AddPopUpMenuItem(page, kMode, hostGlobals->hostInstance, 0, 0);
    host->SetDialogItemMenu(page, kMode, host->LoadMenuResource(hostGlobals->hostInstance, kModeMenu, 0));
    Refresh(page);
}

void ApplyOpacity(HWND page) {
    constexpr double kRounding = 1e-6; // what the slider was given comes back as it was
    host->SetSelectionOpacity(
        std::max<uint8_t>(uint8_t(host->GetDialogItemValue(page, kOpacity) * 255 + kRounding), 1));
}

void ApplyInk(HWND page, int32_t item) {
    const AttributeRef ink{int32_t(host->GetDialogItemValue(page, item))};
    const int32_t token = host->SuspendUpdates(nullptr);
    for (const ObjectRef object : LeavesOf(kSelection)) {
        (item == kFillInk ? host->AssignObjectFill : host->AssignObjectPen)(object, ink);
        host->NotifyObjectChange(object, false);
    }
    host->ResumeUpdates(token, nullptr);
    host->SendNotification(kNotifySelectionChanged, nullptr);
}

template <class Work> void ChangeSelection(HWND page, Text undo, int16_t operation, Work work) {
    if (!MayChangeSelection()) return Refresh(page);
    UndoableChange change;
    if (change.Refusal() || host->ApplyObjectOperation(operation, nullptr) != kNoError) return;
    NameChange(undo);
    work();
    change.End();
}
} // namespace

uint8_t InfoPageProc(HWND page, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        Build(page);
        return 1;
    case kNotifySelectionChanged:
        Refresh(page);
        return 1;
    case kMsgDialogItemHit:
        if (item == kFillInk)
            ChangeSelection(page, kTextUndoFill, kOperationFill, [&] { ApplyInk(page, item); });
        if (item == kPenInk)
            ChangeSelection(page, kTextUndoPen, kOperationPen, [&] { ApplyInk(page, item); });
        if (item == kOpacity)
            ChangeSelection(page, kTextUndoModify, kOperationFill, [&] { ApplyOpacity(page); });
        return 1;
    case kMsgDialogMenuChoice: // the menu's commands are the modes
        ChangeSelection(page, kTextUndoModify, kOperationFill, [&] {
            host->SetSelectionTransferMode(int16_t(static_cast<DialogMenuChoice*>(data)->command));
        });
        return 1;
    case kMsgDialogClose:
        host->DisposeListener(std::exchange(listener, {}));
        host->DisposeMenu(host->GetDialogItemMenu(page, kMode));
        return 0;
    default:
        return 0;
    }
}

} // namespace objectspecs
