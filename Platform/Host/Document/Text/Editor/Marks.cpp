// What the window shows of texts besides their letters: the caret, the selection, the input method's
// underline and the waves below misspelled words. The caret doesn't blink, so that pictures always have it.
#include "Core/API/SpellerSuite.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Places.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/Gdi.h"

#include <algorithm>

namespace {
struct Box {
    double left, top, right, bottom;
};

// One for each line of a range. The end of a paragraph is shown as wide as a narrow blank.
std::vector<Box> BoxesOf(const TextLayout& layout, int32_t start, int32_t end) {
    std::vector<Box> boxes;
    for (size_t i = LineAt(layout, start); i <= LineAt(layout, std::max(start, end - 1)); i++) {
        const TextLine& line = layout.lines[i];
        Box box{LeftOf(line, start), line.top, LeftOf(line, end), line.top + line.height};
        if (start < end && box.left == box.right) box.right += line.height / 5;
        boxes.push_back(box);
    }
    return boxes;
}

class Inverter {
public:
    Inverter(HDC context, const Affine& toPage) : context(context), toPage(toPage) {}

    void Fill(const Box& box) const {
        const POINT corners[] = {PixelOf(box.left, box.top), PixelOf(box.right, box.top),
                                 PixelOf(box.right, box.bottom), PixelOf(box.left, box.bottom)};
        const HRGN region = CreatePolygonRgn(corners, 4, WINDING);
        InvertRgn(context, region);
        DeleteObject(region);
    }

    void Line(double fromLeft, double fromTop, double toLeft, double toTop) const {
        const POINT from = PixelOf(fromLeft, fromTop), to = PixelOf(toLeft, toTop);
        const int saved = SaveDC(context);
        SelectObject(context, GetStockObject(BLACK_PEN));
        SetROP2(context, R2_NOT);
        MoveToEx(context, from.x, from.y, nullptr);
        LineTo(context, to.x, to.y);
        RestoreDC(context, saved);
    }

private:
    POINT PixelOf(double left, double top) const {
        const ShortPoint pixel = DocumentToViewPoint(ToFixedPoint(toPage({left, top})));
        return {pixel.h, pixel.v};
    }

    const HDC context;
    const Affine toPage;
};

bool HasJapaneseFont(const TextRuns& runs, size_t start, size_t end) {
    for (size_t i = 0; i < runs.size() && size_t(runs[i].start) < end; i++) {
        const bool reachesStart = i + 1 == runs.size() || size_t(runs[i + 1].start) > start;
        if (reachesStart && IsDoubleByteFont(runs[i].style.font)) return true;
    }
    return false;
}

// A mark stays on its characters when their word is mended, added or ignored; so the speller is asked again.
bool IsStillMisspelled(std::string_view characters, const TextRuns& runs, const TextPiece& piece) {
    const void* suite = nullptr;
    if (GetBasicSuite()->AcquireSuite(SpellerSuite::kName, SpellerSuite::kVersion, &suite)) return true;
    auto start = size_t(piece.start), end = start + size_t(piece.length);
    while (start > 0 && uint8_t(characters[start - 1]) > ' ') start--;
    while (end < characters.size() && uint8_t(characters[end - 1]) > ' ' && uint8_t(characters[end]) > ' ')
        end++;
    const auto& speller = *static_cast<const SpellerSuite*>(suite);
    Block<MisspellingRun> run = AllocateBlock(sizeof(MisspellingRun), kMovableZeroed);
    const bool mayHavePairs = hostGlobals->doubleByteSystem && HasJapaneseFont(runs, start, end);
    if (run && mayHavePairs && speller.CheckTextRunDbcs)
        speller.CheckTextRunDbcs(characters.data() + start, int32_t(end - start), &run);
    else if (run && speller.CheckTextRun)
        speller.CheckTextRun(characters.data() + start, int32_t(end - start), &run, true);
    const bool isMisspelled = !run || run->count > 0;
    DisposeBlock(run);
    GetBasicSuite()->ReleaseSuite(SpellerSuite::kName, SpellerSuite::kVersion);
    return isMisspelled;
}

// What is drawn for a file or for measuring has none.
bool ShowsWaves() {
    return CurrentView().purpose.IsForWindow() && !hostGlobals->currentView->settings->drawMode &&
           !hostGlobals->textObjectDrawFlag && hostGlobals->currentDocument->showsSpellingMarks;
}
} // namespace

void DrawTextSelection() {
    const ViewRecord& view = *hostGlobals->currentView;
    if (!view.settings->context) return;
    const TextRecord& text = *view.text;
    const std::shared_ptr<const TextLayout> layout = LayOut(text);
    const Inverter inverter(view.settings->context, LayoutToPage(text, view.editedObject));
    if (text.selectionStart == text.selectionEnd) {
        const TextLine& line = layout->lines[LineOfCaret(*layout)];
        const double left = LeftOf(line, text.selectionStart);
        inverter.Line(left, line.top, left, line.top + line.height);
    } else {
        for (const Box& box : BoxesOf(*layout, text.selectionStart, text.selectionEnd)) inverter.Fill(box);
    }
    if (const auto [start, end] = ComposedRange(); start < end)
        for (const Box& box : BoxesOf(*layout, start, end))
            inverter.Line(box.left, box.bottom, box.right, box.bottom);
}

ZVFixedPoint SelectionCentre() {
    const ViewRecord& view = *hostGlobals->currentView;
    const std::vector<Box> boxes =
        BoxesOf(*LayOut(*view.text), view.text->selectionStart, view.text->selectionEnd);
    const PathPoint centre{(boxes.front().left + boxes.back().right) / 2,
                           (boxes.front().top + boxes.back().bottom) / 2};
    return ToFixedPoint(LayoutToPage(*view.text, view.editedObject)(centre));
}

void DrawSpellingMarks(ObjectRef object) {
    if (!ShowsWaves()) return;
    const CurrentText text(object);
    const auto isMarked = [](const StyledRun& run) { return bool(run.style.flags & kTextMisspelled); };
    if (!text || std::ranges::none_of(ReadRuns(*text), isMarked)) return;
    const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    ViewSettings before;
    procs.SaveViewDrawing(&before);
    procs.ResetViewDrawing();
    ViewSettings& settings = *hostGlobals->currentView->settings;
    settings.hasMatrix = 1;
    settings.matrix = ToMatrix(LayoutToPage(*text, object));
    const std::shared_ptr<const TextLayout> layout = LayOut(*text);
    for (const TextLine& line : layout->lines)
        for (const TextPiece& piece : line.pieces)
            if (isMarked(layout->runs[piece.run]) &&
                IsStillMisspelled(CharactersOf(*text), layout->runs, piece)) {
                const double left = line.left + piece.left;
                DrawSpellingSquiggle(ToFixedPoint({left, line.baseline + 1}),
                                     ToFixedPoint({left + piece.width, line.baseline + 1}), 0, 1);
            }
    procs.RestoreViewDrawing(&before);
}
