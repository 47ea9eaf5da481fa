// Text on its way to the filter, as far as a font can show it.
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/exportfilter/Walk/WalkState.h"
#include "TOOLPROJ/kits/owners/Scopes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
double Points(Fixed value) {
    return host->ConvertFixedToDouble(value);
}

// Where a run stands, and how its letters are stretched.
struct Placing {
    PageMatrix matrix;
    PathPoint pen;
    double scaleH, scaleV;

    // Turns the run counter-clockwise about its pen.
    void Turn(double cosine, double sine) {
        matrix = matrix.After({cosine, -sine, sine, cosine, pen.x, pen.y});
        pen = {0, 0};
    }

    // Readers of PDF files don't agree whether a text's own stretch moves letters that stand in a column.
    void StretchByMatrix() {
        const double stretch = scaleH / scaleV;
        matrix = matrix.After({stretch, 0, 0, 1, 0, 0});
        pen.x /= stretch;
        scaleH = scaleV;
    }
};

// Two-byte characters stand upright in the middle of their column; single ones lie on their side.
void AdjustForVerticalText(HDC context, std::string_view text, Placing& placing) {
    const ViewSettings& settings = Settings();
    if (text.size() >= 2) {
        const double width = Points(settings.textSize) * placing.scaleH;
        placing.pen.x += width / 2 - Points(settings.verticalTextCenter);
        placing.pen.y -= Points(settings.verticalTextAscent) - width;
        std::swap(placing.scaleH, placing.scaleV);
        placing.StretchByMatrix();
        return;
    }
    int pixels = 0;
    GetCharWidth32A(context, uint8_t(text[0]), uint8_t(text[0]), &pixels);
    placing.pen.x += Points(settings.verticalTextShift);
    placing.pen.y += pixels / walk.pageScale / 2;
    placing.Turn(0, -1);
}

Placing PlaceRun(HDC context, std::string_view text) {
    const ViewSettings& settings = Settings();
    const auto scale = [](Fixed value) { return value ? Points(value) : 1; };
    Placing placing{GetViewMatrix(),
                    {Points(settings.textPen.h), Points(settings.textPen.v)},
                    scale(settings.textScaleH),
                    scale(settings.textScaleV)};
    if (settings.textAngle && !settings.hasMatrix) {
        const double angle = settings.textAngle * std::numbers::pi / 1800;
        placing.Turn(std::cos(angle), std::sin(angle));
    }
    if (settings.textFlags & kVerticalText && host->IsDoubleByteFont(settings.font))
        AdjustForVerticalText(context, text, placing);
    return placing;
}

TextState DescribeRun(const Placing& placing, Fixed width) {
    const ViewSettings& settings = Settings();
    const auto spacing = [](Fixed present, Fixed announced) { return Points(present ? present : announced); };
    const double characterSpacing = spacing(hostGlobals->characterSpacing, walk.characterSpacing);
    const auto [a, b, c, d, e, f] = placing.matrix;
    return {.font = settings.font,
            .style = settings.textFace,
            .size = Points(settings.textSize) * placing.scaleV,
            .leading = walk.leading,
            .charSpacing = characterSpacing,
            .wordSpacing = spacing(hostGlobals->wordSpacing, walk.wordSpacing) - characterSpacing,
            .horizScale = 100 * placing.scaleH / placing.scaleV,
            .x = placing.pen.x,
            .y = placing.pen.y,
            .width = Points(width),
            .matrix = {a, b, 0 - c, 0 - d, e, f}};
}

// Without a line style the pen's size is one that some other shape has left; outlined letters get the line
// that they have on the screen.
LineState LineOfLetters(const TextState& run) {
    if (Settings().lineStyle) return CurrentLineState();
    return run.style & kFaceOutline ? LineState{std::max(0.25, run.size / 48) * walk.pageScale} : LineState{};
}

int32_t TextShapesHook(const char*, int32_t) {
    const ViewSettings& settings = Settings();
    const bool hasPlainFill = settings.fill.visible && settings.fill.kind == kFillColor;
    const bool hasHairline =
        settings.pen.kind == kFillColor && settings.penWidth <= 1 && settings.penHeight <= 1;
    return settings.lineStyle > 1 || !hasPlainFill || (IsTextFramed() && !hasHairline) ||
           settings.textNeedsShapes;
}

int32_t TextHook(HDC context, int16_t h, int16_t v, const char* characters, int32_t length, Fixed advance,
                 int32_t kind, int32_t runWidth) {
    const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    if (procs.NeedsTextShapes(characters, length))
        return walk.hookTable.Saved(TextHook)(context, h, v, characters, length, advance, kind, runWidth);
    if (!kind || length < 1) return 0;
    ViewSettings& settings = Settings();
    if (h || v) host->MovePenTo(h, v);
    const std::string_view text(characters, size_t(length));
    const TextState state = DescribeRun(PlaceRun(context, text), runWidth);
    if (!(settings.textFlags & kVerticalText))
        host->MovePenToFixed(host->ConvertDoubleToFixed(Points(settings.textPen.h) + Points(advance)),
                             settings.textPen.v);
    hostGlobals->textAdvance = host->ConvertDoubleToFixed(Points(hostGlobals->textAdvance) + Points(advance));

    const ReplacedValue plainFace(settings.textFace,
                                  uint8_t(settings.textFace & ~(kFaceOutline | kFaceShadow)));
    procs.PrepareViewFill(&settings.fill);
    if (IsTextFramed()) SetInkColor(settings.pen, true);
    SetInkColor(kind & kDrawFill ? settings.fill : settings.pen, false);
    walk.filter->DrawText(text, state, LineOfLetters(state), walk.port->embedType1);
    return 0;
}

int32_t TextSpacingHook(const char* text, int16_t length, uint8_t flags, const TextRunLayout* run) {
    walk.characterSpacing = hostGlobals->characterSpacing;
    walk.wordSpacing = hostGlobals->wordSpacing;
    return walk.hookTable.Saved(TextSpacingHook)(text, length, flags, run);
}
} // namespace

bool IsTextFramed() {
    return Settings().pen.visible && Settings().lineStyle;
}

void InstallTextHooks(HookTable& table) {
    ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    table.InstallHook(procs.NeedsTextShapes, TextShapesHook);
    table.InstallHook(procs.DrawTextAtPen, TextHook);
    table.InstallHook(procs.SetTextSpacing, TextSpacingHook);
}
