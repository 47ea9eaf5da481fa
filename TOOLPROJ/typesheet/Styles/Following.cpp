#include "TOOLPROJ/typesheet/Styles/Following.h"

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/typesheet/Attributes/Apply.h"
#include "TOOLPROJ/typesheet/Attributes/Targets.h"
#include "TOOLPROJ/typesheet/Module.h"

namespace {
template <class Ref> bool IsInStyleList(const std::vector<Ref>& styles, Ref style) {
    return std::ranges::count(styles, style);
}

bool Uses(const TextObjectInfo& info, const std::vector<TypeStyleRef>& styles) {
    return std::any_of(info.styles, info.styles + info.runs->styleCount, [&](const TextStyle& run) {
        return run.useCount && IsInStyleList(styles, run.typeStyle);
    });
}

bool Uses(const TextObjectInfo& info, const std::vector<ParagraphStyleRef>& styles) {
    const ParagraphFormat* const formats = info.paragraphs->formats;
    return std::any_of(formats, formats + info.paragraphs->formatCount, [&](const ParagraphFormat& format) {
        return format.useCount && IsInStyleList(styles, format.style);
    });
}

// Edits each text that uses one of the styles.
template <class Ref, class Change> void EditTextsWith(const std::vector<Ref>& styles, Change change) {
    TextEditingState editing;
    host->SaveTextEditing(&editing);
    host->DrawActiveText();
    std::vector<ObjectRef> texts;
    const auto add = [](ObjectRef object, void* list) {
        if (host->IsTextObject(object)) static_cast<std::vector<ObjectRef>*>(list)->push_back(object);
        return 0;
    };
    host->ForEachObject(add, &texts, 0);
    std::vector<ObjectRef> changed;
    for (const ObjectRef object : texts) {
        const ReplacedValue applying(hostGlobals->applyingToObjects, 1); // no letters move yet
        TextObjectInfo info, behind;
        if (!host->GetTextObjectInfo(object, &info)) continue;
        const ObjectRef overflow = OverflowBehind(info.extension);
        const bool goesOn = overflow && host->GetTextObjectInfo(overflow, &behind) && Uses(behind, styles);
        if (!goesOn && !Uses(info, styles)) continue;
        if (host->InsertObject(object) != 0 || !EditedText()) continue;
        const CharacterChange record{};
        host->RecordTextStyleChange(&record);
        change(*EditedText());
        host->DrawActiveText();
        if (goesOn) ChangeFrame(overflow, change);
        changed.push_back(object);
    }
    for (const ObjectRef object : changed) {
        RefreshChangedTextObject(object);
        if (const ObjectRef group = host->GetOutermostGroup(object); group != kNoObject)
            host->UpdateGroupBounds(group);
    }
    host->RestoreTextEditing(&editing);
}

// The text that the user edits stays edited, with its selection.
template <class Ref, class Change> void WalkDocumentText(const std::vector<Ref>& styles, Change change) {
    const CharacterChange record{};
    if (EditedText()) host->RecordTextStyleChange(&record); // so it does after undo
    KeepSelectedLetters([&] { EditTextsWith(styles, change); });
}

TextStyle RecomputeTextRunStyle(TextStyle run) {
    const TypeStyleRecord& style = *RecordOf(run.typeStyle);
    host->CopyTextAttributes(&run, run.typeStyleMask & ~kCharTypeStyle, &style.style);
    if (run.typeStyleMask & kCharFill && !(style.flags & kNamedStyleSetsFill))
        run.fill = hostGlobals->blackFill;
    return run;
}

// Its tab set is left to the caller.
ParagraphFormat RecomputeFormat(ParagraphFormat format) {
    host->CopyParagraphAttributes(format.styleMask & ~(kParaStyle | kParaTabs), &format,
                                  &RecordOf(format.style)->format);
    return format;
}

const TabSet* InheritedTabs(const ParagraphFormat& format) {
    return format.styleMask & kParaTabs ? TabsOf(format.style) : nullptr;
}

// The host gives fonts to characters, not to styles, since it depends on the letters which ones they need.
void RefreshFonts(TextRecord& text, const std::vector<TypeStyleRef>& styles) {
    struct Stretch {
        int32_t start, end;
        TextStyle style;
    };
    std::vector<Stretch> stretches;
    for (int16_t i = 0; i < text.runs->runCount; i++) {
        const TextRun* const run = text.runs->runs + i;
        TextStyle style = text.styles[run->style];
        if (!IsInStyleList(styles, style.typeStyle) || !(style.typeStyleMask & kCharFont)) continue;
        style.font = RecordOf(style.typeStyle)->style.font;
        stretches.push_back({run->start, i + 1 < text.runs->runCount ? run[1].start : text.length, style});
    }
    const ReplacedValue start(text.selectionStart, text.selectionStart),
        end(text.selectionEnd, text.selectionEnd);
    constexpr uint32_t kAppliedByModule = 0x2; // of HostGlobals.textApplyFlags
    const ReplacedValue flags(hostGlobals->textApplyFlags, hostGlobals->textApplyFlags | kAppliedByModule);
    for (const Stretch& stretch : stretches) {
        text.selectionStart = stretch.start;
        text.selectionEnd = stretch.end;
        host->SetTextStyle(kCharFont | kCharTypeStyle, &stretch.style, 0, &text);
    }
}

void RefreshTypeStyles(TextRecord& text, const std::vector<TypeStyleRef>& styles) {
    if (text.length) RefreshFonts(text, styles);
    for (int16_t i = 0; i < text.runs->styleCount; i++) {
        TextStyle& run = text.styles[i];
        if (!run.useCount || !IsInStyleList(styles, run.typeStyle)) continue;
        TextStyle style = RecomputeTextRunStyle(run);
        if (text.length) style.font = run.font;
        AssignHeldStyle(run, style);
    }
}

void RefreshParagraphStyles(TextRecord& text, const std::vector<ParagraphStyleRef>& styles) {
    for (int32_t i = 0; i < text.paragraphs->formatCount; i++) {
        if (!IsInStyleList(styles, text.paragraphs->formats[i].style)) continue;
        ParagraphFormat format = RecomputeFormat(text.paragraphs->formats[i]);
        if (const TabSet* tabs = InheritedTabs(format)) format.tabSet = host->StoreTabData(&text, tabs);
        text.paragraphs->formats[i] = format; // the table may have moved
    }
}

void UpdateDefaultTextStyle(const std::vector<TypeStyleRef>& styles, bool clears) {
    TextStyle style;
    host->GetCurrentTextStyle(&style);
    if (!IsInStyleList(styles, style.typeStyle)) return;
    style = clears ? TextStyle{} : RecomputeTextRunStyle(style);
    const ApplyMask changed(clears ? kCharTypeStyle : ~0u);
    host->SetDefaultTextStyle(&style, changed.mask);
}

void UpdateCurrentParagraphFormat(const std::vector<ParagraphStyleRef>& styles, bool clears) {
    ParagraphFormat format;
    if (!host->GetCurrentParagraphFormat(&format) || !IsInStyleList(styles, format.style)) return;
    format = clears ? ParagraphFormat{} : RecomputeFormat(format);
    if (format.styleMask & kParaTabs) format.tabSet = 0;
    host->SetDefaultParagraphFormat(&format, clears ? kParaStyle : ~0u);
    if (const TabSet* tabs = InheritedTabs(format))
        host->SetCurrentTabData(tabs, int32_t(TabSetSize(tabs->stopCount)));
}
} // namespace

void RefreshTexts(const std::vector<TypeStyleRef>& styles) {
    WalkDocumentText(styles, [&](TextRecord& text) { RefreshTypeStyles(text, styles); });
}

void RefreshTexts(const std::vector<ParagraphStyleRef>& styles) {
    WalkDocumentText(styles, [&](TextRecord& text) { RefreshParagraphStyles(text, styles); });
}

void RefreshDefaults(const std::vector<TypeStyleRef>& styles) {
    UpdateDefaultTextStyle(styles, false);
}

void RefreshDefaults(const std::vector<ParagraphStyleRef>& styles) {
    UpdateCurrentParagraphFormat(styles, false);
}

void ClearStyleRefs(TypeStyleRef style) {
    const QuietChange quiet;
    WalkDocumentText(std::vector{style}, [&](TextRecord& text) {
        for (int16_t i = 0; i < text.runs->styleCount; i++)
            if (text.styles[i].typeStyle == style) text.styles[i].typeStyle = {};
    });
    UpdateDefaultTextStyle({style}, true);
}

void ClearStyleRefs(ParagraphStyleRef style) {
    const QuietChange quiet;
    WalkDocumentText(std::vector{style}, [&](TextRecord& text) {
        for (int32_t i = 0; i < text.paragraphs->formatCount; i++)
            if (ParagraphFormat& format = text.paragraphs->formats[i]; format.style == style)
                format.style = {};
    });
    UpdateCurrentParagraphFormat({style}, true);
}
