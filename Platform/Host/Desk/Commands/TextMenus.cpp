#include "Platform/Host/Desk/Commands/TextMenus.h"

#include "Core/API/CurveText.h"
#include "Core/API/TextEvents.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/MenuChanges.h"
#include "Platform/Host/Document/Text/Records.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Tools.h"

#include <optional>
#include <utility>

namespace {
struct Look {
    TextStyle style{};
    ParagraphFormat paragraph{};
};

std::optional<Look> LookOfTool(ObjectRef object) {
    TextSelectionStyleParams answer{};
    answer.object = object;
    if (object == ObjectRef{})
        SendToolEvent(kMsgGetTextSelectionStyle, &answer);
    else
        SendObjectMessage(object, kMsgGetTextSelectionStyle, &answer);
    return answer.answered ? std::optional(Look{answer.style, answer.paragraph}) : std::nullopt;
}

Look LookOf(TextRecord& text) {
    Look look{TypingStyle(text), {}};
    uint32_t mask = kParaJustification;
    GetSelectionParagraphFormat(&text, &mask, &look.paragraph);
    return look;
}

// Of the first text in an object.
std::optional<Look> LookOf(ObjectRef object) {
    const int16_t kind = GetObjectKind(object);
    if (kind == kObjKindTool) return LookOfTool(object);
    if (kind == kObjKindText)
        if (const CurrentText text(object); text) return LookOf(*text);
    for (int32_t i = 0; kind == kObjKindGroup && i < CountMembers(object); ++i)
        if (const auto look = LookOf(GetMember(object, i))) return look;
    return {};
}

Look PresentLook() {
    const ViewRecord& view = *hostGlobals->currentView;
    if (view.text && view.editedObject != kNoObject) return LookOf(*view.text);
    if (const auto look = LookOfTool({})) return *look;
    for (const ObjectRef object : SelectedObjects())
        if (const auto look = LookOf(object)) return *look;
    Look look;
    GetCurrentTextStyle(&look.style);
    GetCurrentParagraphFormat(&look.paragraph);
    return look;
}

// Lettering has many styles. Other texts of modules have one, and take what it is to be.
ApplyTextStyleParams ChangeFor(ObjectRef object, const Look& look, ApplyTextStyleParams change) {
    change.object = object;
    if (OwnerCode(GetObjectInfo(object, kInfoOwner)) == kToolCodePathtext) return change;
    TextStyle style = look.style;
    ChangeStyle(style, change);
    change.attributes = {style.font, style.face, 0, style.size, {}};
    if (change.kind == kRemoveFace) change.kind = kAddFace;
    if (change.kind == kChangeSizeBy) change.kind = kGiveSize;
    return change;
}

// False when there is no text in it.
bool ChangeTextsIn(ObjectRef object, const ApplyTextStyleParams& change) {
    if (IsObjectLocked(object)) return false;
    const int16_t kind = GetObjectKind(object);
    if (kind == kObjKindText) {
        KeepText(object);
        StyleText(object, [&](TextRecord& text) { ChangeSelected(text, change); });
        return true;
    }
    if (kind == kObjKindTool) {
        const std::optional<Look> look = LookOfTool(object);
        if (!look) return false;
        ApplyTextStyleParams params = ChangeFor(object, *look, change);
        SendObjectMessage(object, kMsgApplyTextStyle, &params);
        return true;
    }
    if (kind != kObjKindGroup) return false;
    std::vector<ObjectRef> members;
    for (int32_t i = 0; i < CountMembers(object); ++i) members.push_back(GetMember(object, i));
    bool hasText = false;
    for (const ObjectRef member : members) hasText |= ChangeTextsIn(member, change);
    if (hasText) UpdateGroupBounds(object);
    return hasText;
}

// All frames of a story are changed before letters move from one to another.
bool ChangeSelectedTexts(const ApplyTextStyleParams& change) {
    bool hasText = false;
    const int16_t former = std::exchange(hostGlobals->applyingToObjects, int16_t(1));
    for (const ObjectRef object : SelectedObjects()) hasText |= ChangeTextsIn(object, change);
    hostGlobals->applyingToObjects = former;
    const auto flow = [](ObjectRef object, void*) -> int32_t {
        if (IsChainFrame(*FindObject(object))) RelayoutTextObject(object, 0);
        return 0;
    };
    ForEachNestedObject(kSelection, flow, nullptr);
    return hasText;
}

void Apply(const char* name, ApplyTextStyleParams change) {
    const ViewRecord& view = *hostGlobals->currentView;
    if (view.text && view.editedObject != kNoObject) {
        const bool isAtCaret = view.text->selectionStart == view.text->selectionEnd;
        const auto apply = [&](TextRecord& text) { ChangeSelected(text, change); };
        return isAtCaret && change.kind == kGiveAlignment ? ChangeEditedText(name, apply)
                                                          : StyleEditedText(name, apply);
    }
    if (SendToolEvent(kMsgApplyTextStyle, &change))
        return SendNotification(kNotifyTextStyleApplied, nullptr); // also when it is for what is typed next
    bool hasText = false;
    Change(name, [&] {
        // The handles of a group stand elsewhere once its texts have grown.
        InvalidateObject(kSelection, true);
        hasText = ChangeSelectedTexts(change);
        InvalidateObject(kSelection, true);
        if (!hasText) return;
        NoteDocumentChange();
        SendNotification(kNotifyTextStyleApplied, nullptr); // owners may still have to lay their texts out
    });
    if (hasText) return;
    ChangeNewTexts(change);
    SendNotification(kNotifyTextStyleApplied, nullptr);
}

bool MayChangeTexts() {
    return HasActiveDocument() && !GetPaintEditDocument() &&
           !(CountMembers(kSelection) > 0 && IsObjectLocked(kSelection));
}

std::vector<ListedItem> Fonts() {
    const bool isEnabled = MayChangeTexts();
    const std::string present = ShownFace(PresentLook().style.font).face;
    std::vector<ListedItem> items;
    for (const NamedFont& face : InstalledFaces()) {
        const auto choose = [name = face.name] {
            uint8_t hostName[256];
            CopyName(name, hostName, sizeof hostName);
            Apply("Font", {kNoObject, kGiveFont, {GetFontNumber(hostName), 0, 0, 0, {}}});
        };
        items.push_back({face.name, face.name == present, choose, isEnabled});
    }
    return items;
}

std::vector<ListedItem> Sizes() {
    const auto change = [](int16_t points) {
        return [points] { Apply("Size", {kNoObject, kChangeSizeBy, {0, 0, 0, points, {}}}); };
    };
    const bool isEnabled = MayChangeTexts();
    return {{"Larger", false, change(1), isEnabled}, {"Smaller", false, change(-1), isEnabled}};
}

// A face that is there is taken away.
std::vector<ListedItem> Faces() {
    constexpr std::pair<const char*, uint8_t> kFaces[] = {
        {"Plain", 0},
        {"Bold", kFaceBold},
        {"Italic", kFaceItalic},
        {"Underline", kFaceUnderline},
        {"Strikethrough", kFaceStrikeout},
        {"Outline", kFaceOutline},
        {"Shadow", kFaceShadow},
    };
    const bool isEnabled = MayChangeTexts();
    const uint8_t present = PresentLook().style.face;
    std::vector<ListedItem> items;
    for (const auto& [name, face] : kFaces) {
        const int16_t kind = present & face ? kRemoveFace : kAddFace;
        const auto choose = [kind, face = face] { Apply("Style", {kNoObject, kind, {0, face, 1, 0, {}}}); };
        items.push_back({name, face ? (present & face) != 0 : !present, choose, isEnabled});
    }
    return items;
}

std::vector<ListedItem> Alignments() {
    constexpr std::pair<const char*, int16_t> kAlignments[] = {
        {"Left", kAlignLeft}, {"Center", kAlignCenter}, {"Right", kAlignRight}, {"Justified", kAlignFull}};
    const bool isEnabled = MayChangeTexts();
    const int16_t present = PresentLook().paragraph.justification;
    std::vector<ListedItem> items;
    for (const auto& [name, alignment] : kAlignments)
        items.push_back({name, alignment == present,
                         [alignment = alignment] { Apply("Alignment", AlignmentChange(alignment)); },
                         isEnabled});
    return items;
}
} // namespace

void AddTextMenus() {
    ListInMenu("Text > Font", Fonts);
    ListInMenu("Text > Size", Sizes);
    ListInMenu("Text > Style", Faces);
    ListInMenu("Text > Align", Alignments);
}
