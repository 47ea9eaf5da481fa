// The caret and the selection. What is inverted on the screen is remembered, so that it can always be taken
// off again, whatever has become of the text.
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/User/Messages.h"
#include "TOOLPROJ/pathtext/Drawing/Drawing.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Layout/Measure.h"

#include <cstring>

namespace pathtext {

namespace {
void InvertCharacterQuad(const Quad& quad) {
    POINT corners[4];
    std::ranges::transform(quad, corners, [](ZVFixedPoint corner) {
        const ShortPoint pixel = host->DocumentToViewPoint(corner);
        return POINT{pixel.h, pixel.v};
    });
    const HRGN region = CreatePolygonRgn(corners, 4, WINDING);
    if (!region) return;
    InvertRgn(PortSettings().context, region);
    DeleteObject(region);
}

void Invert(const std::optional<Quad>& caret, const std::vector<Quad>& highlight) {
    if (!caret && highlight.empty()) return;
    const InvertedDrawing drawing(kNoObject);
    if (caret) DrawPolygon(kDrawFill, *caret);
    std::ranges::for_each(highlight, InvertCharacterQuad);
    GdiFlush();
}

bool IsBefore(const Quad& first, const Quad& second) {
    return std::memcmp(&first, &second, sizeof first) < 0;
}

// Only what changes is inverted.
void Show(const std::optional<Quad>& caret, std::vector<Quad> highlight) {
    CurveEditState& edit = Edit();
    std::ranges::sort(highlight, IsBefore);
    std::vector<Quad> changed;
    std::ranges::set_symmetric_difference(edit.highlight, highlight, std::back_inserter(changed), IsBefore);
    Invert(std::nullopt, changed);
    edit.highlight = std::move(highlight);
    if (caret.has_value() == edit.caretQuad.has_value() &&
        (!caret || !std::memcmp(&*caret, &*edit.caretQuad, sizeof(Quad))))
        return;
    Invert(std::exchange(edit.caretQuad, caret), {});
    Invert(caret, {});
}

// At the left edge of the character behind it, as tall as what is typed next.
Quad CaretQuad() {
    const CurveText text = EditedText();
    CurveCharacter character = text[Edit().caretIndex];
    if (const auto& typing = Edit().typingStyle)
        MeasureInStyle(character, typing->style, text->settings.verticalPlacement);
    const ZVFixedPoint at = character.theLoc;
    const FixedRect box{Difference(at.v, character.height), at.h, Sum(at.v, character.realDescent),
                        Sum(at.h, host->PixelsToDocumentWidth(1))};
    return OnPage(ToolState().editedObject, GetGlyphQuad(*text, character, box));
}
// The view is painted later, when the change in hand is complete.
void Reveal(const CurveCharacter& character) {
    const ZVFixedPoint at = character.theLoc;
    const Quad place = GetGlyphQuad(*EditedText(), character, {at.v, at.h, at.v, at.h});
    host->ScrollToPoint(host->DocumentToViewPoint(OnPage(ToolState().editedObject, place)[0]), 0);
}

} // namespace

void PlaceCaret(int32_t index) {
    CurveEditState& edit = Edit();
    const CurveText text = EditedText();
    index = std::clamp(index, 0, text.Length());
    if (text[index].angle == kNotPlaced) index = std::min(edit.caretIndex, text.Length());
    edit.caretIndex = index;
    edit.selectionEnd = -1;
    edit.chainSelection.reset();
    edit.caretHidden = true; // until the next blink
    Reveal(text[index]);
}

void ExtendSelectionTo(int32_t index) {
    CurveEditState& edit = Edit();
    index = std::clamp(index, 0, EditedText().Length());
    edit.selectionEnd = index == edit.caretIndex ? -1 : index;
    edit.chainSelection.reset();
    edit.caretHidden = true;
}

void SelectInChain(int32_t fixedEnd, int32_t movingEnd) {
    const int32_t length = EditedText().Length(), offset = ChainOffsetOf(ToolState().editedObject);
    Edit().caretIndex = std::clamp(fixedEnd, 0, length);
    ExtendSelectionTo(movingEnd);
    const auto [first, end] = std::minmax(fixedEnd, movingEnd);
    if (first < end && (first < 0 || end > length)) Edit().chainSelection = {offset + first, offset + end};
}

std::pair<int32_t, int32_t> OwnSelection() {
    const CurveEditState& edit = Edit();
    const int32_t length = EditedText().Length(), caret = std::min(edit.caretIndex, length);
    const int32_t other = edit.selectionEnd < 0 ? caret : std::min(edit.selectionEnd, length);
    return {std::min(caret, other), std::max(caret, other)};
}

std::vector<ChainRange> SelectedRanges() {
    const ObjectRef object = ToolState().editedObject;
    const auto& chain = Edit().chainSelection;
    if (!chain) return RangesOfChain(object, OwnSelection().first, OwnSelection().second);
    std::vector<ChainRange> ranges =
        RangesOfChain(MembersWith(object).front(), chain->globalStart, chain->globalEnd);
    std::erase_if(ranges, [](const ChainRange& range) { return host->IsObjectEditLocked(range.object); });
    return ranges;
}

void DrawEditHighlight() {
    if (!ToolState().edit) return;
    std::vector<Quad> highlight;
    for (const auto& [object, first, end] : SelectedRanges()) {
        if (!host->IsObjectShown(object)) continue;
        const CurveText text = TextOf(object);
        for (const CurveCharacter& character : text.Characters().subspan(size_t(first), size_t(end - first)))
            if (character.angle != kNotPlaced)
                highlight.push_back(OnPage(object, GetGlyphQuad(*text, character, character.encBox)));
    }
    const bool showsCaret = highlight.empty() && !Edit().caretHidden;
    Show(showsCaret ? std::optional(CaretQuad()) : std::nullopt, std::move(highlight));
}

void RedrawEditHighlight() {
    Invert(Edit().caretQuad, Edit().highlight);
}

void EraseEditHighlight() {
    Show(std::nullopt, {});
}

void BlinkCaret() {
    CurveEditState& edit = Edit();
    const uint32_t now = GetTickCount();
    if (edit.blinkTime && now - edit.blinkTime <= GetCaretBlinkTime()) return;
    edit.blinkTime = now;
    edit.caretHidden = !edit.caretHidden || edit.inputActive || edit.selectionEnd >= 0;
}

} // namespace pathtext
