// Texts on the screen.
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
} // namespace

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
    procs.DrawSpellingSquiggle = DrawSpellingSquiggle;
    procs.SquigglesSuppressed = SquigglesSuppressed;
}
