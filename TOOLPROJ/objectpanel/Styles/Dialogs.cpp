// Defining a style from the shown object, and editing one.
#include "TOOLPROJ/kits/tools/Dialogs.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/tools/NameField.h"
#include "TOOLPROJ/objectpanel/Styles/Styles.h"

#include <utility>

namespace objectspecs {
namespace {
constexpr int16_t kDefineDialog = 500, kEditDialog = 800;
constexpr int32_t kRule = 260, kFillName = 274, kPenName = 275, kCancel = 280, kOK = 281, kStyleName = 282;
constexpr size_t kLongestName = 49;

enum Part { kFill, kPen, kStroke, kDash, kArrow, kPartCount };
constexpr struct {
    uint32_t bit;
    int32_t checkBox, picker;
    int16_t palette; // 0 for an ink
} kParts[kPartCount] = {{kStyleFill, 272, 294, 0},
                        {kStylePen, 273, 295, 0},
                        {kStyleStroke, 276, 296, kStrokePalette},
                        {kStyleDash, 278, 297, kDashPalette},
                        {kStyleArrow, 279, 298, kArrowPalette}};

struct Draft {
    bool isNew;
    std::string name;
    uint32_t mask;
    OwnedAttribute parts[kPartCount];

    Draft(bool isNew, const ObjectStyleRecord& style) : isNew(isNew), name(style.name), mask(style.mask) {
        for (int part = 0; part < kPartCount; ++part)
            Set(part, part == kFill ? style.fill : part == kPen ? style.pen : style.lineStyle);
    }
    void Set(int part, AttributeRef attribute) {
        host->RetainAttribute(attribute);
        parts[part].Reset(attribute);
    }
};

void Show(HWND dialog, const Draft& draft) {
    host->SetDialogItemText(dialog, kFillName, NameOfInk(draft.parts[kFill].Get()).c_str());
    host->SetDialogItemText(dialog, kPenName, NameOfInk(draft.parts[kPen].Get()).c_str());
    for (int part = 0; part < kPartCount; ++part) {
        const bool isIncluded = draft.mask & kParts[part].bit;
        host->SetDialogItemValue(dialog, kParts[part].checkBox, isIncluded);
        if (draft.isNew) continue;
        host->SetDialogItemValue(dialog, kParts[part].picker, draft.parts[part].Get().value);
        EnableItems(dialog, {kParts[part].picker}, isIncluded);
    }
}

void Declare(HWND dialog, const Draft& draft) {
    for (const auto& part : kParts) {
        host->AddCheckBoxItem(dialog, part.checkBox);
        if (draft.isNew) continue;
        part.palette ? host->AddAttributePaletteItem(dialog, part.picker, part.palette)
                     : host->AddInkItem(dialog, part.picker, {});
    }
    for (const int32_t button : {kOK, kCancel}) host->AddButtonItem(dialog, button);
    host->AddHorizontalLineItem(dialog, kRule);
    if (!draft.isNew) return host->SetDialogItemText(dialog, kStyleName, draft.name.c_str());
    AddNameField(dialog, kStyleName, kLongestName);
    host->FocusDialogItem(dialog, kStyleName);
}

void Confirm(HWND dialog, Draft& draft) {
    if (draft.isNew) draft.name = TextOfItem(dialog, kStyleName, kLongestName);
    if (draft.isNew && (draft.name.empty() || IsStyleName(draft.name)))
        Complain(draft.name.empty() ? kTextNoName : kTextDuplicateName);
    else if (draft.mask == 0)
        Complain(kTextNoAttribute);
    else
        return host->EndDialog(dialog, 1);
    if (draft.isNew) host->SelectDialogItemText(dialog, kStyleName, 0, INT16_MAX);
}

void TakeHit(HWND dialog, int32_t item, Draft& draft) {
    for (int part = 0; part < kPartCount; ++part) {
        if (item == kParts[part].picker) draft.Set(part, {int32_t(host->GetDialogItemValue(dialog, item))});
        if (item != kParts[part].checkBox) continue;
        draft.mask ^= kParts[part].bit;
        if (draft.isNew || part > kPen) continue;
        draft.parts[part].Reset(!IsChecked(dialog, item) ? AttributeRef{}
                                : part == kFill          ? host->GetCurrentFill()
                                                         : host->GetCurrentPen());
    }
}

uint8_t StyleDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    if (message != kMsgDialogInit && message != kMsgDialogItemHit) return 0;
    Draft& draft = *static_cast<Draft*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        Declare(dialog, draft);
    } else if (item == kOK || item == kOKItem) {
        Confirm(dialog, draft);
    } else if (item == kCancel || item == kCancelItem) {
        host->EndDialog(dialog, 0);
    } else {
        TakeHit(dialog, item, draft);
    }
    Show(dialog, draft);
    return 1;
}

// One line style from the stroke, the dashes and the arrowheads of three.
OwnedAttribute JoinedLineStyle(Draft& draft) {
    const AttributeRef first = draft.parts[kStroke].Get();
    const LineParts stroke(first), dash(draft.parts[kDash].Get()), arrows(draft.parts[kArrow].Get());
    const bool hasDash = dash.hasDash && (draft.mask & kStyleDash);
    if (first == draft.parts[kDash].Get() && first == draft.parts[kArrow].Get() && hasDash == dash.hasDash)
        return std::move(draft.parts[kStroke]);
    const LineStyleDescription joined{stroke.kind, stroke.data,       stroke.dataSize, hasDash,
                                      dash.dash,   arrows.startArrow, arrows.endArrow};
    return OwnedAttribute(host->NewLineStyle(&joined));
}

// Lets the user work on the draft, and gives `use` the style that comes of it.
template <class Use> void Ask(Draft draft, int16_t dialog, Text title, Use use) {
    if (!RunToolDialog(kToolCode, dialog, StyleDialogProc, &draft, LoadResString(title))) return;
    const OwnedAttribute line = draft.mask & kStyleLine ? JoinedLineStyle(draft) : OwnedAttribute();
    const auto included = [&](Part part) {
        return draft.mask & kParts[part].bit ? draft.parts[part].Get() : AttributeRef{};
    };
    ObjectStyleRecord style{"", included(kPen), included(kFill), line.Get(), draft.mask, 0, {}};
    draft.name.copy(style.name, sizeof style.name - 1);
    use(style);
}
} // namespace

bool MayDefineStyle() {
    const ObjectRef object = SingleSelected();
    return object != kNoObject &&
           (host->GetObjectKind(object) != kObjKindGroup || host->IsOpaqueGroup(object));
}

void DefineStyle() {
    const ObjectRef object = SingleSelected();
    if (object == kNoObject || host->CountMembers(object) > 1)
        return host->DisableDialogItem(palette.stripWindow, kDefineStyle);
    const ObjectStyleRecord own{
        "", host->GetObjectPen(object), host->GetObjectFill(object), host->GetObjectLineStyle(object), 0, 0,
        {}};
    Ask({true, own}, kDefineDialog, kTextDefineStyle, [](const ObjectStyleRecord& style) {
        if (!host->CreateObjectStyle(&style)) return;
        hostGlobals->currentView->changeCount += 2;
        LoadStyles(style.name);
    });
}

void EditChosenStyle() {
    const ObjectStyleRecord before = ChosenStyle();
    Ask({false, before}, kEditDialog, kTextEditStyle, [&](const ObjectStyleRecord& style) {
        if (style.pen != before.pen || style.fill != before.fill || style.lineStyle != before.lineStyle ||
            style.mask != before.mask)
            ReplaceChosenStyle(style);
    });
}

} // namespace objectspecs
