#include "TOOLPROJ/pathtext/Editing/Styling.h"

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/pathtext/Editing/Editor.h"
#include "TOOLPROJ/pathtext/Objects/Following.h"
#include "TOOLPROJ/pathtext/Objects/PathLink.h"

#include <cstring>

namespace pathtext {

namespace {
// ApplyTextStyleParams.kind
constexpr int16_t kAddFace = 1, kSetFont = 4, kSetJustification = 11, kChangeSize = 16, kRemoveFace = 51,
                  kApplyPending = 64;
constexpr uint32_t kAllLocked = 0x80;
constexpr uint32_t kPaints = kCharFill | kApplyFrameColor | kApplyFrameLine;

int16_t JustificationIn(const ApplyTextStyleParams& params) {
    constexpr size_t kOffset = 10;
    int16_t justification;
    std::memcpy(&justification, params.attributes.reserved + kOffset, sizeof justification);
    return justification;
}

// A link's style leaves the text its own colours.
void MergePendingStyle(TextStyle& style) {
    constexpr uint32_t kPlainParts =
        kCharFont | kCharSize | kCharFill | kCharTypeStyle | kCharBaseline | kCharKerning | kCharScale;
    const TextStyle& pending = hostGlobals->pendingTextStyle;
    uint32_t mask = hostGlobals->pendingTextStyleMask;
    if (mask & kApplySetFlags && pending.flags & kTextLinkStyle && mask & kPaints) {
        style.flags |= kTextLinkStyle;
        mask &= ~kPaints;
    }
    if (mask & kApplyBaselineReset && pending.Size() == 0) mask &= ~kCharSize; // it comes without a size
    host->CopyTextAttributes(&style, mask & kPlainParts, &pending);
    if (mask & kApplyFrameColor) style.frameColor = pending.frameColor;
    if (mask & kApplyFrameLine) style.frameLineStyle = pending.frameLineStyle;
    if (mask & kApplyKerningChange) style.kerning = Sum(style.kerning, pending.kerning);
    if (mask & kApplyBaselineReset) style.baselineShift = 0;
    const auto merged = [](uint32_t own, uint32_t given, uint32_t kept) {
        return (own & kept) | (given & ~kept);
    };
    if (mask & kApplyFace) style.face = uint8_t(merged(style.face, pending.face, hostGlobals->styleKeepBits));
    const uint32_t change = mask & (kApplyFlags | kApplySetFlags | kApplyClearFlags);
    if (change == kApplySetFlags) style.flags |= pending.flags;
    if (change == kApplyClearFlags) style.flags &= ~pending.flags;
    if ((change & kApplyFlags) != kApplyFlags) return;
    style.flags = merged(style.flags, pending.flags, hostGlobals->flagsKeepBits);
    if (!(hostGlobals->flagsKeepBits & kTextLinked)) style.linkId = pending.linkId;
}

void MergeStyleChange(TextStyle& style, const ApplyTextStyleParams& params) {
    const auto isFree = [&](uint32_t lock) { return !(style.flags & (lock | kAllLocked)); };
    const auto& change = params.attributes;
    if (params.kind == kSetFont && isFree(kTextFontLocked)) style.font = change.font;
    if (params.kind == kAddFace && isFree(kTextStyleLocked))
        style.face = change.style ? style.face | change.style : 0;
    if (params.kind == kRemoveFace && isFree(kTextStyleLocked)) style.face &= ~change.style;
    if (params.kind == kChangeSize && isFree(kTextSizeLocked))
        style.size = int16_t(std::clamp(style.size + change.size, 1, INT16_MAX));
    if (params.kind == kApplyPending) MergePendingStyle(style);
}

constexpr uint32_t kAppliedByModule = 0x2; // of HostGlobals.textApplyFlags

struct FontStretch {
    int32_t first, end; // characters
    int16_t font;
};

// A font tells which letters the bytes are, and the host which fonts keep them with a new face.
std::vector<FontStretch> FontsWithLetters(CurveText curve, int32_t first, int32_t end, int16_t former,
                                          int16_t wanted) {
    std::vector<FontStretch> stretches{{first, end, wanted}};
    std::string bytes;
    std::vector<int32_t> starts; // of each character
    for (int32_t i = first; i < end; ++i) {
        starts.push_back(int32_t(bytes.size()));
        bytes += BytesOf(curve[i]);
    }
    TextRecord* const text = host->NewTextRecord({});
    if (!text) return stretches;
    const OnExit dispose([&] { host->DisposeTextRecord(text); });
    TextStyle style{};
    style.font = former;
    host->SetTextStyle(kCharFont, &style, 0, text);
    host->InsertText(bytes.data(), int32_t(bytes.size()), text);
    host->SetTextSelection(0, text->length, text);
    style.font = wanted;
    const ReplacedValue flags(hostGlobals->textApplyFlags, hostGlobals->textApplyFlags | kAppliedByModule);
    host->SetTextStyle(kCharFont, &style, 0, text);
    stretches.clear();
    for (int16_t i = 0; i < text->runs->runCount; ++i) {
        const TextRun& run = text->runs->runs[i];
        const auto start = std::ranges::lower_bound(starts, run.start);
        if (start == starts.end()) break;
        const int32_t at = first + int32_t(start - starts.begin());
        if (!stretches.empty()) stretches.back().end = at;
        stretches.push_back({at, end, text->styles[run.style].font});
    }
    return stretches;
}

// Menus and the Type palette give a face. Who is about to type or replace letters gives the font that has
// them.
bool KeepsLetters(const ApplyTextStyleParams& params) {
    return params.kind == kSetFont || hostGlobals->textApplyFlags & kAppliedByModule;
}

void RestyleKeepingLetters(CurveText text, const ChainRange& range, const ApplyTextStyleParams& params) {
    std::vector<FontStretch> others; // behind the first one of each style
    int32_t next = std::max(range.first, 0);
    Restyle(text, range.first, range.end, [&](TextStyle& style, std::string_view firstBytes) {
        const int32_t first = std::exchange(next, next + int32_t(firstBytes.size()));
        const int16_t former = style.font;
        MergeStyleChange(style, params);
        if (style.font == former || !KeepsLetters(params)) return;
        const std::vector<FontStretch> fonts = FontsWithLetters(text, first, next, former, style.font);
        style.font = fonts[0].font;
        others.insert(others.end(), fonts.begin() + 1, fonts.end());
    });
    for (const auto& [first, end, font] : others)
        Restyle(text, first, end, [font = font](TextStyle& style, std::string_view) { style.font = font; });
}

void ApplyStyleChange(const ChainRange& range, const ApplyTextStyleParams& params) {
    const CurveText text = TextOf(range.object);
    if (params.kind == kSetJustification)
        SetAlignment(*text, JustificationIn(params));
    else
        RestyleKeepingLetters(text, range, params);
    QueueRelayout(range.object, true);
    host->NoteDocumentChange();
}

// Applies one attribute as the pending style.
void ApplyPaint(uint32_t mask, AttributeRef attribute, void (*apply)(const ApplyTextStyleParams&),
                ObjectRef object) {
    TextStyle paint{};
    paint.fill = paint.frameColor = paint.frameLineStyle = attribute;
    host->KeepWhileNamed(attribute); // the typing style may be all that names it
    const ReplacedValue style(hostGlobals->pendingTextStyle, paint);
    const ReplacedValue parts(hostGlobals->pendingTextStyleMask, mask);
    apply({object, kApplyPending, {}});
}

void Report(TextSelectionStyleParams& report, CurveText text, int32_t first, int32_t end) {
    report.answered = 1;
    report.characterMask = UINT32_MAX;
    report.paragraphMask |= kParaJustification | kParaStyle;
    report.paragraph.justification = JustificationOf(*text);
    report.paragraph.style = {};
    std::set<int16_t> seen;
    for (int32_t i = first; i < std::max(end, first + 1); ++i) {
        const int16_t index = text->numOfCharacters ? text[i].styleIndex : int16_t(0);
        if (!seen.insert(index).second) continue;
        const TextStyle style = GetCurveStyleElement(*text, index).style;
        hostGlobals->selectedTextFlags |= style.face;
        hostGlobals->selectedTextStyle |= style.flags;
        if (i == first)
            report.style = style;
        else
            host->MergeTextStyles(&report.style, &report.characterMask, &style);
    }
    report.style.typeStyle = {};
    report.characterMask |= kCharTypeStyle;
}
} // namespace

void ApplyTextStyleMessage(const ApplyTextStyleParams& params) {
    const CurveChange change(kTextUndoStyle);
    RecordEditStateUndo();
    const ObjectRef object = ToolState().editedObject;
    const Caret before = Edit();
    std::vector<ChainRange> ranges = SelectedRanges();
    if (ranges.empty() && params.kind == kSetJustification) ranges = {{object, 0, 0}};
    if (ranges.empty() && params.kind == kApplyPending &&
        hostGlobals->pendingTextStyleMask & kApplyKerningChange) {
        ranges = {{object, before.caretIndex - 1, before.caretIndex}};
    } else if (ranges.empty()) {
        Edit().typingStyle = TypingElement();
        MergeStyleChange(Edit().typingStyle->style, params);
    }
    for (const ChainRange& range : ranges) ApplyStyleChange(range, params);
    RunRelayoutQueue();
    // The same characters stay selected, wherever they have flowed.
    if (const auto& chain = before.chainSelection)
        SelectInChain(chain->globalStart - ChainOffsetOf(object), chain->globalEnd - ChainOffsetOf(object));
    else
        SelectInChain(before.caretIndex, before.selectionEnd < 0 ? before.caretIndex : before.selectionEnd);
    SetKeyboardScriptFromCaret();
}

void ApplyFillMessage(EditorFillParams& params) {
    const OwnedAttribute fill(params.kind ? host->NewFill(params.kind, params.data, params.size, params.name)
                                          : AttributeRef{});
    if (!hostGlobals->textFrameAttribute && (fill || !params.kind))
        ApplyPaint(params.which ? kApplyFrameColor : kCharFill, fill.Get(), ApplyTextStyleMessage, {});
    params.unhandled = 0;
}

// What isn't named stays as the selection has it, if it agrees.
void ApplyLineStyleMessage(EditorLineStyleParams& params) {
    constexpr int32_t kDashChange = 3;
    params.unhandled = 0;
    TextSelectionStyleParams present{};
    ReportSelectionStyle(present);
    LineStyleDescription line{};
    if (present.characterMask & kApplyFrameLine)
        host->GetLineStyleDescription(present.style.frameLineStyle, &line);
    const OnExit dispose([&] { host->DisposeLineStyleDescription(&line); });
    if (params.change == kDashChange) {
        line.hasDash = params.dash != nullptr;
        if (params.dash) line.dash = *static_cast<const DashRecord*>(params.dash);
    } else {
        if (!params.pen || host->ResizeBlock(&line.data, sizeof(PenRecord)) != kNoError) return;
        host->MoveBytes(params.pen, line.data, line.dataSize = sizeof(PenRecord));
        line.kind = params.kind;
    }
    const OwnedAttribute lineStyle(line.kind ? host->NewLineStyle(&line) : AttributeRef{});
    if (lineStyle && !hostGlobals->textFrameAttribute)
        ApplyPaint(kApplyFrameLine, lineStyle.Get(), ApplyTextStyleMessage, {});
}

void ReportSelectionStyle(TextSelectionStyleParams& report) {
    const auto [first, end] = OwnSelection();
    Report(report, EditedText(), first < end ? first : std::max(first - 1, 0), end);
    if (first == end) report.style.font = TypingElement().style.font;
    if (first != end || !Edit().typingStyle) return;
    report.style = Edit().typingStyle->style; // whatever the letter before it looks like
    hostGlobals->selectedTextFlags = report.style.face;
    hostGlobals->selectedTextStyle = report.style.flags;
}

void ReportObjectStyle(TextSelectionStyleParams& report) {
    Report(report, TextOf(report.object), 0, TextOf(report.object).Length());
}

void ApplyCurveTextAttributes(const ApplyTextStyleParams& params) {
    const ObjectRef object = params.object, next = NextChainObject(object);
    const CurveChange change(kTextUndoStyle);
    RecordChainStateUndo(object);
    if (IsOverflowObject(next)) ApplyStyleChange({next, 0, TextOf(next).Length()}, params);
    ApplyStyleChange({object, 0, TextOf(object).Length()}, params);
    RunRelayoutQueue();
    if (params.kind != kSetJustification) ToolState().newTextDefaults = TextOf(object)->settings;
    const ReplacedValue own(reactsToLinks, false);
    host->ReportObjectOperation(object, kOperationGeometry);
}

void TakeObjectAttribute(ObjectRef object, uint32_t message, AttributeRef attribute) {
    const bool isFill = message == kMsgAttributeFillChanged;
    if (!hostGlobals->textFrameAttribute) {
        const uint32_t mask = isFill                               ? kCharFill
                              : message == kMsgAttributePenChanged ? kApplyFrameColor
                                                                   : kApplyFrameLine;
        return ApplyPaint(mask, attribute, ApplyCurveTextAttributes, object);
    }
    if (TextOf(object).Is(kCurveLineBoxes)) return;
    // The band begins with only what was asked for.
    const CurveChange change;
    RecordChainStateUndo(object);
    ObjectHeader& header = *host->GetObjectHeader(object);
    host->ReleaseAttribute(std::exchange(isFill ? header.pen : header.fill, {}));
    TextOf(object)->curveFlags |= kCurveLineBoxes;
    QueueRelayout(object);
}

} // namespace pathtext
