#include "TOOLPROJ/Speller/Checking/Walk.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/Speller/Checking/Seams.h"
#include "TOOLPROJ/Speller/Correcting/Replacing.h"
#include "TOOLPROJ/Speller/Dictionaries/Files.h"
#include "TOOLPROJ/Speller/Texts.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"
#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/texts/FontParts.h"

#include <algorithm>

namespace {
constexpr uint32_t kObjectNotChecked = 0x80;

bool IsCheckableObject(ObjectRef object) {
    const ObjectRef group = host->GetOutermostGroup(object);
    return (IsTextObject(object) || IsToolTextObject(object)) && Pages().GetObjectLayer(object) &&
           !(host->GetObjectFlags(group == kNoObject ? object : group) & kObjectNotChecked);
}

// To the object's owner, or without one to the current tool.
void Send(ObjectTextParams& request) {
    if (request.object == kNoObject) {
        host->SendToolEvent(kMsgSelectedText, &request);
    } else if (const int16_t owner =
                   host->FindToolIndex(OwnerCode(host->GetObjectInfo(request.object, kInfoOwner)));
               owner >= 0) {
        host->CallTool(owner, nullptr, kMsgObjectText, &request);
    }
}

std::optional<std::string> ReadToolText(ObjectRef object, bool reports = true) {
    ObjectTextParams request{object, nullptr, 0, nullptr, 0, 0};
    Send(request);
    const OwnedBlock<char> text(request.text);
    if (request.status == kObjectTextAnswered)
        return std::string(std::string_view(text, size_t(std::clamp(request.length, 0, text.Size()))));
    if (reports) host->ReportError(request.status, LoadResString(kTextSpellCheck), nullptr);
    return {};
}

void WriteToolText(ObjectRef object, const std::string& former, const std::string& text) {
    OwnedBlock<char> oldBlock, newBlock;
    if (oldBlock.Allocate(int64_t(former.size() + 1)) || newBlock.Allocate(int64_t(text.size() + 1)))
        return host->ReportError(kOutOfMemory, LoadResString(kTextSpellCheck), nullptr);
    host->MoveBytes(former.c_str(), oldBlock, oldBlock.Size());
    host->MoveBytes(text.c_str(), newBlock, newBlock.Size());
    ObjectTextParams request{object,         oldBlock.Get(),       int32_t(former.size()),
                             newBlock.Get(), int32_t(text.size()), 0};
    Send(request);
}

void ScrollObjectIntoView(ObjectRef object) {
    FixedRect bounds;
    ShortRect view;
    host->GetObjectPlacedBounds(object, &bounds);
    host->GetViewRect(&view);
    const ShortPoint corner = host->DocumentToViewPoint({bounds.top, bounds.left});
    if (!host->PointInRect(corner, &view)) host->ScrollToPoint(corner, true);
}
} // namespace

bool CurrentToolHasText() {
    return ReadToolText(kNoObject, false).has_value();
}

SpellCheck SpellCheck::OfEditedSelection() {
    SpellCheck check({EditedObject()});
    check.isInSelection = true;
    check.position = EditedText()->selectionStart;
    check.selectedEnd = EditedText()->selectionEnd;
    return check;
}

SpellCheck SpellCheck::OfSelectedText(ObjectRef object) {
    SpellCheck check({object});
    if (IsTextObject(object)) check.selectedEnd = int32_t(CharactersIn(object).size());
    return check;
}

bool SpellCheck::ScanTextForMisspelling(std::string_view text, const PairTest& hasPairs, bool ignoresCase) {
    std::optional<CharacterSets> sets;
    while (auto next = NextWord(text, position, hasPairs)) {
        if (!IsMisspelled(ignoresCase ? Raised(next->letters) : next->letters)) continue;
        if (!sets) sets.emplace(CurrentObject());
        if (IsForeign(*next, text, *sets) || IsPartOfCorrectWord(*next, CurrentObject())) continue;
        word = WithoutItsSigns(*next, text, hasPairs);
        position = word.start;
        context = text;
        return true;
    }
    return false;
}

bool SpellCheck::CheckTextObject(ObjectRef object) {
    const PairTest hasPairs = PairsIn(object);
    const std::string_view text = CharactersIn(object);
    return ScanTextForMisspelling(selectedEnd ? text.substr(0, size_t(*selectedEnd)) : text, hasPairs, false);
}

bool SpellCheck::CheckToolText(ObjectRef object) {
    const std::optional<std::string> text = ReadToolText(object);
    return text && ScanTextForMisspelling(*text, nullptr, true);
}

// Corrections may have moved the end of what is selected into the next frame.
void SpellCheck::FollowSelection() {
    const ObjectRef frame = CurrentObject(), next = FrameBehind(frame);
    *selectedEnd -= int32_t(CharactersIn(frame).size());
    if (*selectedEnd > 0 && next != kNoObject) checkObjects.push_back(next);
}

void SpellCheck::LeaveObject() {
    if (!isInSelection) host->DrawActiveText();
    if (selectedEnd) FollowSelection();
    position = 0;
    ++checkIndex;
}

bool SpellCheck::FindNextMisspelling(bool shows) {
    if (checkObjects.empty()) return CheckToolText(kNoObject);
    for (; checkIndex < checkObjects.size(); LeaveObject()) {
        const ObjectRef object = CurrentObject();
        if (!IsCheckableObject(object) ||
            !(IsTextObject(object) ? CheckTextObject(object) : CheckToolText(object)))
            continue;
        if (shows) ShowPageOf(object);
        if (shows && IsTextObject(object)) ScrollObjectIntoView(object);
        return true;
    }
    return false;
}

void SpellCheck::ReplaceInEditedText(const std::string& replacement) {
    TextRecord* const text = EditedText();
    if (!text) return;
    const ObjectRef frame = CurrentObject();
    const int32_t selectionStart = text->selectionStart, lengthBefore = LengthBefore(frame);
    TakePeriodAlong(word, CharactersIn(*text), replacement);
    host->SetTextSelection(word.start, word.start + word.length, text);
    const int32_t length = ReplaceSelectedWord(replacement, true);
    position = text->selectionEnd; // behind the word, or where the frame begins when the one before took it
    if (!selectedEnd) return;
    const int32_t movedBack = LengthBefore(frame) - lengthBefore;
    selectedEnd = std::max(*selectedEnd + length - word.length - movedBack, 0);
    if (isInSelection)
        host->SetTextSelection(std::max(selectionStart - movedBack, 0), *selectedEnd, EditedText());
}

void SpellCheck::ReplaceInToolObject(ObjectRef object, const std::string& replacement) {
    const std::optional<std::string> text = ReadToolText(object);
    if (text && size_t(word.start + word.length) <= text->size()) {
        TakePeriodAlong(word, *text, replacement);
        WriteToolText(object, *text,
                      std::string(*text).replace(size_t(word.start), size_t(word.length), replacement));
    }
    // It has one byte for each letter.
    position = word.start +
               int32_t(HasOtherLetters(replacement) ? FromUTF8(replacement).size() : replacement.size());
}

void SpellCheck::ReplaceWord(const std::string& replacement) {
    const ObjectRef object = CurrentObject();
    if (object != kNoObject && !Pages().IsLayerEditable(Pages().GetObjectLayer(object))) {
        ReportRefusal(kTextReplaceText, kTextLayerLocked);
    } else if (object != kNoObject && host->IsObjectLocked(object)) {
        ReportRefusal(kTextReplaceText, kTextObjectLocked);
        LeaveObject();
    } else if (IsTextObject(object)) {
        host->InsertObject(object);
        ReplaceInEditedText(replacement);
    } else {
        ReplaceInToolObject(object, replacement);
    }
}
