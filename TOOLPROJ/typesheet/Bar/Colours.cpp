// The buttons for the colours of a text's letters, its background and its frame, and for the frame's line.
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/typesheet/Attributes/Targets.h"
#include "TOOLPROJ/typesheet/Bar/Items.h"
#include "TOOLPROJ/typesheet/NamedChange.h"
#include "TOOLPROJ/typesheet/Ruler/Paragraphs.h"

namespace {
constexpr OwnerCode kPathText = FourCC("ZvTe");
constexpr int16_t kStrokesPalette = 25;
constexpr AttributeRef kNoChoice{-1};

// A fill as the host's calls take it apart.
struct Colour {
    const AttributeRef fill;
    const uint32_t kind = host->GetFillKind(fill);
    const void* const data = host->GetFillRecord(fill);
    const int32_t size = host->GetFillRecordSize(fill);
    char name[256] = {};

    explicit Colour(AttributeRef fill) : fill(fill) { host->GetAttributeName(fill, name); }
};

// The edited text's object, or else the selected ones, as they are kept for undo.
ObjectRef KeepTargets(int16_t operation) {
    const OwnedObjectList edited(EditedText() ? host->NewObjectList() : nullptr);
    if (edited) host->AddToObjectList(edited.Get(), EditedObject());
    host->ApplyObjectOperation(operation, edited.Get());
    return EditedText() ? EditedObject() : kSelection;
}

// Texts of the host and on paths.
int32_t TakesColours(ObjectRef object, void* = nullptr) {
    const int16_t kind = host->GetObjectKind(object);
    return kind == kObjKindText ||
           (kind == kObjKindTool && OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kPathText);
}

// A group with a locked member stays as it is.
template <class Change> void ChangeTexts(ObjectRef object, const Change& change) {
    if (object != kSelection && host->IsObjectLocked(object)) return;
    const bool isGroup = host->GetObjectKind(object) == kObjKindGroup;
    for (int32_t i = 0; isGroup && i < host->CountMembers(object); i++)
        ChangeTexts(host->GetMember(object, i), change);
    if (!TakesColours(object)) return;
    host->InvalidateObject(object, true);
    change(object);
    host->InvalidateObject(object, true);
    host->NoteDocumentChange();
}

// A frame that has only its colour, or only its line, wouldn't show.
void ApplyColourToObject(ObjectRef object, const Colour& colour, BarItem button) {
    if (button == kTextColourButton && host->GetObjectKind(object) == kObjKindText) {
        host->SetTextObjectFill(object, colour.fill);
        return host->SetTextObjectTypingFill(object, colour.fill);
    }
    (button == kFrameColourButton ? host->SetObjectPen : host->SetObjectFill)(
        object, colour.kind, colour.data, colour.size, colour.name);
    if (button != kFrameColourButton || !colour.fill ||
        host->IsAttributeVisible(host->GetObjectLineStyle(object)))
        return;
    constexpr PenRecord kPlainPen{kFixedOne, kFixedOne, 0, 0, 5 * kFixedOne, 0, 0, 0};
    host->AssignObjectLineStyle(object, OwnedAttribute(host->NewPlainLineStyle(&kPlainPen)).Get());
}

void ApplyFrameLineToObject(ObjectRef object, AttributeRef line) {
    host->AssignObjectLineStyle(object, line);
    if (line && !host->IsAttributeVisible(host->GetObjectPen(object)))
        host->AssignObjectPen(object, hostGlobals->blackFill);
}

// Another module may be editing a text of its own.
void ApplyColourToNewText(const Colour& colour, BarItem button) {
    EditorFillParams params{
        button == kFrameColourButton, colour.data, colour.size, colour.kind, colour.name, 1};
    host->SendToolEvent(kMsgEditorSetFill, &params);
    if (button != kTextColourButton)
        return host->SetDefaultTextColour(colour.fill,
                                          button == kBackgroundButton ? kTextBackground : kTextFrame);
    TextStyle style{};
    style.fill = colour.fill;
    host->SetDefaultTextStyle(&style, kCharFill);
}

void ApplyTextColour(const Colour& colour, BarItem button) {
    const ReplacedValue isForFrame(hostGlobals->textFrameAttribute, button != kTextColourButton);
    if (EditedText() && button == kTextColourButton) {
        hostGlobals->pendingTextStyle.fill = colour.fill;
        hostGlobals->pendingTextStyleMask = kCharFill;
        host->ApplyPendingTextStyle(kApplyPendingStyle, 0);
        LayOutEditedText();
    } else if (EditedText() || HasSelectedObjects()) {
        ChangeTexts(KeepTargets(button == kFrameColourButton ? kOperationPen : kOperationFill),
                    [&](ObjectRef object) { ApplyColourToObject(object, colour, button); });
    } else {
        ApplyColourToNewText(colour, button);
    }
}

bool CanColour(ObjectRef text) {
    if (text != kNoObject) return true;
    if (!HasSelectedObjects()) return !host->ColourButtonsBlocked();
    return host->ForEachNestedObject(kSelection, TakesColours, nullptr);
}

void UpdateColourButton(RulerToolBar& buttons, BarItem button, AttributeRef fill) {
    buttons.SetSwatch(button, fill);
    buttons.RedrawButton(button);
}
} // namespace

void UpdateColourButtons(HWND bar, const TypeAttributes& attributes) {
    RulerToolBar& buttons = ToolBarsOf(bar).colourBar;
    const ObjectRef text = FindRulerTextObject();
    for (int32_t button = kTextColourButton; button <= kFrameLineButton; button++)
        buttons.EnableButton(button, CanColour(text));
    UpdateColourButton(buttons, kTextColourButton,
                       attributes.IsValid(bit::kFill) ? attributes.fill : kMixedFill);
    if (text == kNoObject) {
        UpdateColourButton(buttons, kBackgroundButton,
                           OwnedAttribute(host->GetDefaultTextColour(kTextBackground)).Get());
        UpdateColourButton(buttons, kFrameColourButton,
                           OwnedAttribute(host->GetDefaultTextColour(kTextFrame)).Get());
        return;
    }
    const bool hasFrame = host->IsAttributeVisible(host->GetObjectLineStyle(text));
    UpdateColourButton(buttons, kBackgroundButton, host->GetObjectFill(text));
    UpdateColourButton(buttons, kFrameColourButton, hasFrame ? host->GetObjectPen(text) : AttributeRef{});
}

void ChooseTextColour(HWND bar, BarItem button) {
    RulerToolBar& buttons = ToolBarsOf(bar).colourBar;
    const POINT below = buttons.PointBelow(button);
    const AttributeRef shown = buttons.SwatchOf(button);
    const AttributeRef choice =
        host->ChooseColourPopup(buttons.window, shown, int16_t(below.x), int16_t(below.y));
    if (choice == kNoChoice) return;
    const OwnedAttribute chosen(choice);
    const bool clears = !chosen && button != kTextColourButton; // letters always have a colour
    if ((!chosen && !clears) || (choice == shown && FindRulerTextObject() != kNoObject)) return;
    MakeNamedChange(kTextUndoColours, [&] { ApplyTextColour(Colour(choice), button); });
    UpdateColourButton(buttons, button, choice);
    host->RefreshAfterEdit();
}

void ChooseTextFrameLine(HWND bar) {
    const RulerToolBar& buttons = ToolBarsOf(bar).colourBar;
    const POINT below = buttons.PointBelow(kFrameLineButton);
    const AttributeRef choice =
        host->ChooseLineStylePopup(buttons.window, kStrokesPalette, int16_t(below.x), int16_t(below.y));
    if (choice == kNoChoice) return;
    const OwnedAttribute line(choice);
    const ReplacedValue isForFrame(hostGlobals->textFrameAttribute, 1);
    if (!EditedText() && !HasSelectedObjects()) return host->SetCurrentLineStyle(line.Get());
    MakeNamedChange(kTextUndoColours, [&] {
        ChangeTexts(KeepTargets(kOperationLineStyle),
                    [&](ObjectRef text) { ApplyFrameLineToObject(text, line.Get()); });
    });
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
    host->RefreshAfterEdit();
}
