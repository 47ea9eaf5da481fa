// Text that other modules read and correct.
#include "TOOLPROJ/kits/texts/FontParts.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
// One byte for each character. What the old and the new text have in common at both ends stays as it is.
void ExchangeText(ObjectTextParams& params, ObjectRef object, int32_t first, int32_t end) {
    const std::string present =
        FirstBytesOf(TextOf(object).Characters().subspan(size_t(first), size_t(end - first)));
    Status status = kNoError;
    if (params.length == 0 && !params.newText) {
        status = host->NewBlock(&params.text, int64_t(present.size()));
        if (status == kNoError) params.length = int32_t(present.copy(params.text, present.size()));
    } else if (params.newLength < 0 || (!params.newText && params.newLength > 0)) {
        status = kBadParameter;
    } else {
        std::string_view before = std::string_view(present).substr(0, size_t(params.length));
        std::string_view after(params.newText, size_t(params.newLength));
        const size_t common = size_t(std::ranges::mismatch(before, after).in1 - before.begin());
        before.remove_prefix(common);
        after.remove_prefix(common);
        for (; !before.empty() && !after.empty() && before.back() == after.back(); after.remove_suffix(1))
            before.remove_suffix(1);
        TextOf(object)->spellStamp = 0;
        if (before != after) {
            const CurveChange change(kTextUndoReplace);
            IsEdited(object) ? RecordEditStateUndo() : RecordChainStateUndo(object);
            first += int32_t(common);
            status = ReplaceTextRange(object, first, first + int32_t(before.size()), after);
        }
    }
    params.status = status == kNoError ? kObjectTextAnswered : status;
}
} // namespace

Status ReplaceTextRange(ObjectRef object, int32_t first, int32_t end, std::string_view bytes) {
    const CurveText text = TextOf(object);
    const int32_t ownEnd = std::min(end, text.Length());
    const std::vector<ChainRange> following = RangesOfChain(object, ownEnd, end);
    CurveStyleElement element = ElementForNewLetters(text, std::max(std::min(first, text.Length() - 1), 0));
    element.style.flags &= ~kTextMisspelled;
    const int16_t font = element.style.font;
    int32_t count = 0;
    for (const FontPart& part : PartsInFonts(CorrectionInFont(std::string(bytes), font), font)) {
        element.style.font = part.font;
        const int32_t at = first + count;
        const int32_t added = InsertRunText(text, at, count == 0 ? ownEnd : at, part.characters, element);
        if (added < 0) return kOutOfMemory;
        count += added;
    }
    for (const ChainRange& range : following) {
        DeleteCurveCharacters(TextOf(range.object), range.first, range.end);
        QueueRelayout(range.object);
    }
    QueueRelayout(object);
    RunRelayoutQueue();
    host->NoteDocumentChange();
    if (IsEdited(object)) {
        const int32_t caret = std::max(Edit().caretIndex, Edit().selectionEnd);
        PlaceCaret(caret < first ? caret : std::max(caret - ownEnd, 0) + first + count);
    }
    return kNoError;
}

void ExchangeObjectText(ObjectTextParams& params) {
    ExchangeText(params, params.object, 0, TextOf(params.object).Length());
}

void ExchangeSelectedText(ObjectTextParams& params) {
    const auto [first, end] = OwnSelection();
    ExchangeText(params, ToolState().editedObject, first < end ? first : 0,
                 first < end ? end : EditedText().Length());
}

} // namespace pathtext
