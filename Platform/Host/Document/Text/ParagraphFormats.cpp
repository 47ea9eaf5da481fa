// Reading, comparing and applying the formats of paragraphs.
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Ground/Tables.h"

#include <map>

namespace {
int16_t StoreParagraphFormat(TextRecord* text, const ParagraphFormat* format) {
    return StoreFormat(*text, format ? *format : DefaultFormat());
}

int16_t GetParagraphFormatIndex(TextRecord* text, int32_t position, int16_t* run) {
    size_t carrier = 0;
    const int16_t number = FormatInForce(*text, ReadRuns(*text), position, &carrier);
    if (run) *run = int16_t(carrier);
    return number;
}

// Finds the formats of a text for ascending positions.
class FormatFinder {
public:
    explicit FormatFinder(const TextObjectInfo& info) : info(info), number(info.paragraphFormat) {}

    ParagraphFormat* At(int32_t position) {
        for (; run < info.runs->runCount && info.runs->runs[run].start < position; run++) {
            const int16_t style = info.runs->runs[run].style;
            if (style >= 0 && info.styles[style].paragraphFormat) number = info.styles[style].paragraphFormat;
        }
        const bool known = info.paragraphs && number > 0 && number <= info.paragraphs->formatCount;
        return known ? &info.paragraphs->formats[number - 1] : nullptr;
    }

private:
    const TextObjectInfo& info;
    int16_t number, run = 0;
};

ParagraphFormat* FindParagraphFormat(const TextObjectInfo* info, int32_t position) {
    return FormatFinder(*info).At(position);
}
} // namespace

// The host's record of the edited text holds what the module changes next too: there is no entry to add to.
UndoRef ApplyParagraphFormat(TextRecord* text, uint32_t mask, const ParagraphFormat* format) {
    if (mask == 0) mask = ~0u;
    if (text == GivenOrEdited(nullptr)) KeepTextOfChange(hostGlobals->currentView->editedObject);
    TextRuns runs = ReadRuns(*text);
    std::vector<int32_t> starts = SelectedParagraphs(*text);
    std::vector<int16_t> numbers = FormatsInForce(*text, runs, starts);
    const Paragraphs known = ReadParagraphs(*text);
    std::map<int16_t, int16_t> changed; // what each format becomes, 0 when it stays
    for (int16_t& number : numbers) {
        if (!changed.contains(number)) {
            ParagraphFormat wanted = FormatNumber(known, number);
            ChangeFormat(mask, wanted, *format);
            const bool differs = DifferingFormat(FormatNumber(known, number), wanted);
            changed[number] = differs ? StoreFormat(*text, wanted) : int16_t(0);
        }
        number = changed[number];
    }
    GiveFormats(*text, runs, starts, numbers);
    return {};
}

// Some formats say 100 percent for the leading of the font, or how high a capital would be that isn't there.
static uint32_t DisagreeingFormat(const ParagraphFormat& first, const ParagraphFormat& second) {
    const auto hasFontsLeading = [](const ParagraphFormat& format) {
        return format.fixedLeading <= 0 && (format.scaledLeading <= 0 || format.scaledLeading == kFixedOne);
    };
    uint32_t mask = DifferingFormat(first, second);
    if (hasFontsLeading(first) && hasFontsLeading(second)) mask &= ~kParaLeading;
    if (!first.dropCaps && !second.dropCaps) mask &= ~kParaDropCaps;
    return mask;
}

void GetSelectionParagraphFormat(TextRecord* text, uint32_t* mask, ParagraphFormat* format) {
    const TextRuns runs = ReadRuns(*text);
    const Paragraphs paragraphs = ReadParagraphs(*text);
    bool isFirst = true;
    for (const int16_t number : FormatsInForce(*text, runs, SelectedParagraphs(*text))) {
        const ParagraphFormat& other = FormatNumber(paragraphs, number);
        if (isFirst) *format = other;
        *mask &= ~DisagreeingFormat(*format, other);
        isFirst = false;
    }
}

static void SetTextAlignment(TextRecord* text, int16_t justification) {
    const int32_t start = text->selectionStart, end = text->selectionEnd;
    text->selectionStart = 0;
    text->selectionEnd = text->length;
    ParagraphFormat format{};
    format.justification = justification;
    ApplyParagraphFormat(text, kParaJustification, &format);
    text->selectionStart = start;
    text->selectionEnd = end;
}

static uint32_t CompareParagraphFormats(const ParagraphFormat* first, const ParagraphFormat* second) {
    return DisagreeingFormat(*first, *second);
}

static void CopyParagraphAttributes(uint32_t mask, ParagraphFormat* destination,
                                    const ParagraphFormat* source) {
    CopyFormat(mask, *destination, *source);
}

static uint32_t MergeParagraphFormats(uint32_t mask, ParagraphFormat* accumulated,
                                      const ParagraphFormat* format) {
    return mask & ~DisagreeingFormat(*accumulated, *format);
}

static void MergeObjectParagraphFormat(const TextObjectInfo* info, uint32_t* mask,
                                       ParagraphFormat* accumulated, int16_t isFirst) {
    const std::string_view characters(info->characters, size_t(info->length));
    FormatFinder formats(*info);
    for (int32_t start = 0; start <= info->length; start = ParagraphEnd(characters, start) + 1) {
        const ParagraphFormat* found = formats.At(start);
        const ParagraphFormat& format = found ? *found : DefaultFormat();
        if (isFirst) *accumulated = format;
        isFirst = 0;
        *mask &= ~DisagreeingFormat(*accumulated, format);
    }
}

void BuildParagraphFormats(TypeStyleProcs& procs) {
    procs.ApplyParagraphFormat = ApplyParagraphFormat;
    procs.GetSelectionParagraphFormat = GetSelectionParagraphFormat;
    procs.SetTextAlignment = SetTextAlignment;
    procs.GetParagraphFormatIndex = GetParagraphFormatIndex;
    procs.StoreParagraphFormat = StoreParagraphFormat;
    procs.FindParagraphFormat = FindParagraphFormat;
    procs.CompareParagraphFormats = CompareParagraphFormats;
    procs.CopyParagraphAttributes = CopyParagraphAttributes;
    procs.MergeParagraphFormats = MergeParagraphFormats;
    procs.MergeObjectParagraphFormat = MergeObjectParagraphFormat;
}
