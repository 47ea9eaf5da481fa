#include "TOOLPROJ/typesheet/Attributes/Targets.h"

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/typesheet/Attributes/PartedParagraphs.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Styles/Styles.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {
constexpr int16_t kApplyJustification = 11; // kind of kMsgApplyTextStyle
constexpr uint32_t kAppliedByModule = 0x2;  // of HostGlobals.textApplyFlags

bool IsWholeTextSelected(const TextRecord& text) {
    return text.selectionStart == 0 && text.selectionEnd == text.length;
}

void SetPendingStyle(const StyleDefinition& change) {
    hostGlobals->pendingTextStyle = change.style;
    hostGlobals->pendingTextStyleMask = change.characterMask;
}

// A style of paragraphs that has letters, too.
bool IsForWholeParagraphs(const StyleDefinition& change) {
    return change.format.style && change.style.typeStyle;
}

void WidenToParagraphs(TextRecord& text) {
    const int32_t last = std::max(text.selectionStart, text.selectionEnd - 1);
    text.selectionStart = host->FindParagraphStart(&text, text.selectionStart);
    text.selectionEnd = std::min(host->FindParagraphEnd(&text, last, text.length) + 1, text.length);
}

void ApplyToParagraphs(TextRecord& text, StyleDefinition change) {
    if (const TabSet* tabs = TabsOf(change.format.style))
        change.format.tabSet = host->StoreTabData(&text, tabs);
    if (text.flags & kTextHasExtension && text.extension && text.extension->kind >= kTextSlanted)
        change.paragraphMask &= ~kParaDropCaps;
    const ReplacedValue start(text.selectionStart, text.selectionStart),
        end(text.selectionEnd, text.selectionEnd);
    if (change.paragraphMask & kParaDropCaps && change.format.dropCaps && text.selectionStart == 0) {
        const size_t visible =
            std::string_view(text.characters, size_t(text.length)).find_first_not_of("\r ");
        if (visible != std::string_view::npos) text.selectionStart = int32_t(visible);
        text.selectionEnd = std::max(text.selectionEnd, text.selectionStart);
    }
    if (change.paragraphMask) host->ApplyParagraphFormat(&text, change.paragraphMask, &change.format);
}

// Kerning at a caret belongs to the character before it.
void SelectCharacterBefore(TextRecord& text) {
    text.selectionStart = host->AdjustTextPosition(&text, text.selectionStart, -1);
}

void StyleCharacters(TextRecord& text, const StyleDefinition& change) {
    const ReplacedValue flags(hostGlobals->textApplyFlags, hostGlobals->textApplyFlags | kAppliedByModule);
    if (hostGlobals->doubleByteSystem && change.characterMask & kCharFont &&
        !host->IsDoubleByteFont(change.style.font)) {
        // The host decides what becomes of characters that the font lacks.
        const ReplacedValue applying(hostGlobals->applyingToObjects, 1);
        SetPendingStyle(change);
        host->ApplyPendingStyleToText(kApplyPendingStyle, hostGlobals->currentDocument->textSettings, 0,
                                      &text);
    } else {
        host->SetTextStyle(change.characterMask, &change.style, 0, &text);
    }
    if (hostGlobals->doubleByteSystem) host->NormalizeDoubleByteText(&text);
}

void ApplyToCharacters(TextRecord& text, const StyleDefinition& change) {
    if (!change.paragraphMask) { // which has kept the whole text
        const CharacterChange record{{}, change.style, {}, change.characterMask, kApplyPendingStyle, {}};
        host->RecordTextStyleChange(&record);
    }
    if (change.characterMask == kCharKerning && text.selectionStart == text.selectionEnd &&
        text.selectionStart > 0)
        SelectCharacterBefore(text);
    StyleCharacters(text, change);
}

// A frame must be half as wide again as the drop capitals in it.
void EnsureRoomForDropCap(TextRecord& text) {
    constexpr Fixed kUsualDropCap = 32 * kFixedOne;
    if (!text.paragraphFormat) return;
    Fixed largest = 0;
    for (int32_t i = 0; i < text.paragraphs->formatCount; i++)
        if (const ParagraphFormat& format = text.paragraphs->formats[i]; format.useCount)
            largest = std::max(largest, format.dropCaps == -1 ? kUsualDropCap : format.dropCaps);
    const int room = host->RoundFixed(largest) * 3 / 2;
    // Along the lines.
    const bool isVertical = text.flags & kTextVertical;
    const int16_t start = isVertical ? text.frame.top : text.frame.left;
    int16_t& end = isVertical ? text.frame.bottom : text.frame.right;
    if (room <= 0 || end - start >= room) return;
    host->SetObjectInfo(EditedObject(), 0, kInfoFirst);
    text.fitsWidth = 0;
    end = int16_t(start + room);
}

// Answers the other frames of its chain that have changed, too.
std::vector<ObjectRef> ApplyToSelectedText(TextRecord& text, const StyleDefinition& change) {
    const bool needsRoom = change.paragraphMask & kParaDropCaps || IsWholeTextSelected(text);
    const ReplacedValue start(text.selectionStart, text.selectionStart),
        end(text.selectionEnd, text.selectionEnd);
    if (change.paragraphMask) ApplyToParagraphs(text, change); // recorded with the user's selection
    if (IsForWholeParagraphs(change)) WidenToParagraphs(text);
    if (change.characterMask) ApplyToCharacters(text, change);
    if (needsRoom) EnsureRoomForDropCap(text);
    if (!IsForWholeParagraphs(change) || !host->IsFlowedText(&text)) return {};
    return ChangeInOtherFrames(text, [&](TextRecord& part) { StyleCharacters(part, change); });
}

// The text before it has been changed, and recorded with it.
void ApplyToOverflowBehind(TextExtension* extension, StyleDefinition change) {
    change.paragraphMask &= ~kParaDropCaps;
    if (const ObjectRef overflow = OverflowBehind(extension))
        ChangeFrame(overflow, [&](TextRecord& text) {
            if (change.paragraphMask) ApplyToParagraphs(text, change);
            if (change.characterMask) StyleCharacters(text, change);
        });
}

void ApplyToTextObject(ObjectRef object, const StyleDefinition& change, std::vector<ObjectRef>& others) {
    host->InvalidateObject(object, true);
    if (host->InsertObject(object) != 0 || !EditedText()) return;
    host->SetTextSelection(0, EditedText()->length, EditedText());
    const std::vector<ObjectRef> changed = ApplyToSelectedText(*EditedText(), change);
    others.insert(others.end(), changed.begin(), changed.end());
    host->RelayoutText(EditedText());
    const ReplacedValue mode(hostGlobals->textDrawMode, kTextDrawShown);
    host->DrawActiveText();
    host->InvalidateObject(object, true);
    TextObjectInfo info;
    if (host->GetTextObjectInfo(object, &info)) ApplyToOverflowBehind(info.extension, change);
}

// To a module with texts of its own. `send` answers whether the message was taken.
template <class Send> bool SendTextStyle(ObjectRef object, const StyleDefinition& change, Send send) {
    constexpr size_t kJustificationOffset = 16; // in the settings
    ApplyTextStyleParams params{object, kApplyPendingStyle, {}};
    std::memcpy(&params.attributes, hostGlobals->currentDocument->textSettings, sizeof params.attributes);
    SetPendingStyle(change);
    const ReplacedValue flags(hostGlobals->textApplyFlags, hostGlobals->textApplyFlags | kAppliedByModule);
    if (!send(params)) return false;
    if (!(change.paragraphMask & kParaJustification)) return true;
    params.kind = kApplyJustification;
    std::memcpy(reinterpret_cast<char*>(&params.attributes) + kJustificationOffset,
                &change.format.justification, sizeof change.format.justification);
    send(params);
    return true;
}

void ApplyToToolObject(ObjectRef object, const StyleDefinition& change) {
    const int16_t owner = host->FindToolIndex(OwnerCode(host->GetObjectInfo(object, kInfoOwner)));
    host->InvalidateObject(object, true);
    SendTextStyle(object, change, [&](ApplyTextStyleParams& params) {
        host->CallTool(owner, nullptr, kMsgApplyTextStyle, &params);
        return true;
    });
    host->InvalidateObject(object, true);
}

// The members are listed first, since changing them may change the group.
std::vector<ObjectRef> MembersOf(ObjectRef group) {
    std::vector<ObjectRef> members;
    const auto add = [](ObjectRef member, void* list) {
        static_cast<std::vector<ObjectRef>*>(list)->push_back(member);
        return 0;
    };
    host->ForEachGroupMember(group, add, &members);
    return members;
}

// Whether a text of the host was changed.
bool ApplyToObject(ObjectRef object, const StyleDefinition& change, std::vector<ObjectRef>& others) {
    if (host->IsObjectLocked(object)) return false;
    const int16_t kind = host->GetObjectKind(object);
    if (kind == kObjKindText) ApplyToTextObject(object, change, others);
    if (kind == kObjKindTool) ApplyToToolObject(object, change);
    if (kind != kObjKindGroup) return kind == kObjKindText;
    bool hasChanged = false;
    for (const ObjectRef member : MembersOf(object)) hasChanged |= ApplyToObject(member, change, others);
    if (hasChanged) {
        host->RecalculateObject(object, false);
        host->UpdateGroupBounds(object);
    }
    return hasChanged;
}

void RelinkTextObjects(ObjectRef object) {
    const int16_t kind = host->GetObjectKind(object);
    if (kind == kObjKindGroup && !host->IsOpaqueGroup(object))
        std::ranges::for_each(MembersOf(object), RelinkTextObjects);
    TextObjectInfo info;
    if (kind == kObjKindText && host->GetTextObjectInfo(object, &info) &&
        host->GetTextFlowRecord(info.extension))
        RefreshChangedTextObject(object);
}
} // namespace

ObjectRef OverflowBehind(TextExtension* extension) {
    const TextFlowLinks* const links = host->GetTextFlowRecord(extension);
    const ObjectRef overflow = links && links->overflows & 1 ? links->next : ObjectRef{};
    TextObjectInfo info;
    return overflow && host->GetTextObjectInfo(overflow, &info) && info.length > 0 ? overflow : ObjectRef{};
}

void ChangeFrame(ObjectRef frame, const std::function<void(TextRecord&)>& change) {
    TextRecord* const text = host->NewTextRecord({});
    if (!text) return;
    const OnExit dispose([&] { host->DisposeTextRecord(text); });
    if (host->LoadTextObject(frame, text) != frame) return;
    host->SetTextSelection(0, text->length, text);
    change(*text);
    host->DrawTextRecord(text, frame);
}

void ApplyToEditedText(const StyleDefinition& change) {
    TextRecord& text = *EditedText();
    host->NoteTextChange(&text);
    host->PrepareFlowChange();
    const std::vector<ObjectRef> others = ApplyToSelectedText(text, change);
    if (IsWholeTextSelected(text) && host->IsFlowedText(&text)) ApplyToOverflowBehind(text.extension, change);
    KeepSelectedLetters([&] {
        LayOutEditedText();
        std::ranges::for_each(others, RelinkTextObjects);
    });
}

void ApplyToSelectedObjects(const StyleDefinition& change) {
    std::vector<ObjectRef> objects = MembersOf(kSelection), others;
    const bool isOutermost = !hostGlobals->applyingToObjects;
    if (isOutermost) hostGlobals->objectsReflowNeeded = 0;
    {
        const ReplacedValue applying(hostGlobals->applyingToObjects, 1);
        for (const ObjectRef object : objects) ApplyToObject(object, change, others);
    }
    objects.insert(objects.end(), others.begin(), others.end());
    if (isOutermost && hostGlobals->objectsReflowNeeded && !hostGlobals->refreshingStyles)
        std::ranges::for_each(objects, RelinkTextObjects);
    host->NoteDocumentChange();
}

bool ApplyToEditor(const StyleDefinition& change) {
    return SendTextStyle({}, change, [](ApplyTextStyleParams& params) {
        return host->SendToolEvent(kMsgApplyTextStyle, &params);
    });
}

void ApplyToEditorOrDefaults(const StyleDefinition& change) {
    if (ApplyToEditor(change)) return;
    if (change.paragraphMask) host->SetDefaultParagraphFormat(&change.format, change.paragraphMask);
    if (const TabSet* tabs = TabsOf(change.format.style))
        host->SetCurrentTabData(tabs, int32_t(TabSetSize(tabs->stopCount)));
    if (change.characterMask) host->SetDefaultTextStyle(&change.style, change.characterMask);
}

void KeepSelectedLetters(const std::function<void()>& work) {
    TextRecord* text = EditedText();
    if (!text || !host->IsFlowedText(text)) return work();
    const int32_t offset = host->GetTextEditOffset();
    const int32_t start = offset + text->selectionStart;
    int32_t end = offset + text->selectionEnd;
    const bool isWhole = IsWholeTextSelected(*text) && OverflowBehind(text->extension);
    work();
    text = EditedText();
    if (!text) return;
    const int32_t now = host->GetTextEditOffset();
    // Smaller letters may have found room again, which belong to the whole text.
    if (isWhole) end = std::max(end, now + text->length);
    // Selecting anew forgets the style that was chosen for what is typed next.
    if (now + text->selectionStart != start || now + text->selectionEnd != end)
        host->SelectFlowRange(start, end);
}

void LayOutEditedText() {
    TextRecord* text = EditedText();
    if (!text) return;
    if (host->IsFlowedText(text)) {
        KeepSelectedLetters([&] { host->RelayoutText(text); });
        text = EditedText();
        if (!text) return;
    }
    FixedRect frame;
    host->GetTextBounds(text, &frame);
    host->SetTextObjectFrame(EditedObject(), &frame); // lays it out
    host->InvalidateTextRange(text, 0, text->length, 0, 2);
    host->NoteDocumentChange();
}

void RefreshChangedTextObject(ObjectRef object) {
    constexpr int16_t kModulesChange = 3;
    const QuietChange quiet;
    const ReplacedValue internal(hostGlobals->internalChangeFlag, 1),
        styles(hostGlobals->refreshingStyles, 1), objects(hostGlobals->refreshingObjects, 1),
        mode(hostGlobals->relayoutMode, kModulesChange);
    host->InvalidateObject(object, true);
    host->RefitTextObject(object);
    host->InvalidateObject(object, true);
    host->NoteDocumentChange();
}
