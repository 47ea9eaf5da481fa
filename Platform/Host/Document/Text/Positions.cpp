// Lines, paragraphs and places of a text, and its measures.
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Places.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Strings/Strings.h"

#include <algorithm>

int32_t FindLineOfPosition(TextRecord* text, int32_t position, int32_t) {
    if (text->lineCount < 1) return 0;
    const int32_t* const second = &text->lineStarts[1];
    return int32_t(std::upper_bound(second, second + text->lineCount - 1, position) - second);
}

static int32_t FindParagraphStart(TextRecord* text, int32_t position) {
    return ParagraphStart(CharactersOf(*text), std::clamp(position, 0, text->length));
}

static int32_t FindParagraphEnd(TextRecord* text, int32_t position, int32_t length) {
    return std::min(ParagraphEnd(CharactersOf(*text), std::clamp(position, 0, text->length)), length);
}

// Whether a position lies between the two bytes of a character.
static bool SplitsCharacter(const TextRecord& text, int32_t position) {
    if (position <= 0 || position >= text.length) return false;
    const TextRuns runs = ReadRuns(text);
    const StyledRun& run = runs[RunAt(runs, position)];
    return GetScriptByteType(text.characters + run.start, position - run.start,
                             GetFontScript(run.style.font)) > 0;
}

int32_t AdjustTextPosition(TextRecord* text, int32_t position, int32_t direction) {
    const int32_t next = std::clamp(position + direction, 0, text->length);
    return SplitsCharacter(*text, next) ? next + (direction < 0 ? -1 : 1) : next;
}

// The point is in the text's own space, in whole points.
static int32_t TextOffsetAtPoint(TextRecord* text, const ShortPoint* point, const TextObjectInfo*) {
    const Affine toLayout = Inverse(LayoutToObject(*text)).value_or(Affine());
    return PositionAt(*LayOut(*text), toLayout({double(point->h), double(point->v)}));
}

static void GetTextBounds(TextRecord* text, FixedRect* bounds) {
    text = GivenOrEdited(text);
    *bounds = text ? FrameOf(*text) : FixedRect{};
}

static void GetTextFrameBounds(ObjectRef object, FixedRect* bounds) {
    GetObjectPlacedBounds(object, bounds);
}

static Fixed MeasureTextRun(const char* characters, int32_t length, const TextRunLayout* run) {
    const FontMeasures& measures = MeasuresOf(run->style->font, run->style->face);
    int count = 0;
    for (std::string_view rest(characters, size_t(length)); !rest.empty(); count++)
        rest.remove_prefix(measures.LengthOf(rest));
    double width = WidthOf({characters, size_t(length)}, *run->style);
    width += (ToPoints(run->letterSpacing) + ToPoints(run->extraSpacing)) * count; // the first is the kerning
    width += ToPoints(run->wordSpacing) * double(std::count(characters, characters + length, ' '));
    return ToFixed(width);
}

void BuildTextPositions(TextProcs& procs) {
    procs.FindLineOfPosition = FindLineOfPosition;
    procs.FindParagraphStart = FindParagraphStart;
    procs.FindParagraphEnd = FindParagraphEnd;
    procs.AdjustTextPosition = AdjustTextPosition;
    procs.TextOffsetAtPoint = TextOffsetAtPoint;
    procs.GetTextBounds = GetTextBounds;
    procs.GetTextFrameBounds = GetTextFrameBounds;
    procs.MeasureTextRun = MeasureTextRun;
}
