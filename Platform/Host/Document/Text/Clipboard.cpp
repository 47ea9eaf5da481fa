// The clipboard of texts: copied characters with their styles and the formats of their paragraphs.
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Text/CopiedText.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {
struct CopiedParagraph {
    ParagraphFormat format;
    std::vector<uint8_t> tabs; // a TabSet, or nothing
};

struct TextClipboard {
    std::string characters;
    TextRuns runs;
    std::vector<CopiedParagraph> paragraphs; // none when only a part of one was copied
    DocumentRef document;                    // whose numbers they have
    std::map<int16_t, DocumentFont> fonts;
};

bool IsFromAnotherDocument(const TextClipboard& clipboard) {
    return !(clipboard.document == CurrentDocument()->reference);
}

// Letters keep their looks and links in another document, which has its own styles and numbers of fonts.
TextRuns RunsForDocument(const TextClipboard& clipboard) {
    TextRuns runs = clipboard.runs;
    if (!IsFromAnotherDocument(clipboard)) return runs;
    for (auto& [start, style] : runs) {
        if (const auto font = clipboard.fonts.find(style.font); font != clipboard.fonts.end())
            style.font = AddMissingFont(&font->second);
        style.typeStyle = {};
        style.typeStyleMask = 0;
    }
    return runs;
}

std::vector<CopiedParagraph> CopyParagraphs(const TextRecord& text) {
    const std::string_view characters = CharactersOf(text).substr(
        size_t(text.selectionStart), size_t(text.selectionEnd - text.selectionStart));
    const bool isWhole = BeginsParagraph(text, text.selectionStart) && EndsParagraph(text, text.selectionEnd);
    if (!isWhole && characters.find('\r') == std::string_view::npos) return {};
    const Paragraphs known = ReadParagraphs(text);
    std::vector<CopiedParagraph> copied;
    for (const int16_t number : FormatsInForce(text, ReadRuns(text), SelectedParagraphs(text))) {
        const ParagraphFormat& format = FormatNumber(known, number);
        const bool hasTabs = known.Tabs(format.tabSet);
        copied.push_back(
            {format, hasTabs ? known.tabSets[size_t(format.tabSet - 1)] : std::vector<uint8_t>()});
    }
    return copied;
}

int16_t StoreParagraph(TextRecord& text, const CopiedParagraph& paragraph, bool keepsStyle) {
    ParagraphFormat format = paragraph.format;
    if (!keepsStyle) {
        format.style = {};
        format.styleMask = 0;
    }
    format.tabSet = paragraph.tabs.empty()
                        ? 0
                        : StoreTabData(&text, reinterpret_cast<const TabSet*>(paragraph.tabs.data()));
    return StoreFormat(text, format);
}

// A paragraph in which letters stand that were there before keeps its format.
void FormatPasted(TextRecord& text, int32_t start, int32_t end, const TextClipboard& clipboard) {
    const std::vector<CopiedParagraph>& paragraphs = clipboard.paragraphs;
    if (paragraphs.empty()) return;
    text.selectionStart = start;
    text.selectionEnd = end;
    const std::vector<int32_t> starts = SelectedParagraphs(text);
    std::vector<int16_t> numbers(starts.size());
    for (size_t i = 0; i < std::min(starts.size(), paragraphs.size()); i++) {
        const bool isFirst = i == 0, isLast = i + 1 == starts.size();
        const bool isPasted =
            (!isFirst || BeginsParagraph(text, start)) &&
            (!isLast || CharactersOf(text)[size_t(end - 1)] == '\r' || EndsParagraph(text, end));
        if (isPasted) numbers[i] = StoreParagraph(text, paragraphs[i], !IsFromAnotherDocument(clipboard));
    }
    TextRuns runs = ReadRuns(text);
    GiveFormats(text, runs, starts, numbers);
    text.selectionStart = end;
}
} // namespace

void CopyTextSelection(TextRecord* text) {
    text = GivenOrEdited(text);
    if (!text || text->selectionStart == text->selectionEnd) return;
    TextClipboard& clipboard = State<TextClipboard>();
    const TextRuns former = std::exchange(clipboard.runs, {});
    clipboard.document = CurrentDocument()->reference;
    clipboard.fonts.clear();
    clipboard.characters.assign(text->characters + text->selectionStart,
                                text->characters + text->selectionEnd);
    const TextRuns runs = ReadRuns(*text);
    for (size_t i = RunAt(runs, text->selectionStart); i < runs.size() && runs[i].start < text->selectionEnd;
         i++) {
        clipboard.runs.push_back(runs[i]);
        clipboard.runs.back().start = std::max(runs[i].start - text->selectionStart, 0);
        clipboard.runs.back().style.paragraphFormat = 0;
        if (const DocumentFont* const font = FontEntry(runs[i].style.font))
            clipboard.fonts[runs[i].style.font] = *font;
    }
    clipboard.paragraphs = CopyParagraphs(*text);
    // What is copied may be deleted before it is pasted.
    for (const StyledRun& run : clipboard.runs) ForEachAttribute(run.style, RetainAttribute);
    for (const StyledRun& run : former) ForEachAttribute(run.style, ReleaseAttribute);
}

void ForgetCopiedText() {
    const TextClipboard former = std::exchange(State<TextClipboard>(), {});
    for (const StyledRun& run : former.runs) ForEachAttribute(run.style, ReleaseAttribute);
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
    TextRuns pasted = RunsForDocument(clipboard);
    for (StyledRun& run : pasted) run.start += start;
    runs.erase(runs.begin() + ptrdiff_t(first), runs.begin() + ptrdiff_t(last));
    runs.insert(runs.begin() + ptrdiff_t(first), pasted.begin(), pasted.end());
    WriteRuns(*text, runs);
    FormatPasted(*text, start, start + count, clipboard);
}

uint8_t CanPasteClipboard(void*, void*) {
    return !State<TextClipboard>().characters.empty();
}

void BuildTextClipboard(TextProcs& procs) {
    procs.CopyTextSelection = CopyTextSelection;
    procs.PasteIntoTextRecord = PasteIntoTextRecord;
    procs.CanPasteClipboard = CanPasteClipboard;
}
