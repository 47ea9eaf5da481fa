// Texts on the screen, and the clipboard of texts.
#include "Core/API/Drawing.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Drawing.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <utility>

namespace {
constexpr uint32_t kWithoutSquiggles = 0x40000000;

void InvalidateTextArea(TextRecord*, int32_t, int32_t, const ShortRect*, int32_t) {
    InvalidateEditedText();
}
void InvalidateTextRange(TextRecord*, int32_t, int32_t, int32_t, int32_t) {
    InvalidateEditedText();
}

void UpdateTextDisplay() {
    UpdateRepelledTextsNow();
    InvalidateEditedText();
    RefreshDocumentWindow();
}

void DrawTextRecordInRect(const ShortRect* frame, TextRecord* text, int32_t, int32_t, int32_t) {
    const ShortRect former = text->frame;
    text->frame = *frame;
    RelayoutScratchText(text);
    DrawTextOf(*text, kNoObject);
    text->frame = former;
}

void DrawTextCharacters(void*, ObjectRef object, int32_t) {
    DrawTextCharactersOf(object);
}

// Copied characters with their styles.
struct TextClipboard {
    std::string characters;
    TextRuns runs;
};
} // namespace

void CopyTextSelection(TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text || text->selectionStart == text->selectionEnd) return;
    TextClipboard& clipboard = State<TextClipboard>();
    const TextRuns former = std::exchange(clipboard.runs, {});
    clipboard.characters.assign(text->characters + text->selectionStart,
                                text->characters + text->selectionEnd);
    const TextRuns runs = ReadRuns(*text);
    for (size_t i = RunAt(runs, text->selectionStart); i < runs.size() && runs[i].start < text->selectionEnd;
         i++) {
        clipboard.runs.push_back(runs[i]);
        clipboard.runs.back().start = std::max(runs[i].start - text->selectionStart, 0);
        clipboard.runs.back().style.paragraphFormat = 0;
    }
    // What is copied may be deleted before it is pasted.
    for (const StyledRun& run : clipboard.runs) ForEachAttribute(run.style, RetainAttribute);
    for (const StyledRun& run : former) ForEachAttribute(run.style, ReleaseAttribute);
}

void PasteIntoTextRecord(TextRecord* text) {
    text = GivenOrEdited(text);
    const TextClipboard& clipboard = State<TextClipboard>();
    if (!text || clipboard.characters.empty()) return;
    const int32_t start = text->selectionStart, count = int32_t(clipboard.characters.size());
    DeleteSelectedText(text);
    InsertText(clipboard.characters.data(), count, text);
    TextRuns runs = ReadRuns(*text);
    const size_t first = SplitRuns(runs, start, text->length);
    const size_t last = std::min(SplitRuns(runs, start + count, text->length), runs.size());
    TextRuns pasted = clipboard.runs;
    for (StyledRun& run : pasted) run.start += start;
    runs.erase(runs.begin() + ptrdiff_t(first), runs.begin() + ptrdiff_t(last));
    runs.insert(runs.begin() + ptrdiff_t(first), pasted.begin(), pasted.end());
    WriteRuns(*text, runs);
}

uint8_t CanPasteClipboard(void*, void*) {
    return !State<TextClipboard>().characters.empty();
}

// A red wave of whole points below the characters.
void DrawSpellingSquiggle(ZVFixedPoint from, ZVFixedPoint to, int32_t, int32_t) {
    const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    std::vector<ZVFixedPoint> points;
    // Words at the end of a very long line lie where places end.
    for (int64_t h = from.h; h <= to.h && points.size() < INT16_MAX; h += 2 * kFixedOne)
        points.push_back({Add(from.v, points.size() % 2 ? 2 * kFixedOne : 0), Fixed(h)});
    ViewSettings former;
    procs.SaveViewDrawing(&former);
    ColorSpec red;
    MakeColorFromRGB({0xffff, 0, 0}, &red);
    procs.ResetViewPen();
    procs.SetViewPen(kFillColor, &red, sizeof red, nullptr);
    procs.DrawViewPolygon(kDrawFrame, points.data(), int16_t(points.size()));
    procs.RestoreViewDrawing(&former);
}

static uint8_t SquigglesSuppressed(int32_t) {
    return !hostGlobals->currentView->settings->context || hostGlobals->textApplyFlags & kWithoutSquiggles;
}

void BuildTextDisplay(TextProcs& procs) {
    procs.InvalidateTextArea = InvalidateTextArea;
    procs.InvalidateTextRange = InvalidateTextRange;
    procs.UpdateTextDisplay = UpdateTextDisplay;
    procs.DrawTextRecordInRect = DrawTextRecordInRect;
    procs.DrawTextCharacters = DrawTextCharacters;
    procs.CopyTextSelection = CopyTextSelection;
    procs.PasteIntoTextRecord = PasteIntoTextRecord;
    procs.CanPasteClipboard = CanPasteClipboard;
    procs.DrawSpellingSquiggle = DrawSpellingSquiggle;
    procs.SquigglesSuppressed = SquigglesSuppressed;
}
