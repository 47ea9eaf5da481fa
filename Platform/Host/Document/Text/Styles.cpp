// The styles of characters: setting, comparing and merging them.
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {
constexpr uint32_t kTextKeepsLetters = 0x2; // of HostGlobals.textApplyFlags: the user chooses for a text

// Single attributes with the bits by which calls name them, and those of inherited and own attributes.
struct StylePart {
    uint32_t apply, define;
    size_t offset, size;
};
#define PART(apply, define, field)                                                                           \
    { apply, define, offsetof(TextStyle, field), sizeof(TextStyle::field) }
constexpr StylePart kParts[] = {
    PART(kCharFont, kCharFont, font),
    PART(kCharSize, kCharSize, size),
    PART(kCharSize, kCharSize, sizeFraction),
    PART(kCharFill, kCharFill, fill),
    PART(kCharTypeStyle, kCharTypeStyle, typeStyle),
    PART(kCharTypeStyle, kCharTypeStyle, typeStyleMask),
    PART(kCharBaseline, kCharBaseline, baselineShift),
    PART(kCharKerning, kCharKerning, kerning),
    PART(kCharScale, kCharScale, scaleH),
    PART(kCharScale, kCharScale, scaleV),
    PART(kCharScale, kCharScale, scaleHDenominator),
    PART(kCharScale, kCharScale, scaleVDenominator),
    PART(kApplyParagraphIndex, 0, paragraphFormat),
    PART(kApplyFrameColor, kCharFrame, frameColor),
    PART(kApplyFrameLine, kCharFrame, frameLineStyle),
};
#undef PART

constexpr struct {
    uint32_t define;
    uint8_t face;
} kFaces[] = {
    {kCharBold, kFaceBold},       {kCharItalic, kFaceItalic}, {kCharUnderline, kFaceUnderline},
    {kCharOutline, kFaceOutline}, {kCharShadow, kFaceShadow}, {kCharStrikeout, kFaceStrikeout},
};
constexpr struct {
    uint32_t define, flags;
} kFlagGroups[] = {
    {kCharCase, kTextSmallCaps | kTextAllCaps | kTextAllLower | kTextTitleCase},
    {kCharFontLock, kTextFontLocked},
    {kCharStyleLock, kTextStyleLocked},
    {kCharSizeLock, kTextSizeLocked},
};

void CopyPart(const StylePart& part, TextStyle& to, const TextStyle& from) {
    memcpy(reinterpret_cast<char*>(&to) + part.offset, reinterpret_cast<const char*>(&from) + part.offset,
           part.size);
}
bool SamePart(const StylePart& part, const TextStyle& a, const TextStyle& b) {
    return memcmp(reinterpret_cast<const char*>(&a) + part.offset,
                  reinterpret_cast<const char*>(&b) + part.offset, part.size) == 0;
}

// The keep bits say what of the face and of the flags stays as it is.
void Apply(uint32_t mask, const TextStyle& from, TextStyle& to) {
    const TextStyle former = to;
    if (mask & kApplyBaselineReset && from.Size() == 0) mask &= ~kCharSize; // it comes without a size
    for (const StylePart& part : kParts)
        if (mask & part.apply) CopyPart(part, to, from);
    if (mask & kApplyFace) {
        const uint8_t keeps = hostGlobals->styleKeepBits;
        to.face = uint8_t((to.face & keeps) | (from.face & ~keeps));
    }
    if (mask & kApplyKerningChange) to.kerning += from.kerning;
    if (mask & kApplyBaselineReset) to.baselineShift = 0;
    const uint32_t change = mask & (kApplyFlags | kApplySetFlags | kApplyClearFlags);
    if (change == kApplySetFlags)
        to.flags |= from.flags;
    else if (change == kApplyClearFlags)
        to.flags &= ~from.flags;
    else if ((change & kApplyFlags) == kApplyFlags) {
        const uint32_t keeps = hostGlobals->flagsKeepBits;
        to.flags = (to.flags & keeps) | (from.flags & ~keeps);
        if (~keeps & kTextLinked) to.linkId = from.linkId;
    }
    // What is given directly no longer follows the type style.
    if (to.typeStyle && !(mask & kCharTypeStyle)) to.typeStyleMask &= ~CompareTextStyles(&former, &to);
}
} // namespace

void SetTextStyle(uint32_t mask, const TextStyle* style, int32_t, TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text) return;
    const bool mayBeJapanese = !(hostGlobals->textApplyFlags & kTextKeepsLetters);
    ChangeStyles(
        *text, [&](TextStyle& changed) { Apply(mask, *style, changed); }, mayBeJapanese);
}

void SetLetterPen(TextRecord& text, AttributeRef ink) {
    TextStyle style{};
    style.frameColor = ink;
    const bool needsLine = ink && !TypingStyle(text).frameLineStyle;
    if (needsLine) style.frameLineStyle = GetCurrentLineStyle();
    SetTextStyle(kApplyFrameColor | (needsLine || !ink ? kApplyFrameLine : 0), &style, 0, &text);
    ReleaseAttribute(style.frameLineStyle);
}

static void GetTextStyleAt(TextRecord* text, int32_t position, TextStyle* style) {
    const TextRuns runs = ReadRuns(*text);
    *style = runs[RunAt(runs, std::max(position - 1, 0))].style;
}

static uint32_t ApplyMaskOfDifference(const TextStyle& first, const TextStyle& second) {
    uint32_t mask = 0;
    for (const StylePart& part : kParts)
        if (!SamePart(part, first, second)) mask |= part.apply;
    return mask;
}

static void MergeTextStyles(TextStyle* accumulated, uint32_t* mask, const TextStyle* style) {
    uint32_t different = ApplyMaskOfDifference(*accumulated, *style);
    if (ShownFace(accumulated->font).face == ShownFace(style->font).face)
        different &= ~kCharFont; // only their letters are others
    *mask &= ~different;
    accumulated->face &= style->face;
    accumulated->flags &= style->flags;
}

static void NoteSelected(const TextStyle& style) {
    hostGlobals->selectedTextFlags |= style.face;
    hostGlobals->selectedTextStyle |= style.flags;
}

static void GetSelectionTextStyle(uint32_t* mask, TextStyle* style, TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text) return;
    *style = TypingStyle(*text);
    NoteSelected(*style);
    if (text->selectionStart == text->selectionEnd) return; // the letters round a caret may look otherwise
    const TextRuns runs = ReadRuns(*text);
    for (size_t i = RunAt(runs, text->selectionStart); i < runs.size() && runs[i].start < text->selectionEnd;
         i++) {
        NoteSelected(runs[i].style);
        MergeTextStyles(style, mask, &runs[i].style);
    }
}

static void MergeObjectTextStyle(uint32_t* mask, TextStyle* accumulated, const TextObjectInfo* info,
                                 int16_t isFirst) {
    for (int16_t i = 0; i < info->runs->styleCount; i++) {
        if (!info->styles[i].useCount) continue;
        if (isFirst) *accumulated = info->styles[i];
        isFirst = 0;
        NoteSelected(info->styles[i]);
        MergeTextStyles(accumulated, mask, &info->styles[i]);
    }
}

uint32_t CompareTextStyles(const TextStyle* first, const TextStyle* second) {
    uint32_t mask = 0;
    for (const StylePart& part : kParts)
        if (!SamePart(part, *first, *second)) mask |= part.define;
    for (const auto& [define, face] : kFaces)
        if ((first->face ^ second->face) & face) mask |= define;
    for (const auto& [define, flags] : kFlagGroups)
        if ((first->flags ^ second->flags) & flags) mask |= define;
    return mask;
}

namespace {
void CopyTextAttributes(TextStyle* destination, uint32_t mask, const TextStyle* source) {
    for (const StylePart& part : kParts)
        if (mask & part.define) CopyPart(part, *destination, *source);
    for (const auto& [define, face] : kFaces)
        if (mask & define) destination->face = uint8_t((destination->face & ~face) | (source->face & face));
    for (const auto& [define, flags] : kFlagGroups)
        if (mask & define) destination->flags = (destination->flags & ~flags) | (source->flags & flags);
}

// What new texts begin with.
struct NewTextStyle {
    TextStyle style{};
    DocumentFont font{}; // each document has a number of its own for it
    bool isKnown = false;
    bool holdsAttributes = false; // it begins with the host's black, which stays anyway
};

void KeepFont(NewTextStyle& current) {
    const DocumentFont* const font = FontEntry(current.style.font);
    current.font = font ? *font : DocumentFont{};
}

TextStyle& CurrentStyle() {
    NewTextStyle& current = State<NewTextStyle>();
    if (!current.isKnown) {
        current.isKnown = true;
        current.style.font = DefaultFont();
        current.style.size = 12;
        current.style.scaleH = current.style.scaleV = 1;
        current.style.scaleHDenominator = current.style.scaleVDenominator = 1;
        current.style.fill = hostGlobals->blackFill;
        KeepFont(current);
    }
    if (current.font.name[0]) current.style.font = AddMissingFont(&current.font);
    return current.style;
}
} // namespace

void GetCurrentTextStyle(TextStyle* style) {
    *style = CurrentStyle();
}

void SetDefaultTextStyle(const TextStyle* style, uint32_t mask) {
    NewTextStyle& current = State<NewTextStyle>();
    const TextStyle former = CurrentStyle();
    Apply(mask, *style, current.style);
    KeepFont(current);
    ForEachAttribute(current.style, RetainAttribute);
    if (std::exchange(current.holdsAttributes, true)) ForEachAttribute(former, ReleaseAttribute);
    if (DocumentRecord* const document =
            hostGlobals->currentDocument) { // for modules with texts of their own
        document->textFont = CurrentStyle().font;
        document->textStyle = CurrentStyle().face;
        document->textSize = CurrentStyle().size;
    }
}

static void ApplyPendingStyleToText(int32_t, void*, int32_t, TextRecord* text) {
    const uint32_t former =
        std::exchange(hostGlobals->textApplyFlags, hostGlobals->textApplyFlags | kTextKeepsLetters);
    SetTextStyle(hostGlobals->pendingTextStyleMask, &hostGlobals->pendingTextStyle, 0, text);
    hostGlobals->textApplyFlags = former;
}

static void ApplyPendingTextStyle(int32_t, int32_t) {
    if (TextRecord* text = GivenOrEdited(nullptr)) {
        if (text->selectionStart != text->selectionEnd)
            KeepTextOfChange(hostGlobals->currentView->editedObject);
        ApplyPendingStyleToText(0, nullptr, 0, text);
        RelayoutText(text);
    }
}

static void ApplyPendingStyleToObject(ObjectRef object, int32_t) {
    KeepTextOfChange(object);
    ChangeText(object, [](TextRecord& text) { ApplyPendingStyleToText(0, nullptr, 0, &text); });
}

void ChangeStyles(TextRecord& text, const std::function<void(TextStyle&)>& change, bool mayBeJapanese) {
    if (text.selectionStart == text.selectionEnd) {
        TextStyle typed = TypingStyle(text);
        change(typed);
        SetTypingStyle(text, &typed);
        typed.paragraphFormat = 0;
        if (text.length == 0) WriteRuns(text, {{0, typed}}); // so that it is stored with the object
        return;
    }
    const RunPlaces places = PlacesOfRuns(text, text.selectionStart, text.selectionEnd);
    TextRuns runs = ReadRuns(text, places);
    const size_t first = SplitRuns(runs, text.selectionStart, text.length);
    size_t last = SplitRuns(runs, text.selectionEnd, text.length);
    for (size_t i = first; i < std::min(last, runs.size()); i++) {
        const int16_t former = runs[i].style.font;
        change(runs[i].style);
        if (runs[i].style.font == former) continue;
        int32_t start = runs[i].start;
        for (const FontRun& kept :
             FontsKeepingLetters(CharactersOf(text, runs, i), former, runs[i].style.font, mayBeJapanese)) {
            if (start > runs[i].start) {
                i = SplitRuns(runs, start, text.length);
                last++;
            }
            runs[i].style.font = kept.font;
            start += int32_t(kept.characters.size());
        }
    }
    ExchangeRuns(text, places, runs, 0);
}

void BuildTextStyles(TypeStyleProcs& procs) {
    procs.SetTextStyle = SetTextStyle;
    procs.GetTextStyleAt = GetTextStyleAt;
    procs.GetSelectionTextStyle = GetSelectionTextStyle;
    procs.CompareTextStyles = CompareTextStyles;
    procs.CopyTextAttributes = CopyTextAttributes;
    procs.MergeTextStyles = MergeTextStyles;
    procs.MergeObjectTextStyle = MergeObjectTextStyle;
    procs.ApplyPendingTextStyle = ApplyPendingTextStyle;
    procs.ApplyPendingStyleToText = ApplyPendingStyleToText;
    procs.ApplyPendingStyleToObject = ApplyPendingStyleToObject;
    procs.GetCurrentTextStyle = GetCurrentTextStyle;
    procs.SetDefaultTextStyle = SetDefaultTextStyle;
}
