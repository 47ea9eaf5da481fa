// The input method. The host counts the text in bytes, and may name ranges that begin or end inside a
// double-byte character.
#include "Core/API/TextEvents.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Layout/Measure.h"
#include "TOOLPROJ/pathtext/Module/Pointer.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

namespace pathtext {

namespace {
constexpr uint32_t kMsgCompositionOffset = 0x2e000017, kMsgCompositionPlace = 0x2e000018;

int32_t ByteCount(const CurveCharacter& character) {
    return character.count == 2 ? 2 : 1;
}

int32_t ByteOffsetOf(int32_t index) {
    int32_t offset = 0;
    for (const CurveCharacter& character : EditedText().Characters().first(size_t(index)))
        offset += ByteCount(character);
    return offset;
}

// An offset inside a character gives the index behind it.
int32_t CharIndexFromByteOffset(int64_t offset) {
    const std::span characters = EditedText().Characters();
    size_t index = 0;
    for (int32_t passed = 0; passed < offset && index < characters.size(); ++index)
        passed += ByteCount(characters[index]);
    return int32_t(index);
}

// A character that the range only cuts into stays, and the new bytes may complete it.
void InsertCompositionBytes(std::string_view string, int32_t start, int32_t end, int32_t from) {
    const CurveText text = EditedText();
    const int32_t first = CharIndexFromByteOffset(start),
                  behind = std::max(CharIndexFromByteOffset(end), first);
    const bool beginsInside = first > 0 && ByteOffsetOf(first) > start;
    const bool endsInside = behind > first && ByteOffsetOf(behind) > end;
    std::string_view bytes = string.substr(size_t(from));
    const int16_t script = host->GetFontScript(TypingElement().style.font);
    if (!bytes.empty() && host->GetScriptByteType(string.data(), from, script) == kTrailByte) {
        if (beginsInside) text[first - 1].trailByte = uint8_t(bytes.front());
        bytes.remove_prefix(1);
    }
    if (endsInside && !bytes.empty() &&
        host->GetScriptByteType(string.data(), int32_t(string.size()) - 1, script) == kLeadByte) {
        text[behind - 1].txt = uint8_t(bytes.back());
        bytes.remove_suffix(1);
    }
    MeasureCurveCharacters(*text, first - beginsInside, behind);
    Edit().caretIndex = first;
    InsertRunText(text, first, behind - endsInside, bytes, TypingElement());
}

void SetInputAttributes(const InputRangeList& list, int32_t base) {
    constexpr uint8_t kClauseBits = 0x1e;
    constexpr int kFirstKind = 2, kLastKind = 5, kNoClause = 6;
    for (const InputRange& range : std::span(list.ranges, size_t(std::max<int>(list.count, 0)))) {
        const int kind = std::abs(range.kind);
        if (range.start >= range.end || kind < kFirstKind || (kind > kLastKind && range.kind != kNoClause))
            continue;
        const int64_t start = int64_t(base) + range.start, end = int64_t(base) + range.end;
        int32_t offset = 0;
        for (CurveCharacter& character : EditedText().Characters()) {
            if (offset < end && offset + ByteCount(character) > start)
                character.inputAttribute =
                    (character.inputAttribute & ~kClauseBits) | (1 << (kind - 1) & kClauseBits);
            offset += ByteCount(character);
        }
    }
}

void UpdateComposition(const CompositionParams& params) {
    const InputRangeList* const list = params.text ? params.replacements : nullptr;
    if (list && list->count == 0) return;
    const CurveChange change(kTextUndoTyping);
    if (list) DeleteSelection();
    if (!ToolState().edit) return;
    for (int16_t i = 0; list && i + 1 < list->count; i += 2) {
        const InputRange &old = list->ranges[i], &with = list->ranges[i + 1];
        if (with.start >= 0 && with.start <= with.end)
            InsertCompositionBytes({params.text, size_t(with.end)}, Sum(params.base, old.start),
                                   Sum(params.base, old.end), with.start);
    }
    if (params.attributes) SetInputAttributes(*params.attributes, params.base);
    RedrawObject(ToolState().editedObject);
    if (!list) return;
    // What is being composed stays in this object, where the host's offsets find it.
    const ObjectRef path = PathOf(ToolState().editedObject);
    if (const std::optional<CurvePath> curve = PrepareCurvePath(path, EditedText()->settings))
        LayOutCurveText(EditedText(), *curve, GetLocalOrigin(path));
    ToolState().relayoutQueue.erase(ToolState().editedObject.value);
    host->SetObjectFrame(ToolState().editedObject, &EditedText()->objRect);
    RedrawObject(ToolState().editedObject);
    PlaceCaret(CharIndexFromByteOffset(int64_t(params.base) + params.caret));
}

void SetComposing(bool isComposing) {
    Edit().inputActive = isComposing;
    for (CurveCharacter& character : EditedText().Characters()) character.inputAttribute = 0;
}

void StartComposition(int32_t& base) {
    const CurveChange change(kTextUndoTyping);
    RecordEditStateUndo();
    if (Edit().chainSelection) DeleteSelection();
    if (!ToolState().edit) return;
    base = ByteOffsetOf(OwnSelection().first);
    SetComposing(true);
    host->BeginTextInput();
}

void FinishComposition(const CompositionFinishParams& params) {
    const CurveChange change(kTextUndoTyping);
    SetComposing(false);
    FinishInsertion(CharIndexFromByteOffset(int64_t(params.base) + params.length));
}

void SelectByteRange(int32_t (&range)[2]) {
    std::ranges::sort(range);
    SelectInChain(CharIndexFromByteOffset(range[0]), CharIndexFromByteOffset(range[1]));
}
} // namespace

bool TakeCompositionMessage(uint32_t message, void* params) {
    if (message == kMsgCompositionStart)
        StartComposition(As<int32_t>(params));
    else if (message == kMsgCompositionUpdate)
        UpdateComposition(As<CompositionParams>(params));
    else if (message == kMsgCompositionFinish)
        FinishComposition(As<CompositionFinishParams>(params));
    else if (message == kMsgCompositionFont)
        As<CompositionFontParams>(params) = {TypingElement().style.font, 1};
    else if (message == kMsgCompositionQuery)
        As<int16_t>(params) = 1;
    else if (message == kMsgSelectByteRange)
        SelectByteRange(As<int32_t[2]>(params));
    else
        return message == kMsgCompositionOffset || message == kMsgCompositionPlace;
    return true;
}

} // namespace pathtext
